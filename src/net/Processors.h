#pragma once

#include "engine/base/Event.h"
#include "engine/world/Component.h"
#include "net/NetworkSettings.h"

namespace net {

// Calls its actions in the game's hooks, and so before, among or after them.
class Processor : public Component {
  DESCRIBED(Processor, Component)

 public:
  void Remove(void (*receive)());
  void DestroyIfNotInUse();

  void OnPhysicsStep() override { m_FixedUpdate.RaiseGuarded(); }
  void OnEachFrame() override { m_Update.RaiseGuarded(); }
  void OnLateFrame() override { m_LateUpdate.RaiseGuarded(); }

 protected:
  Event<> m_Update, m_FixedUpdate, m_LateUpdate;
};

// `BeforeUpdate` comes before first-frame hooks and physics, too.
class EarlyProcessor : public Processor {
  DESCRIBED(EarlyProcessor, Processor)
  ORDER(-1'000'000)

 public:
  Event<>&BeforeUpdate = m_Update, &BeforeFixedUpdate = m_FixedUpdate, &BeforeLateUpdate = m_LateUpdate;

  void OnCreate() override;
  void OnEachFrame() override {}
};

class DefaultProcessor : public Processor {
  DESCRIBED(DefaultProcessor, Processor)

 public:
  Event<>&OnUpdate = m_Update, &OnFixedUpdate = m_FixedUpdate, &OnLateUpdate = m_LateUpdate;
};

class LateProcessor : public Processor {
  DESCRIBED(LateProcessor, Processor)
  ORDER(1'000'000)

 public:
  Event<>&AfterUpdate = m_Update, &AfterFixedUpdate = m_FixedUpdate, &AfterLateUpdate = m_LateUpdate;
};

// Has the object's processors call `receive` at that point of each frame, and at no other.
void ReceiveAt(ProcessOrder order, Object& object, void (*receive)());

}  // namespace net

#pragma once

#include "engine/base/Event.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

// Runs one routine at a time: starting the next one stops the last. The routine ends with this handle.
//   CoroutineX m_Reload{this};      m_Reload.Start(Reload());
class CoroutineX {
 public:
  CoroutineX() = default;  // on a host that outlives scenes
  explicit CoroutineX(Component* mono) : m_Mono(mono) {}
  CoroutineX(const CoroutineX&) = delete;
  virtual ~CoroutineX() { Stop(); }

  bool IsStarted() const { return m_Current.IsRunning(); }
  void Start(Routine instructions);
  bool Stop();  // whether one was running

 private:
  Routine Wrap(Routine instructions, int turn);
  virtual void OnEnd() {}  // the routine has come to its end by itself

  Ref<Component> m_Mono;
  RoutineHandle m_Current;
  int m_Turn = 0;  // grows with each start and stop
};

class CoroutineXExtended : public CoroutineX {
 public:
  using CoroutineX::CoroutineX;
  Event<> OnFinished;

 private:
  void OnEnd() override { OnFinished.RaiseGuarded(); }
};

}  // namespace game

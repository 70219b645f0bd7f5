#pragma once

#include "foundation/time/CoroutineX.h"
#include "match/bots/AI_Module.h"

namespace game {

// Picks something up, or somebody, and carries it somewhere.
class AI_Relocate : public AI_Module {
 public:
  enum class RelocateState { Idle, Chasing, Relocating };

  explicit AI_Relocate(Component* host) : m_Current(host) {}

  RelocateState State = RelocateState::Idle;
  Ref<Component> Target;
  Vector3 Destinition;

  void Relocate(Component* target, Vector3 destinition);  // anew; none: it lets go
  void Break();                                           // and it stands still
  bool HoldsTarget() const;                               // of a hero, any part

 private:
  Routine Carry();
  Routine Approach();
  Routine LiftUp();

  CoroutineX m_Current;
};

}  // namespace game

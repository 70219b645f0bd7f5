#pragma once

#include "engine/base/Tracked.h"
#include "foundation/core/Engine.h"

namespace game {

class BodyParts;
class Hero;
class InputState;
class Movement;
class NetworkCharacter;
class RagdollState;
struct HeroConfig;

// A piece of how a hero moves. Where the hero is simulated it works once in each physics step.
class MovementModule : public Tracked {
 public:
  explicit MovementModule(Hero& hero);

  Hero& hero;
  const Ref<NetworkCharacter> character;
  Movement& movement;
  RagdollState* const ragdoll;  // null for the ragdoll's state itself, which is the first
  InputState& input;

  virtual int ExecutionOrder() const { return 0; }
  virtual void Update() = 0;
  virtual void Reset() {}
  virtual void OnModulesChanged() {}  // actions came or went
  virtual void Destroy() {}

  const HeroConfig& Config() const;  // of this kind of hero

 protected:
  BodyParts& Body() const;  // the present one: heroes change size
};

// What a hero can do. Actions run in their order, every one in each step while the hero is in command of itself.
class RagdollAction : public MovementModule {
 public:
  using MovementModule::MovementModule;
};

// One that others hold off for a while.
class RagdollBreakableAction : public RagdollAction {
 public:
  using RagdollAction::RagdollAction;
  double delayUntil = 0;  // game time

  void DelayFor(double seconds);  // at least
  bool IsDelayed() const;
};

}  // namespace game

#pragma once

#include "engine/base/Event.h"
#include "engine/base/PerWorld.h"
#include "match/hero/movement/ActionLinker.h"
#include "match/hero/movement/ControlState.h"
#include "match/hero/movement/RagdollState.h"

namespace game {

class FallAction;
class GrabAction;
class HeadbuttAction;
class JumpAction;
class PunchAction;
class WalkAction;

// All that moves a hero: its state, its steering, and its actions in their order.
class Movement : public Tracked {
 public:
  Movement();
  ~Movement() override;

  std::unique_ptr<RagdollState> ragdoll;
  std::unique_ptr<ControlState> control;
  std::unique_ptr<ActionLinker> linker;
  std::vector<std::shared_ptr<RagdollAction>> actions;

  // Every hero has these.
  WalkAction* walking = nullptr;
  PunchAction* punching = nullptr;
  GrabAction* grabbing = nullptr;
  HeadbuttAction* headbutting = nullptr;
  JumpAction* jumping = nullptr;
  FallAction* falling = nullptr;

  Event<Movement*> OnActionsUpdated;
  double disableUntil = 0;  // game time; until then the hero isn't in command of itself

  void SetUp(Hero* hero);
  void Update();  // each physics step
  void Destroy();

  void AddAction(std::shared_ptr<RagdollAction> action);
  void AddActions(std::span<const std::shared_ptr<RagdollAction>> more);
  void RemoveAction(const RagdollAction* action);

  template <class T>
  T* GetAction() const {  // the first of its kind, or null
    for (const auto& action : actions)
      if (T* found = dynamic_cast<T*>(action.get())) return found;
    return nullptr;
  }
  template <class T>
  bool TryGetAction(T*& action) const {
    return (action = GetAction<T>()) != nullptr;
  }

 private:
  template <class T>
  T* Make();
  template <class Work>
  void ForAll(Work work);
  void OnModulesChanged();

  Ref<Hero> hero;
  bool isReset = false;
  std::vector<std::shared_ptr<RagdollAction>> m_Running;  // in this step; they may come and go meanwhile
};

}  // namespace game

/*
 * Builds a hero's modules and runs them. In each step the state, the steering and the linker are
 * updated first, then the actions by their order, as long as the hero is in command of itself;
 * when it loses command, all are reset once. Each change of the list sorts it anew and tells the
 * modules, the body parts and the listeners.
 */
#include "match/hero/movement/Movement.h"

#include "engine/world/Clock.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/hero/movement/FallAction.h"
#include "match/hero/movement/GrabAction.h"
#include "match/hero/movement/HeadbuttAction.h"
#include "match/hero/movement/JumpAction.h"
#include "match/hero/movement/PunchAction.h"
#include "match/hero/movement/WalkAction.h"

namespace game {

Movement::Movement() = default;
Movement::~Movement() = default;

template <class T>
T* Movement::Make() {
  auto action = std::make_shared<T>(*hero);
  actions.push_back(action);
  return action.get();
}

// The ragdoll's state comes first: the others hold on to it.
void Movement::SetUp(Hero* owner) {
  // The hero must already point to this object and have its body and input: the modules'
  // constructors and the last call here use them.
  hero = owner;
  ragdoll = std::make_unique<RagdollState>(*hero);
  control = std::make_unique<ControlState>(*hero);
  linker = std::make_unique<ActionLinker>(*hero);
  walking = Make<WalkAction>();
  punching = Make<PunchAction>();
  grabbing = Make<GrabAction>();
  headbutting = Make<HeadbuttAction>();
  jumping = Make<JumpAction>();
  falling = Make<FallAction>();
  OnModulesChanged();
}

template <class Work>
void Movement::ForAll(Work work) {
  for (MovementModule* module :
       {static_cast<MovementModule*>(ragdoll.get()), static_cast<MovementModule*>(control.get()),
        static_cast<MovementModule*>(linker.get())})
    if (module) work(*module);
  // Works on a copy, since an action may change the list meanwhile.
  for (const auto& action : std::vector(actions)) work(*action);
}

void Movement::Update() {
  if (!hero || !hero->IsActive()) return;
  ragdoll->Update();
  control->Update();
  linker->Update();
  if (ragdoll->State() != HeroState::Unconscious && ragdoll->State() != HeroState::Dead &&
      disableUntil < Clock::Now()) {
    isReset = false;
    // This copy shares ownership, so an action removed during the step stays alive and still gets
    // its turn if that is yet to come.
    if (m_Running != actions) m_Running = actions;
    for (const auto& action : m_Running) action->Update();
  } else if (!std::exchange(isReset, true)) {
    ForAll([](MovementModule& module) { module.Reset(); });
  }
}

void Movement::Destroy() {
  ForAll([](MovementModule& module) { module.Destroy(); });
}

void Movement::AddAction(std::shared_ptr<RagdollAction> action) {
  actions.push_back(std::move(action));
  OnModulesChanged();
}

void Movement::AddActions(std::span<const std::shared_ptr<RagdollAction>> more) {
  actions.insert(actions.end(), more.begin(), more.end());
  OnModulesChanged();
}

void Movement::RemoveAction(const RagdollAction* action) {
  auto isIt = [&](const auto& entry) { return entry.get() == action; };
  auto found = std::find_if(actions.begin(), actions.end(), isIt);
  if (found == actions.end()) return;
  std::shared_ptr<RagdollAction> removed = *found;
  removed->Destroy();
  // Searches anew, as Destroy may have changed the list and made `found` invalid.
  std::erase_if(actions, isIt);
  OnModulesChanged();
}

void Movement::OnModulesChanged() {
  // Low numbers run first, such as a jump kick with 30 before a jump with 70; equal ones stand in
  // no sure order.
  std::sort(actions.begin(), actions.end(),
            [](const auto& a, const auto& b) { return a->ExecutionOrder() < b->ExecutionOrder(); });
  ForAll([](MovementModule& module) { module.OnModulesChanged(); });
  for (const Ref<BodyPartController>& part : hero->Body->Controllers)
    if (part) part->OnHeroMovementModulesChanged();
  OnActionsUpdated.RaiseGuarded(this);
}

}  // namespace game

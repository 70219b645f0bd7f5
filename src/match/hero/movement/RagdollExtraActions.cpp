/*
 * Turns a list of action ids into actions and hands them to the hero's movement. A table pairs
 * each id with a function that makes the action and one that looks whether the hero has it.
 * Unknown ids are logged and left out, and so are those the hero already has.
 */
#include "match/hero/movement/RagdollExtraActions.h"

#include "engine/base/Log.h"
#include "match/hero/Hero.h"
#include "match/hero/movement/DoubleJumpAction.h"
#include "match/hero/movement/JumpKickAction.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/movement/PowerPunchAction.h"
#include "match/hero/movement/ReviveTeammatesAction.h"
#include "match/hero/movement/ThrowAction.h"
#include "models/GD.h"

namespace game {
namespace {

struct Kind {
  std::string_view id;
  std::shared_ptr<RagdollAction> (*make)(Hero& hero);
  bool (*isThere)(const Movement& movement);
};
template <class T>
constexpr Kind KindOf(std::string_view id) {
  // The lambdas capture nothing, so they convert to the plain function pointers of Kind.
  return {id, [](Hero& hero) -> std::shared_ptr<RagdollAction> { return std::make_shared<T>(hero); },
          [](const Movement& movement) { return movement.GetAction<T>() != nullptr; }};
}

const Kind kKinds[] = {
    KindOf<DoubleJumpAction>(GD::RagdollActions::ACTION_DOUBLE_JUMP),
    KindOf<JumpKickAction>(GD::RagdollActions::ACTION_JUMP_KICK),
    KindOf<ThrowAction>(GD::RagdollActions::ACTION_THROW),
    KindOf<PowerPunchAction>(GD::RagdollActions::ACTION_POWER_PUNCH),
    KindOf<ReviveTeammatesAction>(GD::RagdollActions::ACTION_REVIVE_TEAMMATES),
};
const Kind* Find(const Text& id) {
  auto found = std::find_if(std::begin(kKinds), std::end(kKinds), [&](const Kind& kind) { return id == kind.id; });
  return found == std::end(kKinds) ? nullptr : found;
}

}  // namespace

void RagdollExtraActions::Create(Hero* hero, const List<Text>& ids) {
  std::vector<std::shared_ptr<RagdollAction>> made;
  auto seen = Set<Text>::Empty();
  for (const Text& id : ids) {
    // Needed besides HasAction: new actions reach the movement only at the end, so a repeated id
    // would be made twice.
    if (!seen.Add(id)) continue;
    if (HasAction(hero, id))
      Log::Info("Hero already contains has the actions: " + id);
    else if (auto action = CreateAction(hero, id))
      made.push_back(std::move(action));
  }
  // Adds them in one call, so the list is sorted and announced once; that happens even if no
  // action was made.
  if (!seen.IsEmpty()) hero->Movement->AddActions(made);
}

std::shared_ptr<RagdollAction> RagdollExtraActions::CreateAction(Hero* hero, const Text& id) {
  if (const Kind* kind = Find(id)) return kind->make(*hero);
  Log::Error("Ragdoll Action ID is invalid: " + id);
  return nullptr;
}

bool RagdollExtraActions::HasAction(Hero* hero, const Text& id) {
  // An unknown id counts as absent, so Create goes on to CreateAction, which logs it.
  const Kind* kind = Find(id);
  return kind && kind->isThere(*hero->Movement);
}

}  // namespace game

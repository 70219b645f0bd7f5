#pragma once

#include "engine/base/Text.h"
#include "match/hero/movement/MovementModule.h"

namespace game {

// What some players' heroes can do beyond what all can.
struct RagdollExtraActions {
  static void Create(Hero* hero, const List<Text>& ids);
  static std::shared_ptr<RagdollAction> CreateAction(Hero* hero, const Text& id);  // none for an unknown one
  static bool HasAction(Hero* hero, const Text& id);
};

}  // namespace game

#pragma once

#include "models/GD.h"

namespace game {

// What a new bot has on, and what it can do.
struct AI_SpawnSettings {
  // Of so many percent of the bots each wears something of each kind, again with its own chance.
  static List<Text> DropSkins(int chance, int hatChance, int maskChance, int glassesChance, int mustacheChance,
                              int otherChance);
  static const List<Text>& DropExtraRagdollActions() { return GD::RagdollActions::ALL; }
};

}  // namespace game

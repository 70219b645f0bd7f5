/*
 * Draws the skins of one bot: a first roll decides whether it wears any, then each kind rolls for
 * itself and adds at most one id.
 */
#include "match/players/AI_SpawnSettings.h"

#include "foundation/core/Tools.h"

namespace game {

List<Text> AI_SpawnSettings::DropSkins(int chance, int hatChance, int maskChance, int glassesChance, int mustacheChance,
                                       int otherChance) {
  auto skins = List<Text>::Empty();
  // With chance 50 and hatChance 40, about 20 bots in 100 get a hat, if there are hats to draw
  // from.
  if (!Tools::RandomChance(chance)) return skins;
  const std::pair<int, const List<Text>&> kinds[] = {{hatChance, GD::IDs::SKIN_HATS_IDS},
                                                     {maskChance, GD::IDs::SKIN_MASKS_IDS},
                                                     {glassesChance, GD::IDs::SKIN_GLASSES_IDS},
                                                     {mustacheChance, GD::IDs::SKIN_MUSTACHE_IDS},
                                                     {otherChance, GD::IDs::SKIN_OTHER_IDS}};
  for (const auto& [kindChance, ids] : kinds)
    if (Tools::RandomChance(kindChance) && !ids.IsEmpty()) skins.Add(Tools::RandomElement(ids));
  return skins;
}

}  // namespace game

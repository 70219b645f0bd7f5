/*
 * Holds the list of arenas and sprites, and turns mode ids and currencies into sprite tags for
 * text. Unknown values give an empty text.
 */
#include "match/rules/GameplayConst.h"

#include "match/rules/SpriteConst.h"
#include "models/GD.h"

namespace game {

// Built at start-up, so static initialisers in other files must not read it: the order between
// files isn't fixed.
const List<Text> GameplayConst::Scenes::ALL = {
    CityCrossroad, Dungeon,    FantasyForest,  GymFootball,  JurassicDesert,  PirateShip,
    RaceLevel1,    RaceLevel2, RaceLevel3,     RaceLevel4,   RailroadStation, Rooftop,
    SoccerYard,    WildWest,   HelipadRooftop, SpaceStation, MidnightTokyo,   SteampunkShips};

Text GameplayConst::Modes::GetModeSpriteTag(const Text& modeId) {
  if (modeId == GD::Modes::BRAWL) return "<sprite name=glove>";
  if (modeId == GD::Modes::RACE) return "<sprite name=flag>";
  // These ids double as sprite names, so the id goes straight into the tag. Brawl and race need
  // the names given above.
  for (std::string_view mode : {GD::Modes::CHICKEN, GD::Modes::CROWN, GD::Modes::FOOTBALL})
    if (modeId == mode) return "<sprite name=" + modeId + ">";
  return "";
}

const List<Text> SpriteConst::ALL = {COIN_ICO,  GEM_ICO,      KNOCK_OUT_ICO, DEATH_ICO,   PUNCH_ICO,      CHICKEN_ICO,
                                     CROWN_ICO, MISSIONS_ICO, SHOP_ICO,      FRIENDS_ICO, LEADERBOARD_ICO};

Text SpriteConst::GetCurrencySpriteTag(StoreCurrency currency) {
  return currency == StoreCurrency::CO   ? "<sprite name=coin>"
         : currency == StoreCurrency::GE ? "<sprite name=gem>"
                                         : "";
}

}  // namespace game

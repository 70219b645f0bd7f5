/*
 * Names the icons that texts can show, lists them for code that needs them together, and finds the
 * one for a currency.
 */
#pragma once

#include "engine/base/List.h"
#include "engine/base/Text.h"
#include "foundation/core/Engine.h"
#include "models/Currency.h"

// Icons within texts.
namespace game::SpriteConst {

inline constexpr std::string_view COIN_ICO = "COIN_ICO", GEM_ICO = "GEM_ICO", KNOCK_OUT_ICO = "KNOCK_OUT_ICO",
                                  DEATH_ICO = "DEATH_ICO", PUNCH_ICO = "PUNCH_ICO", CHICKEN_ICO = "CHICKEN_ICO",
                                  CROWN_ICO = "CROWN_ICO", FOOTBALL_ICO = "FOOTBALL_ICO", MISSIONS_ICO = "MISSIONS_ICO",
                                  SHOP_ICO = "SHOP_ICO", FRIENDS_ICO = "FRIENDS_ICO",
                                  LEADERBOARD_ICO = "LEADERBOARD_ICO";
// Defined apart from the names above, so a new name does not enter the list by itself.
extern const List<Text> ALL;  // but the football's

Text GetCurrencySpriteTag(StoreCurrency currency);  // coins and gems; else empty

}  // namespace game::SpriteConst

#pragma once

#include "engine/base/List.h"
#include "engine/base/Text.h"
#include "foundation/core/Engine.h"

// What a mission's go button does to the menu.
namespace game::MissionWays {

void SelectModes(const List<Text>& modeIds);  // these alone, as far as they are unlocked
void SelectOneOf(const List<Text>& heroIds);  // any that is unlocked

enum class Screen { Team, Friends, FriendInvite, Heroes, Skins, Leaderboards, Support, Shop, DailyOffers, Chests };
void Show(Screen screen);

}  // namespace game::MissionWays

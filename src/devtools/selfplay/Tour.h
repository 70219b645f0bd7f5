#pragma once

#include "foundation/core/Engine.h"

// Leads a game that plays itself through modes and arenas. Locked modes are opened, in memory only.
namespace game::Tour {

// In the menu, before the search.
void ChooseLeastPlayed(const List<Text>& modeIds);  // one mode, and its arena where the match is local
void ChooseAll(const List<Text>& modeIds);

void CountMatch();  // the one that is running

}  // namespace game::Tour

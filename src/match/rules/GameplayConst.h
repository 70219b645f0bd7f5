/*
 * Names the scenes in one place and declares the arena list and the lookup of a mode's icon, both
 * defined in the source file.
 */
#pragma once

#include "engine/base/List.h"
#include "engine/base/Text.h"
#include "foundation/core/Engine.h"

namespace game::GameplayConst {

namespace Scenes {
// A scene's name is declared here, but being declared doesn't make it an arena: that takes an
// entry in ALL too.
inline constexpr std::string_view MainMenu = "MainMenu", Tutorial = "Tutorial", PracticeRoom = "PracticeRoom",
                                  CityCrossroad = "CityCrossroad", Dungeon = "Dungeon", FantasyForest = "FantasyForest",
                                  GymFootball = "GymFootball", JurassicDesert = "JurassicDesert",
                                  PirateShip = "PirateShip", RaceLevel1 = "RaceLevel1", RaceLevel2 = "RaceLevel2",
                                  RaceLevel3 = "RaceLevel3", RaceLevel4 = "RaceLevel4",
                                  RailroadStation = "RailroadStation", Rooftop = "Rooftop", SoccerYard = "SoccerYard",
                                  WildWest = "WildWest", HelipadRooftop = "HelipadRooftop",
                                  SpaceStation = "SpaceStation", MidnightTokyo = "MidnightTokyo",
                                  SteampunkShips = "SteampunkShips";
// Leaves out MainMenu, Tutorial and PracticeRoom, so code that goes through it doesn't meet them.
extern const List<Text> ALL;  // the arenas
}  // namespace Scenes

namespace Modes {
Text GetModeSpriteTag(const Text& modeId);  // an icon within a text; empty for an unknown mode
}

}  // namespace game::GameplayConst

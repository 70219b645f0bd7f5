#pragma once

#include "models/TrophyRoad.h"

// Where so many trophies stand on a road.
namespace game::RoadSteps {

int FirstAbove(const TrophyRoad& road, int trophies);  // the number of steps when none is
// From 0 to 1. Each step has a share of the same length, and is reached in its middle.
float SliderPosition(const TrophyRoad& road, int trophies);
int RankOfStep(const TrophyRoad& road, int index, int rankCount);  // below that count; 0 without ranks
int StepsToRankUp(const TrophyRoad& road, int index);              // from that step on; below 1 behind the last rank
Text Numeral(int steps);                                           // Roman; empty below 1

}  // namespace game::RoadSteps

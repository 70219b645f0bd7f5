#pragma once

#include "backend/protocol/Missions.h"

namespace game {

struct MissionGenerator;

namespace MissionExtensions {

inline bool IsFinished(const tessel::Mission& mission) { return mission.progress >= mission.target; }
float ProgressNormalized(const tessel::Mission& mission);
bool TryGetNumberParameter(const tessel::Mission& mission, int& value, const Text& key, bool printErrors);
bool IsImpossible(const MissionGenerator& generator);  // it asks for a hero or mode that is locked
// Not if the day's gift is taken, no hero has a level left, or for friends where there are none.
bool CanBeDoneNow(const Text& tracker);

}  // namespace MissionExtensions

}  // namespace game

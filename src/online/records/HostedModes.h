#pragma once

#include "backend/local/matches/HostedMode.h"
#include "engine/base/Map.h"

namespace game {

// The modes of this title data in which people can meet: all that have an arena, but for practice.
std::vector<tessel::HostedMode> HostedModes(const Map<Text, Text>& titleData);

}  // namespace game

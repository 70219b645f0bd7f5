#pragma once

#include "engine/base/Text.h"
#include "online/records/MatchTypes.h"

namespace game {

// What a mode counts, within a text; empty where it counts nothing that can be shown.
inline Text PointIcon(GameplayMode mode) {
  switch (mode) {
    case GameplayMode::Brawl:
      return "<sprite name=star>";
    case GameplayMode::Chicken:
      return "<sprite name=chicken>";
    case GameplayMode::Crown:
      return "<sprite name=crown>";
    case GameplayMode::Football:
      return "<sprite name=football>";
    default:
      return "";
  }
}

}  // namespace game

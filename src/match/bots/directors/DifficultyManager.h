#pragma once

#include "online/records/AI_Settings.h"

namespace game {

class AI_Controller;

// Hands out how bots of each difficulty play.
struct DifficultyManager {
  static bool AssignSettings(AI_Controller& ai);  // whether they are others now
};

}  // namespace game

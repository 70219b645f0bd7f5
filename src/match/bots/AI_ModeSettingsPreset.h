#pragma once

#include "foundation/core/AutorefMono.h"
#include "online/records/AI_Settings.h"

namespace game {

// How bots play a mode when the title data say nothing of it.
class AI_ModeSettingsPreset : public AutorefMono {
  DESCRIBED(AI_ModeSettingsPreset, AutorefMono)

 public:
  FIELD(settings, AI_ModeSettings);
};

}  // namespace game

#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "online/records/AI_Settings.h"

namespace game {

// How bots play a mode when the title data say nothing of it.
class AI_ModeSettingsPreset : public Component {
  DESCRIBED(AI_ModeSettingsPreset, Component)

 public:
  FIELD(settings, AI_ModeSettings);
};

}  // namespace game

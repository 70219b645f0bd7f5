/*
 * Gathers the graphics, sound and other settings as modules of one singleton, which sets them up
 * and tears them down together.
 */
#pragma once

#include "foundation/core/MonoSingleton.h"
#include "services/ProfanityFilter.h"
#include "ui/settings/GraphicsSettings.h"
#include "ui/settings/OtherSettings.h"
#include "ui/settings/SoundSettings.h"

namespace game::GameTools {

// What the player's device is asked for while a scene runs.
class GameSettings : public MonoSingleton<GameSettings> {
  DESCRIBED(GameSettings, MonoSingleton<GameSettings>)

 public:
  GraphicsSettings& Graphics() { return m_graphics; }
  SoundSettings& Sound() { return m_sound; }
  OtherSettings& Other() { return m_other; }
  // Static, so code can reach it through the class without an instance of the settings.
  static inline PerWorld<services::ProfanityFilter> BadWordFilter;

  void OnFirstFrame() override;
  void OnDestroying() override;

 private:
  FIELD(m_graphics, GraphicsSettings);
  FIELD(m_sound, SoundSettings);
  FIELD(m_other, OtherSettings);
};

}  // namespace game::GameTools

/*
 * Declares a module of GameSettings with a single setting, the screen's sleep timeout.
 */
#pragma once

#include "foundation/core/ModuleBase.h"

namespace game::GameTools {

class GameSettings;

class OtherSettings : public ModuleBase<GameSettings> {
  DESCRIBED(OtherSettings, ModuleBase<GameSettings>)

 public:
  static OtherSettings& Inst();

  static int ScreenSleepTimeout();
  static void SetScreenSleepTimeout(int seconds);

 private:
  // Hands the configured timeout to Screen at startup, not only when somebody changes it.
  void OnInitialize() override { SetScreenSleepTimeout(m_ScreenSleepTimeout); }

  FIELD(m_ScreenSleepTimeout, int) = -2;  // as the device wants; -1: never
};

}  // namespace game::GameTools

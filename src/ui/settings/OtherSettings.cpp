/*
 * Keeps the screen's sleep timeout in the module's field and passes each new value on to Screen,
 * reaching the module through the GameSettings singleton.
 */
#include "ui/settings/OtherSettings.h"

#include "engine/graphics/Screen.h"
#include "ui/settings/GameSettings.h"

namespace game::GameTools {

REGISTER(OtherSettings);

OtherSettings& OtherSettings::Inst() { return GameSettings::Inst()->Other(); }

int OtherSettings::ScreenSleepTimeout() { return Inst().m_ScreenSleepTimeout; }

void OtherSettings::SetScreenSleepTimeout(int seconds) {
  Inst().m_ScreenSleepTimeout = seconds;
  Screen::SetSleepTimeout(seconds);
}

}  // namespace game::GameTools

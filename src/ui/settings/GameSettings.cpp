/*
 * Sets up the graphics, sound and other modules on the first frame, with this object as their
 * owner, and destroys them along with it.
 */
#include "ui/settings/GameSettings.h"

#include "engine/input/Haptics.h"

namespace game::GameTools {

REGISTER(GameSettings);

void GameSettings::OnFirstFrame() {
  m_graphics.SetUp(this);
  m_sound.SetUp(this);
  m_other.SetUp(this);
  Haptics::Initialize();
  Haptics::SetFallback(HapticPreset::HeavyImpact);
}

void GameSettings::OnDestroying() {
  MonoSingleton::OnDestroying();
  m_graphics.Destroy();
  m_sound.Destroy();
  m_other.Destroy();
}

}  // namespace game::GameTools

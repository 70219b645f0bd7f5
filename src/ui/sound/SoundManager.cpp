#include "ui/sound/SoundManager.h"

namespace game {

REGISTER(SoundManager);

SoundPlayerModule* SoundManager::PlayerOfScene() {
  if (!HasInstanceCheck()) return nullptr;
  SoundPlayerModule& player = Inst()->m_Player;
  if (!player.IsInitialized()) player.SetUp(Inst().Get());  // somebody was created before it
  return &player;
}

}  // namespace game

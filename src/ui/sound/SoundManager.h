#pragma once

#include "foundation/core/MonoSingleton.h"
#include "ui/sound/SoundClipContainer.h"
#include "ui/sound/SoundPlayerModule.h"

namespace game {

// All sound of a scene.
class SoundManager : public MonoSingleton<SoundManager> {
  DESCRIBED(SoundManager, MonoSingleton<SoundManager>)

 public:
  FIELD(clipContainer, Ref<SoundClipContainer>);

  SoundPlayerModule& Player() { return m_Player; }
  static SoundPlayerModule* PlayerOfScene();  // null without a manager

  void OnCreate() override { m_Player.SetUp(this); }

 private:
  FIELD(m_Player, SoundPlayerModule);
};

}  // namespace game

#pragma once

#include "engine/audio/AudioMixer.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

// Silences some of the game's own sound while the player is logged in to voice chat, and keeps the voices as loud as
// the player wants the game.
class VivoxLinker : public Component {
  DESCRIBED(VivoxLinker, Component)

 public:
  FIELD(muteVolumeParams, List<Text>);  // "Music Volume"

  FIELD(mixer, Ref<AudioMixer>);
  FIELD(mixerGroup, Text);  // which of its volumes the voices follow

  void OnFirstFrame() override;
  void OnEachFrame() override;
  void OnDestroying() override;

 private:
  void SetSilent(bool isSilent);

  bool m_IsSilent = false, m_IsNewScene = false;
};

}  // namespace game

#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

// Silences some of the game's own sound while the player is logged in to voice chat.
class VivoxLinker : public Component {
  DESCRIBED(VivoxLinker, Component)

 public:
  FIELD(muteVolumeParams, List<Text>);  // "Music Volume"

  void OnFirstFrame() override;
  void OnDestroying() override;

 private:
  void SetSilent(bool isSilent);

  bool m_IsSilent = false;
};

}  // namespace game

#pragma once

#include "engine/world/Component.h"
#include "match/players/DamageInfo.h"

namespace game {

class PlayerData;

// Lets the player feel what his hero does and suffers.
class FeedbackVibrations : public Component {
  DESCRIBED(FeedbackVibrations, Component)

 public:
  void OnFirstFrame() override;

 private:
  void OnLocalPlayerTookDamage(const Hit& hit);
  void OnPlayerScoreChange(PlayerData* player, float score, float oldScore);
  void OnPlayerDefeated(const Hit& hit);
};

}  // namespace game

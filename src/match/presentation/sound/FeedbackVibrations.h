#pragma once

#include "engine/world/Component.h"
#include "match/hero/DamageInfo.h"

namespace game {

class PlayerData;

// Lets the player feel what his hero does and suffers.
class FeedbackVibrations : public Component {
  DESCRIBED(FeedbackVibrations, Component)

 public:
  void OnFirstFrame() override;

 private:
  void OnLocalPlayerTookDamage(Ref<PlayerData> player, Ref<PlayerData> victim, uint16_t damage, DamageType type,
                               DamageFlags flags);
  void OnPlayerScoreChange(PlayerData* player, float score, float oldScore);
  void OnPlayerDefeated(Ref<PlayerData> aggressor, Ref<PlayerData> victim, DamageType type, DamageFlags flags);
};

}  // namespace game

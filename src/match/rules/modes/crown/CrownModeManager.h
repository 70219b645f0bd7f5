/*
 * Declares the crown mode's tuning values and the timer that spaces its score payments.
 */
#pragma once

#include "match/rules/ModeManagerBase.h"

namespace game {

class CrownObject;

// Points for every second with a crown, which slows its wearer down.
class CrownModeManager : public ModeManagerBase {
  DESCRIBED(CrownModeManager, ModeManagerBase)

 public:
  FIELD(scoreUpdateFreaquency, float) = 1;  // seconds
  // Multiplied by the crown's scorePointMultiplier: 1 here and 2 there pay 2 points each time.
  FIELD(scorePointsPerUpdate, float) = 1;
  // A factor on walking speed: 0.8 leaves 80 percent of it.
  FIELD(crownOwnerSpeedMultiplier, float) = 0.8f;
  FIELD(crownOwnerAISpeedMultiplier, float) = 0.8f;

  game::GameplayMode GameplayMode() const override { return game::GameplayMode::Crown; }
  void OnActive() override;
  void SetStatus(game::MatchStatus status) override;
  void HandOver(PlayerData& former, PlayerData& newcomer) override;

  void OnCreate() override;
  void OnDestroying() override;

 private:
  static void RunSpawner(bool runs);
  void OnCrownOwnerChanged(Ref<PlayerData> owner, Ref<PlayerData> prevOwner, CrownObject* crown);

  // Starting from 0, the first payment is due once game time passes scoreUpdateFreaquency.
  double lastScoreUpdateTimestamp = 0;  // game time
};

}  // namespace game

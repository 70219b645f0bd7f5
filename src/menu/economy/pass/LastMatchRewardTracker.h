#pragma once

#include "engine/world/Component.h"
#include "engine/world/Routine.h"
#include "foundation/core/Engine.h"

namespace game {

class BattlePassKeyParticles;
class KeyTokensVisualizer;
class TrophyRoadTrophyParticles;
class UICollectIntoSlidersFX;

// Back from a match: its keys fly into the pass's bar, then its trophies into the road's.
class LastMatchRewardTracker : public Component {
  DESCRIBED(LastMatchRewardTracker, Component)

 public:
  FIELD(battlePassParticles, Ref<BattlePassKeyParticles>);
  FIELD(trophyRoadParticles, Ref<TrophyRoadTrophyParticles>);
  FIELD(keyTokens, Ref<KeyTokensVisualizer>);  // where both start

  void OnFirstFrame() override { Start(FlyBoth()); }
  void OnDisabled() override { StopRoutines(); }

 private:
  Routine FlyBoth();
  Routine Fly(Ref<UICollectIntoSlidersFX> particles, int count, float wait);

  int m_Waiting = 0;  // flights
};

}  // namespace game

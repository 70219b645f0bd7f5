#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

class UINumericalTextTweener;
struct PlayerReward;

// A match's reward as numbers that count. Each counter's object shows only while it has something to say.
class RewardVisualizerUI : public Component {
  DESCRIBED(RewardVisualizerUI, Component)

 public:
  FIELD(coinsText, Ref<UINumericalTextTweener>);  // content may leave out any of them
  FIELD(gemsText, Ref<UINumericalTextTweener>);
  FIELD(keysText, Ref<UINumericalTextTweener>);
  FIELD(trophiesText, Ref<UINumericalTextTweener>);
  FIELD(keysBoostedText, Ref<UINumericalTextTweener>);  // what the key doubler adds
  FIELD(alwaysActivateGemsObject, bool) = false;
  FIELD(alwaysActivateCoinsObject, bool) = false;
  FIELD(alwaysActivateKeysObject, bool) = false;
  FIELD(alwaysActivateTrophiesObject, bool) = false;

  void Visualize(const PlayerReward& reward);
  RewardVisualizerUI& Clear();

 private:
  void CountKeys(float keys, float bonusKeys);
};

}  // namespace game

#pragma once

#include "match/presentation/hud/score/SideScoreVisualizerUI.h"

namespace engine {
class Image;
}

namespace game {

class CrownObject;
class UINotification;
class UINumericalTextTweener;

// A plate with the score, a bar towards the goal, and the crown while this side wears one.
class ScoreVisualizerUI : public SideScoreVisualizerUI {
  DESCRIBED(ScoreVisualizerUI, SideScoreVisualizerUI)

 public:
  FIELD(sliderFill, Ref<Image>);
  FIELD(crownIco, Ref<Image>);
  FIELD(pop, Ref<UINotification>);  // what the local player has just gained
  FIELD(popTxt, Ref<UINumericalTextTweener>);
  FIELD(whenToUseScorePop, List<GameplayMode>) = List<GameplayMode>::Empty();

  void Initialize() override;

 protected:
  void OnMatchStatusChange(MatchStatus status, MatchStatus old) override;
  void OnScoreChanged(float total, float delta, bool isLocalPlayer) override;

 private:
  void OnCrownOwnerChanged(Ref<PlayerData> newOwner, Ref<PlayerData> oldOwner, CrownObject* crown);
};

}  // namespace game

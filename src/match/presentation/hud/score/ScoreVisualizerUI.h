#pragma once

#include "match/presentation/hud/score/SideScoreVisualizerUI.h"

namespace game {

// A plate with the score and a bar towards the goal.
class ScoreVisualizerUI : public SideScoreVisualizerUI {
  DESCRIBED(ScoreVisualizerUI, SideScoreVisualizerUI)

 public:
  FIELD(sliderFill, Ref<Image>);

 protected:
  void OnMatchStatusChange(MatchStatus status, MatchStatus old) override;
  void OnScoreChanged(float total) override;
};

}  // namespace game

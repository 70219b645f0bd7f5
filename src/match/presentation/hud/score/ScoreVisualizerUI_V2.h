#pragma once

#include "match/presentation/hud/score/SideScoreVisualizerUI.h"

namespace engine {
class Slider;
}

namespace game {

// The score behind the mode's icon, over a bar whose end a marker follows.
class ScoreVisualizerUI_V2 : public SideScoreVisualizerUI {
  DESCRIBED(ScoreVisualizerUI_V2, SideScoreVisualizerUI)

 public:
  FIELD(slider, Ref<Slider>);  // from 0 to 1
  FIELD(useIcons, bool) = true;
  FIELD(disableMoveAlong, bool) = false;
  FIELD(moveAlongRect, Ref<UiRect>);
  FIELD(moveAlongPivot, Ref<UiRect>);  // the slider's handle
  FIELD(minMoveAlongPos, Vector2);
  FIELD(maxMoveAlongPos, Vector2);
  FIELD(scoreFormat, Text) = "{0}";

  void Initialize() override;
  void OnEnabled() override { UpdateMoveAlong(); }

 protected:
  void OnMatchStatusChange(MatchStatus status, MatchStatus old) override;
  void OnScoreChanged(float total) override;

 private:
  void UpdateScoreFormat();
  void UpdateMoveAlong();
  void OnLocalTeamColorRefresh(bool isReversed);
};

}  // namespace game

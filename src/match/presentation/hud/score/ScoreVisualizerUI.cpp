#include "match/presentation/hud/score/ScoreVisualizerUI.h"

#include "engine/base/Format.h"
#include "engine/canvas/Image.h"
#include "foundation/math/MathX.h"

namespace game {

REGISTER(ScoreVisualizerUI);

void ScoreVisualizerUI::OnMatchStatusChange(MatchStatus status, MatchStatus old) {
  SideScoreVisualizerUI::OnMatchStatusChange(status, old);
  Refresh();
}

void ScoreVisualizerUI::OnScoreChanged(float total) {
  int shown = MathX::RoundToInt(total);
  bool hasGoal = style == HUDScoreStyle::CornerSlider || style == HUDScoreStyle::Slider;
  ShowScore(hasGoal ? Format("{0} / {1}", shown, MathX::ToInt(MaxScore())) : ToText(shown), total);
  if (sliderFill) sliderFill->fillAmount = ShareOfGoal(total);
}

}  // namespace game

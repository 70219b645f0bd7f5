/*
 * Turns the total of one side into text and a bar, redrawn on each score change of that side and
 * on each change of match status. Refresh in the parent works out the total and calls
 * OnScoreChanged here, which hands the text back to the parent's ShowScore.
 */
#include "match/presentation/hud/score/ScoreVisualizerUI.h"

#include "engine/base/Format.h"
#include "engine/canvas/Image.h"
#include "foundation/math/MathX.h"
#include "match/rules/ModeManagerBase.h"

namespace game {

REGISTER(ScoreVisualizerUI);

void ScoreVisualizerUI::OnMatchStatusChange(MatchStatus status, MatchStatus old) {
  SideScoreVisualizerUI::OnMatchStatusChange(status, old);
  Refresh();
}

void ScoreVisualizerUI::OnScoreChanged(float total) {
  int shown = MathX::RoundToInt(total);
  // Slider styles put the goal beside the score, as in "7 / 20"; others show "7", behind a flag in
  // a race.
  bool hasGoal = style == HUDScoreStyle::CornerSlider || style == HUDScoreStyle::Slider;
  Ref<ModeManagerBase> match = ModeManagerBase::Inst();
  const Text flag = match && match->GameplayMode() == GameplayMode::Race ? "<sprite name=flag>" : "";
  ShowScore(hasGoal ? Format("{0} / {1}", shown, MathX::ToInt(MaxScore())) : flag + ToText(shown), total);
  if (sliderFill) sliderFill->fillAmount = ShareOfGoal(total);
}

}  // namespace game

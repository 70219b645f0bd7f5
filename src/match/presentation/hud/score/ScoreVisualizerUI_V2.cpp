/*
 * Shows a side's score behind an icon, fills a slider with its share of the goal and pulls a
 * marker along with the slider's handle. A status change rebuilds the format and then refreshes,
 * which comes back to OnScoreChanged with the total.
 */
#include "match/presentation/hud/score/ScoreVisualizerUI_V2.h"

#include "engine/base/Format.h"
#include "engine/canvas/Slider.h"
#include "foundation/math/MathX.h"
#include "match/presentation/hud/score/PointIcon.h"
#include "match/presentation/visuals/LocalTeamColorManager.h"
#include "match/rules/ModeManagerBase.h"

namespace game {

REGISTER(ScoreVisualizerUI_V2);

void ScoreVisualizerUI_V2::Initialize() {
  SideScoreVisualizerUI::Initialize();
  if (slider) slider->SetValue(0);
  UpdateMoveAlong();
  LocalTeamColorManager::OnRefresh->Add(this, &ScoreVisualizerUI_V2::OnLocalTeamColorRefresh);
}

void ScoreVisualizerUI_V2::OnMatchStatusChange(MatchStatus status, MatchStatus old) {
  SideScoreVisualizerUI::OnMatchStatusChange(status, old);
  UpdateScoreFormat();
}

void ScoreVisualizerUI_V2::OnLocalTeamColorRefresh(bool) {
  Ref<ModeManagerBase> manager = ModeManagerBase::Inst();
  if (manager && manager->GameplayMode() == GameplayMode::Brawl) UpdateScoreFormat();
}

void ScoreVisualizerUI_V2::UpdateScoreFormat() {
  if (!useIcons) {
    scoreFormat = "{0}";
  } else if (Ref<ModeManagerBase> manager = ModeManagerBase::Inst()) {
    GameplayMode mode = manager->GameplayMode();
    // Practice borrows the star of Brawl. A mode without an icon keeps the format it had.
    Text icon = PointIcon(mode == GameplayMode::Practice ? GameplayMode::Brawl : mode);
    if (!icon.IsEmpty()) scoreFormat = icon + "{0}";
  }
  Refresh();
}

void ScoreVisualizerUI_V2::OnScoreChanged(float total) {
  ShowScore(Format(scoreFormat, MathX::RoundToInt(total)), total);
  // The slider goes first, since the marker reads where its handle has come to.
  if (slider) slider->SetValue(ShareOfGoal(total));
  UpdateMoveAlong();
}

void ScoreVisualizerUI_V2::UpdateMoveAlong() {
  if (disableMoveAlong || !moveAlongRect) return;
  // Only x is taken from the handle, in world space; the limits are in anchored space, so the
  // position is set, read back and clamped. With limits of -50 and 50, an x of 72 becomes 50.
  Vector3 place = moveAlongRect->Position();
  place.x = moveAlongPivot->Position().x;
  moveAlongRect->SetPosition(place);
  Vector2 anchored = moveAlongRect->AnchoredPosition();
  anchored.x = std::clamp(anchored.x, minMoveAlongPos.x, maxMoveAlongPos.x);
  moveAlongRect->SetAnchoredPosition(anchored);
}

}  // namespace game

/*
 * Keeps one side's score on the HUD up to date. A player's score change is dropped unless he
 * counts for this side; otherwise the side's new total goes to the base class through
 * OnScoreChanged. ShowScore writes the text and remembers the total, so that the next one can be
 * told from it. A change of the countdown lights up the extra parts if this side is winning at
 * that moment.
 */
#include "match/presentation/hud/SideScoreVisualizerUI.h"

#include "engine/world/Object.h"
#include "match/rules/MatchResult.h"
#include "match/rules/ModeEventsBase.h"
#include "match/rules/ModeManagerBase.h"
#include "match/rules/PlayerData.h"
#include "match/rules/Teams.h"
#include "ui/localization/LocalizationOrder.h"

namespace game {

REGISTER(SideScoreVisualizerUI);

void SideScoreVisualizerUI::Initialize() {
  ScoreVisualizerUIBase::Initialize();
  ModeEventsBase::OnPlayerScoreChange->Add(this, &SideScoreVisualizerUI::OnPlayerScoreChange);
  ModeEventsBase::OnTargetScoreCoundownChange->Add(this, &SideScoreVisualizerUI::OnTargetScoreCoundownChange);
}

// targetID holds a team's id in team play and a player's net id otherwise, so it must be set to
// suit gameplayType.
bool SideScoreVisualizerUI::IsOwn(const PlayerData& player) const {
  return int(gameplayType == GameplayType::Team ? player.TeamID() : player.NetId()) == targetID;
}

void SideScoreVisualizerUI::OnPlayerScoreChange(PlayerData* player, float score, float oldScore) {
  if (!ModeManagerBase::HasInstance() || !IsOwn(*player)) return;
  // In team play the total is the whole team's, yet the difference passed on is the one player's:
  // if he goes from 2 to 3 in a team that now has 7, the base gets 7 and 1.
  float total =
      gameplayType == GameplayType::Team ? Teams::GetTeam(player->TeamID())->GetTotalScore() : player->Score();
  OnScoreChanged(total, score - oldScore, player->IsControlledLocally());
}

void SideScoreVisualizerUI::ShowScore(const Text& text, float total) {
  scoreText->SetTextValue(LocalizationOrder::FixOrder(text));
  // Score is still the former total here, so it may be overwritten only afterwards. An equal or
  // lower total changes the text without the punch.
  if (total > Score) scorePunchAnimation->Restart();
  Score = total;
}

void SideScoreVisualizerUI::OnTargetScoreCoundownChange(double timestamp) {
  Ref<ModeManagerBase> manager = ModeManagerBase::Inst();
  // The manager is tested first, because GetWinnerID gets it dereferenced. A timestamp of
  // kNoDeadline or more means that no countdown runs, which switches the parts off.
  bool isLeading =
      manager && timestamp < ModeManagerBase::kNoDeadline && GameplayUtility::GetWinnerID(*manager) == targetID;
  for (const Ref<UiRect>& part : enableOnCountdown) part->GetObject()->SetActive(isLeading);
  for (const Ref<TweenAnimation>& animation : onCountdownAnimations)
    isLeading ? animation->Restart() : animation->Pause();
}

}  // namespace game

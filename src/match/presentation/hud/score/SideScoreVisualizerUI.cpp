#include "match/presentation/hud/score/SideScoreVisualizerUI.h"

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

bool SideScoreVisualizerUI::IsOwn(const PlayerData& player) const {
  return int(gameplayType == GameplayType::Team ? player.TeamID() : player.NetId()) == targetID;
}

void SideScoreVisualizerUI::OnPlayerScoreChange(PlayerData* player, float score, float oldScore) {
  if (ModeManagerBase::HasInstance() && IsOwn(*player))
    OnScoreChanged(Total(), score - oldScore, player->IsControlledLocally());
}

void SideScoreVisualizerUI::Refresh() {
  if (ModeManagerBase::HasInstance()) OnScoreChanged(Total(), 0, false);
}

float SideScoreVisualizerUI::Total() const {
  if (gameplayType == GameplayType::Team) {
    const Shared<Team>* team = Teams::Dict->Find(uint8_t(targetID));
    return team ? (*team)->GetTotalScore() : 0;
  }
  Ref<PlayerData> player = PlayerData::Find(uint32_t(targetID));
  return player ? player->Score() : 0;
}

void SideScoreVisualizerUI::ShowScore(const Text& text, float total) {
  scoreText->SetTextValue(LocalizationOrder::FixOrder(text));
  if (total > Score) scorePunchAnimation->Restart();
  Score = total;
}

void SideScoreVisualizerUI::OnTargetScoreCoundownChange(double timestamp) {
  Ref<ModeManagerBase> manager = ModeManagerBase::Inst();
  bool isLeading =
      manager && timestamp < ModeManagerBase::kNoDeadline && GameplayUtility::GetWinnerID(*manager) == targetID;
  for (const Ref<UiRect>& part : enableOnCountdown) part->GetObject()->SetActive(isLeading);
  for (const Ref<TweenAnimation>& animation : onCountdownAnimations)
    isLeading ? animation->Restart() : animation->Pause();
}

}  // namespace game

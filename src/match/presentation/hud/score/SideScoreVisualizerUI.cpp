/*
 * Follows the score of one team or one player and leaves its look to subclasses. A score event is
 * checked for its side, may raise the pop with the local player's gain, and then goes through
 * Refresh and the subclass's OnScoreChanged to ShowScore. The same class shows the crown and runs
 * the countdown effects. The total is read afresh each time, so Refresh can be called at any
 * moment.
 */
#include "match/presentation/hud/score/SideScoreVisualizerUI.h"

#include "engine/canvas/Image.h"
#include "engine/world/Object.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/PlayerData.h"
#include "match/players/Teams.h"
#include "match/rules/MatchResult.h"
#include "match/rules/ModeManagerBase.h"
#include "match/rules/modes/crown/CrownModeEvents.h"
#include "match/rules/modes/crown/CrownObject.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/numbers/UINumericalTextTweener.h"
#include "ui/windows/UINotification.h"

namespace game {

REGISTER(SideScoreVisualizerUI);

void SideScoreVisualizerUI::Initialize() {
  ScoreVisualizerUIBase::Initialize();
  ModeEventsBase::OnPlayerScoreChange->Add(this, &SideScoreVisualizerUI::OnPlayerScoreChange);
  ModeEventsBase::OnTargetScoreCoundownChange->Add(this, &SideScoreVisualizerUI::OnTargetScoreCoundownChange);
  CrownModeEvents::OnCrownOwnerChanged->Add(this,
                                            [this](Ref<PlayerData>, Ref<PlayerData>, CrownObject*) { ShowCrown(); });
}

bool SideScoreVisualizerUI::IsOwn(const PlayerData& player) const {
  // The same number is a team's id in team play and a network id otherwise.
  return int(gameplayType == GameplayType::Team ? player.TeamID() : player.NetId()) == targetID;
}

void SideScoreVisualizerUI::OnPlayerScoreChange(PlayerData* player, float score, float oldScore) {
  if (!ModeManagerBase::HasInstance() || !IsOwn(*player)) return;
  if (player->IsControlledLocally()) ShowGain(score - oldScore);
  Refresh();
}

void SideScoreVisualizerUI::ShowGain(float delta) {
  // Tiny changes are dropped, and an empty list of modes means no pop at all.
  if (std::abs(delta) <= 0.01f || !whenToUseScorePop.Contains(ModeManagerBase::Inst()->GameplayMode())) return;
  // Read before Show makes it visible. A gain of 2 while 3 is still on screen gives 5; after it
  // has gone, it gives 2.
  bool isRunning = !pop || pop->Element()->IsVisible();  // then gains pile up
  if (!isRunning) pop->Show();
  popTxt->SetValue(isRunning ? popTxt->Value() + delta : delta, true);
}

void SideScoreVisualizerUI::ShowCrown() {
  if (!crownIco) return;
  bool isWorn = false;
  // There can be several crowns, so one worn by this side is enough.
  for (CrownObject& crown : *CrownObject::Spawned)
    if (Ref<PlayerData> owner = PlayerData::Find(crown.OwnerId())) isWorn |= IsOwn(*owner);
  crownIco->GetObject()->SetActive(isWorn);
}

void SideScoreVisualizerUI::Refresh() {
  if (ModeManagerBase::HasInstance()) OnScoreChanged(Total());
  ShowCrown();
}

float SideScoreVisualizerUI::Total() const {
  if (gameplayType == GameplayType::Team) {
    const Shared<Team>* team = Teams::Dict->Find(uint8_t(targetID));
    // A side that has no team or record yet counts as 0.
    return team ? (*team)->GetTotalScore() : 0;
  }
  Ref<PlayerData> player = PlayerData::Find(uint32_t(targetID));
  return player ? player->Score() : 0;
}

void SideScoreVisualizerUI::ShowScore(const Text& text, float total) {
  scoreText->SetTextValue(LocalizationOrder::FixOrder(text));
  // Compared before Score is overwritten: going from 10 to 12 punches, a refresh at 12 or a fall
  // to 9 doesn't.
  if (total > Score) scorePunchAnimation->Restart();
  Score = total;
}

void SideScoreVisualizerUI::OnTargetScoreCoundownChange(double timestamp) {
  Ref<ModeManagerBase> manager = ModeManagerBase::Inst();
  // Without a deadline nobody leads, so the same call also switches the effects off.
  bool isLeading =
      manager && timestamp < ModeManagerBase::kNoDeadline && GameplayUtility::GetWinnerID(*manager) == targetID;
  for (const Ref<UiRect>& part : enableOnCountdown) part->GetObject()->SetActive(isLeading);
  for (const Ref<TweenAnimation>& animation : onCountdownAnimations)
    isLeading ? animation->Restart() : animation->Pause();
}

}  // namespace game

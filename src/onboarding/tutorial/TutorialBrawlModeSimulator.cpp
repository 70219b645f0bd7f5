/*
 * Gives out brawl points for knock-outs and kills and shows them, by listening to the global mode
 * events. Two handlers change the attacker's score; a third reacts to score changes of any origin
 * and updates the interface. The brawl manager is read only for its point values, while the match
 * runs under another mode.
 */
#include "onboarding/tutorial/TutorialBrawlModeSimulator.h"

#include "engine/canvas/UiRect.h"
#include "match/hero/Hero.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/PlayerData.h"
#include "match/players/Players.h"
#include "match/presentation/camera/SuperCoolEffect.h"
#include "match/presentation/hud/GameUI.h"
#include "match/presentation/hud/GameplayUI.h"
#include "match/presentation/hud/notices/GameplayTextNotificationsUI.h"
#include "match/presentation/hud/score/ScoreVisualizerUI_V2.h"
#include "match/presentation/hud/status/PlayerStatusDetailsUI.h"
#include "match/rules/modes/brawl/BrawlModeManager.h"
#include "match/rules/modes/brawl/BrawlPointObject.h"

namespace game {

REGISTER(TutorialBrawlModeSimulator);

namespace {

void Announce(float gain) {
  Text text = "+";
  // One star for each point, rounded to the nearest: a gain of 2 gives a plus and two stars.
  for (long stars = std::lrint(gain); stars > 0; --stars) text += "<sprite name=star>";
  GameUI::Inst()->gameplayUI->textNotifications->ShowScoredNotification(text, 1.5f,
                                                                        SuperCoolEffect::Inst()->effectDuration);
}

}  // namespace

void TutorialBrawlModeSimulator::OnCreate() {
  ModeEventsBase::OnPlayerKnockedOut->Add(this, &TutorialBrawlModeSimulator::OnPlayerKnockedOut);
  ModeEventsBase::OnPlayerKilled->Add(this, &TutorialBrawlModeSimulator::OnPlayerKilled);
  ModeEventsBase::OnPlayerScoreChange->Add(this, &TutorialBrawlModeSimulator::OnPlayerScoreChange);
}

// The mode manager may come later than this component, so it looks again each frame until there is
// one.
Routine TutorialBrawlModeSimulator::SetTarget() {
  while (!ModeManagerBase::HasInstance()) co_await NextFrame();
  ModeManagerBase::Inst()->SetMaxTeamScore(10);
}

void TutorialBrawlModeSimulator::OnPlayerKnockedOut(const Hit& hit) {
  // Without an attacker nobody scores.
  if (hit.attacker) hit.attacker->SetScore(hit.attacker->Score() + brawlManager->knockOutScorePoints);
}

void TutorialBrawlModeSimulator::OnPlayerKilled(const Hit& hit) {
  if (hit.attacker) hit.attacker->SetScore(hit.attacker->Score() + brawlManager->killScorePoints);
  // The victim spills its points even when nobody is credited with the kill.
  SpawnPoints(&*hit.victim);
}

void TutorialBrawlModeSimulator::SpawnPoints(PlayerData* player) {
  // The largest int as the most, so that in practice no number of points is cut off.
  BrawlModeManager::Spill(player, {.point = pointObject, .most = std::numeric_limits<int>::max(), .dropHeight = 4});
}

// When the tutorial is left, the interface is gone before the scores are reset.
void TutorialBrawlModeSimulator::OnPlayerScoreChange(PlayerData* player, float score, float oldScore) {
  // Comes before the check for the local player, because the bots' heroes show their scores too.
  UpdatePlayerUI(player);
  if (!player->IsControlledLocally() || !blueTeamScoreUI) return;
  // A loss is not announced, but it still reaches the loop below: with a goal of 10 the parts come
  // on at 10 and go off again at 9.
  if (score > oldScore) Announce(score - oldScore);
  for (const Ref<UiRect>& part : blueTeamScoreUI->enableOnCountdown)
    part->GetObject()->SetActive(player->Score() >= float(pointsToCollect));
}

void TutorialBrawlModeSimulator::UpdatePlayerUI(PlayerData* player) {
  // A player may be without a hero, or the hero without this display; then there is nothing to
  // update.
  if (Hero* hero = HeroOf(player))
    if (Ref<PlayerStatusDetailsUI> details = hero->GetInChildren<PlayerStatusDetailsUI>())
      details->OnPlayerScoreChange(player, player->Score(), player->Score());
}

}  // namespace game

/*
 * Runs the player's first three matches, each with a preferred arena. The first two also set a
 * match result modifier that raises his own reward, so that the first trophy road item and then
 * the first battle pass tier come within reach of the claim scenarios. A modifier takes itself out
 * when it runs and so serves one result. The steps finish by the number of finished matches, or by
 * trophies if skipping is on.
 */
#include "onboarding/steps/scenarios/MatchScenarios.h"

#include "match/players/PlayerData.h"
#include "match/rules/MatchResult.h"
#include "match/rules/ModeManagerBase.h"
#include "match/rules/history/MatchEventsHistory.h"
#include "match/session/MatchHost.h"
#include "menu/shell/MenuManager.h"
#include "menu/social/play/PlayButton.h"
#include "models/TrophyRoad.h"
#include "onboarding/steps/FTUEManager.h"
#include "onboarding/steps/scenarios/ClaimScenarios.h"
#include "onboarding/steps/scenarios/FirstHeroScenarios.h"
#include "onboarding/steps/spotlight/UITutorialManager.h"
#include "onboarding/tutorial/monolog/TutorialMonolog.h"
#include "online/TesselManager.h"
#include "online/TesselUserInventory.h"
#include "online/data/Title.h"

namespace game {

REGISTER(FTUEPlayFirstMatch);
REGISTER(FTUEPlaySecondMatch);
REGISTER(FTUEPlayThirdMatch);

namespace {

void PreferArena(const Text& sceneId) {
  // The list is replaced, not extended, so the arena of the step before drops out.
  if (MatchHost::HasInstanceCheck()) MatchHost::Inst()->preferredArenas = {sceneId};
}

void RemoveModifier() { *ModeManagerBase::MatchResultModifiers = {}; }

// The pointer leads into the message's own rewards, so a change through it changes the message.
// Null if the local record or its reward is missing.
PlayerReward* FindOwnReward(MatchResultMessage& message) {
  if (Ref<PlayerData> own = GameplayUtility::FindLocalRecord(message))
    for (PlayerReward& reward : message.rewards)
      if (reward.playerId == own->PlayerID()) return &reward;
  Log::Error("FTUE: The match has no reward for the local player");
  return nullptr;
}

// Until he has so much of what the pass's first tier needs.
void TopUpKeys(PlayerReward& reward, float share) {
  std::optional<int> needed = FTUEClaimFirstBattlePassItem::KeysOfFirstTire();
  if (!needed) return Log::Error("FTUE: There is no Battle Pass to win keys for");
  // If the tier needs 100 keys, the share is 0.5 and he owns 20, the target is 50 and the reward
  // becomes at least 30; a reward of 40 stays 40. The cast drops fractions, so half of 25 counts
  // as 12.
  reward.keys = std::max(reward.keys, int(float(*needed) * share) - TesselManager::Inst()->Inventory->Keys.Value);
}

}  // namespace

// ---- The first

bool FTUEPlayFirstMatch::IsFinished() const { return MatchEventsHistory::MatchesFinished > 0 || IsSkippedAbove(0); }

void FTUEPlayFirstMatch::OnBegin() {
  ShowHome();
  Start(SpeakOutsideRooms({this, &FTUEPlayFirstMatch::Announce}));
  PreferArena("HelipadRooftop");
  MenuManager::Inst()->playButton->CreateLocalMatch = true;
  *ModeManagerBase::MatchResultModifiers = &ModifyEnoughToUnlockTheFirstItemInTrophyRoad;
  OnUpdate();
}

void FTUEPlayFirstMatch::Announce() {
  if (Ref<TutorialMonolog> box = PrepareMonolog(TutorialMonolog::TOP_RIGHT_CORNER_ID))
    box->QueueText(playPracticeMatchToUnlockGame.Value())
        .AddCallback(&DespawnMonologs)
        .AddCallback({this, [this] { UITutorialManager::Inst()->Replace(playFirstMatchScnario); }})
        .Play();
}

void FTUEPlayFirstMatch::HideUI() {
  // The tutorial's own HideUI would hide the team's heroes as well, and would go by the tutorial's
  // switch instead of this scenario's.
  if (disableUIElements) manager->tutorialScenario->CoverElements();
}

void FTUEPlayFirstMatch::OnFinish() {
  manager->tutorialScenario->ShowUI();
  RemoveModifier();
  MenuManager::Inst()->playButton->CreateLocalMatch = false;
}

void FTUEPlayFirstMatch::ModifyEnoughToUnlockTheFirstItemInTrophyRoad(MatchResultMessage* message) {
  // Comes before the early return, so a message without a reward for him uses the modifier up too.
  RemoveModifier();
  PlayerReward* reward = FindOwnReward(*message);
  if (!reward) return;
  const int needed = Title::TrophyRoad->Value->items.First()->requiredTrophies;
  // If the item needs 10 trophies and his record has 4, a reward of 3 is raised to 6. A reward
  // that is already larger stays.
  reward->trophies = std::max(reward->trophies, needed - GameplayUtility::FindLocalRecord(*message)->Trophies());
  // Fills up to half of the first tier's keys; the second match's share of 1 brings the rest.
  TopUpKeys(*reward, 0.5f);
}

// ---- The second

bool FTUEPlaySecondMatch::IsFinished() const { return MatchEventsHistory::MatchesFinished > 1 || IsSkippedAbove(15); }

void FTUEPlaySecondMatch::OnBegin() {
  PreferArena("Rooftop");
  *ModeManagerBase::MatchResultModifiers = &ModifyEnoughToUnlockTheFirstItemInBattlePass;
  OnUpdate();
}

void FTUEPlaySecondMatch::OnUpdate() { manager->GetScenario<FTUEClaimFirstTrophyRoadItem>()->HideUI(); }

void FTUEPlaySecondMatch::OnFinish() {
  RemoveModifier();
  // The road scenario's list did the locking and the tutorial's undoes it, so the tutorial's has
  // to contain the road's elements.
  manager->tutorialScenario->ShowUI();
}

void FTUEPlaySecondMatch::ModifyEnoughToUnlockTheFirstItemInBattlePass(MatchResultMessage* message) {
  RemoveModifier();
  if (PlayerReward* reward = FindOwnReward(*message)) TopUpKeys(*reward, 1);
}

// ---- The third

bool FTUEPlayThirdMatch::IsFinished() const { return MatchEventsHistory::MatchesFinished > 2 || IsSkippedAbove(30); }

// Sets no modifier, so this step leaves the match's reward as it comes.
void FTUEPlayThirdMatch::OnBegin() { PreferArena("JurassicDesert"); }

}  // namespace game

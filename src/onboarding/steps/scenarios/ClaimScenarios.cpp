/*
 * Makes the player claim his first trophy road reward and, later, his first battle pass reward.
 * OnBegin looks for a cell that is ready; LeadTo points the spotlight walk at it and puts handlers
 * of its own on the play and mode buttons, so that a press starts the walk until the claim shows
 * in the player's progress. If no cell is ready, the step waits for a payment under way, or else
 * is skipped. OnFinish gives both buttons their usual handlers back.
 */
#include "onboarding/steps/scenarios/ClaimScenarios.h"

#include "backend/client/modules/Payments.h"
#include "menu/economy/pass/BattlePassItemVisualizer.h"
#include "menu/economy/pass/BattlePassManager.h"
#include "menu/economy/road/TrophyRoadItemVisualizer.h"
#include "menu/economy/road/TrophyRoadManager.h"
#include "menu/shell/MenuManager.h"
#include "menu/social/play/PlayButton.h"
#include "menu/social/play/SelectGameModesButton.h"
#include "onboarding/steps/FTUEManager.h"
#include "onboarding/steps/scenarios/FirstHeroScenarios.h"
#include "onboarding/steps/spotlight/UITutorialManager.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/data/Title.h"

namespace game {

REGISTER(FTUEClaimScenario);
REGISTER(FTUEClaimFirstTrophyRoadItem);
REGISTER(FTUEClaimFirstBattlePassItem);

namespace {

MenuManager& Menu() { return *MenuManager::Inst(); }

// Null as long as there is no user data, which both IsFinished methods take as not finished.
Shared<PlayerInfo> Progress() {
  const Shared<UserDataModel>& data = TesselManager::Inst()->User->Data.Value;
  return data ? data->playerInfo : nullptr;
}

bool IsRewardUnderWay() { return TesselManager::Inst()->Client->Payments->AreUnderWay(); }

// Clearing first leaves the button with this one handler, so a repeated OnBegin cannot stack a
// second. Whatever else listened to this event is dropped as well.
void SetHandler(const Ref<UIButton>& button, const Callback<>& handler) {
  button->onClickKadraEvent.Clear();
  button->onClickKadraEvent.Add(handler);
}

// Goes by the list's order. Null, when no cell is ready, sends OnBegin on to waiting or skipping.
template <class Cell>
const ClaimableVisualizer* FirstReady(const List<Ref<Cell>>& cells) {
  const Ref<Cell>* ready = cells.Find([](const Ref<Cell>& cell) { return cell->ReadyToClaim(); });
  return ready ? ready->Get() : nullptr;
}

}  // namespace

// ---- The buttons

void FTUEClaimScenario::LeadTo(const ClaimableVisualizer& cell) {
  Walk()->PointAtCell(cell.RectTransform(), cell.button);
  SetHandler(Menu().playButton->Button(), {this, &FTUEClaimScenario::OverridePlayButtonClick});
  SetHandler(Menu().selectModeButton->Button(), {this, &FTUEClaimScenario::OverrideEventsButtonClick});
  OnUpdate();
}

// Sets the usual handlers whether or not LeadTo has replaced them, since the step may finish
// without having begun in this menu.
void FTUEClaimScenario::OnFinish() {
  manager->tutorialScenario->ShowUI();
  SetHandler(Menu().playButton->Button(), {Menu().playButton.Get(), &PlayButton::OnClicked});
  SetHandler(Menu().selectModeButton->Button(), {Menu().selectModeButton.Get(), &SelectGameModesButton::OnClicked});
}

void FTUEClaimScenario::OverridePlayButtonClick() {
  if (LetsPass()) Menu().playButton->OnClicked();
}

void FTUEClaimScenario::OverrideEventsButtonClick() {
  if (LetsPass()) Menu().selectModeButton->OnClicked();
}

// True lets the press through to the button's own click. False means that the press has been used
// up for beginning the step again.
bool FTUEClaimScenario::LetsPass() {
  if (IsFinished()) {
    manager->Check();
    return true;
  }
  ShowHome();  // where both walks begin
  OnBegin();   // a new season has other cells, and perhaps nothing to claim yet
  // OnBegin may have gone through Skip, or may be waiting for a payment. The walk starts only if
  // the chain still stands at this step and no payment is pending.
  if (FTUEManager::Index == Index() && !IsRewardUnderWay()) UITutorialManager::Inst()->Replace(Walk());
  return false;
}

// True tells OnBegin to return without skipping. The old routine is stopped first, so repeated
// presses leave one waiter, and OnUpdate locks the menu because LeadTo is not reached.
bool FTUEClaimScenario::AwaitsReward() {
  if (!IsRewardUnderWay()) return false;
  StopRoutines();
  Start(BeginWithReward());
  OnUpdate();
  return true;
}

Routine FTUEClaimScenario::BeginWithReward() {
  co_await Until([] { return !IsRewardUnderWay(); });
  if (!IsFinished()) OnBegin();  // he may have claimed by himself
}

// IsFinished reads this progress, so the step looks claimed while Check runs, and the real value
// goes back afterwards. For the road, 1 passes the test for more than 0; for the pass, 0 passes
// the test for at least 0.
void FTUEClaimScenario::Skip(int& progress, int asIfClaimed) {
  const int real = std::exchange(progress, asIfClaimed);
  Guard(GetName(), [this] { manager->Check(); });
  progress = real;
}

// ---- The road

bool FTUEClaimFirstTrophyRoadItem::IsFinished() const {
  return Progress() && Progress()->trophyRoad->maxRewardClaimedTrophies > 0;
}

void FTUEClaimFirstTrophyRoadItem::OnBegin() {
  TrophyRoadManager& road = *Menu().trophyRoad;
  Guard("the trophy road", [&] { road.Refresh(); });
  if (const ClaimableVisualizer* cell = FirstReady(road.Visualizers)) return LeadTo(*cell);
  if (AwaitsReward()) return;
  Log::Error("FTUE: There is no Trophy Road reward to claim");
  Skip(Progress()->trophyRoad->maxRewardClaimedTrophies, 1);
}

// ---- The pass

std::optional<int> FTUEClaimFirstBattlePassItem::KeysOfFirstTire() {
  // The season has to carry the id in the player's own pass. The test for empty tiers comes before
  // First, which needs an element.
  for (const Shared<BattlePass>& season : Title::BattlePasses->Value)
    if (season && season->id == Progress()->battlePass->battlePassId && !season->tires.IsEmpty())
      return season->tires.First().keys;
  return {};
}

bool FTUEClaimFirstBattlePassItem::IsFinished() const {
  return Progress() && Progress()->battlePass->claimedFreeIdx >= 0;
}

// No cell is ready before he has the first tier's keys.
void FTUEClaimFirstBattlePassItem::OnBegin() {
  if (const ClaimableVisualizer* cell = FirstReady(Menu().battlePass->free)) return LeadTo(*cell);
  if (AwaitsReward()) return;
  Log::Error("FTUE: There is no Battle Pass reward to claim");
  Skip(Progress()->battlePass->claimedFreeIdx, 0);
}

// Goes by the road scenario's disableUIElements as well as its list; this step's own are not
// consulted.
void FTUEClaimFirstBattlePassItem::OnUpdate() { manager->GetScenario<FTUEClaimFirstTrophyRoadItem>()->HideUI(); }

}  // namespace game

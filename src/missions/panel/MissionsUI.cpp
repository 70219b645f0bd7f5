/*
 * Runs the missions screen: it fills a daily and a weekly section with pooled cards, renews
 * containers whose time is up, and carries a claim from the tap to the answer. The missions
 * themselves live in MissionManager's containers, and their update event redraws the list and the
 * notification counts. A claimed mission leaves its container without waiting for the answer and
 * is put back if the claim is refused. Until the trophy road opens missions, the buttons and the
 * manager are switched off.
 */
#include "missions/panel/MissionsUI.h"

#include "backend/client/modules/UserInventory.h"
#include "engine/canvas/Canvas.h"
#include "foundation/time/TaskMaster.h"
#include "menu/economy/rewards/Claims.h"
#include "menu/economy/rewards/RewardDescription.h"
#include "menu/shared/scroll/ScrollRectTween.h"
#include "menu/shared/widgets/TimeVisualizer.h"
#include "menu/shared/widgets/UICollectItemsParticleFX.h"
#include "menu/shell/MenuManager.h"
#include "missions/MissionExtensions.h"
#include "missions/MissionManager.h"
#include "missions/panel/MissionBonusCreator.h"
#include "missions/panel/MissionRerollUI.h"
#include "missions/trackers/TrackMission.h"
#include "models/TitleSettings.h"
#include "models/TrophyRoad.h"
#include "online/Errands.h"
#include "online/GameEvents.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/TesselUserInventory.h"
#include "online/data/Title.h"
#include "ui/core/UIElement.h"
#include "ui/localization/LoKeys.h"
#include "ui/windows/NotificationTagManager.h"
#include "ui/windows/UIPopup.h"

namespace game {

REGISTER(MissionsUI);

using MissionExtensions::IsFinished;

namespace {

// The key must belong to an existing container, as the entry is used without a test.
int CountFinished(const Text& saveKey) {
  return int(std::ranges::count_if(MissionManager::Inst()->Containers[saveKey]->collection->missions,
                                   [](const auto& mission) { return IsFinished(*mission); }));
}

}  // namespace

void MissionsUI::OnInitialize() {
  reroll->SetUp(this);
  dailyBonusCreator->SetUp(this);
  weeklyBonusCreator->SetUp(this);
  // The pool and the bonus creators must be ready before OnMissionsUpdated below, which draws the
  // first list.
  visualizerPool.emplace(cardTemplate);
  MissionContainer::OnCollectionUpdated->Add(this, &MissionsUI::OnMissionsUpdated);
  scrollToWeekly->scrollRect->OnMoved.Add(this, &MissionsUI::OnScrollRectChanged);
  uiElement->onShowKadraEvents.Add(this, &MissionsUI::OnShow);
  for (const Ref<TimeVisualizer>& timer : {dailyTimeVisualizer, weeklyTimeVisualizer})
    timer->OnStopped.Add(this, [this] { TryRegenerate(); });
  // Called by hand to show what is already there; the argument isn't used.
  OnMissionsUpdated({});
  rerollToggle->onStateChanged.Add(this, &MissionsUI::OnRerollToggleChanged);
  Callback<> check(this, &MissionsUI::CheckIfMissionsUnlocked);
  // The road and the user's data may arrive later and in either order. Each change runs the check
  // again, and the direct call at the end covers what is loaded already.
  Title::TrophyRoad->AddListener(check, false);
  TesselManager::Inst()->User->Data.AddListener(check, false);
  check();
}

void MissionsUI::Destroy() {
  MissionContainer::OnCollectionUpdated->Remove({this, &MissionsUI::OnMissionsUpdated});
  // This runs the window's OnHide, which may commit a waiting draw. The panel has stopped
  // listening by then, so that commit doesn't redraw a list that is going away.
  reroll->Destroy();
}

void MissionsUI::CheckIfMissionsUnlocked() {
  const Shared<UserDataModel>& user = TesselManager::Inst()->User->Data.Value;
  // While either half is missing, missions stay closed.
  if (!user || !Title::TrophyRoad->HasValue()) return SetMissionsActivity(false);
  Shared<TrophyRoadRewardItem> gate = Title::TrophyRoad->Value->FindItem("", GD::Unlockables::Missions);
  // What counts is how far rewards have been claimed, not the trophies owned. With a gate at 300,
  // claims up to 299 keep missions closed and 300 opens them. A road without such a gate leaves
  // them open.
  SetMissionsActivity(!gate || user->playerInfo->trophyRoad->maxRewardClaimedTrophies >= gate->requiredTrophies);
}

void MissionsUI::SetMissionsActivity(bool active) {
  for (const Ref<UiRect>& button : buttonMissions) button->GetObject()->SetActive(active);
  MissionManager::Inst()->SetActive(active);
}

// ---- The list

void MissionsUI::OnShow() {
  // The known missions are drawn first, so the screen isn't empty while the refresh is under way.
  Visualize();
  MissionManager::Inst()->Refresh();
  ReplaceImpossible();
  // The new cards must be laid out before scroll positions are read, or the tabs would be set by
  // the old heights.
  Canvas::UpdateNow();
  // Opening the screen needn't move the list, so the tabs are set once without waiting for a
  // scroll event.
  OnScrollRectChanged(scrollToDaily->NormalizedPosition());
  scrollToDaily->Tween(0.2f);
}

void MissionsUI::OnMissionsUpdated(Shared<tessel::MissionCollection>) {
  using enum NotificationTag;
  Visualize();
  NotificationTagManager::UpdateValue(CompletedMissions_Daily, CountFinished(MissionContainer::DAILY_MISSIONS));
  NotificationTagManager::UpdateValue(CompletedMissions_Weekly, CountFinished(MissionContainer::WEEKLY_MISSIONS));
}

bool MissionsUI::TryRegenerate() {
  bool isRegenerated = false;
  // A reset time below 1 means that none is set, and such a container is skipped. The |= doesn't
  // stop at the first success: if the daily missions are renewed, the weekly ones still get their
  // turn.
  for (auto& [key, container] : MissionManager::Inst()->Containers)
    isRegenerated |= container->collection->nextResetUTC >= 1 && container->TryRegenerate();
  if (isRegenerated) ReplaceImpossible();
  return isRegenerated;
}

void MissionsUI::ReplaceImpossible() {
  // Replacing waits for the refresh, so that it works on the missions that came with it.
  MissionManager::Inst()->WhenRefreshed({this, [] {
                                           for (auto& [key, container] : MissionManager::Inst()->Containers)
                                             container->ReplaceImpossible();
                                         }});
}

void MissionsUI::Visualize() {
  if (TryRegenerate()) return;  // which has led here again
  // All cards go back before either section is built, so both can draw on the same pool.
  visualizerPool->ReturnAll();
  CreateVisualizers(MissionContainer::DAILY_MISSIONS, *dailyTimeVisualizer, *dailyStaticTimeVisualizer,
                    *dailyBonusCreator);
  CreateVisualizers(MissionContainer::WEEKLY_MISSIONS, *weeklyTimeVisualizer, *weeklyStaticTimeVisualizer,
                    *weeklyBonusCreator);
}

void MissionsUI::CreateVisualizers(const Text& saveKey, TimeVisualizer& timeVisualizer,
                                   TimeVisualizer& staticTimeVisualizer, MissionBonusCreator& bonusCreator) {
  MissionContainer& container = *MissionManager::Inst()->Containers[saveKey];
  Transform& header = *timeVisualizer.GetTransform()->Parent();
  header.GetObject()->SetActive(!container.collection->missions.IsEmpty());
  // Order on the screen comes from the order of these calls: the header, then the cards, then the
  // bonus block each move to the end, and the weekly section follows the daily one.
  header.MoveToLast();
  for (TimeVisualizer* timer : {&timeVisualizer, &staticTimeVisualizer})
    timer->SetTimerUtc(double(container.collection->nextResetUTC)).StartTask();
  CreateCards(container);

  bool hasOffer = Title::Settings->Ads.Value->bonusMissionsPerDay >= 1;
  bonusCreator.GetObject()->SetActive(hasOffer);
  bonusCreator.GetTransform()->MoveToLast();
  if (hasOffer) bonusCreator.RefreshUI();
}

// The furthest first, and last those that can't be played yet.
void MissionsUI::CreateCards(MissionContainer& container) {
  List<Shared<tessel::Mission>> missions = container.collection->missions;
  // Progress of 0.2, 1 and 0.5 is listed as 1, 0.5, 0.2.
  std::ranges::sort(missions, std::greater(),
                    [](const auto& mission) { return MissionExtensions::ProgressNormalized(*mission); });
  List<Ref<MissionVisualizerExtended>> impossible;
  for (const Shared<tessel::Mission>& mission : missions) {
    MissionVisualizerExtended& card = *visualizerPool->Pop();
    card.GetTransform()->MoveToLast();
    card.Visualize(mission);
    card.GetObject()->SetName(mission->tracker);
    if (card.IsImpossible()) impossible.Add(&card);
  }
  // Locked cards are moved after the loop, in the order they were made, so they stay sorted among
  // themselves. Cards A, B and C with B locked end as A, C, B.
  for (const Ref<MissionVisualizerExtended>& card : impossible) card->GetTransform()->MoveToLast();
}

void MissionsUI::OnScrollRectChanged(Vector2 normalizedPosition) {
  // The position falls as the list scrolls down. The 0.01 allows for a scroll that stops just
  // short: with a target of 0.4, a position of 0.405 counts as weekly and 0.42 as daily.
  bool isWeeklyInView = normalizedPosition.y <= scrollToWeekly->GetTargetNormalizedPosition().y + 0.01f;
  for (const Ref<UiRect>& part : enableOnWeeklyTab) part->GetObject()->SetActive(isWeeklyInView);
  for (const Ref<UiRect>& part : enableOnDailyTab) part->GetObject()->SetActive(!isWeeklyInView);
}

void MissionsUI::OnRerollToggleChanged(ToggleState) {
  // Only the buttons depend on the toggle, so the cards keep their places and the pool isn't
  // touched.
  for (const Ref<MissionVisualizerExtended>& card : visualizerPool->Spawned) card->UpdateRerollButton();
}

// ---- Playing and claiming

void MissionsUI::GoClicked(const MissionVisualizer& card) {
  const int id = card.Mission()->id;
  if (IsFinished(*card.Mission())) return Log::Error("Mission is finished");
  goClickedSFX.Play();
  Manager()->navigationManager.arenaElement->Show();
  // The arena is on screen by now, so a missing tracker is logged and the player can still go on.
  if (Shared<ITrackMission> tracker = MissionManager::Inst()->FindTracker(id))
    tracker->OnGoClicked();
  else
    Log::Error(Format("Unable to find Mission Tracker {0}", id));
}

void MissionsUI::Claim(Shared<tessel::Mission> mission, Vector3 keysFrom) {
  if (!Errands::IsSignedIn()) return UIPopup::Notification()->Clear().SetTitle(LoKeys::NetworkError).Open();
  // Only the id is carried over the wait. The refresh may bring new mission objects or drop this
  // one, so ClaimNow looks it up again.
  MissionManager::Inst()->WhenRefreshed({this, [=, this] { ClaimNow(mission->id, keysFrom); }});
}

// The answer counts after the menu's end, too.
void MissionsUI::ClaimNow(int missionId, Vector3 keysFrom) {
  MissionManager& manager = *MissionManager::Inst();
  Shared<MissionContainer> container = manager.FindContainer(missionId);
  if (!container) return;  // it has been claimed on another device
  Shared<tessel::Mission> mission = container->Find(missionId);
  // Saved missions may bring back one that has been claimed: it is paid no second time.
  tessel::ClaimMissionRewardRequest request{
      .trackerId = mission->tracker, .rewards = Fresh, .receipt = Format("mission {0}", mission->id)};
  for (const Shared<tessel::MissionReward>& reward : mission->rewards)
    request.rewards.Add(Shared<TheoreticalItem>::Make(reward->ToItem()));
  // Only a reward that is a single item of this currency flies. Keys together with a second item
  // go through the processing screen and the reward window instead.
  const bool flies = request.rewards.Count() == 1 && request.rewards[0]->id == GD::Currency::KE;
  // The amount is copied now, because the request is moved away before the delayed frames have
  // passed.
  auto fly = [=, this, keys = flies ? request.rewards[0]->amount : 0] {
    battlePassParticles->Play(keys, Vector2(keysFrom));
  };
  if (flies)
    TaskMaster::AddFrameDelayed({this, fly}, 3);
  else
    Manager()->navigationManager.ShowProcessing(10);

  // The handlers are bound to the manager, and the panel is tested before use. An answer that
  // finds no panel can still report the claim or put the mission back.
  auto onAnswer = [=, panel = Ref(this)](const tessel::ClaimMissionRewardResponse& response) {
    if (panel) panel->OnClaimed(response.claimedItems, flies);
    if (!response.claimedItems.IsEmpty())
      GameEvents::OnMissionRewardClaimed->RaiseGuarded(container->SaveKey, mission->tracker);
  };
  auto onRefused = [=, panel = Ref(this)](const tessel::ErrorResponse&) {
    // A refresh may have brought the mission back in the meantime; without this test it would be
    // listed twice.
    if (!container->Find(mission->id)) container->collection->missions.Add(mission);
    container->Commit();
    if (panel) Claims::End(panel->uiElement);
  };
  TesselManager::Inst()->Client->Inventory->ClaimMissionReward.Insist(std::move(request), {&manager, onAnswer},
                                                                      {&manager, onRefused});
  // The mission goes at once, so that its card can't be tapped for a second claim while the answer
  // is on its way.
  container->collection->missions.RemoveIf([&](const auto& each) { return each->id == mission->id; });
  container->Commit();
}

void MissionsUI::OnClaimed(const List<Shared<TheoreticalItem>>& items, bool haveFlown) {
  // Items that haven't flown are presented in the reward window, which leads back here when it
  // ends. An empty answer skips it and ends in the error toast.
  if (!items.IsEmpty() && !haveFlown)
    return RewardDescription::Create(items)
        .SetSkipSummary(true)
        .SetCallback(Manager()->navigationManager.WayBack(uiElement))
        .Reward();
  Claims::End(uiElement);  // keys fly without a wait, and he may have gone on
  if (items.IsEmpty()) UIPopup::Toast()->Clear().SetTitle(LoKeys::Error).Open();
}

}  // namespace game

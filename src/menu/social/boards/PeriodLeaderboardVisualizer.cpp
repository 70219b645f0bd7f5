/*
 * Adds a choice between the present and the last period to a board, and pays out the last one's
 * reward. The player's own entries for both are fetched apart from the page on show, and their
 * replies, the ticks and several events lead to CheckReadyToClaimRewards. That sets the
 * notification tag and, if the board is in view, opens the offer. Accepting it runs through
 * ClaimRewards and Claim to OnClaimed, while m_IsClaiming holds back further offers. The derived
 * boards supply the tiers, the last claimed version, the tag and the operation.
 */
#include "menu/social/boards/PeriodLeaderboardVisualizer.h"

#include "backend/client/modules/Leaderboards.h"
#include "backend/client/modules/UserInventory.h"
#include "engine/canvas/LayoutGroup.h"
#include "engine/graphics/Sprite.h"
#include "foundation/time/TaskMaster.h"
#include "menu/economy/rewards/Claims.h"
#include "menu/economy/rewards/RewardDescription.h"
#include "menu/economy/rewards/RewardTracker.h"
#include "menu/shared/widgets/TimeVisualizer.h"
#include "menu/shell/MenuManager.h"
#include "menu/social/boards/DailyLeaderboardLabel.h"
#include "menu/social/boards/LeaderboardClient.h"
#include "menu/social/boards/LeaderboardEntryVisualizer.h"
#include "menu/social/boards/LeaderboardManager.h"
#include "menu/social/boards/LeaderboardRewardVisualizer.h"
#include "menu/social/boards/LeaderboardUtility.h"
#include "models/BoardRewards.h"
#include "online/Errands.h"
#include "online/GameEvents.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/data/TesselTime.h"
#include "online/data/Title.h"
#include "ui/core/UIElement.h"
#include "ui/core/UIToggleGroup.h"
#include "ui/localization/LoKeys.h"
#include "ui/windows/UIPopup.h"

namespace game {

REGISTER(PeriodLeaderboardVisualizer);
REGISTER(DailyLeaderboardVisualizer);
REGISTER(MVPLeaderboardVisualizer);

namespace {

constexpr double kTick = 10, kLongestClaim = 10;  // s
constexpr int64_t kAfterReset = 10'000;           // ms
constexpr int kPrevious = -1, kPresent = 0;

using Reply = tessel::GetLeaderboardResponse;

}  // namespace

void PeriodLeaderboardVisualizer::OnSceneStart() {
  LeaderboardVisualizer::OnSceneStart();
  prevToggle->onStateChanged.Add(this, [this](ToggleState state) { OnPeriodChosen(state == ToggleState::On); });
  // Readiness and the offer depend on what is visible, on the period and on the user's data, so a
  // change in one of these checks again.
  uiElement->onShowKadraEvents.Add(this, &PeriodLeaderboardVisualizer::CheckReadyToClaimRewards);
  timeVisualizer->OnStopped.Add(this, &PeriodLeaderboardVisualizer::CheckReadyToClaimRewards);
  TesselManager::Inst()->User->Data.OnUpdated.Add(this, &PeriodLeaderboardVisualizer::CheckReadyToClaimRewards);
}

void PeriodLeaderboardVisualizer::OnSceneReady() {
  // Slots beyond the last tier get null and hide themselves.
  for (int i = 0; i < leaderboardRewardVisualizers.Count(); ++i)
    leaderboardRewardVisualizers[i]->Visualize(i < Tiers().Count() ? &Tiers()[i] : nullptr);
}

void PeriodLeaderboardVisualizer::OnTesselReady() {
  TaskMaster::Inst()->Listeners.AddRepeating(this, kTick, INT_MAX, kTick, Id());
  FetchPlayerEntries();
}

void PeriodLeaderboardVisualizer::OnPeriodChosen(bool isPrevious) {
  // A toggle that changes while the screen is hidden neither switches the period nor fetches.
  if (!LeaderboardManager::Inst().uiElement->IsVisible()) return;
  m_version = isPrevious ? kPrevious : kPresent;
  // The other period may have fewer pages, so it starts from its first.
  currentPage = 0;
  Fetch(false);
}

// ---- The player's own standing

void PeriodLeaderboardVisualizer::FetchPlayerEntries() {
  if (!Errands::IsSignedIn()) return;  // the next tick asks again
  // The two replies may come in either order, so users of the entries must test for each. A failed
  // request leaves the old value, and TaskInvoke asks again while one is missing or the period is
  // over.
  for (int version : {kPrevious, kPresent})
    LeaderboardClient::Backend().GetLeaderboard(OwnEntryRequest(version),
                                                {this, [=, this](const Reply& reply) {
                                                   (version == kPresent ? LatestEntry : PrevEntry) = reply;
                                                   OnPlayerEntryUpdated();
                                                 }});
}

void PeriodLeaderboardVisualizer::OnPlayerEntryUpdated() {
  // The timer runs until ten seconds past the reset, so the check on its stop comes after the
  // period's end.
  if (LatestEntry) timeVisualizer->SetTimerUtc(double(LatestEntry->nextResetUTC + kAfterReset)).StartTask();
  CheckReadyToClaimRewards();
}

void PeriodLeaderboardVisualizer::TaskInvoke() {
  if (!Errands::IsSignedIn()) return;
  // This stays true until a reply brings a later reset, so a failed fetch is repeated with the
  // next tick.
  bool hasEnded = LatestEntry && LatestEntry->nextResetUTC < TesselTime::ServerUtc();
  if (hasEnded || !LatestEntry || !PrevEntry) FetchPlayerEntries();
  if (hasEnded && LeaderboardManager::Inst().Current.Get() == this) LeaderboardManager::Inst().FetchAgain();
  CheckReadyToClaimRewards();
}

void PeriodLeaderboardVisualizer::OnLeaderboardReceived(const Reply& reply) {
  LeaderboardVisualizer::OnLeaderboardReceived(reply);
  // The page may belong to the other period, and must not overwrite the present one's figures
  // then. Only the player's own entry is taken over, since with friends shown the search result
  // holds theirs too. If he isn't in the reply, his former entry stays.
  if (LatestEntry && LatestEntry->version == reply.version) {
    LatestEntry->totalPlayerCount = reply.totalPlayerCount;
    LatestEntry->serverUTC = reply.serverUTC;
    LatestEntry->nextResetUTC = reply.nextResetUTC;
    if (Shared<tessel::LeaderboardEntry> own = LeaderboardUtility::FindOwnEntry(reply))
      LatestEntry->searchResult = {own};
  }
  OnPlayerEntryUpdated();
}

// ---- Rewards

const PeriodLeaderboardVisualizer::Tier* PeriodLeaderboardVisualizer::TierOf(std::optional<int> rank,
                                                                             uint32_t totalPlayerCount) const {
  return rank ? BoardRewards::Of(Tiers(), *rank, totalPlayerCount) : nullptr;
}

void PeriodLeaderboardVisualizer::OnVisualized() {
  // Ranks of the present period can still change, so only the rows of the last one show a reward.
  // The reply is stored before it is drawn, so leaderboard is set here.
  if (m_version != kPrevious) return;
  for (const Ref<LeaderboardEntryVisualizer>& row : LeaderboardManager::Inst().EntrySpawned)
    if (const Tier* tier = TierOf(row->Entry->rank, leaderboard->totalPlayerCount))
      row->SetReward(LeaderboardRewardVisualizer::PictureOf(*tier));
}

void PeriodLeaderboardVisualizer::CheckReadyToClaimRewards() {
  const Shared<UserDataModel>& user = TesselManager::Inst()->User->Data.Value;
  // With 41 as the last claimed version, a ranked entry of version 42 that falls into a tier is
  // ready. Once the player info says 42, it no longer is. The tests for PrevEntry and user must
  // stay in front, as the later ones dereference them.
  m_IsReadyToClaim = PrevEntry && user && LastClaimedVersion(*user->playerInfo) < PrevEntry->version &&
                     TierOf(LeaderboardUtility::OwnRank(PrevEntry), PrevEntry->totalPlayerCount);
  NotificationTagManager::UpdateValue(Tag(), m_IsReadyToClaim);
  // The tag is updated even when the board is out of sight; only the popup waits until it can be
  // seen.
  if (m_IsReadyToClaim && IsInView() && LeaderboardManager::Inst().uiElement->IsVisible() && uiElement->IsVisible())
    OfferReward();
}

bool PeriodLeaderboardVisualizer::IsInView() const { return LeaderboardManager::Inst().Current.Get() == this; }

void PeriodLeaderboardVisualizer::OfferReward() {
  // The main popup is shared, and Clear below would wipe one that is open. A skipped offer isn't
  // lost, as a later check makes it again.
  if (m_IsClaiming || UIPopup::Main()->IsOpen()) return;
  m_Offered = PrevEntry;
  UIPopup::Main()
      ->Clear()
      .AddText("You have a reward to claim.")
      .AddButton(LoKeys::Ok, {this, &PeriodLeaderboardVisualizer::ClaimRewards}, ButtonStyle::Yellow)
      .Open();
}

// One body serves both boards. An Operation needs a TResponse with claimedItems and playerInfo,
// and an Execute that takes the version, rank and percentage. As the template is defined here and
// not in the header, a call from another source file would find no body to link to.
template <class Operation>
void PeriodLeaderboardVisualizer::Claim(Operation& operation) {
  const std::optional<int> rank = LeaderboardUtility::OwnRank(m_Offered);
  if (!rank) return;  // somebody else is signed in by now
  // Unrounded, since rounding could carry a player across the border of a tier: 5.004 would become
  // 5.
  const float percentage = LeaderboardUtility::GetRankPercentage(rank, m_Offered->totalPlayerCount, false);
  auto onReply = [=, this](const typename Operation::TResponse& reply) {
    OnClaimed(reply.claimedItems, reply.playerInfo, *rank, percentage);
  };
  auto onFailed = [this](const tessel::ErrorResponse&) {
    // The entry is still unclaimed, so a later check can offer it again. The player is sent to the
    // main menu only if he is still on the processing screen.
    m_IsClaiming = false;
    NavigationManager& navigation = MenuManager::Inst()->navigationManager;
    if (navigation.IsProcessing()) navigation.ShowMainMenu();  // the board would offer it again at once
  };
  // Set before the screen changes and the request goes out, so that a check in between can't open
  // a second offer.
  m_IsClaiming = true;
  MenuManager::Inst()->navigationManager.ShowProcessing(kLongestClaim);
  operation.Execute({.version = m_Offered->version, .topRank = *rank, .topPercentage = percentage}, {this, onReply},
                    {this, onFailed});
}

void PeriodLeaderboardVisualizer::OnClaimed(const List<Shared<TheoreticalItem>>& items,
                                            const Shared<PlayerInfo>& playerInfo, int rank, float percentage) {
  DataContainer<Shared<UserDataModel>>& user = TesselManager::Inst()->User->Data;
  if (playerInfo) {
    // The new info must be in place before the event, because CheckReadyToClaimRewards listens to
    // it and reads the last claimed version. m_IsClaiming is still set, so that check can't make
    // an offer.
    user.Value->playerInfo = playerInfo;
    user.RaiseOnUpdated();
  }
  const Ref<UIElement>& screen = LeaderboardManager::Inst().uiElement;
  Callback<> showBoards = MenuManager::Inst()->navigationManager.WayBack(screen);
  // A reply without items counts as an error. No reward display follows that could end the claim,
  // so the flag is cleared here.
  if (items.IsEmpty()) {
    Claims::End(screen);
    m_IsClaiming = false;
    return UIPopup::Toast()->Clear().SetTitle(LoKeys::Error).Open();
  }
  // He is asked about the next day's prize once he has seen all of this one.
  auto endClaim = [this] { m_IsClaiming = false; };
  // The flag falls before the boards show, since their show event may check for rewards and
  // OfferReward would still refuse.
  auto end = [=] {
    endClaim();
    showBoards();
  };
  // Runs after the reward display, so it holds its own copy of items. Without a chest the claim
  // ends here. Otherwise the boards return first with the flag still set, and each chest is opened
  // as often as its amount says: an amount of 2 makes two calls. Null items are skipped.
  auto goOn = [=, this] {
    auto isChest = [](const auto& item) { return item && item->itemClass == GD::ItemClass::CHEST; };
    if (!items.Find(isChest)) return end();
    showBoards();
    for (const Shared<TheoreticalItem>& item : items)
      for (int piece = 0; isChest(item) && piece < item->amount; ++piece)
        RewardTracker::OpenChest(item->id, {this, end}, {this, endClaim});
  };
  RewardDescription::Create(items).SetSkipSummary(true).SetCallback({this, goOn}).Reward();
  FetchPlayerEntries();
  GameEvents::OnLeaderboardRewardClaimed->RaiseGuarded(m_name, rank, percentage);
}

// ---- The two of them

const List<DailyLeaderboardVisualizer::Tier>& DailyLeaderboardVisualizer::Tiers() const {
  // Must stay a reference to the stored list, because TierOf returns pointers into it.
  return Title::Settings->Leaderboards.Value->dailyTopRewards;
}

int DailyLeaderboardVisualizer::LastClaimedVersion(const PlayerInfo& info) const {
  return info.lastDailyLeaderboardReward;
}

void DailyLeaderboardVisualizer::ClaimRewards() {
  Claim(TesselManager::Inst()->Client->Inventory->ClaimDailyLeaderboardReward);
}

// The screen opens with it.
bool DailyLeaderboardVisualizer::IsInView() const {
  // Before a view was shown Current is null, and this board alone counts as in view, so its reward
  // can be offered as the screen opens.
  return !LeaderboardManager::Inst().Current || PeriodLeaderboardVisualizer::IsInView();
}

void DailyLeaderboardVisualizer::OnPlayerEntryUpdated() {
  // The base call sets the timer and checks for rewards; without it this board would lose both on
  // a reply.
  PeriodLeaderboardVisualizer::OnPlayerEntryUpdated();
  for (const Ref<DailyLeaderboardLabel>& label : labels) label->Refresh();
}

const List<MVPLeaderboardVisualizer::Tier>& MVPLeaderboardVisualizer::Tiers() const {
  return Title::Settings->Leaderboards.Value->mvpTopRewards;
}

// Kept apart from the daily version, so claiming on one board leaves the other's reward open.
int MVPLeaderboardVisualizer::LastClaimedVersion(const PlayerInfo& info) const { return info.lastMVPLeaderboardReward; }

void MVPLeaderboardVisualizer::ClaimRewards() {
  Claim(TesselManager::Inst()->Client->Inventory->ClaimMVPLeaderboardReward);
}

}  // namespace game

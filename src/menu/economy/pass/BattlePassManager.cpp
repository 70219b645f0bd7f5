/*
 * Builds and runs the screen of the season's pass. New player data or a new key count leads to
 * Refresh, which rebuilds the cells if the season's id has changed and then redraws price, time,
 * progress and the notification count. The two tracks and the row of numbers share the tier's
 * index, which is compared with the progress value and the claimed indexes. A click on a cell goes
 * through Claim to the backend, and OnClaimed handles the answer. While the screen is open, a
 * routine keeps the time current.
 */
#include "menu/economy/pass/BattlePassManager.h"

#include "backend/client/modules/UserInventory.h"
#include "backend/protocol/Accounts.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Slider.h"
#include "menu/economy/pass/BattlePassItemVisualizer.h"
#include "menu/economy/rewards/Claims.h"
#include "menu/economy/shop/ShopManager.h"
#include "menu/shared/purchase/UIPurchaseButton.h"
#include "menu/shared/purchase/UIWatchAdButton.h"
#include "menu/shared/scroll/ScrollRectTween.h"
#include "menu/shared/widgets/SpawnBeside.h"
#include "menu/shell/MenuManager.h"
#include "models/BattlePassTires.h"
#include "models/TitleSettings.h"
#include "online/GameEvents.h"
#include "online/Session.h"
#include "online/TesselManager.h"
#include "online/TesselPresence.h"
#include "online/TesselUserData.h"
#include "online/TesselUserInventory.h"
#include "online/data/TesselTime.h"
#include "online/data/Title.h"
#include "ui/core/UIElement.h"
#include "ui/localization/LocalizationEvents.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/numbers/UINumericalText.h"
#include "ui/windows/NetworkRawImage.h"
#include "ui/windows/NotificationTagManager.h"
#include "ui/windows/UIPopup.h"

namespace game {

REGISTER(BattlePassManager);

namespace {

const LocalizedKey kExtraDescription = "#extra_battle_pass_rewards_description_x";

// Null while the shop or its booster shelf is absent or does not list the pass. ShowPrice then
// leaves the buttons as they are, and a click on them buys nothing.
Shared<StorefrontItem> OfferOfPass() {
  const Shared<ShopStorefront>& shop = Session::User().ShopStorefront.Value;
  if (!shop || !shop->boosters) return nullptr;
  auto found =
      shop->boosters->item.Find([](const auto& item) { return item && item->id == GD::Boosters::PREMIUM_BATTLE_PASS; });
  return found ? *found : nullptr;
}

// With a season go its keys, and what he had reached is given to him and shown once: on the device in his hand. One
// that lies idle hears what he has when he takes it up.
void FetchNextSeason() {
  tessel::CombinedDataParams wanted;
  wanted.userData = true;
  wanted.userInventory = !TesselManager::Inst()->Presence->IsIdle();
  Session::User().FetchCombinedData(wanted);
}

void Refuse(const LocalizedKey& reason) { UIPopup::Notification()->Clear().SetTitle(reason).Open(); }

void OnClaimed(const Ref<UIElement>& screen, bool isPremium, const tessel::ClaimBattlePassItemResponse& response) {
  // The answer's player info is taken in before the claimed index is read below, since the event
  // is to carry the index as it stands after this claim.
  Claims::TakeAnswer(response.playerInfo);
  if (response.claimedItems.IsEmpty()) return Claims::End(screen);
  const BattlePassPlayerProgress& progress = *Session::User().Data.Value->playerInfo->battlePass;
  GameEvents::OnBattlePassItemClaimed->RaiseGuarded(
      isPremium, isPremium ? progress.claimedPremiumIdx : progress.claimedFreeIdx, &response.claimedItems);
  for (const Shared<TheoreticalItem>& item : response.claimedItems)
    if (item) Claims::Present(screen, *item);
}

// Compares left and right edges and ignores height. The whole cell has to fit: in a view from 0 to
// 800, a cell from 750 to 850 is not in view.
bool IsInView(const UiRect& cell, const UiRect& view) {
  auto inner = cell.WorldCorners(), outer = view.WorldCorners();
  return inner[0].x >= outer[0].x && inner[2].x <= outer[2].x;
}

}  // namespace

void BattlePassManager::OnInitialize() {
  // OnInfoUpdated reads the id of the former Progress and ShowPrice its premium flag, so it has to
  // be set before the listeners below are added.
  Progress = Fresh;
  // Kept before ShowColors can overwrite them, as a season without a readable color of its own
  // falls back to these.
  defaultPremiumBgColor = premiumBackground->color;
  defaultFreeBgColor = freeBackground->color;
  progressSlider->OnChanged.Add(this, &BattlePassManager::OnSliderUpdated);
  uiElement->onShowKadraEvents.Add(this, &BattlePassManager::OnShow);
  for (const auto& etalon : {etalonItemPremium, etalonItemPremiumEmpty, etalonItemFree, etalonItemFreeEmpty})
    etalon->GetObject()->SetActive(false);
  sliderNumberEtalon->GetObject()->SetActive(false);
  // The end value here is just a start: ShowProgress sets both ends before it restarts the tween.
  sliderTween =
      Tweens::Value(progressSlider.Get(), &Slider::Value, &Slider::SetValue, 0, 2).Ease(Ease::InOutCubic).Delay(0.25f);
  activateButton->SetCallback({this, &BattlePassManager::OnActivateClicked});
  for (const auto& button : purchaseButtons) button->SetCallback({this, &BattlePassManager::OnActivateClicked});
  boostButton->SetCallback({this, &BattlePassManager::OnBoostKeyTokensClicked});
  // Setting a cell's own target again redraws it in the new language. SetTarget takes its argument
  // by value, so the cell is not assigned from itself.
  LocalizationEvents::OnWordsChanged->Add(this, [this] {
    for (const Track* track : {&free, &premium})
      for (const auto& cell : *track) cell->SetTarget(cell->Target());
  });
  Session::Inventory().Keys.AddListener({this, &BattlePassManager::OnKeysUpdated}, true);
  Session::User().Data.AddListener({this, &BattlePassManager::OnInfoUpdated}, true);
}

void BattlePassManager::Destroy() {
  // The tween works on the slider through a plain pointer, so it has to end before the slider
  // does. The session's listeners are removed only while TesselManager still exists.
  sliderTween.Kill();
  if (!TesselManager::HasInstanceCheck()) return;
  Session::Inventory().Keys.RemoveListener({this, &BattlePassManager::OnKeysUpdated});
  Session::User().Data.RemoveListener({this, &BattlePassManager::OnInfoUpdated});
}

void BattlePassManager::OnInfoUpdated(Shared<UserDataModel> data) {
  if (!data) return;
  // The new progress is in place before anything below runs, and the old id is kept for the
  // comparison. An empty old id means that this is the first data, which does not count as a
  // change of season.
  Text former = std::exchange(Progress, data->playerInfo->battlePass)->battlePassId;
  const bool isAnother = !former.IsEmpty() && former != Progress->battlePassId;
  if (isAnother) {  // whatever has brought word of it
    Session::Inventory().SetCurrencyLocally(Currency::KE, 0);
    FetchNextSeason();
  }
  Refresh();
  if (isAnother) scrollToPosition->Snap(0, 0);
}

// ---- Where the player stands

int BattlePassManager::PlayerKeys() { return Session::Inventory().Keys.Value; }
int BattlePassManager::GetNextTireIndex() const { return BattlePassTires::NextIndex(*Current, PlayerKeys()); }
float BattlePassManager::GetProgressValue() const { return BattlePassTires::ProgressValue(*Current, PlayerKeys()); }
int BattlePassManager::GetKeyCount() const { return BattlePassTires::KeysBeyondReached(*Current, PlayerKeys()); }

// Tells whether he already owns a skin or an emote. For an item of another class the answer is
// false, however many he has, so such a reward stays claimable.
bool BattlePassManager::InventoryContainNonConsumable(const Text& itemId) {
  if (itemId.IsEmpty()) return false;
  Text itemClass = GD::ItemClass::ExtractFromId(itemId);
  return (itemClass == GD::ItemClass::SKIN || itemClass == GD::ItemClass::EMOTE) &&
         Session::Inventory().GetItemAmount(itemId, itemClass) > 0;
}

// Holds at most one cell of each track, the free one first, which is the order in which
// ScrollTarget prefers them.
BattlePassManager::Track BattlePassManager::ReadyCells() const {
  Track ready;
  for (const Track* track : {&free, &premium})
    if (auto cell = track->Find([](const auto& one) { return one->ReadyToClaim(); })) ready.Add(*cell);
  return ready;
}

// Counts what his keys have reached beyond the last claimed tier, not just the one cell that
// ShowTrack marks as ready. With claimedIdx 2 it starts at tier index 3, and with -1 at 0. Empty
// slots and owned skins or emotes are left out.
int BattlePassManager::CountClaimable(const Track& cells, int claimedIdx) const {
  int count = 0;
  for (int i = std::max(claimedIdx + 1, 0); i < cells.Count(); ++i)
    count += cells[i]->HasPicture() && Current->tires[i].keys <= PlayerKeys() &&
             !InventoryContainNonConsumable(cells[i]->ItemId());
  return count;
}

// ---- The season's cells

void BattlePassManager::Construct() {
  const Text& id = Progress->battlePassId;
  // The same season is not built twice, so Refresh may call this as often as it likes. If the
  // title data lacks the season, Current stays null and the next Refresh tries again.
  if (id.IsEmpty() || (Current && Current->id == id)) return;
  Destruct();
  auto season = Title::BattlePasses->Value.Find([&](const auto& one) { return one && one->id == id; });
  if (!season || (*season)->tires.IsEmpty()) return;
  Current = *season;
  // One empty cell per track goes before the first tier and, with extra tiers, one behind the
  // last. They are kept in dummies and not in the tracks, else the tracks' indexes would no longer
  // match the tiers.
  SpawnSpacers();
  for (const BattlePassTire& tire : Current->tires) {
    free.Add(SpawnItemVisualizer(&tire.free, false));
    premium.Add(SpawnItemVisualizer(&tire.premium, true));
    SpawnNumber();
  }
  if (Current->HasExtraTires()) {
    SpawnSpacers();
    dummies.Add(NewObject("num_extra", sliderNumberEtalon->GetTransform()->Parent()));
  }
  // The slider counts in tier indexes, with -1 as the place before the first tier. For 30 tiers it
  // ends at 29, or at 30 if extra tiers follow.
  progressSlider->SetMin(-1);
  progressSlider->SetMax(float(Current->tires.Count() - (Current->HasExtraTires() ? 0 : 1)));
  progressSlider->SetValue(-1);
  activateButton->GetObject()->SetActive(!Progress->isPremium);
}

void BattlePassManager::Destruct() {
  // Current goes first: if the slider reports a change while the cells are being taken down,
  // OnSliderUpdated finds no season and returns.
  Current = nullptr;
  for (const Ref<Object>& dummy : std::exchange(dummies, {})) DestroyNow(dummy);
  for (Track* track : {&premium, &free})
    for (const auto& cell : std::exchange(*track, {})) DestroyNow(cell->GetObject());
  for (const Ref<Image>& number : std::exchange(numbers, {})) DestroyNow(number->GetObject());
  progressSlider->SetValue(0);
}

Ref<BattlePassItemVisualizer> BattlePassManager::SpawnItemVisualizer(const BattlePassRewardItem* target,
                                                                     bool isPremium) {
  // The cell's index is the track's length before it is added, so the caller has to add it to that
  // track right away. The click handler keeps this index for good.
  int index = (isPremium ? premium : free).Count();
  bool isEmpty = !target || target->id.IsEmpty();
  const auto& etalon = isPremium ? (isEmpty ? etalonItemPremiumEmpty : etalonItemPremium)
                                 : (isEmpty ? etalonItemFreeEmpty : etalonItemFree);
  Ref<BattlePassItemVisualizer> cell = SpawnBeside(etalon, Format("item_{0}", index + 1));
  cell->SetTarget(isEmpty ? std::nullopt : std::optional(*target));
  if (cell->button)
    cell->button->onClickKadraEvent.Add(this,
                                        [=, this] { isPremium ? ClaimPremiumItem(index) : ClaimFreeItem(index); });
  return cell;
}

void BattlePassManager::SpawnSpacers() {
  for (bool isPremium : {false, true}) dummies.Add(SpawnItemVisualizer(nullptr, isPremium)->GetObject());
}

void BattlePassManager::SpawnNumber() {
  // The name is made before the number joins the list and the text after it, hence Count() + 1
  // here and Count() below: both give 1 for the first tier.
  Image& number = *numbers.Add(SpawnBeside(sliderNumberEtalon, Format("num_{0}", numbers.Count() + 1)));
  number.sprite = sliderNumberGray;
  number.GetInChildren<LocalizedText>()->SetTextValue(LocalizationOrder::FixOrder(numbers.Count()));
}

// ---- The screen

void BattlePassManager::Refresh() {
  // The order matters: Construct settles Current, on which the rest depends, and FindEnd writes
  // the end of the season that ShowTime then reads. Work that needs the open screen is skipped
  // while it is hidden, but cells and notification count are still brought up to date.
  Construct();
  ShowPrice();
  if (Current && uiElement->IsVisible()) FindEnd();
  ShowTime();
  if (!Current) return NotificationTagManager::UpdateValue(NotificationTag::UnlockedBattlePassItems, 0);
  if (uiElement->IsVisible()) {
    ShowSeason();
    ShowProgress();
  }
  // Called directly because a hidden screen starts no slider tween that would lead here.
  OnSliderUpdated(progressSlider->Value());
  NotificationTagManager::UpdateValue(
      NotificationTag::UnlockedBattlePassItems,
      CountClaimable(free, Progress->claimedFreeIdx) +
          (Progress->isPremium ? CountClaimable(premium, Progress->claimedPremiumIdx) : 0));
  for (const Ref<UiRect>& part : enableOnPremiumLocked) part->GetObject()->SetActive(!Progress->isPremium);
  for (const Ref<UiRect>& part : enableOnPremiumActive) part->GetObject()->SetActive(Progress->isPremium);
  OnUpdated.RaiseGuarded();
  ShowColors();
}

void BattlePassManager::ShowPrice() {
  Shared<StorefrontItem> offer = OfferOfPass();
  if (!offer) return;
  float price = offer->GetPrice(Title::PriceBook->Value.Get());
  // With the premium pass this button disappears, while those below are just made unresponsive.
  activateButton->SetCurrency(offer->storeCurrency).SetPrice(price).GetObject()->SetActive(!Progress->isPremium);
  for (const Ref<UIPurchaseButton>& button : purchaseButtons)
    button->SetCurrency(offer->storeCurrency).SetPrice(price).SetInteractable(!Progress->isPremium);
}

// A season may have several date ranges, and the one that holds the present moment gives the end.
// If none does, the end that came with the player's data stays. The result is written into
// Progress, which is shared with the user data.
void BattlePassManager::FindEnd() {
  int64_t now = TesselTime::ServerUtc();
  if (auto range = Current->timeRanges.Find([&](const BattlePassDateRange& one) { return one.IsIn(now); }))
    Progress->utcValidUntil = range->toUtc;
  else
    Log::Error("Time range is not found!");
}

// The end itself no longer belongs to the season.
bool BattlePassManager::IsOver() const { return TesselTime::ServerUtc() >= Progress->utcValidUntil; }

// Nothing of a season that is over can be claimed or bought.
void BattlePassManager::ShowTime() {
  const bool isOn = Current && !IsOver();
  seasonView->GetObject()->SetActive(isOn);
  noSeasonNote->GetObject()->SetActive(!isOn);
  // Milliseconds are turned into whole seconds before the cast: 90,500 left gives 90.
  seasonEndTimeText->SetValue(float((Progress->utcValidUntil - TesselTime::ServerUtc()) / 1000));
}

// While the screen is open. The answer may be lost, or from a moment before the end by the backend's own clock.
Routine BattlePassManager::LetTimePass() {
  constexpr double kTick = 1, kLongest = 60;
  // In a running season this ticks once a second. If it is over when the screen opens, the waits
  // between requests grow as 1, 2, 4, 8, 16, 32 and then stay at 60 seconds. Once new data moves
  // the end, the pause falls back to 1.
  for (double pause = kTick;; pause = IsOver() ? std::min(2 * pause, kLongest) : kTick) {
    ShowTime();
    if (IsOver()) FetchNextSeason();
    co_await Seconds(pause);
  }
}

// The banner waits until here, since most menus end without anybody seeing it.
void BattlePassManager::ShowSeason() {
  banner->multyUrl = MultyUrl::Create(Current->bannerUrl);
  bool hasBanner = !banner->multyUrl.Url().IsEmpty();
  banner->GetObject()->SetActive(hasBanner);
  hasBanner ? banner->Fetch() : banner->Clear();
  // This starts the extra cell's sequence anew from its first item.
  extraItemsVisualizer->Visualize(*Current);
  Text keys = LocalizationOrder::FixOrder(Current->keysPerExtraTire);
  battlePassExtraText->SetTextValue(Current->HasExtraTires() ? Format(kExtraDescription.Value(), keys) : Text(""));
}

void BattlePassManager::ShowProgress() {
  // Locking clears ticks and ready marks, so this has to come before Refresh calls
  // OnSliderUpdated, which sets them.
  for (const auto& cell : premium) cell->SetLocked(!Progress->isPremium);
  extraItemsVisualizer->SetReadyToClaim(Current->HasExtraTires() &&
                                        PlayerKeys() >= BattlePassTires::KeysOfExtraTire(*Current));
  keyCountText->SetTextValue("<sprite name=key>" + LocalizationOrder::FixOrder(GetKeyCount()));
  // Starting from where the slider stands lets a change of keys in the middle of a run carry on
  // without a jump.
  sliderTween.SetFrom(progressSlider->Value());
  sliderTween.SetTo(GetProgressValue());
  sliderTween.Restart();
  int boost = Title::Settings->Progress.Value->battlePassBoostKeysValue;
  boostButton->GetObject()->SetActive(BattlePassTires::BoostReachesNext(*Current, PlayerKeys(), boost));
}

// Runs for each change that the slider reports. The marks go by the player's real progress and not
// by the slider's value, so they do not wait for the tween.
void BattlePassManager::OnSliderUpdated(float) {
  if (!Current) return;
  ShowTrack(free, Progress->claimedFreeIdx);
  if (Progress->isPremium)
    ShowTrack(premium, Progress->claimedPremiumIdx);
  else
    for (const auto& cell : premium) cell->SetLocked(true);
  float reached = GetProgressValue();
  for (int i = 0; i < numbers.Count(); ++i) {
    bool isOpen = i > Progress->claimedFreeIdx || (Progress->isPremium && i > Progress->claimedPremiumIdx);
    // With progress 3.4, free index 1 claimed and no premium pass, numbers 0 and 1 are blue, 2 and
    // 3 yellow and the rest gray. With the pass, a number turns blue once both tracks are claimed
    // up to it.
    numbers[i]->sprite = reached < float(i) ? sliderNumberGray : isOpen ? sliderNumberYellow : sliderNumberBlue;
  }
  OnUpdated.RaiseGuarded();
}

// Rewards are claimed in order, so one cell is ready at most.
void BattlePassManager::ShowTrack(const Track& cells, int claimedIdx) {
  float reached = GetProgressValue();
  bool hasReady = false;
  for (int i = 0; i < cells.Count(); ++i) {
    if (!cells[i]->HasPicture()) continue;
    // An owned skin or emote counts as claimed, so the ready mark passes on to the next reward.
    // With claimedIdx 1, progress 4.2 and an owned skin at 2, the ready cell is 3, while 4 is
    // reached but has to wait.
    bool isClaimed = i <= claimedIdx || InventoryContainNonConsumable(cells[i]->ItemId());
    cells[i]->SetClaimed(isClaimed).SetReadyToClaim(!isClaimed && !hasReady && reached >= float(i));
    hasReady |= cells[i]->ReadyToClaim();
  }
}

void BattlePassManager::ShowColors() {
  premiumBackground->color = ParseColor(Current->premiumBackgroundColor.View()).value_or(defaultPremiumBgColor);
  freeBackground->color = ParseColor(Current->freeBackgroundColor.View()).value_or(defaultFreeBgColor);
}

void BattlePassManager::OnShow() {
  Refresh();
  // Ends the timer of an earlier show, else two of them would run side by side.
  StopRoutines();
  Start(LetTimePass());
  if (!Current) return;
  // The cells may have been made a moment ago, and ScrollTarget compares their corners, so the
  // layout has to be done first.
  Canvas::UpdateNow();
  Ref<UiRect> target = ScrollTarget(std::exchange(scrollToTarget, false));
  if (!target) return;
  scrollToPosition->targetType = ScrollRectTween::TargetType::Pivot;
  scrollToPosition->targetPivot = target;
  scrollToPosition->Tween(0.5f);
}

// What can be claimed is never left out of view. Else the row stays where the player has left it.
Ref<UiRect> BattlePassManager::ScrollTarget(bool isFirstShow) const {
  List<Ref<UiRect>> ready;
  for (const auto& cell : ReadyCells()) ready.Add(cell->RectTransform());
  if (extraItemsVisualizer->ReadyToClaim()) ready.Add(extraItemsVisualizer->RectTransform());
  const UiRect& view = *scrollToPosition->scrollRect->Get<UiRect>();
  // After the first show, one ready cell in view is enough to leave the row alone, even if others
  // lie outside it.
  if (!isFirstShow && ready.Find([&](const Ref<UiRect>& cell) { return IsInView(*cell, view); })) return {};
  if (!ready.IsEmpty()) return ready.First();
  if (!isFirstShow) return {};
  // On the first show with nothing ready, the row goes to the first free reward still unclaimed,
  // or to the last tier. Last() is valid here because a season in Current has tiers.
  auto open = free.Find([](const auto& cell) { return cell->HasPicture() && !cell->Claimed(); });
  return (open ? *open : free.Last())->RectTransform();
}

// ---- Claiming and buying

void BattlePassManager::ClaimFreeItem(int idx) { Claim(false, idx); }

void BattlePassManager::ClaimPremiumItem(int idx) {
  Session::User().Data.Value->playerInfo->battlePass->isPremium ? Claim(true, idx) : Refuse("#GetPassPassFirst");
}

void BattlePassManager::Claim(bool isPremium, int idx) {
  const BattlePassItemVisualizer& cell = *(isPremium ? premium : free)[idx];
  // The order of the checks decides which reason he is told. What is reached and unclaimed but
  // still not ready can only be waiting for an earlier reward.
  if (cell.Claimed()) return Refuse("Already claimed!");
  if (GetProgressValue() < float(idx)) return Refuse("#GetMoreKeysToUnlock");
  cell.ReadyToClaim() ? ClaimBattlePassItem(isPremium, idx) : Refuse("Claim previous item first.");
}

void BattlePassManager::ClaimBattlePassItem(bool isPremium, std::optional<int> tire) {
  // Captures the screen's reference and not this, so handling the answer uses nothing of the
  // manager.
  auto onClaimed = [screen = uiElement, isPremium](const tessel::ClaimBattlePassItemResponse& response) {
    OnClaimed(screen, isPremium, response);
  };
  Session::Backend().Inventory->ClaimBattlePassItem.Execute(
      {.premium = isPremium, .tire = tire}, {TesselManager::Inst().Get(), onClaimed}, Claims::Begin(uiElement));
}

void BattlePassManager::OnBoostKeyTokensClicked(const tessel::HeldPrice& price) {
  Session::Backend().Inventory->BoostBattlePass.Execute({}, {}, {}, price);
  GameEvents::OnBattlePassBoosted->RaiseGuarded();
}

void BattlePassManager::OnActivateClicked(const tessel::HeldPrice& price) {
  // Looked up again at the click, since the shop may have changed after the price was drawn.
  Shared<StorefrontItem> offer = OfferOfPass();
  if (!offer) return;
  ShopManager::Purchase(GD::StoreShelves::BOOSTER, offer->storeId, {offer}, Claims::Begin(uiElement), price);
}

}  // namespace game

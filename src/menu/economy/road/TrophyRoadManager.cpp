/*
 * Builds the road's screen, keeps it in line with the player's data and handles taps on its
 * rewards. Refresh is the centre: it rebuilds the cells if the road has changed, then redraws
 * claimed states, bar and rank, and has the friends placed a little later. What is claimed hangs
 * on a single number, the highest required trophies claimed so far, so rewards are taken strictly
 * in order. A tap on the first claimable cell sends a claim, whose answer is taken over before the
 * screen is drawn again; a tap elsewhere explains the reward.
 */
#include "menu/economy/road/TrophyRoadManager.h"

#include "backend/client/modules/UserInventory.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/LayoutGroup.h"
#include "engine/canvas/Slider.h"
#include "foundation/time/TaskMaster.h"
#include "match/session/PracticeRoomManager.h"
#include "menu/economy/rewards/Claims.h"
#include "menu/economy/rewards/RewardDescription.h"
#include "menu/economy/road/RoadSteps.h"
#include "menu/economy/road/TrophyRoadFriend.h"
#include "menu/economy/road/TrophyRoadItemVisualizer.h"
#include "menu/shared/popups/UISlideshowTrigger.h"
#include "menu/shared/popups/UIVideoDescriptionPopUp.h"
#include "menu/shared/scroll/ScrollRectTween.h"
#include "menu/shared/widgets/SpawnBeside.h"
#include "menu/shell/MenuManager.h"
#include "menu/social/play/EventsUI.h"
#include "menu/social/play/SelectGameModeVisualizer.h"
#include "online/GameEvents.h"
#include "online/LocalPlayerInfo.h"
#include "online/Session.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/data/Title.h"
#include "online/social/TesselFriends.h"
#include "ui/core/UIElement.h"
#include "ui/localization/LocalizationEvents.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/numbers/GroupedNumber.h"

namespace game {

REGISTER(TrophyRoadItemInfo);
REGISTER(TrophyRoadManager);

namespace {

const TrophyRoad& Road() { return *Title::TrophyRoad->Value; }
int Trophies() { return Session::User().TotalTrophies(); }

// Without user data yet it is 0, so steps that need trophies count as unclaimed.
int ClaimedTrophies() {
  const Shared<UserDataModel>& data = Session::User().Data.Value;
  return data ? data->playerInfo->trophyRoad->maxRewardClaimedTrophies : 0;
}

// The first step counts as a beginning even if the road's list of ranks leaves it out.
bool BeginsRank(int index) { return index == 0 || Road().RankIndexes.Contains(index); }

// The road can be null by the time the answer comes, so the answer is taken and the event raised
// without relying on it.
void OnClaimed(const Ref<TrophyRoadManager>& road, const tessel::ClaimTrophyRoadItemResponse& response) {
  Ref<UIElement> screen = road ? road->uiElement : nullptr;
  Claims::TakeAnswer(response.playerInfo);
  // An answer without an item ends the claim, and no event is raised.
  if (!response.claimedItem) return Claims::End(screen);
  const TrophyRoadRewardItem& step = *response.claimedItem;
  // An item with a class is presented as a normal reward; one without is an unlock, which the road
  // announces itself.
  if (TheoreticalItem item(step.id, step.amount); !item.itemClass.IsEmpty())
    Claims::Present(screen, item);
  else if (road)
    road->OnRewardClaimed(step);
  GameEvents::OnTrophyRoadItemClaimed->RaiseGuarded(&step);
}

void Practise() {
  PracticeRoomManager::LoadScene([] {
    // There may be no menu when this runs, hence the check before the road is opened again.
    if (MenuManager::HasInstanceCheck()) MenuManager::Inst()->trophyRoad->uiElement->Show();
  });
}

}  // namespace

void TrophyRoadManager::OnInitialize() {
  uiElement->onShowKadraEvents.Add(this, &TrophyRoadManager::OnShow);
  // The templates serve only as models for SpawnBeside and must not show up themselves.
  for (Object* model : {smallItemTemplate->GetObject(), bigItemTemplate->GetObject(), friendTemplate->GetObject(),
                        sliderPointTemplate->GetObject()})
    model->SetActive(false);
  scrollRectTween->scrollRect->OnMoved.Add(this, &TrophyRoadManager::OnScroll);
  LocalizationEvents::OnWordsChanged->Add(this, &TrophyRoadManager::WriteSteps);
  Session::User().Data.OnUpdated.Add(this, [this] {  // as after an answer that was lost
    // A hidden road can wait, because OnShow refreshes it.
    if (uiElement->IsVisible()) Refresh();
  });
}

const TrophyRoadItemInfo* TrophyRoadManager::FindInfo(const Text& itemId) const {
  // Null for an id that has no entry, which callers have to check. The pointer leads into Infos
  // and lasts only while that list is unchanged.
  return Infos.Find([&](const TrophyRoadItemInfo& info) { return info.itemId == itemId; });
}

float TrophyRoadManager::GetSliderPosition(int trophyCount) { return RoadSteps::SliderPosition(Road(), trophyCount); }

// Limited by the number of rank names, so the sprite and colour lists indexed with it need at
// least as many entries.
int TrophyRoadManager::RankOf(int index) const { return RoadSteps::RankOfStep(Road(), index, rankTextKeys.Count()); }

Ref<TrophyRoadItemVisualizer> TrophyRoadManager::FirstClaimable() const {
  // Only the first unclaimed step is considered. With steps at 10, 20 and 40, 10 claimed and 45
  // trophies, it is the one at 20, although 40 is reached too; with 15 trophies there is none.
  auto next = Visualizers.Find([](const auto& cell) { return cell->Target()->requiredTrophies > ClaimedTrophies(); });
  return next && (*next)->Target()->requiredTrophies <= Trophies() ? *next : nullptr;
}

// ---- The steps

bool TrophyRoadManager::RebuildIfRequired() {
  auto shows = [](const auto& cell, const auto& step) { return Same(*cell->Target(), *step); };
  // Lengths count as well as contents. While both match, the cells stay, and so do references to
  // them.
  if (std::ranges::equal(Visualizers, Road().items, shows)) return false;
  // The lists are emptied before their objects are destroyed, so neither holds a dead entry in the
  // meantime.
  for (const auto& cell : std::exchange(Visualizers, {})) DestroyNow(cell->GetObject());
  for (const auto& point : std::exchange(Points, {})) DestroyNow(point->GetObject());
  progressSlider->GetTransform()->SetSiblingIndex(0);
  for (int i = 0; const Shared<TrophyRoadRewardItem>& step : Road().items) {
    Visualizers.Add(SpawnBeside(GetTemplate(*step), Format("vis_{0}", i + 1)))->SetTarget(step);
    Points.Add(SpawnBeside(sliderPointTemplate, Format("point_{0}", i + 1)))
        ->SetTrophies(step->requiredTrophies)
        .SetStepsToRankUp(RoadSteps::StepsToRankUp(Road(), i))
        .SetScale(BeginsRank(i) ? 1.15f : 0.8f)
        .SetRankBackground(rankPointRankSprites[RankOf(i)]);
    ++i;
  }
  return true;
}

void TrophyRoadManager::WriteSteps() {
  for (int i = 0; i < Visualizers.Count(); ++i) {
    // Handing a cell its own target again makes it look up its name and write its amount anew.
    Visualizers[i]->SetTarget(Visualizers[i]->Target());
    Points[i]->SetTrophies(Visualizers[i]->Target()->requiredTrophies);
  }
}

Ref<TrophyRoadItemVisualizer> TrophyRoadManager::GetTemplate(const TrophyRoadRewardItem& step) const {
  using namespace GD::Prefix;
  using namespace GD::Chests;
  // Prefixes cover whole families, while the chests are matched by their full id, so any other
  // chest gets the small cell.
  bool isBig = step.id.StartsWith(ABILITY) || step.id.StartsWith(GAME_EVENT) || step.id.StartsWith(UNLOCKABLE) ||
               step.id.StartsWith("h_") || step.id == STEEL || step.id == WOODEN || step.id == GOLDEN;
  return isBig ? bigItemTemplate : smallItemTemplate;
}

void TrophyRoadManager::Refresh() {
  RebuildIfRequired();
  for (Object* part : {progressSlider->GetObject(), viewRankBackground->GetObject()})
    part->SetActive(!Visualizers.IsEmpty());
  // Everything below is about steps, so an empty road stops here with its bar and rank background
  // hidden.
  if (Visualizers.IsEmpty()) return;
  int claimed = ClaimedTrophies();
  ShowSteps(claimed);
  totalTrophyText->SetTextValue(
      Format("<sprite name=trophy>{0}", LocalizationOrder::FixOrder(GroupedNumber(float(Trophies())))));
  progressSlider->SetValue(GetSliderPosition(Trophies()));
  // Markers are placed by the measured size of the bar, so they wait two frames for the layout to
  // settle after a rebuild.
  TaskMaster::AddFrameDelayed({this, &TrophyRoadManager::UpdateFriends}, 2);
  // The rank follows the last claimed step, not the last reached one. With steps at 10, 20 and 40
  // and 20 claimed, FirstAbove gives 2 and the step is 1; with nothing claimed, -1 is raised to 0.
  int currentRank = RankOf(std::max(RoadSteps::FirstAbove(Road(), claimed) - 1, 0));
  rankSliderFill->sprite = rankProgressSprites[currentRank];
  // No rank equals -1, so OnScroll writes label and colour even if the rank is the same as before.
  viewRank = -1;
  OnScroll();
}

void TrophyRoadManager::ShowSteps(int claimedTrophies) {
  Ref<TrophyRoadItemVisualizer> ready = FirstClaimable();
  for (int i = 0; i < Visualizers.Count(); ++i) {
    TrophyRoadItemVisualizer& cell = *Visualizers[i];
    const TrophyRoadItemInfo* info = FindInfo(cell.ItemId());
    bool isClaimed = claimedTrophies >= cell.Target()->requiredTrophies;
    // The order matters: SetReadyToClaim takes the claimed icon away again from the cell that is
    // ready.
    cell.SetInfoButtonActive(info && info->videoClip.IsSet()).SetClaimed(isClaimed).SetReadyToClaim(ready == &cell);
    // An unclaimed cell can be tapped in any case, a claimed one only if it has an info.
    cell.button->SetInteractable(info || !isClaimed);
    // Claimed points fade, except those where a rank begins, which remain as landmarks.
    Points[i]->SetAlpha(isClaimed && !BeginsRank(i) ? 0.6f : 1);
  }
}

void TrophyRoadManager::OnShow() {
  Refresh();
  // Forces the layout now, since the position of a cell just made is read right below.
  Canvas::UpdateNow();
  Ref<TrophyRoadItemVisualizer> ready = FirstClaimable();
  // Opens at the reward that can be claimed, if there is one.
  Vector2 place = ready ? scrollRectTween->WorldToNormalizedPosition(ready->GetTransform()->Position())
                        : scrollRectTween->GetTargetNormalizedPosition();
  scrollRectTween->Snap(place.x, place.y);
  OnScroll();
}

void TrophyRoadManager::OnScroll(Vector2) {
  float label = viewRankLabel->GetTransform()->Position().x;
  // Walks back from the last point to the nearest one left of the label, and stops at 0 if none
  // is. With points at 100, 300 and 500 and the label at 350, it ends at index 1. This needs the
  // points to run from left to right.
  int passed = std::max(Points.Count() - 1, 0);
  while (passed > 0 && Points[passed]->GetTransform()->Position().x >= label) --passed;
  int rank = RankOf(passed);
  // Runs with every movement of the list, so the label is only touched when the rank changes.
  if (std::exchange(viewRank, rank) == rank) return;
  viewRankLabel->SetKey(rankTextKeys[rank]);
  viewRankBackground->color = viewRankColors[rank];
}

// ---- Friends

void TrophyRoadManager::UpdateFriends() {
  if (maxFriendCount <= 0) return;
  List<Text> nearest;
  for (const auto& [id, profile] : Session::Friends().Profiles) nearest.Add(id);
  // The own count is widened to 64 bits, so the difference of two extreme counts can't overflow.
  auto distance = [own = int64_t(Trophies())](const Text& id) {
    return std::abs(TrophyRoadFriend::TrophiesOf(id) - own);
  };
  // The id breaks ties. With 100 trophies of one's own, friends at 90 and 110 are equally far, and
  // without a fixed order they could take turns at the cut below.
  std::ranges::sort(nearest, {}, [&](const Text& id) { return std::pair(distance(id), id.View()); });
  nearest.Resize(std::min(nearest.Count(), maxFriendCount));
  // Remove strikes out those who already have a marker, so only friends in need of a new one are
  // left in the list. With markers for A and B and B and C nearest, A's goes, B's stays and C is
  // left. Going backwards keeps RemoveAt from skipping entries.
  for (int i = Friends.Count() - 1; i >= 0; --i) {
    if (nearest.Remove(Friends[i]->FriendId)) continue;
    DestroyNow(Friends[i]->GetObject());
    Friends.RemoveAt(i);
  }
  for (const Text& id : nearest)
    Friends.Add(SpawnBeside(friendTemplate, "friend_" + id, [&](TrophyRoadFriend& marker) { marker.FriendId = id; }));
  // LineUpFriends relies on this order, as it compares each marker only with its neighbours.
  std::ranges::sort(Friends, {}, [](const auto& marker) { return marker->GetTotalTrophies(); });
  for (int i = 0; i < Friends.Count(); ++i) {
    Friends[i]->GetTransform()->SetSiblingIndex(i);
    // Puts the marker back to where its trophies belong, undoing the shifts of the last line-up,
    // so it has to come before the next one.
    Friends[i]->Refresh();
  }
  LineUpFriends();
}

// Whoever would cover another one stands beside him, away from the player's own place: so those ahead of him are seen
// ahead. The road grows with those who have passed its last step.
void TrophyRoadManager::LineUpFriends() {
  if (Road().items.IsEmpty()) return;
  const float width = friendTemplate->rectTransform->Size().x, own = GetSliderPosition(Trophies());
  auto isBehind = [=](const auto& marker) { return GetSliderPosition(marker->GetTotalTrophies()) < own; };
  std::vector<float> places;
  for (const auto& marker : Friends) places.push_back(marker->rectTransform->AnchoredPosition().x);
  // From the friend just behind the player backwards, each moves left until he clears the next.
  // With a width of 50, places 400, 420 and 600 and the last one ahead, 420 stays and 400 becomes
  // 370. Those ahead are left to the second pass.
  for (auto i = size_t(std::ranges::count_if(Friends, isBehind)); i-- > 0;)
    if (i + 1 < places.size()) places[i] = std::min(places[i], places[i + 1] - width);
  const float end = progressSliderRect->Size().x;
  float least = 0;  // the road's beginning
  // Now from left to right: nobody starts before the road or inside his left neighbour. With a
  // width of 50, places -20 and 30 become 0 and 50.
  for (int i = 0; i < Friends.Count(); ++i) {
    UiRect& place = *Friends[i]->rectTransform;
    place.SetAnchoredPosition({std::max(places[size_t(i)], least), place.AnchoredPosition().y});
    least = place.AnchoredPosition().x + width;
  }
  Padding& around = progressSliderRect->GetInParents<HorizontalGroup>()->padding;
  // Adds only what sticks out beyond the bar. With the bar ending at 1000, a width of 50 and the
  // last marker at 990, that is 1040 - 25 - 1000 = 15; without friends both paddings are equal.
  around.right = around.left + std::max(least - width / 2 - end, 0.f);
  // The bar is drawn in by the same amount, so the added room doesn't lengthen it and move every
  // place measured by its size.
  progressSliderRect->SetOffsetMax({-around.right, progressSliderRect->OffsetMax().y});
}

// ---- Taps

void TrophyRoadManager::OnClicked(const TrophyRoadItemVisualizer& cell) {
  // Worked out at the moment of the tap and compared by identity, so it doesn't depend on what the
  // cell showed last.
  FirstClaimable().Get() == &cell ? ClaimTrophyRoadItem() : Explain(cell);
}

void TrophyRoadManager::Explain(const TrophyRoadItemVisualizer& cell) {
  Text id = cell.ItemId();
  if (id.StartsWith(GD::Prefix::GAME_EVENT)) return ExplainMode(id);
  const TrophyRoadItemInfo* info = FindInfo(id);
  // Without a video there is nothing to explain, and the tap has no effect.
  if (!info || !info->videoClip.IsSet()) return;
  UIVideoDescriptionPopUp& popup = *UIVideoDescriptionPopUp::Main();
  popup.Clear().SetTitle(info->title).AddCloseButtons();
  popup.SetDescription(info->description.Value()).SetStill(stills->GetSprite(id)).SetVideo(info->videoClip);
  if (id.StartsWith("h_")) {
    // Otherwise actions chosen for an ability looked at earlier would come along into the hero's
    // practice.
    PracticeRoomManager::ExtraRagdollActions->Clear();
    *PracticeRoomManager::SelectedHero = id;
    popup.AddButton("Try", &Practise, ButtonStyle::Green);
  } else if (id.StartsWith(GD::Prefix::ABILITY) && !id.EndsWith(GD::RagdollActions::ACTION_REVIVE_TEAMMATES)) {
    *PracticeRoomManager::ExtraRagdollActions = {Text(id.View().substr(GD::Prefix::ABILITY.size()))};
    *PracticeRoomManager::SelectedHero = LocalPlayerInfo::GetSelectedCharacter("");
  }
  popup.Open();
}

void TrophyRoadManager::ExplainMode(const Text& stepId) {
  // The step's id ends with the id of its mode, so the mode's own entry is found by that ending
  // and its slides are reused.
  auto mode = Manager()->eventsUI->visualizers.Find([&](const auto& one) { return stepId.EndsWith(one->gameModeId); });
  Ref<UISlideshowTrigger> slides = mode ? (*mode)->GetInChildren<UISlideshowTrigger>() : nullptr;
  slides ? slides->Invoke() : Log::Error("Unable to find Event Visualizer Info");
}

void TrophyRoadManager::ClaimTrophyRoadItem() {
  // Holds a reference instead of the bare this, because the answer comes later and the road may
  // have gone by then.
  auto onClaimed = [road = Ref(this)](const tessel::ClaimTrophyRoadItemResponse& response) {
    OnClaimed(road, response);
  };
  Ref<TrophyRoadItemVisualizer> cell = FirstClaimable();
  // The step is named by its required trophies, with 0 if none can be claimed. Claims::Begin is an
  // argument here, so it has run before the request starts.
  Session::Backend().Inventory->ClaimTrophyRoadItem.Execute(
      {.requiredTrophies = cell ? cell->Target()->requiredTrophies : 0}, {TesselManager::Inst().Get(), onClaimed},
      Claims::Begin(uiElement));
}

void TrophyRoadManager::OnRewardClaimed(const TrophyRoadRewardItem& step) {
  // Comes before the search below, as it may replace all the cells.
  Refresh();
  auto cell = Visualizers.Find([&](const auto& one) { return one->ItemId() == step.id; });
  const TrophyRoadItemInfo* info = FindInfo(step.id);
  // With nothing to announce, the claim still has to be ended.
  if (!cell || !info) return Claims::End(uiElement);
  UIPopup::Toast()->Clear().SetTitleValue(unlockedKey.Value() + " - " + info->title.Value()).Open();
  // Runs only after the reward has been shown. The cell may have been destroyed by then, so it is
  // kept as a reference and checked.
  auto explain = [this, cell = *cell] {
    UIPopup::Toast()->Close();  // it would cover the explanation's title
    uiElement->Show();
    if (cell) Explain(*cell);
  };
  const NavigationManager& navigation = Manager()->navigationManager;
  RewardDescription unlock{.items = {Shared<TheoreticalItem>::Make(step.id, 1)}};
  // The explanation follows only if the navigation is waiting at this screen; otherwise the reward
  // leads back the way WayBack gives.
  unlock.SetCallback(navigation.IsWaitingAt(*uiElement) ? Callback<>(this, explain) : navigation.WayBack(uiElement))
      .Reward();
}

}  // namespace game

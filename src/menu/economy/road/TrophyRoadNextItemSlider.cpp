/*
 * Shows the way from the last claimed step to the next as a bar, with that step's item and the
 * player's rank. It redraws when the heroes, the user's data or the menu's readiness change, and
 * when it is enabled. Each redraw ends in ShowNextItem, ShowBar and ShowRank, for a road in
 * progress as for a finished one.
 */
#include "menu/economy/road/TrophyRoadNextItemSlider.h"

#include "menu/economy/road/RoadSteps.h"
#include "menu/shell/MenuManager.h"
#include "online/Session.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/TesselUserInventory.h"
#include "online/data/Title.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/numbers/GroupedNumber.h"

namespace game {

REGISTER(TrophyRoadSliderCustomization);
REGISTER(TrophyRoadNextItemSlider);
REGISTER(TrophyRoadTrophyParticles);

namespace {

using Session::User;

}  // namespace

void TrophyRoadNextItemSlider::OnSceneStart() {
  Callback<> refresh{this, [this] { Refresh(); }};
  TesselManager::Inst()->Inventory->Heroes.AddListener(refresh, false);
  User().Data.AddListener(refresh, false);
  MenuManager::IsReady->OnValueUpdated.Add(this, [this](bool isReady) {
    if (isReady) Refresh();
  });
  Refresh();
}

void TrophyRoadNextItemSlider::OnEnabled() {
  // It can be enabled before the title's data is there, and Refresh reads the road from that.
  if (*Title::IsFetched) Refresh();
}

void TrophyRoadNextItemSlider::Refresh() { Refresh(User().TotalTrophies()); }

void TrophyRoadNextItemSlider::Refresh(int totalTrophies) {
  const TrophyRoad& road = *Title::TrophyRoad->Value;
  // Without steps or user data the bar keeps its last look.
  if (road.items.IsEmpty() || !User().Data.HasValue()) return;
  Text trophies = GroupedNumber(float(std::max(totalTrophies, 0)));
  // Counted from what is claimed, so a step that is reached but not claimed stays the goal, with a
  // full bar.
  int next = RoadSteps::FirstAbove(road, User().Data.Value->playerInfo->trophyRoad->maxRewardClaimedTrophies);
  // All steps are claimed: a full bar without an item or a goal, in the look of the last rank.
  if (next == road.items.Count()) {
    ShowNextItem({});
    ShowBar(1, trophies, false);
    return ShowRank(rankCustomization.Count() - 1, 1);
  }
  int from = next > 0 ? road.items[next - 1]->requiredTrophies : 0, to = road.items[next]->requiredTrophies;
  // With 20 claimed and the next step at 40, 30 trophies fill half of it. From 40 on it is full,
  // and the parts for a ready reward appear.
  float fill = InverseLerp(float(from), float(to), float(totalTrophies));
  ShowNextItem(nextItemDisabled ? Text() : road.items[next]->id);
  ShowBar(fill,
          Format("{0}{1}/{2}", prependTrophyIcon ? "<sprite name=trophy>" : "", trophies, GroupedNumber(float(to))),
          fill > 0.999f);
  int reached = std::max(next - 1, 0);
  ShowRank(RoadSteps::RankOfStep(road, reached, rankCustomization.Count()), RoadSteps::StepsToRankUp(road, reached));
}

void TrophyRoadNextItemSlider::ShowNextItem(const Text& id) {
  // One of the two images is shown at most, and an empty id hides both.
  Ref<Image> shown = id.StartsWith("h_") || id.StartsWith("s_") ? nextItemFlippedImage : nextItemImage;
  for (const Ref<Image>& image : {nextItemImage, nextItemFlippedImage})
    image->GetObject()->SetActive(image == shown && !id.IsEmpty());
  shown->sprite = spriteContainer->GetSprite(id);
}

void TrophyRoadNextItemSlider::ShowBar(float fill, const Text& value, bool isReady) {
  fillSliderImage->fillAmount = fill;
  displayValue->SetTextValue(LocalizationOrder::FixOrder(value));
  for (const Ref<UiRect>& part : enableOnReadyToClaim) part->GetObject()->SetActive(isReady);
}

void TrophyRoadNextItemSlider::ShowRank(int rank, int stepsToRankUp) {
  // Not checked here, so the rank has to be a valid index, and the list needs at least one entry.
  const TrophyRoadSliderCustomization& look = rankCustomization[rank];
  rankValue->SetTextValue(RoadSteps::Numeral(stepsToRankUp));
  fillSliderImage->color = look.sliderColor;
  sliderShadow->color = look.sliderShadow;
  rankImage->sprite = look.rankSprite;
}

void TrophyRoadTrophyParticles::UpdateSliders(int delta) {
  // The difference is added for display only; the user's own total stays untouched.
  for (const auto& slider : sliders) slider->Refresh(User().TotalTrophies() + delta);
}

}  // namespace game

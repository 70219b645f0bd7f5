/*
 * Fills a reward cell and its mark on the road from what the manager tells them. SetTarget comes
 * first, since the item's id, name and amount are all taken from the step it stores. The setters
 * return the object itself, so that the manager can chain them. Taps are handed to the manager,
 * which alone decides between claiming and explaining.
 */
#include "menu/economy/road/TrophyRoadItemVisualizer.h"

#include "engine/canvas/CanvasGroup.h"
#include "menu/economy/road/RoadSteps.h"
#include "menu/economy/road/TrophyRoadManager.h"
#include "menu/shell/MenuManager.h"
#include "models/GD.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/numbers/GroupedNumber.h"

namespace game {

REGISTER(TrophyRoadItemVisualizer);
REGISTER(TrophyRoadPoint);

void TrophyRoadItemVisualizer::OnCreate() {
  ClaimableVisualizer::OnCreate();
  button->onClickKadraEvent.Add(this, &TrophyRoadItemVisualizer::OnClick);
}

void TrophyRoadItemVisualizer::OnClick() { MenuManager::Inst()->trophyRoad->OnClicked(*this); }

TrophyRoadItemVisualizer& TrophyRoadItemVisualizer::SetTarget(Shared<TrophyRoadRewardItem> step) {
  m_Target = std::move(step);
  // The target has to be stored by now, as ItemId reads it.
  UpdateItemName();
  ShowItem(m_Target->amount);
  return *this;
}

void TrophyRoadItemVisualizer::UpdateItemName() {
  Text id = ItemId();
  if (id.IsEmpty() || !itemName) return;
  const TrophyRoadItemInfo* info = MenuManager::Inst()->trophyRoad->FindInfo(id);
  // A step without an info or a name gets an empty text here, which also wipes what the cell
  // showed before.
  Text name = info && info->itemName.IsSet() ? info->itemName.Value() : Text("");
  Text category = id.StartsWith("h_")                     ? heroKey.Value()
                  : id.StartsWith(GD::Prefix::ABILITY)    ? abilityKey.Value()
                  : id.StartsWith(GD::Prefix::GAME_EVENT) ? eventKey.Value()
                                                          : Text();
  // The category is only put before a name that exists, so a lone category with its colon is never
  // shown.
  bool hasBoth = !category.IsEmpty() && !name.IsEmpty();
  itemName->SetTextValue(LocalizationOrder::FixOrder(hasBoth ? category + ": " + name : name));
}

TrophyRoadItemVisualizer& TrophyRoadItemVisualizer::SetClaimed(bool isClaimed) {
  Switch(claimedIcon, isClaimed);
  return *this;
}

TrophyRoadItemVisualizer& TrophyRoadItemVisualizer::SetInfoButtonActive(bool isActive) {
  Switch(infoIcon, isActive);
  return *this;
}

TrophyRoadItemVisualizer& TrophyRoadItemVisualizer::SetReadyToClaim(bool isReady) {
  // Claimed and ready exclude each other, and ready wins. Passing false leaves the claimed icon as
  // it is, so a chain has to call SetClaimed before this.
  if (isReady) SetClaimed(false);
  ShowReady(isReady);
  return *this;
}

// ---- Its mark

TrophyRoadPoint& TrophyRoadPoint::SetAlpha(float alpha) {
  canvasGroup->alpha = alpha;
  return *this;
}

TrophyRoadPoint& TrophyRoadPoint::SetTrophies(int trophies) {
  trophyText->SetTextValue(LocalizationOrder::FixOrder(GroupedNumber(float(trophies))));
  return *this;
}

TrophyRoadPoint& TrophyRoadPoint::SetScale(float scale) {
  GetTransform()->SetLocalScale(Vector3(scale));
  return *this;
}

TrophyRoadPoint& TrophyRoadPoint::SetStepsToRankUp(int steps) {
  rankText->SetTextValue(RoadSteps::Numeral(steps));
  return *this;
}

TrophyRoadPoint& TrophyRoadPoint::SetRankBackground(const Ref<Sprite>& sprite) {
  rankBackground->sprite = sprite;
  return *this;
}

}  // namespace game

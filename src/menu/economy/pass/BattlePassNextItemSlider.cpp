/*
 * Shows how far the player's keys have come from the last claimed tier to the next one with a
 * reward. Init hooks the bar to the manager's OnUpdated, so it follows the pass by itself. The
 * particles call Refresh with a shifted key count, which moves the bar without touching the
 * inventory.
 */
#include "menu/economy/pass/BattlePassNextItemSlider.h"

#include "menu/economy/pass/BattlePassItemVisualizer.h"
#include "menu/economy/pass/BattlePassManager.h"
#include "menu/shell/MenuManager.h"
#include "models/BattlePassTires.h"
#include "models/UserDataModel.h"
#include "ui/core/UIElement.h"
#include "ui/localization/LocalizationOrder.h"

namespace game {

REGISTER(BattlePassNextItemSlider);
REGISTER(BattlePassKeyParticles);

namespace {

// From the tier that was claimed last to the next one with a reward.
struct Stretch {
  int claimed, next;
};

// Needs at least one cell. Empty slots and claimed cells are passed over: with index 1 claimed and
// 2 empty, next is 3. At the end of the track it stops at the last cell.
Stretch StretchOf(const BattlePassManager::Track& cells, int claimed) {
  int last = cells.Count() - 1, next = std::clamp(claimed + 1, 0, last);
  while (next < last && (!cells[next]->HasPicture() || cells[next]->Claimed())) ++next;
  return {std::min(claimed, last), next};
}

Stretch NearestStretch(const BattlePassManager& pass) {
  Stretch free = StretchOf(pass.free, pass.Progress->claimedFreeIdx);
  if (!pass.Progress->isPremium) return free;
  Stretch premium = StretchOf(pass.premium, pass.Progress->claimedPremiumIdx);
  // If both tracks lead to the same tier, the free one is taken.
  return premium.next < free.next ? premium : free;
}

}  // namespace

void BattlePassNextItemSlider::Init() {
  // The flag is set before the work, since Refresh calls Init and Init calls Refresh.
  if (std::exchange(inited, true)) return;
  manager = MenuManager::Inst()->battlePass;
  manager->OnUpdated.Add(this, [this] { Refresh(); });
  if (Ref<UIButton> button = Get<UIButton>())
    button->onClickKadraEvent.Add(this, [this] { manager->uiElement->Show(); });
  Refresh();
}

void BattlePassNextItemSlider::Refresh() { Refresh(BattlePassManager::PlayerKeys()); }

void BattlePassNextItemSlider::Refresh(int playerKeys) {
  Init();
  if (!manager->Current) return;
  const BattlePass& season = *manager->Current;
  auto [claimed, next] = NearestStretch(*manager);
  int from = claimed < 0 ? 0 : season.tires[claimed].keys;
  // Behind the last tier the way leads to the extra tier. With 10 keys at the claimed tier, 25 at
  // the next and 16 in hand, the text is 6/15 and the fill 0.4.
  int to = claimed == season.tires.Count() - 1 ? BattlePassTires::KeysOfExtraTire(season) : season.tires[next].keys;
  fillImage->fillAmount = InverseLerp(float(from), float(to), float(playerKeys));
  // A stretch of no length is not ready, however many keys he has.
  bool isReady = playerKeys >= to && to > from;
  if (isReady && !readyText.key.IsEmpty())
    displayValue->SetKey(readyText);
  else
    displayValue->SetTextValue(LocalizationOrder::FixOrder(
        Format("{0}{1}/{2}", prependKeyIcon ? "<sprite name=key>" : "", std::max(playerKeys - from, 0), to - from)));
  if (currentIndexText) currentIndexText->SetTextValue(LocalizationOrder::FixOrder(next));
  if (nextIndexText) nextIndexText->SetTextValue(LocalizationOrder::FixOrder(next + 1));
  for (const Ref<UiRect>& part : enableOnReadyToClaim) part->GetObject()->SetActive(isReady);
}

void BattlePassKeyParticles::UpdateSliders(int deltaKeyValue) {
  for (const auto& slider : sliders) slider->Refresh(BattlePassManager::PlayerKeys() + deltaKeyValue);
}

float BattlePassKeyParticles::FirstFill() const {
  return sliders.IsEmpty() ? 1 : sliders.First()->fillImage->fillAmount;
}

}  // namespace game

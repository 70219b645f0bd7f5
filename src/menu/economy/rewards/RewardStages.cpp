/*
 * Implements the chest, item and summary stages and the backgrounds behind them. Each stage's Next
 * either shows something and waits for the following call, or passes on through
 * RewardManager::NextStage. The item stage walks through Current->items one call at a time,
 * choosing view, background and sound for each, and the summary then lays them out in a grid. All
 * of them read the reward from the manager, so they may run only while it has a Current.
 */
#include "menu/economy/rewards/RewardStages.h"

#include "engine/canvas/LayoutGroup.h"
#include "foundation/time/TaskMaster.h"
#include "menu/economy/rewards/SequentialDelayTweenManager.h"
#include "menu/economy/rewards/chest/MenuBoxScene.h"
#include "menu/economy/rewards/present/PresentBoxScene.h"
#include "menu/shared/items/TheoreticalItemVisualizer.h"
#include "models/SharedCatalog.h"
#include "ui/core/UIElement.h"
#include "ui/localization/LocalizationOrder.h"

namespace game {

REGISTER(RewardChestAnimation);
REGISTER(RewardBackgroundAnimation);
REGISTER(RewardItemAnimation);
REGISTER(RewardSummaryAnimation);

namespace {

// In order: the wait that stands in for a chest, the time for which a hero that is already
// unlocked cannot be tapped away, and the same for the summary, so that a hasty tap does not close
// it unseen.
constexpr float kWithoutChest = 0.2f, kHeroLock = 2.5f, kSummaryLock = 0.5f;  // s

}  // namespace

void RewardChestAnimation::Next() {
  // Goes to NextStage directly, so the end of the chest scene or of the wait moves the
  // presentation on without a tap.
  Callback<> nextStage{Manager().Get(), &RewardManager::NextStage};
  Text chestId = Manager()->Current->chestId;
  if (chestId.IsEmpty()) return void(TaskMaster::AddDelayed({this, nextStage}, kWithoutChest));
  Manager()->uiElement->Show();
  MenuBoxScene::Animate(chestId, nextStage);
}

// ---- Backgrounds

void RewardBackgroundAnimation::Show(Rarity rarity) {
  // Any rarity but the three named gets the common background.
  ShowOnTop(rarity == Rarity::Legendary ? *legendaryBackground
            : rarity == Rarity::Epic    ? *epicBackground
            : rarity == Rarity::Rare    ? *rareBackground
                                        : *commonBackground);
}

void RewardBackgroundAnimation::ShowOnTop(UIElement& background) {
  Hide();  // so it flashes anew, and those below cost nothing
  background.GetTransform()->MoveToLast();
  background.Show();
}

void RewardBackgroundAnimation::Hide() {
  for (const auto& background :
       {commonBackground, rareBackground, epicBackground, legendaryBackground, finalBackground})
    background->Hide();
}

// ---- Items

void RewardItemAnimation::Next() {
  const List<Shared<TheoreticalItem>>& items = Manager()->Current->items;
  // Being called once more after the last item ends the stage. The index goes back to 0 here,
  // ready for the next reward; an empty list passes straight through.
  if (itemIndex >= items.Count()) {
    itemIndex = 0;
    return Manager()->NextStage();
  }
  // Counts those after the one about to be shown: with three items the first call shows 2, the
  // last one hides the counter.
  SetRemainingItems(items.Count() - itemIndex - 1);
  Visualize(items[itemIndex++]);
}

// The first view in the list that accepts the item wins, so their order matters. Null if none
// does.
const Ref<TheoreticalItemVisualizer>* RewardItemAnimation::ViewOf(const Shared<TheoreticalItem>& item) const {
  return theoreticalVisualizers.Find([&](const auto& each) { return each->CanVisualize(item); });
}

void RewardItemAnimation::Prepare(const List<Shared<TheoreticalItem>>& items) const {
  // New heroes are left out because Visualize gives them to PresentBoxScene and not to one of
  // these views.
  for (const Shared<TheoreticalItem>& item : items)
    if (auto* view = RewardManager::IsNewHero(*item) ? nullptr : ViewOf(item))
      (*view)->PreparePicture(item->id, Photo::Ahead::Soon);
}

void RewardItemAnimation::Visualize(const Shared<TheoreticalItem>& item) {
  Manager()->uiElement->Show();
  Clean();
  // The present scene takes over background and sound as well. It calls this stage's Next when
  // done, which bypasses the manager's time lock.
  if (RewardManager::IsNewHero(*item)) return PresentBoxScene::Reward(item->id, {this, &RewardItemAnimation::Next});
  if (item->itemClass == GD::ItemClass::HERO) Manager()->LockNextStep(kHeroLock);
  // Items without a class are treated as epic and are not looked up in the catalog.
  bool isUnlock = item->itemClass.IsEmpty();  // of a mode or an ability
  Rarity rarity = isUnlock ? Rarity::Epic : SharedCatalog::GetRarity(*item);
  Manager()->background->Show(rarity);
  PlayRaritySound(rarity);
  if (auto* view = ViewOf(item)) (*view)->Visualize(item);
  // Next has already advanced the index, so 1 means the first item. Later items, and rewards
  // without a chest, get the flight in its finished state.
  bool isFirstOfChest = itemIndex == 1 && !Manager()->Current->chestId.IsEmpty();
  for (const Ref<TweenAnimation>& flight : outOfChest) isFirstOfChest ? flight->Restart() : flight->Complete();
}

void RewardItemAnimation::PlayRaritySound(Rarity rarity) const {
  switch (rarity) {
    case Rarity::Common:
      return commonSfx.Play();
    case Rarity::Rare:
      return rareSfx.Play();
    case Rarity::Epic:
      return epicSfx.Play();
    case Rarity::Legendary:
      return legendarySfx.Play();
    default:
      return rarityUnsetSfx.Play();
  }
}

void RewardItemAnimation::SetRemainingItems(int count) {
  remainingItemsCount->GetTransform()->Parent()->GetObject()->SetActive(count > 0);
  if (count > 0) remainingItemsCount->SetTextValue(LocalizationOrder::FixOrder(ToText(count)));
}

void RewardItemAnimation::Clean() {
  for (const Ref<TheoreticalItemVisualizer>& view : theoreticalVisualizers) view->Clean();
}

// ---- The sum

void RewardSummaryAnimation::OnInitialize() {
  itemsPool.emplace(itemTemplate);
  bonusPool.emplace(bonusTemplate);
  // The templates serve only to be copied and must not appear as cells themselves.
  itemTemplate->GetObject()->SetActive(false);
  bonusTemplate->GetObject()->SetActive(false);
}

void RewardSummaryAnimation::Next() {
  const RewardDescription& reward = *Manager()->Current;
  // The second call finds the summary visible and moves on. A single item without a claimed bonus
  // has just been seen and gets no summary.
  if (uiElement->IsVisible() || (reward.items.Count() < 2 && !reward.bonusClaimed)) return Manager()->NextStage();
  Manager()->LockNextStep(kSummaryLock);
  // The last item's view is still up at this point, as the item stage cleans only before it shows
  // another.
  Manager()->item->Clean();
  Manager()->background->ShowFinal();
  uiElement->Show();
  ShowBonusRow(reward.bonusClaimed);
  FitCells(reward.items.Count());
  Deal(*itemsPool, reward.items);
  if (reward.bonusClaimed) Deal(*bonusPool, reward.bonusItems);
}

void RewardSummaryAnimation::ShowBonusRow(bool isShown) {
  bonusTemplate->GetTransform()->Parent()->GetObject()->SetActive(isShown);
}

// As large as there is room for so many.
void RewardSummaryAnimation::FitCells(int count) {
  constexpr float kShape = 1.09f, kSizes[] = {320, 260, 215, 185, 162};
  GridGroup& grid = *itemTemplate->GetTransform()->Parent()->Get<GridGroup>();
  // One spacing is added because n cells have only n - 1 gaps, while the division below counts one
  // gap for each cell.
  Vector2 room = grid.Get<UiRect>()->Size() + grid.spacing;
  // Tries the sizes from the largest down. With a room of 1020 by 520 including spacing 20, four
  // items fail at 320 and 260 (3 columns, 1 row) and fit at 215 (4 columns, 2 rows). If even 162
  // is too large, it stays at 162.
  for (float width : kSizes) {
    grid.cellSize = {width, width * kShape};
    int columns = int(room.x / (width + grid.spacing.x)), rows = int(room.y / (grid.cellSize.y + grid.spacing.y));
    if (columns * rows >= count) return;
  }
}

void RewardSummaryAnimation::Deal(UniversalTheoreticalItemVisualizerPool& pool,
                                  const List<Shared<TheoreticalItem>>& items) const {
  for (int i = 0; i < items.Count(); ++i) {
    UniversalTheoreticalItemVisualizer& view = *pool.Pop();
    // Makes the order in the layout follow the list, in whatever order the pool hands out its
    // views.
    view.GetTransform()->MoveToLast();
    view.SetTarget(items[i]);
    // With the default delays the views start at 0.2, 0.4, 0.6 s and so on.
    RestartAfter(*view.Get<TweenAnimation>(), initialTweenDelay + delayBetweenEachTween * float(i));
  }
}

void RewardSummaryAnimation::Hide() {
  itemsPool->ReturnAll();
  bonusPool->ReturnAll();
  uiElement->Hide();
}

}  // namespace game

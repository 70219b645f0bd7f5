/*
 * Declares the stages for the chest, the single items and the summary, together with the
 * background they share. The three stages implement IRewardStage, so RewardManager can step
 * through them without knowing their kinds; the background is no stage and is switched by the
 * others. Position and pooled views live in the stages and last from one reward to the next, so
 * they have to be reset at the end of each.
 */
#pragma once

#include "engine/motion/TweenAnimation.h"
#include "menu/economy/rewards/RewardManager.h"
#include "menu/shared/items/UniversalTheoreticalItemVisualizer.h"
#include "models/ItemProperties.h"
#include "ui/sound/SoundIdentityReference.h"

namespace game {

class TheoreticalItemVisualizer;

// Keeps no state: it plays the chest scene, or waits briefly if the reward has no chest, and then
// has the manager go on.
class RewardChestAnimation : public MonoModuleBase<RewardManager>, public RewardManager::IRewardStage {
  DESCRIBED(RewardChestAnimation, Component)

 public:
  void Next() override;
};

// The rays behind all stages.
class RewardBackgroundAnimation : public MonoModuleBase<RewardManager> {
  DESCRIBED(RewardBackgroundAnimation, Component)

 public:
  FIELD(commonBackground, Ref<UIElement>);
  FIELD(rareBackground, Ref<UIElement>);
  FIELD(epicBackground, Ref<UIElement>);
  FIELD(legendaryBackground, Ref<UIElement>);
  // Chosen by ShowFinal regardless of rarity; the summary uses it.
  FIELD(finalBackground, Ref<UIElement>);

  void Show(Rarity rarity);
  void ShowFinal() { ShowOnTop(*finalBackground); }
  void Hide();

 private:
  // Hides the other backgrounds first, so at most one of the five is up.
  void ShowOnTop(UIElement& background);
};

// One item for each tap.
class RewardItemAnimation : public MonoModuleBase<RewardManager>, public RewardManager::IRewardStage {
  DESCRIBED(RewardItemAnimation, Component)

 public:
  // Searched from the front for one that can show the item, so a more general view belongs behind
  // the special ones.
  FIELD(theoreticalVisualizers, List<Ref<TheoreticalItemVisualizer>>);
  FIELD(outOfChest, List<Ref<TweenAnimation>>);  // of the first one's view
  // Its parent object is what gets switched off when nothing remains, so the parent should hold
  // nothing but the counter.
  FIELD(remainingItemsCount, Ref<LocalizedTextMesh>);
  FIELD(rarityUnsetSfx, SoundIdentityReference);
  FIELD(commonSfx, SoundIdentityReference);
  FIELD(rareSfx, SoundIdentityReference);
  FIELD(epicSfx, SoundIdentityReference);
  FIELD(legendarySfx, SoundIdentityReference);

  void Next() override;
  // Clears every view, and is also called by the summary and at the end of the presentation.
  void Clean();
  void Prepare(const List<Shared<TheoreticalItem>>& items) const;  // so that their pictures are there when they come

 private:
  const Ref<TheoreticalItemVisualizer>* ViewOf(const Shared<TheoreticalItem>& item) const;
  void Visualize(const Shared<TheoreticalItem>& item);
  void PlayRaritySound(Rarity rarity) const;
  void SetRemainingItems(int count);

  int itemIndex = 0;  // of the next one
};

// All of them side by side, if there were several.
class RewardSummaryAnimation : public MonoModuleBase<RewardManager>, public RewardManager::IRewardStage {
  DESCRIBED(RewardSummaryAnimation, Component)

 public:
  FIELD(uiElement, Ref<UIElement>);
  FIELD(itemTemplate, Ref<UniversalTheoreticalItemVisualizer>);
  FIELD(bonusTemplate, Ref<UniversalTheoreticalItemVisualizer>);
  FIELD(initialTweenDelay, float) = 0.2f;
  FIELD(delayBetweenEachTween, float) = 0.2f;

  void Next() override;
  // Switches the parent of bonusTemplate, and with it the whole row.
  void ShowBonusRow(bool isShown);
  void Hide();

 protected:
  void OnInitialize() override;

 private:
  void FitCells(int count);
  void Deal(UniversalTheoreticalItemVisualizerPool& pool, const List<Shared<TheoreticalItem>>& items) const;

  // Built from the templates in OnInitialize; Hide and Next dereference them unchecked and must
  // not run earlier.
  std::optional<UniversalTheoreticalItemVisualizerPool> itemsPool, bonusPool;
};

}  // namespace game

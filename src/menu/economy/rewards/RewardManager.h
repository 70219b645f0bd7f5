#pragma once

#include "foundation/core/ModuleBase.h"
#include "menu/economy/rewards/RewardDescription.h"
#include "menu/economy/rewards/RewardTracker.h"

namespace game {

class MenuManager;
class RewardBackgroundAnimation;
class RewardBonusAnimation;
class RewardChestAnimation;
class RewardItemAnimation;
class RewardSummaryAnimation;
class UIButton;
class UIElement;

// Presents what the player has won: the chest, the items one by one, the bonus, the sum. Only then does the inventory
// get them. What is handed over meanwhile waits.
class RewardManager : public MonoModuleBase<MenuManager> {
  DESCRIBED(RewardManager, Component)

 public:
  struct IRewardStage {
    virtual void Next() = 0;

   protected:
    ~IRewardStage() = default;
  };

  FIELD(uiElement, Ref<UIElement>);
  FIELD(nextButton, Ref<UIButton>);
  FIELD(chest, Ref<RewardChestAnimation>);
  FIELD(background, Ref<RewardBackgroundAnimation>);
  FIELD(item, Ref<RewardItemAnimation>);
  FIELD(bonus, Ref<RewardBonusAnimation>);
  FIELD(summary, Ref<RewardSummaryAnimation>);

  RewardTracker Tracker;
  std::shared_ptr<RewardDescription> Current;  // none between presentations
  IRewardStage* Stage = nullptr;

  static bool IsNewHero(const TheoreticalItem& item);

  void Reward(const RewardDescription& description);
  void Next();
  void NextStage();
  void LockNextStep(float seconds);

  void Destroy() override;

 protected:
  void OnInitialize() override;

 private:
  bool IsShown() const;
  void Begin(const RewardDescription& description);
  void OnFinished();
  void Resume();

  List<RewardDescription> Scheduled;
  Ref<UIElement> m_From;  // where the player was; none if he waited for it
  double nextStepTimelock = 0;
};

}  // namespace game

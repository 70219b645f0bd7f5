#pragma once

#include "menu/shared/items/ClaimableVisualizer.h"
#include "models/BattlePass.h"

namespace game {

// One tier's reward on one track.
class BattlePassItemVisualizer : public ClaimableVisualizer {
  DESCRIBED(BattlePassItemVisualizer, ClaimableVisualizer)

 public:
  FIELD(lockIcon, Ref<Image>);
  FIELD(checkIcon, Ref<Image>);

  const std::optional<BattlePassRewardItem>& Target() const { return m_Target; }
  Text ItemId() const override { return m_Target ? m_Target->id : Text(); }
  bool HasPicture() const { return picture && picture->sprite; }  // else it is an empty slot
  bool Locked() const { return IsOn(lockIcon); }
  bool Claimed() const { return IsOn(checkIcon); }

  BattlePassItemVisualizer& SetTarget(std::optional<BattlePassRewardItem> target);
  BattlePassItemVisualizer& SetLocked(bool isLocked);
  BattlePassItemVisualizer& SetClaimed(bool isClaimed);
  BattlePassItemVisualizer& SetReadyToClaim(bool isReady);

 private:
  std::optional<BattlePassRewardItem> m_Target;
};

// The endless tiers behind the last one. It shows what they may bring, one thing after the other.
class BattlePassExtraItemsVisualizer : public ClaimableVisualizer {
  DESCRIBED(BattlePassExtraItemsVisualizer, ClaimableVisualizer)

 public:
  FIELD(nextItemInterval, float) = 1;

  List<DropItem> Items;
  Text ItemId() const override { return TargetId; }

  void Visualize(const BattlePass& season);
  void NextItem();
  BattlePassExtraItemsVisualizer& SetTarget(const Text& id, int count);
  BattlePassExtraItemsVisualizer& SetReadyToClaim(bool isReady);
  void OnClicked();

  void OnCreate() override;
  void OnEachFrame() override;

 private:
  Text TargetId;
  int index = -1;
  double nextItemTime = 0;
  Tween setTargetTween;
};

}  // namespace game

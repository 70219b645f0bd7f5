/*
 * Declares the cell for a step's reward and the point that marks the step on the bar. The two
 * don't know each other: the manager keeps them in two lists under the same index.
 */
#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "menu/shared/items/ClaimableVisualizer.h"
#include "models/TrophyRoad.h"

namespace engine {
class CanvasGroup;
}

namespace game {

// One step's reward.
class TrophyRoadItemVisualizer : public ClaimableVisualizer {
  DESCRIBED(TrophyRoadItemVisualizer, ClaimableVisualizer)

 public:
  static inline const LocalizedKey heroKey = "Hero", abilityKey = "Ability", eventKey = "Event";

  FIELD(itemName, Ref<LocalizedText>);
  FIELD(claimedIcon, Ref<Image>);
  FIELD(infoIcon, Ref<Image>);

  const Shared<TrophyRoadRewardItem>& Target() const { return m_Target; }
  // Empty until SetTarget has been called, which UpdateItemName takes as a reason to do nothing.
  Text ItemId() const override { return m_Target ? m_Target->id : Text(); }
  // Read from the icon, with no flag of its own, so it tells what was last shown and not what the
  // player's data says.
  bool Claimed() const { return IsOn(claimedIcon); }

  TrophyRoadItemVisualizer& SetTarget(Shared<TrophyRoadRewardItem> step);
  TrophyRoadItemVisualizer& SetClaimed(bool isClaimed);
  TrophyRoadItemVisualizer& SetInfoButtonActive(bool isActive);
  TrophyRoadItemVisualizer& SetReadyToClaim(bool isReady);
  void UpdateItemName();
  void OnClick();

  void OnCreate() override;

 private:
  // Also what the manager compares with the current road to learn whether the cells are out of
  // date.
  Shared<TrophyRoadRewardItem> m_Target;
};

// Its mark on the road.
class TrophyRoadPoint : public Component {
  DESCRIBED(TrophyRoadPoint, Component)

 public:
  FIELD(canvasGroup, Ref<CanvasGroup>);
  FIELD(rankText, Ref<LocalizedText>);
  FIELD(trophyText, Ref<LocalizedText>);
  FIELD(rankBackground, Ref<Image>);

  TrophyRoadPoint& SetAlpha(float alpha);
  TrophyRoadPoint& SetTrophies(int trophies);
  TrophyRoadPoint& SetScale(float scale);
  TrophyRoadPoint& SetStepsToRankUp(int steps);
  TrophyRoadPoint& SetRankBackground(const Ref<Sprite>& sprite);
};

}  // namespace game

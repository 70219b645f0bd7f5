#pragma once

#include "menu/shared/items/BasicUniversalVisualizer.h"
#include "menu/shared/items/ItemVisualizerBase.h"
#include "models/OwnedItems.h"
#include "ui/core/UIElementBase.h"
#include "ui/numbers/UINumericalTextTweener.h"

namespace game {

class ChatPreset;
class VideoPlayerBase;

// The large view of an item that the player is about to get, for certain classes of items. Show it before the
// inventory has the item: its counters run from what he owns to what he will.
class TheoreticalItemVisualizer : public BasicUniversalVisualizer {
  DESCRIBED(TheoreticalItemVisualizer, BasicUniversalVisualizer)

 public:
  FIELD(expireTime, Ref<UINumericalText>);  // seconds left
  FIELD(enableOnExpire, List<Ref<UiRect>>);
  FIELD(uiElement, Ref<UIElementBase>);
  FIELD(youHaveAmount, Ref<UINumericalTextTweener>);

  const Shared<TheoreticalItem>& Target() const { return m_Target; }
  Text ItemId() const override { return m_Target ? m_Target->id : Text(); }
  virtual const List<Text>& ItemClasses() const = 0;
  virtual bool CanVisualize(const Shared<TheoreticalItem>& item) const {
    return ItemClasses().Contains(item->itemClass);
  }

  void Visualize(const Shared<TheoreticalItem>& item);
  virtual void OnUpdated();
  virtual void Clean();

 protected:
  void CountOwnedAmount();

 private:
  Shared<TheoreticalItem> m_Target;
};

class TheoreticalVisualizer : public TheoreticalItemVisualizer {
  DESCRIBED(TheoreticalVisualizer, TheoreticalItemVisualizer)

 public:
  FIELD(itemClasses, List<Text>);

  const List<Text>& ItemClasses() const override { return itemClasses; }
  void OnUpdated() override;
};

// A hero on his way to the next level; his counter is the level.
class TheoreticalHeroVisualizer : public TheoreticalItemVisualizer {
  DESCRIBED(TheoreticalHeroVisualizer, TheoreticalItemVisualizer)

 public:
  FIELD(visualizer, Ref<ItemVisualizerBase<InventoryHero>>);
  FIELD(damageTween, Ref<UINumericalTextTweener>);
  FIELD(hitpointsTween, Ref<UINumericalTextTweener>);
  FIELD(damageGain, Ref<LocalizedText>);  // "+15", once they have counted
  FIELD(hitpointsGain, Ref<LocalizedText>);

  const List<Text>& ItemClasses() const override;
  void OnUpdated() override;
};

class TheoreticalEmoteVisualizer : public TheoreticalItemVisualizer {
  DESCRIBED(TheoreticalEmoteVisualizer, TheoreticalItemVisualizer)

 public:
  FIELD(videoPlayer, Ref<VideoPlayerBase>);
  FIELD(preset, Ref<ChatPreset>);  // none: the picture alone

  const List<Text>& ItemClasses() const override;
  void OnUpdated() override;
};

}  // namespace game

#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace engine {
class CanvasGroup;
class Image;
}  // namespace engine

namespace game {

class BattlePassItemVisualizer;

// At the edge of the tiers' view: the reward that waits beyond it.
class OffscreenClaimableBattlePassItemIndicator : public Component {
  DESCRIBED(OffscreenClaimableBattlePassItemIndicator, Component)

 public:
  FIELD(picture, Ref<Image>);
  FIELD(showWhenClaimableOnLeft, bool) = false;
  FIELD(showWhenClaimableOnRight, bool) = false;

  void OnFirstFrame() override;

 private:
  void OnUpdated();
  void Refresh();

  Ref<CanvasGroup> canvasGroup;
  List<Ref<BattlePassItemVisualizer>> claimable;
};

}  // namespace game

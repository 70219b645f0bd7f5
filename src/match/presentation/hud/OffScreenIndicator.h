#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace engine {
class Camera;
class Image;
class Sprite;
class UiRect;
}  // namespace engine

namespace game {

// While the crown or the ball is out of sight, its icon stands at the edge, with an arrow towards it. The edge is that
// of its own rectangle, which fills the safe area. Where a control lies there, it stands beside that.
class OffScreenIndicator : public Component {
  DESCRIBED(OffScreenIndicator, Component)

 public:
  void SetTarget(const Ref<Transform>& value);  // none: nothing is shown
  void SetVisability(bool visible);
  void UpdateProjection();

  void OnCreate() override;
  void OnEachFrame() override;

 private:
  template <class Prize>
  void Watch(const Ref<Sprite>& icon);
  Vector2 BesideControls(Vector2 place, Vector2 reach) const;

  FIELD(itemImage, Ref<Image>);  // both anchored in the middle
  FIELD(arrowImage, Ref<Image>);
  FIELD(crownSprite, Ref<Sprite>);
  FIELD(footballSprite, Ref<Sprite>);
  FIELD(horizontalBorder, float) = 50;  // these three in the canvas's units
  FIELD(verticalBorder, float) = 50;
  FIELD(arrowDistance, float) = 90;
  FIELD(controls, List<Ref<UiRect>>);  // it isn't seen below a thumb

  Ref<Transform> target;
  Ref<Camera> mainCamera;
  double nextUpdateTime = 0;  // game time
};

}  // namespace game

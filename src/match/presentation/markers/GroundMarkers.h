#pragma once

#include "engine/base/Vector3.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace engine {
class Renderer;
}  // namespace engine

namespace game {

class FastShadowProjector;

// The turning ring under the local player's hero. It glides over steps, and is gone while the hero is high in the air.
class LocalPlayerHighlightCircle : public Component {
  DESCRIBED(LocalPlayerHighlightCircle, Component)
  ORDER(100)

 public:
  void OnFirstFrame() override;
  void OnLateFrame() override;

 private:
  FIELD(highlightCircle, Ref<Renderer>);
  Ref<FastShadowProjector> projector;  // the hero's
  std::optional<Vector3> average;      // of the last places on the ground
  float rotationAngle = 0;
};

// Lies where a shadow falls, and spins.
class FollowShadowProjector : public Component {
  DESCRIBED(FollowShadowProjector, Component)
  ORDER(100)

 public:
  void OnFirstFrame() override;
  void OnLateFrame() override;

 private:
  FIELD(projector, Ref<FastShadowProjector>);  // none: that of the hero or object that it belongs to
  FIELD(rend, Ref<Renderer>);
  FIELD(offset, Vector3) = Vector3(0, 0.1f, 0);
  FIELD(constantRotation, Vector3) = Vector3(0, 2.5f, 0);  // degrees in a 60th of a second
  Vector3 eulerRotation;
};

}  // namespace game

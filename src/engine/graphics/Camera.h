#pragma once

#include "engine/base/Color.h"
#include "engine/base/Matrix4.h"
#include "engine/base/Plane.h"
#include "engine/graphics/Texture.h"
#include "engine/world/Component.h"
#include "engine/world/Layers.h"

namespace engine {

class DrawList;

// Draws what it sees from its object's place along z. Screen points are pixels from the lower left.
class Camera : public Component {
  DESCRIBED(Camera, Component)

 public:
  static Ref<Camera> Main();       // the first enabled one that is marked main
  static Ref<Camera> MainOrAny();  // else the first in the scene

  FIELD(isMain, bool) = false;
  FIELD(fieldOfView, float) = 60;  // from the lower to the upper edge; more on a screen that is narrower than 4:3
  FIELD(nearPlane, float) = 0.3f;
  FIELD(farPlane, float) = 1000;
  FIELD(order, int) = 0;  // later ones draw over earlier ones
  FIELD(layers, LayerMask) = LayerMask::Everything();
  FIELD(background, std::optional<Color>) = Color(0.19f, 0.3f, 0.47f);  // absent: what is there stays
  FIELD(target, Ref<RenderTexture>);                                    // instead of the screen

  int PixelWidth() const;
  int PixelHeight() const;
  float Aspect() const { return float(PixelWidth()) / float(PixelHeight()); }
  float Tallness() const;  // the screen's, but for a picture
  float Slope() const;     // half the height that it sees at a distance of 1

  Vector3 WorldToScreen(Vector3 point) const;  // z: metres along its forward axis, negative behind
  Vector3 ScreenToWorld(Vector3 point) const;
  Ray ScreenRay(Vector2 point) const;
  Matrix4 ViewMatrix() const;
  Matrix4 Projection() const;

  // Each frame for each camera. What BeforeCulling writes to transforms is in this camera's picture.
  static inline PerWorld<Event<Camera*>> BeforeCulling, AfterDraw;
  static inline PerWorld<Event<DrawList*>> OnGather;  // for what is in its picture without a renderer, as canvases are

  void OnEnabled() override;
  void OnDisabled() override;

  static void InOrder(std::vector<Camera*>& cameras);  // the enabled ones
};

}  // namespace engine

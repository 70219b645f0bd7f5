#pragma once

#include "engine/canvas/UiRect.h"

namespace engine {

class Camera;
class Graphic;

enum class CanvasKind { Screen, Camera, World };
ENUM_NAMES(CanvasKind, Screen, Camera, World)

// Where an interface is drawn: over the screen, before a camera, or in the world. The first two are 1080 units high
// whatever the screen, and as wide as it is; where that would be less than 1440, they are higher instead. What lies
// below its object is drawn depth first, the last sibling on top. A canvas below another one belongs to that, unless it
// has an order of its own.
class Canvas : public Component {
  DESCRIBED(Canvas, Component)
  NEEDS_TRANSFORM(UiRect)

 public:
  static constexpr float kHeight = 1080;

  FIELD(order, int) = 0;         // later ones lie over earlier ones
  FIELD(hasInput, bool) = true;  // pointers find what is on it
  FIELD(camera, Ref<Camera>);    // before which it stands, or through which it is touched; none: the main one
  FIELD(distance, float) = 1;    // from that camera, in metres

  CanvasKind Kind() const { return kind; }
  void SetKind(CanvasKind value);
  Ref<Camera> GetCamera() const;  // none over the screen

  static Ref<Canvas> Of(const Transform& place);       // the outermost one above it
  static Ref<Graphic> GraphicAt(Vector2 screenPoint);  // the topmost that pointers find
  // A point of the screen in the rectangle's own units, whatever its canvas; none when it is seen from its edge.
  static std::optional<Vector2> PointOn(const UiRect& rect, Vector2 screenPoint);
  static Ray RayTo(const Ref<Camera>& camera, Vector2 screenPoint);  // without a camera: into the screen
  static void UpdateNow();                                           // layouts, which otherwise follow once a frame

  void OnCreate() override;
  void OnEnabled() override;
  void OnDisabled() override;
  void OnDestroying() override;

 private:
  friend class CanvasWalk;
  FIELD(kind, CanvasKind) = CanvasKind::Screen;
};

}  // namespace engine

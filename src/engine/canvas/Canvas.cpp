/*
 * Ties a canvas to its rectangle and answers questions about places on it. The rectangle points
 * back to its canvas from creation until destruction, even while that is disabled, and Of relies
 * on this to find canvases on the way up. Enabling and disabling enter it in CanvasWalk and take
 * it out, which does the drawing and finding.
 */
#include "engine/canvas/Canvas.h"

#include "engine/canvas/CanvasWalk.h"
#include "engine/canvas/Graphic.h"
#include "engine/canvas/LayoutPart.h"
#include "engine/graphics/Camera.h"

namespace engine {

REGISTER(Canvas);

namespace {

UiRect& RectOf(const Canvas& canvas) { return static_cast<UiRect&>(*canvas.GetTransform()); }

}  // namespace

void Canvas::SetKind(CanvasKind value) {
  kind = value;
  RectOf(*this).Touch();
}

Ref<Camera> Canvas::GetCamera() const {
  if (kind == CanvasKind::Screen) return {};
  // May still be none, when there is no camera at all, so callers have to check.
  return camera ? camera : Camera::MainOrAny();
}

// Doesn't stop at the first canvas but goes on to the root, so the last one found is the
// outermost. A canvas on the place itself counts.
Ref<Canvas> Canvas::Of(const Transform& place) {
  Canvas* found = nullptr;
  for (const Transform* at = &place; at; at = at->Parent())
    if (const UiRect* rect = As<UiRect>(*at); rect && rect->m_Canvas) found = rect->m_Canvas;
  return found;
}

Ref<Graphic> Canvas::GraphicAt(Vector2 screenPoint) { return CanvasWalk::Current->Find(screenPoint).graphic; }

Ray Canvas::RayTo(const Ref<Camera>& camera, Vector2 screenPoint) {
  constexpr float kBefore = 1e5f;  // rectangles may be turned a little
  // Over the screen, pixels serve as world units, and the ray starts far before the plane z = 0.
  return camera ? camera->ScreenRay(screenPoint) : Ray{Vector3(screenPoint.x, screenPoint.y, -kBefore)};
}

std::optional<Vector2> Canvas::PointOn(const UiRect& rect, Vector2 screenPoint) {
  Ref<Canvas> canvas = Of(rect);
  return rect.Hit(RayTo(canvas ? canvas->GetCamera() : Ref<Camera>(), screenPoint));
}

void Canvas::UpdateNow() { LayoutPart::ArrangeAll(); }

void Canvas::OnCreate() {
  RectOf(*this).m_Canvas = this;
  RectOf(*this).Touch();
}
void Canvas::OnDestroying() {
  RectOf(*this).m_Canvas = nullptr;
  RectOf(*this).Touch();
}
void Canvas::OnEnabled() {
  CanvasWalk::Current->Enter(*this);
  RectOf(*this).Touch();  // the screen may have had another size when it was last seen
}
void Canvas::OnDisabled() { CanvasWalk::Current->Leave(*this); }

}  // namespace engine

/*
 * Draws the canvases and finds what lies under a pointer, by two walks through the same trees in
 * opposite directions. Drawing goes from low order to high, parents before children, so later
 * things cover earlier ones; finding goes backwards and stops at the first hit. Each step hands a
 * copy of its CanvasState down, so siblings don't affect each other. The walks share m_Sorted,
 * built anew before each use, m_Canvas, the canvas being walked, and m_Hosted, the particles
 * gathered at layout for drawing later.
 */
#include "engine/canvas/CanvasWalk.h"

#include "engine/canvas/Graphic.h"
#include "engine/canvas/Mask.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/DrawList.h"
#include "engine/graphics/Particles.h"
#include "engine/graphics/Screen.h"
#include "engine/world/Frame.h"
#include "engine/world/Object.h"
#include "engine/world/WorldSettings.h"

namespace engine {
namespace {

[[maybe_unused]] const EngineLayer s_Canvases([] {
  Frame::OnLayout->Add([] {
    Canvas::UpdateNow();
    if (!WorldSettings::Current->headless) CanvasWalk::Current->HostParticles();
  });
  Camera::BeforeCulling->Add([](Camera* camera) { CanvasWalk::Current->PlaceBeforeCamera(*camera); });
  Camera::OnGather->Add([](DrawList* list) { CanvasWalk::Current->DrawWorld(*list); });
  Screen::OnOverlay->Add([](DrawList* list) { CanvasWalk::Current->DrawScreen(*list); });
  Screen::OnResized->Add([] { CanvasWalk::Current->TouchScreenCanvases(); });
});

constexpr int kOutsideOfMasks = 6;

// A canvas below another one is drawn as that is.
const Canvas& Outermost(const Canvas& canvas) {
  Ref<Canvas> found = Canvas::Of(*canvas.GetTransform());
  return found ? *found : canvas;
}

}  // namespace

// ---- Order

bool CanvasWalk::IsSeparate(const Canvas& canvas) const { return canvas.order != 0 || &Outermost(canvas) == &canvas; }

// Built anew on each call, so a changed order counts at once. The id decides between equal orders,
// since std::sort alone might swap them from frame to frame.
void CanvasWalk::Sort() {
  m_Sorted.clear();
  for (Canvas& canvas : m_Enabled)
    if (IsSeparate(canvas)) m_Sorted.push_back(&canvas);
  std::sort(m_Sorted.begin(), m_Sorted.end(),
            [](Canvas* a, Canvas* b) { return a->order != b->order ? a->order < b->order : a->Id() < b->Id(); });
}

// Of groups above a separate canvas, which isn't cut or masked by what it stands in.
CanvasState CanvasWalk::StateAbove(const Canvas& canvas, const View& view) const {
  CanvasState state{.view = &view};
  // Starts at the parent, because the walk enters the canvas's own parts itself; a group there
  // would otherwise fade twice. It goes from the inside out, which makes no difference to groups,
  // as they only multiply and combine.
  for (const Transform* at = canvas.GetTransform()->Parent(); at; at = at->Parent())
    if (const UiRect* rect = As<UiRect>(*at))
      for (const CanvasPart* part : rect->m_Parts) part->Enter(state);
  // The canvas is drawn on its own turn, not between the stencil writes of a mask around it, so
  // its count has to start at 0.
  state.clip = state.masked = {};
  state.masks = 0;
  return state;
}

// ---- Drawing

void CanvasWalk::DrawScreen(DrawList& list) {
  Sort();
  for (const Canvas* canvas : m_Sorted)
    if (Outermost(*canvas).Kind() == CanvasKind::Screen) Draw(*canvas, list);
}

void CanvasWalk::DrawWorld(DrawList& list) {
  Sort();
  const View& view = list.GetView();
  for (const Canvas* canvas : m_Sorted) {
    const Canvas& outermost = Outermost(*canvas);
    // The layer is that of the canvas itself, while kind and camera come from the outermost one.
    if (outermost.Kind() == CanvasKind::Screen || !view.camera->layers.Has(canvas->GetObject()->Layer())) continue;
    // A canvas before a camera shows in that camera alone; one in the world shows in whichever
    // sees it.
    if (outermost.Kind() == CanvasKind::Camera && outermost.GetCamera() != view.camera) continue;
    Vector3 place = canvas->GetTransform()->Position();
    Vector2 size = static_cast<UiRect*>(canvas->GetTransform())->Size();
    if (!view.Sees({place, Vector3(size) * canvas->GetTransform()->WorldScale()})) continue;
    // The depth is measured along the view, not as distance: 10 ahead and 3 aside counts as 10.
    list.SetPlace(canvas->order, Dot(place - view.eye, view.forward));
    Draw(*canvas, list);
  }
}

void CanvasWalk::Draw(const Canvas& canvas, DrawList& list) {
  // Must be set before the walk, which otherwise would take this canvas for a separate one and
  // leave at once.
  m_Canvas = &canvas;
  Draw(*canvas.GetTransform(), StateAbove(canvas, list.GetView()), list);
  // Clears clip and stencil, so that they don't carry over to what the list draws next.
  list.SetFrame({});
}

void CanvasWalk::Draw(Transform& place, CanvasState state, DrawList& list) {
  if (!place.GetObject()->IsActive()) return;
  // What holds outside this object. Its own graphics are drawn with this, so a mask or clip on the
  // object cuts what is below it but not the object's own picture; tint and shift are copied over
  // further down, as they do apply to it.
  CanvasState before = state;
  const UiRect* rect = As<UiRect>(place);
  const Mask* mask = nullptr;
  if (rect) {
    const Canvas* canvas = rect->m_Canvas;
    // A disabled canvas hides all below it, and a separate one has its own turn in m_Sorted.
    // Without this check the latter would be drawn twice.
    if (canvas && canvas != m_Canvas && (!canvas->IsEnabled() || IsSeparate(*canvas))) return;
    for (const CanvasPart* part : rect->m_Parts) {
      part->Enter(state);
      if (const Mask* found = As<Mask>(*part)) mask = found;
    }
    // Nothing below could show either, as alphas multiply. Leaving here, before the first stencil
    // write, keeps Up and Down paired.
    if (!(state.tint.a > 0)) return;
    before.tint = state.tint;
    before.shift = state.shift;
  }
  // A mask's own graphic shows as it would without, and the stencil hears of it until all below is drawn.
  auto drawOwn = [&](StencilWrite write, bool isHidden) {
    for (CanvasPart* part : rect->m_Parts)
      if (Graphic* graphic = As<Graphic>(*part)) {
        // The graphic must match the count that the stencil holds at that moment: with 1 outside
        // the mask and 2 within, it is drawn at 1 on the way up and at 2 on the way down.
        int masks = write == StencilWrite::Down ? state.masks : before.masks;
        list.SetFrame({.clip = before.clip, .stencil = masks, .stencilWrite = write, .isHidden = isHidden});
        Draw(*graphic, before, list);
      }
  };
  if (rect) drawOwn(mask ? StencilWrite::Up : StencilWrite::Keep, mask && !mask->showsGraphic);
  // Particles lie over the object's own graphics and below its children. They use the inner state,
  // so a mask on the same object cuts them, and only take the tint: their positions stay as the
  // renderer gave them.
  if (Renderer* hosted = HostedAt(place)) {
    list.SetFrame({.clip = state.clip, .stencil = state.masks});
    int first = list.VertexCount();
    hosted->Draw(list);
    for (DrawVertex& vertex : list.VerticesFrom(first)) vertex.color *= state.tint;
  }
  for (Transform* child : place.Children()) Draw(*child, state, list);
  // Takes the mask back out of the stencil once the children are drawn; else the siblings that
  // follow would meet a raised count. Hidden, since the picture was already dealt with before.
  if (mask) drawOwn(StencilWrite::Down, true);
}

// Graphics count in the units of their rectangles.
void CanvasWalk::Draw(Graphic& graphic, const CanvasState& state, DrawList& list) {
  const UiRect& rect = *graphic.GetRect();
  // Spares the vertices of graphics whose box lies wholly outside the clip.
  if (state.clip && !state.clip->Overlaps(state.ToPixels(rect))) return;
  int first = list.VertexCount();
  graphic.Draw(list);
  // The columns x and y of the matrix are the rectangle's axes in the world, w its origin. A
  // vertex at (2, 3) lands at the origin plus twice right plus three times up; its own z is
  // dropped.
  Matrix4 pose = rect.WorldMatrix();
  Vector3 right(pose.x), up(pose.y), from = Vector3(pose.w) + state.shift;
  for (DrawVertex& vertex : list.VerticesFrom(first)) {
    vertex.position = from + right * vertex.position.x + up * vertex.position.y;
    vertex.color *= state.tint;
  }
}

// ---- Touching

struct CanvasWalk::Spot {
  Vector2 pixel;
  Ray ray;
};

// Gives an empty result when nothing is hit. Screen canvases are all tried first, whatever their
// order, then the rest, each time from the top down.
CanvasWalk::Touched CanvasWalk::Find(Vector2 screenPoint) {
  Sort();
  View screen = View::OfScreen(Screen::Width(), Screen::Height());
  // What lies over the screen lies over everything.
  for (bool isScreen : {true, false})
    for (size_t i = m_Sorted.size(); i-- > 0;) {
      const Canvas& canvas = *m_Sorted[i];
      const Canvas& outermost = Outermost(canvas);
      // Input switched off on the outermost canvas also silences separate ones below it.
      if (!canvas.hasInput || !outermost.hasInput || (outermost.Kind() == CanvasKind::Screen) != isScreen) continue;
      Ref<Camera> camera = outermost.GetCamera();
      // Without a camera there is no ray into the world, so such a canvas can't be touched.
      if (!camera && !isScreen) continue;
      View view = isScreen ? screen : View::Of(*camera);
      m_Canvas = &canvas;
      Touched found =
          Find(*canvas.GetTransform(), StateAbove(canvas, view), {screenPoint, Canvas::RayTo(camera, screenPoint)});
      if (found.graphic) return found;
    }
  return {};
}

CanvasWalk::Touched CanvasWalk::Find(Transform& place, CanvasState state, const Spot& spot) const {
  if (!place.GetObject()->IsActive()) return {};
  const UiRect* rect = As<UiRect>(place);
  if (rect) {
    const Canvas* canvas = rect->m_Canvas;
    // As in drawing, but a nested canvas without input is passed over with all below it.
    if (canvas && canvas != m_Canvas && (!canvas->IsEnabled() || IsSeparate(*canvas) || !canvas->hasInput)) return {};
    for (const CanvasPart* part : rect->m_Parts) part->Enter(state);
    // Ends the search for the whole branch, so the pointer goes on to what lies behind. Alpha
    // isn't asked: this walk still finds what is faded out.
    if (!state.isTouchable || (state.clip && !state.clip->Contains(spot.pixel))) return {};
  }
  // Children lie over their parent's graphics and later ones over earlier ones, so they are asked
  // first and from the end.
  for (size_t i = place.Children().size(); i-- > 0;)
    if (Touched found = Find(*place.Children()[i], state, spot); found.graphic) return found;
  if (!rect) return {};
  for (size_t i = rect->m_Parts.size(); i-- > 0;) {
    Graphic* graphic = As<Graphic>(*rect->m_Parts[i]);
    if (!graphic || !graphic->touchable) continue;
    // Hit may give a point beyond the edges, so the bounds are checked apart from it.
    std::optional<Vector2> at = rect->Hit(spot.ray);
    if (!at || !rect->LocalRect().Contains(*at)) continue;
    // Fetched only under a mask, as nothing else here depends on the material.
    Ref<Material> material = state.masked ? graphic->MaterialForDrawing() : Ref<Material>();
    bool isOutside = material && material->GetInt("_StencilComp") == kOutsideOfMasks;
    // An ordinary graphic counts where the pointer is within the masked box, one whose material
    // draws outside of masks where it isn't. What can't be interacted with is returned too, marked
    // so, and thereby still shields what lies behind.
    if (!state.masked || state.masked->Contains(spot.pixel) != isOutside) return {graphic, state.isInteractable};
  }
  return {};
}

// ---- Particles, cameras, screen

void CanvasWalk::HostParticles() {
  m_Hosted.clear();
  for (ParticleSystem& system : *ParticleSystem::Active) {
    // Set either way, so a system that has left its canvas stops being hosted at the next layout.
    system.isHosted = bool(Canvas::Of(*system.GetTransform()));
    if (system.isHosted) m_Hosted.emplace_back(system.GetTransform(), &system);
  }
  // HostedAt searches by halves and relies on this order.
  std::sort(m_Hosted.begin(), m_Hosted.end());
}

Renderer* CanvasWalk::HostedAt(const Transform& place) const {
  if (m_Hosted.empty()) return nullptr;
  // Null sorts before real renderers, so the search lands on the first entry for this place, if
  // there is one. Of several systems on one object, only that one is considered.
  auto found = std::lower_bound(m_Hosted.begin(), m_Hosted.end(), std::pair(&place, static_cast<Renderer*>(nullptr)));
  // Asked again here, since the system may have been switched off after the layout.
  bool isThere = found != m_Hosted.end() && found->first == &place && found->second->IsActiveAndEnabled() &&
                 found->second->isDrawn;
  return isThere ? found->second : nullptr;
}

// As high as the camera sees there.
void CanvasWalk::PlaceBeforeCamera(const Camera& camera) {
  for (Canvas& canvas : m_Enabled) {
    // Canvases further in are left out, as they move along with the outermost one.
    if (canvas.Kind() != CanvasKind::Camera || canvas.GetCamera() != &camera || &Outermost(canvas) != &canvas) continue;
    UiRect& rect = static_cast<UiRect&>(*canvas.GetTransform());
    const Transform& eye = *camera.GetTransform();
    // The height seen at that distance, in metres, and the height of the canvas in its units. With
    // distance 1, slope 0.5 and tallness 1 that is 1 and 1080, so the scale becomes 1/1080 and the
    // canvas just fills the view; an aspect of 2 makes it 2160 units wide.
    const float seen = 2 * canvas.distance * camera.Slope(), high = Canvas::kHeight * camera.Tallness();
    rect.SetPose(eye.Position() + eye.Forward() * canvas.distance, eye.Rotation());
    rect.SetLocalScale(Vector3(seen / high));
    // The pose is on the camera's axis, so the pivot has to be the middle for the canvas to be
    // centred.
    rect.SetPivot(Vector2(0.5f));
    rect.SetSizeDelta({high * camera.Aspect(), high});
  }
}

// Canvases before a camera need no touch here, as PlaceBeforeCamera sizes them before each
// culling.
void CanvasWalk::TouchScreenCanvases() {
  for (Canvas& canvas : m_Enabled)
    if (canvas.Kind() == CanvasKind::Screen) static_cast<UiRect*>(canvas.GetTransform())->Touch();
}

}  // namespace engine

/*
 * Gives renderers, canvases and shadows one interface to read and switch their visibility.
 * IRendererState::For picks the implementation by the runtime type of the target, and each works
 * on a different property: the drawn flag, the group's alpha or the canvas's enabled state.
 */
#include "match/presentation/camera/RendererStates.h"

#include "engine/canvas/Canvas.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/graphics/Renderer.h"
#include "engine/world/Object.h"
#include "match/presentation/visuals/FastShadowProjector.h"

namespace game {

namespace {

struct CanvasState : IRendererState {
  using IRendererState::IRendererState;
  bool State() const override { return target->IsEnabled(); }
  void SetState(bool visible) override { target->SetEnabled(visible); }
};

// A disabled canvas would take no touches.
struct CanvasGroupState : IRendererState {
  CanvasGroupState(Canvas* canvas, const Ref<CanvasGroup>& group) : IRendererState(canvas), group(group) {}
  // An alpha of 0.01 or less counts as hidden already.
  bool State() const override { return group->alpha > 0.01f; }
  void SetState(bool visible) override { group->alpha = visible ? 1 : 0; }
  Ref<CanvasGroup> group;
};

// A renderer or a shadow stays enabled: whether it is on is for others to say, also meanwhile.
template <class Target>
struct DrawnState : IRendererState {
  using IRendererState::IRendererState;
  // The cast is unchecked and relies on For having matched Target with a dynamic_cast first.
  bool State() const override { return static_cast<Target&>(*target).isDrawn; }
  void SetState(bool visible) override { static_cast<Target&>(*target).isDrawn = visible; }
};

}  // namespace

std::unique_ptr<IRendererState> IRendererState::For(Component* target) {
  if (dynamic_cast<FastShadowProjector*>(target)) return std::make_unique<DrawnState<FastShadowProjector>>(target);
  if (dynamic_cast<Renderer*>(target)) return std::make_unique<DrawnState<Renderer>>(target);
  if (auto* canvas = dynamic_cast<Canvas*>(target))
    if (Ref<CanvasGroup> group = canvas->Get<CanvasGroup>()) return std::make_unique<CanvasGroupState>(canvas, group);
  // Reached by a canvas without a group, and by whatever else matched no case above.
  return std::make_unique<CanvasState>(target);
}

}  // namespace game

#include "match/presentation/camera/RendererStates.h"

#include "engine/canvas/Canvas.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/graphics/Particles.h"
#include "engine/world/Object.h"

namespace game {

namespace {

struct EnabledState : IRendererState {
  using IRendererState::IRendererState;
  bool State() const override { return target->IsEnabled(); }
  void SetState(bool visible) override { target->SetEnabled(visible); }
};

// A disabled canvas would take no touches.
struct CanvasGroupState : IRendererState {
  CanvasGroupState(Canvas* canvas, const Ref<CanvasGroup>& group) : IRendererState(canvas), group(group) {}
  bool State() const override { return group->alpha > 0.01f; }
  void SetState(bool visible) override { group->alpha = visible ? 1 : 0; }
  Ref<CanvasGroup> group;
};

// Disabled particles would stop, and some start anew afterwards.
struct ParticleState : IRendererState {
  using IRendererState::IRendererState;
  bool State() const override { return static_cast<ParticleSystem&>(*target).isDrawn; }
  void SetState(bool visible) override { static_cast<ParticleSystem&>(*target).isDrawn = visible; }
};

}  // namespace

std::unique_ptr<IRendererState> IRendererState::For(Component* target) {
  if (dynamic_cast<ParticleSystem*>(target)) return std::make_unique<ParticleState>(target);
  if (auto* canvas = dynamic_cast<Canvas*>(target))
    if (Ref<CanvasGroup> group = canvas->Get<CanvasGroup>()) return std::make_unique<CanvasGroupState>(canvas, group);
  return std::make_unique<EnabledState>(target);
}

}  // namespace game

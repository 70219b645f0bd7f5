#pragma once

#include "engine/world/Transform.h"
#include "foundation/core/Engine.h"

namespace game {

// Whether something was to be seen, so that it can be hidden for a while.
class IRendererState {
 public:
  explicit IRendererState(Component* target) : target(target) {}
  virtual ~IRendererState() = default;

  // For a renderer, a canvas or a shadow.
  static std::unique_ptr<IRendererState> For(Component* target);

  virtual bool State() const = 0;
  virtual void SetState(bool visible) = 0;
  void SaveState() { SavedState = State(); }
  bool IsValid() const { return bool(target); }
  bool IsChildOf(const Transform* other) const { return target->GetTransform()->IsBelow(other); }

  const Ref<Component> target;
  bool SavedState = false;
};

}  // namespace game

#pragma once

namespace game {

// A component that throws its object's shadow: whoever hides the object switches it off with the renderers.
struct IShadowProjector {
  virtual ~IShadowProjector() = default;
};

}  // namespace game

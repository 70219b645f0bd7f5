#pragma once

#include "engine/base/Vector3.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace engine {
class Renderer;
}

namespace game {

// Deforms its object as it speeds up and slows down, while the picture below it keeps facing where it faced.
class SquashAndStretch : public Component {
  DESCRIBED(SquashAndStretch, Component)

 public:
  FIELD(childRenderer, Ref<Renderer>);
  FIELD(scaleFactor, float) = 0.4f;
  FIELD(scaleSpeed, float) = 0.1f;
  FIELD(scaleClamp, float) = 4;

  void OnCreate() override;
  void OnPhysicsStep() override;

 private:
  Vector3 m_PrevPosition, m_Velocity, m_SquashStretchVector;
};

}  // namespace game

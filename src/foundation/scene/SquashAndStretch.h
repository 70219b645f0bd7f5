#pragma once

#include "engine/base/Vector3.h"
#include "foundation/core/AutorefMono.h"

namespace engine {
class Renderer;
}

namespace game {

// Deforms its object as it speeds up and slows down, while the picture below it keeps facing where it faced.
class SquashAndStretch : public AutorefMono {
  DESCRIBED(SquashAndStretch, AutorefMono)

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

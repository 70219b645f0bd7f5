#pragma once

#include "engine/base/Vector3.h"
#include "engine/world/Component.h"

namespace engine {

// Keeps what its virtual camera follows in the middle of the picture, at a distance within a range. Of a group it shows
// all.
class Framing : public Component {
  DESCRIBED(Framing, Component)

 public:
  FIELD(minDistance, float) = 3;
  FIELD(maxDistance, float) = 20;
  FIELD(damping, Vector3) = Vector3(1);  // seconds until a hundredth of a gap is left, along the camera's own axes

  void Follow(const Transform* target, float fieldOfView, float aspect);  // once a frame, by the rig
  void Cut() { m_LastFrame = -1; }                                        // the next time it jumps there

 private:
  int m_LastFrame = -1;  // in which it followed something: it jumps unless that was the one before
};

}  // namespace engine

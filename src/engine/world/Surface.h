#pragma once

#include "engine/base/Vector3.h"
#include "engine/world/Asset.h"

namespace engine {

// What colliders can be made of, as meshes can.
class Surface : public Asset {
  DESCRIBED(Surface, Asset)

 public:
  virtual std::vector<Vector3> Corners() const = 0;  // three for each triangle, clockwise from the front
};

}  // namespace engine

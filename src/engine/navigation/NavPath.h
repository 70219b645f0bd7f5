#pragma once

#include <vector>

#include "engine/base/Vector3.h"

namespace engine {

// The answer to a path query. A partial one ends at the reachable point nearest the goal.
struct NavPath {
  enum Status { Complete, Partial, Invalid } status = Invalid;
  std::vector<Vector3> corners;  // both ends among them, and both ends of each link

  void Clear() {
    status = Invalid;
    corners.clear();
  }
};

}  // namespace engine

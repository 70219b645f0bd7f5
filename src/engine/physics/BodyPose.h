/*
 * Places one frame inside another: the product applies the inner pose first, then the outer.
 */
#pragma once

#include "engine/base/Quaternion.h"

namespace engine {

struct BodyPose {
  Vector3 position;
  Quaternion rotation;

  friend BodyPose operator*(const BodyPose& outer, const BodyPose& inner) {
    return {outer.position + outer.rotation * inner.position, outer.rotation * inner.rotation};
  }
};

}  // namespace engine

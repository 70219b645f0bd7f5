#pragma once

#include "engine/world/Asset.h"
#include "engine/world/Transform.h"
#include "foundation/core/Engine.h"

namespace game {

// A stored pose that models take on by the names of their bones.
class RigPose : public Asset {
  DESCRIBED(RigPose, Asset)

 public:
  struct Bone {
    DESCRIBED(Bone)
    FIELD(name, Text);
    FIELD(setPos, bool) = false;
    FIELD(pos, Vector3);  // local, as the others
    FIELD(setRot, bool) = false;
    FIELD(rot, Vector3);  // Euler degrees
    FIELD(setScale, bool) = false;
    FIELD(scale, Vector3);

    void ApplyTo(Transform* transform) const;
  };
  FIELD(rig, List<Bone>);

  void CreateFrom(Transform* root, bool setPosition, bool setRotation, bool setScale);
  const Bone* GetBone(const Text& name) const {
    return rig.Find([&](const Bone& bone) { return bone.name == name; });
  }
  void ApplyTo(Transform* root) const;
};

}  // namespace game

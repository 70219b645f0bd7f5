#pragma once

#include "match/hero/rig/HeroRig.h"

namespace game {

// A hero's drawn pose at some moment.
struct CachedSnapshot {
  Vector3 pelvisPos;  // these two in the world
  Quaternion pelvisRot;
  std::array<Vector3, HeroRig::kBoneCount> positions, scales;  // local, in the order of HeroRig::All
  std::array<Quaternion, HeroRig::kBoneCount> rotations;
  double timestamp = 0;  // game time; 0: it has been shown

  static CachedSnapshot CopyFrom(const HeroTransformSyncher& syncher);
  void ApplyTo(HeroRig& rig) const;
};

}  // namespace game

#pragma once

#include "engine/world/Object.h"
#include "foundation/core/Engine.h"

namespace game {

// The volume of a camera zone: an inner shape, where the zone counts fully, in an outer one, where it begins.
class CameraAnchorTrigger : public Component {
  DESCRIBED(CameraAnchorTrigger, Component)

 public:
  float normalizedDistance = 0;  // as last asked for

  virtual bool Contains(Vector3 point) = 0;
  virtual float GetNormalizedDistance(Vector3 point) = 0;  // 0 deep inside, 1 at the outer edge

 protected:
  bool Tell(bool contains) {
    if (!contains) normalizedDistance = 1;
    return contains;
  }
};

// Boxes along the world's axes. Only their centre moves with the object.
class BasicBoxTransformAnchorTrigger : public CameraAnchorTrigger {
  DESCRIBED(BasicBoxTransformAnchorTrigger, CameraAnchorTrigger)

 public:
  FIELD(center, Vector3);
  FIELD(minSize, Vector3);
  FIELD(maxSize, Vector3);

  Vector3 GetPosition() const { return GetTransform()->ToWorld(center); }
  bool Contains(Vector3 point) override;
  float GetNormalizedDistance(Vector3 point) override;
};

// Two such boxes that need not have the same centre, as corners relative to the object's place.
class BoxTransformAnchorTrigger : public CameraAnchorTrigger {
  DESCRIBED(BoxTransformAnchorTrigger, CameraAnchorTrigger)

 public:
  FIELD(outerMinPos, Vector3);
  FIELD(outerMaxPos, Vector3);
  FIELD(innerMinPos, Vector3);
  FIELD(innerMaxPos, Vector3);

  bool Contains(Vector3 point) override;
  float GetNormalizedDistance(Vector3 point) override;
};

class SphericalTransformAnchorTrigger : public CameraAnchorTrigger {
  DESCRIBED(SphericalTransformAnchorTrigger, CameraAnchorTrigger)

 public:
  FIELD(maxRadius, float) = 3;
  FIELD(minRadius, float) = 1;
  FIELD(center, Vector3);

  Vector3 GetPosition() const { return GetTransform()->ToWorld(center); }
  bool Contains(Vector3 point) override;
  float GetNormalizedDistance(Vector3 point) override;
};

// Everywhere, or nowhere.
class FakeTransformAnchorTrigger : public CameraAnchorTrigger {
  DESCRIBED(FakeTransformAnchorTrigger, CameraAnchorTrigger)

 public:
  FIELD(alwaysReturnTrue, bool) = true;

  bool Contains(Vector3) override { return alwaysReturnTrue; }
  float GetNormalizedDistance(Vector3) override { return alwaysReturnTrue ? 0 : 1; }
};

}  // namespace game

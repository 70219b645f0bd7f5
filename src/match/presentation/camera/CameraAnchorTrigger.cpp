/*
 * Tests points against the inner and outer shapes of camera zones, as boxes or spheres. The box
 * and sphere Contains pass their answer through Tell, which sets the stored distance to 1 on a
 * miss, while their GetNormalizedDistance stores what it returns.
 */
#include "match/presentation/camera/CameraAnchorTrigger.h"

#include "engine/world/Transform.h"
#include "foundation/math/MathX.h"

namespace game {

REGISTER(CameraAnchorTrigger);
REGISTER(BasicBoxTransformAnchorTrigger);
REGISTER(BoxTransformAnchorTrigger);
REGISTER(SphericalTransformAnchorTrigger);
REGISTER(FakeTransformAnchorTrigger);

namespace {

bool IsWithin(Vector3 point, Vector3 min, Vector3 max) {  // not on a face
  return min.x < point.x && point.x < max.x && min.y < point.y && point.y < max.y && min.z < point.z && point.z < max.z;
}

float Largest(Vector3 v) { return std::max({v.x, v.y, v.z}); }

// How far each part is on its way from b to c.
Vector3 Ratio(Vector3 a, Vector3 b, Vector3 c) { return Vector3::Each(&MathX::InverseLerp, b, c, a); }

}  // namespace

bool BasicBoxTransformAnchorTrigger::Contains(Vector3 point) {
  Vector3 middle = GetPosition();
  return Tell(IsWithin(point, middle - maxSize / 2, middle + maxSize / 2));
}

float BasicBoxTransformAnchorTrigger::GetNormalizedDistance(Vector3 point) {
  // Taking the distance from the centre without its sign lets one ratio per axis serve both
  // opposite faces. With a minSize of 2 and a maxSize of 6, a point 2 off along x gives (2 - 1) /
  // (3 - 1) = 0.5.
  Vector3 away = Vector3::Each([](float part) { return std::abs(part); }, point - GetPosition());
  return normalizedDistance = Largest(Ratio(away, minSize / 2, maxSize / 2));
}

bool BoxTransformAnchorTrigger::Contains(Vector3 point) {
  point -= GetTransform()->Position();
  return Tell(IsWithin(point, outerMinPos, outerMaxPos));
}

float BoxTransformAnchorTrigger::GetNormalizedDistance(Vector3 point) {
  point -= GetTransform()->Position();
  // Low and high corners are measured apart, since the boxes may have different centres. From an
  // inner -1 to an outer -3, a point at -2 gives 0.5.
  return normalizedDistance =
             std::max(Largest(Ratio(point, innerMinPos, outerMinPos)), Largest(Ratio(point, innerMaxPos, outerMaxPos)));
}

bool SphericalTransformAnchorTrigger::Contains(Vector3 point) {
  return Tell(Distance(point, GetPosition()) < maxRadius);
}

float SphericalTransformAnchorTrigger::GetNormalizedDistance(Vector3 point) {
  return normalizedDistance = MathX::InverseLerp(minRadius, maxRadius, Distance(point, GetPosition()));
}

}  // namespace game

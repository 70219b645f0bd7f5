#include "engine/base/Vector3.h"

#include "engine/base/Quaternion.h"

namespace engine {

namespace {

bool HaveDirections(Vector3 a, Vector3 b) { return Length(a) > kNoLength && Length(b) > kNoLength; }

// Turns `a` by the share `t` of its way to the direction of `b`.
Vector3 Turned(Vector3 a, Vector3 b, float t, float length) {
  return SlerpUnclamped(Quaternion(), FromTo(a, b), t) * a * (length / Length(a));
}

}  // namespace

Vector3 RotateTowards(Vector3 a, Vector3 b, float degrees, float grow) {
  if (!HaveDirections(a, b)) return MoveTowards(a, b, grow);
  float length = MoveTowards(Length(a), Length(b), grow);
  float angle = Angle(a, b);
  return angle <= degrees ? b * (length / Length(b)) : Turned(a, b, degrees / angle, length);
}

Vector3 SlerpUnclamped(Vector3 a, Vector3 b, float t) {
  if (!HaveDirections(a, b)) return LerpUnclamped(a, b, t);
  return Turned(a, b, t, LerpUnclamped(Length(a), Length(b), t));
}

}  // namespace engine

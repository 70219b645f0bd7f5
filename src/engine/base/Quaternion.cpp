/*
 * Builds, blends and takes apart rotations held as unit quaternions, with degrees outside and
 * radians inside. The blends and FromAxes end in Normalized, which turns a quaternion without
 * length into the identity. Since q and -q are the same rotation, the blends and Angle allow for
 * the sign of the dot product. RotateTowards rests on Angle and SlerpUnclamped, and Look falls
 * back on FromTo.
 */
#include "engine/base/Quaternion.h"

namespace engine {

namespace {

Quaternion Sum(Quaternion p, float shareP, Quaternion q, float shareQ) {
  return {p.x * shareP + q.x * shareQ, p.y * shareP + q.y * shareQ, p.z * shareP + q.z * shareQ,
          p.w * shareP + q.w * shareQ};
}

// The rotation whose matrix has these columns.
Quaternion FromAxes(Vector3 x, Vector3 y, Vector3 z) {
  // Each candidate is the quaternion times four times that component, so only its length is off.
  // The identity's axes give (0, 0, 0, 4), which Normalized makes w = 1.
  Quaternion q;  // each case builds on the largest component
  if (z.z < 0) {
    q = x.x > y.y ? Quaternion(1 + x.x - y.y - z.z, x.y + y.x, z.x + x.z, y.z - z.y)
                  : Quaternion(x.y + y.x, 1 - x.x + y.y - z.z, y.z + z.y, z.x - x.z);
  } else {
    q = x.x < -y.y ? Quaternion(z.x + x.z, y.z + z.y, 1 - x.x - y.y + z.z, x.y - y.x)
                   : Quaternion(y.z - z.y, z.x - x.z, x.y - y.x, 1 + x.x + y.y + z.z);
  }
  return Normalized(q);
}

float PositiveDegrees(double radians) {
  double degrees = radians * (180 / std::numbers::pi);
  float result = static_cast<float>(degrees < 0 ? degrees + 360 : degrees);
  return result < 360 ? result : 0;  // just below 0 rounds up to 360
}

}  // namespace

Quaternion Normalized(Quaternion q) {
  float length = std::sqrt(Dot(q, q));
  return length > kNoLength ? Sum(q, 1 / length, q, 0) : Quaternion();
}

Quaternion LerpUnclamped(Quaternion p, Quaternion q, float t) {
  // With a negative dot product q's share is negated: -q is the same rotation, but nearer to p.
  return Normalized(Sum(p, 1 - t, q, Dot(p, q) < 0 ? -t : t));
}

Quaternion SlerpUnclamped(Quaternion p, Quaternion q, float t) {
  float dot = Dot(p, q);
  float cosine = std::abs(dot);
  // The sine that divides below gets too small here. At this bound the quaternions are about 1.8
  // degrees apart, where a straight blend hardly differs.
  if (cosine > 0.9995f) return LerpUnclamped(p, q, t);
  float angle = std::acos(cosine);
  float shareQ = std::sin(t * angle) / std::sin(angle);
  return Normalized(Sum(p, std::sin((1 - t) * angle) / std::sin(angle), q, dot < 0 ? -shareQ : shareQ));
}

Quaternion RotateTowards(Quaternion p, Quaternion q, float degrees) {
  float angle = Angle(p, q);
  // Returning q itself prevents overshoot, and the test for 0 keeps a negative `degrees` from
  // being divided by 0. For 30 of 90 degrees, t is 1/3.
  return angle <= degrees || angle == 0 ? q : SlerpUnclamped(p, q, degrees / angle);
}

// The dot product is the cosine of half the turn. The == makes turns below about 0.16 degrees
// count as 0 and keeps acos from a value rounded above 1.
float Angle(Quaternion p, Quaternion q) { return p == q ? 0 : 2 * std::acos(std::abs(Dot(p, q))) * kRadToDeg; }

Quaternion Euler(float x, float y, float z) {
  return AngleAxis(y, Vector3::Up()) * AngleAxis(x, Vector3::Right()) * AngleAxis(z, Vector3::Forward());
}

Vector3 EulerAngles(Quaternion q) {
  double x = q.x, y = q.y, z = q.z, w = q.w;
  // All entries carry q's squared length as a factor, which cancels in atan2.
  double m00 = w * w + x * x - y * y - z * z, m02 = 2 * (x * z + w * y);
  double m10 = 2 * (x * y + w * z), m11 = w * w - x * x + y * y - z * z;
  double m20 = 2 * (x * z - w * y), m22 = w * w - x * x - y * y + z * z;
  double sine = 2 * (w * x - y * z), cosine = std::sqrt(m02 * m02 + m22 * m22);
  // Straight up or down, y and z turn about the same line, and what is left of the cosine is rounding.
  if (cosine < 1e-5 * std::abs(sine)) return {sine > 0 ? 90.0f : 270.0f, PositiveDegrees(std::atan2(-m20, m00)), 0};
  auto angle = [](double y, double x) { return PositiveDegrees(std::atan2(float(y), float(x))); };
  return {angle(sine, cosine), angle(m02, m22), angle(m10, m11)};
}

Quaternion AngleAxis(float degrees, Vector3 axis) {
  Vector3 unit = Normalized(axis);
  if (unit == Vector3()) return {};
  float half = degrees * kDegToRad / 2;
  return {unit * std::sin(half), std::cos(half)};
}

std::pair<float, Vector3> ToAngleAxis(Quaternion q) {
  Vector3 axis(q.x, q.y, q.z);
  float sine = Length(axis);
  if (!(sine > 1e-7f)) return {0, Vector3::Right()};
  // A negative w gives an angle above 180 degrees.
  return {2 * std::atan2(sine, q.w) * kRadToDeg, axis / sine};
}

Quaternion Look(Vector3 forward, Vector3 up) {
  Vector3 z = Normalized(forward);
  Vector3 x = Normalized(Cross(Normalized(up), z));
  // Without a length, z gives the identity here too.
  return x == Vector3() ? FromTo(Vector3::Forward(), z) : FromAxes(x, Cross(z, x), z);
}

Quaternion FromTo(Vector3 a, Vector3 b) {
  constexpr float kOpposite = 2.5e-4f;  // a shorter sum is mostly rounding
  a = Normalized(a);
  b = Normalized(b);
  if (a == Vector3() || b == Vector3()) return {};
  if (Length(a + b) > kOpposite) {
    // The middle is half the turn away from a, so cross and dot product already hold the sine and
    // cosine that a quaternion needs.
    Vector3 middle = Normalized(a + b);
    return {Cross(a, middle), Dot(a, middle)};
  }
  // For opposite directions any axis square to a will do, and w = 0 makes it a half turn. Up steps
  // in where a lies along Right.
  Vector3 axis = Normalized(Cross(a, Vector3::Right()));
  return {axis == Vector3() ? Normalized(Cross(a, Vector3::Up())) : axis, 0};
}

}  // namespace engine

/*
 * Builds a matrix from position, rotation and scale, and inverts one with cross and dot products
 * of three components.
 */
#include "engine/base/Matrix4.h"

namespace engine {

Matrix4 Matrix4::Pose(Vector3 position, Quaternion rotation, Vector3 scale) {
  // Each column is what becomes of one axis, scaled first and then turned: scale (2, 1, 1) without
  // a rotation gives x = (2, 0, 0, 0).
  return {Vector4(rotation * Vector3(scale.x, 0, 0), 0), Vector4(rotation * Vector3(0, scale.y, 0), 0),
          Vector4(rotation * Vector3(0, 0, scale.z), 0), Vector4(position, 1)};
}

Matrix4 Matrix4::Inverse() const {
  // Cramer's rule, with the upper three rows taken as vectors.
  Vector3 a(x), b(y), c(z), d(w);
  Vector3 s = Cross(a, b), t = Cross(c, d);
  Vector3 u = a * y.w - b * x.w, v = c * w.w - d * z.w;
  float factor = 1 / (Dot(s, v) + Dot(t, u));
  // The divisor is the determinant; at 0 the factor is infinite, and without this the result would
  // be full of infinities and NaN.
  if (!std::isfinite(factor)) return {{}, {}, {}, {}};
  s *= factor;
  t *= factor;
  u *= factor;
  v *= factor;
  Vector3 row0 = Cross(b, v) + t * y.w, row1 = Cross(v, a) - t * x.w;
  Vector3 row2 = Cross(d, u) + s * w.w, row3 = Cross(u, c) - s * z.w;
  // The rows are turned into columns here, which is how the matrix is stored.
  return {{row0.x, row1.x, row2.x, row3.x},
          {row0.y, row1.y, row2.y, row3.y},
          {row0.z, row1.z, row2.z, row3.z},
          {-Dot(b, t), Dot(a, t), -Dot(d, s), Dot(c, s)}};
}

}  // namespace engine

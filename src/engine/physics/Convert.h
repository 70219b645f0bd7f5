/*
 * Copies the engine's vectors and quaternions into Bullet's and back, component by component: no
 * axis is flipped and no unit scaled, so both share one space.
 */
#pragma once

#include <LinearMath/btTransform.h>

#include "engine/base/Quaternion.h"

namespace engine {

inline btVector3 ToBullet(Vector3 v) { return {v.x, v.y, v.z}; }
inline btQuaternion ToBullet(Quaternion q) { return {q.x, q.y, q.z, q.w}; }
inline btTransform ToBullet(Vector3 position, Quaternion rotation) {
  return btTransform(ToBullet(rotation), ToBullet(position));
}
inline Vector3 FromBullet(const btVector3& v) { return {v.x(), v.y(), v.z()}; }
inline Quaternion FromBullet(const btQuaternion& q) { return {q.x(), q.y(), q.z(), q.w()}; }

}  // namespace engine

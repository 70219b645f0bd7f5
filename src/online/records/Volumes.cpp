/*
 * Tests whether points, or balls around them, lie in boxes, upright cylinders or spheres. The
 * IsInside overloads that take a space first bring the world point into it through Localize, if
 * the volume is local, and end in the shape's Holds or Reaches. GenericVolume passes both on to
 * the shape that its type picks, and the VolumeExtension functions search lists of boxes.
 */
#include "online/records/Volumes.h"

#include "engine/base/Matrix4.h"
#include "engine/world/Transform.h"

namespace game {

REGISTER(BoxVolume);
REGISTER(CylinderVolume);
REGISTER(SphereVolume);
REGISTER(GenericVolume);

Vector3 VolumeBase::GetWorldCenter(const Transform& localSpace) const { return localSpace.ToWorld(Center()); }
Vector3 VolumeBase::Localize(const Transform& space, Vector3 point) { return space.ToLocal(point); }
Vector3 VolumeBase::Localize(const Matrix4& worldToLocal, Vector3 point) { return worldToLocal.Point(point); }

// Shifts both corners alike, so the size stays: a box from -1 to 1 moved to x = 5 spans 4 to 6.
void BoxVolume::OriginToPosition(Vector3 point) {
  Vector3 way = point - Center();
  min += way;
  max += way;
}

// The margin moves each face outwards and leaves the edges square. With a corner at (1, 1, 1) and
// a margin of 1, the point (1.9, 1.9, 1.9) counts, though it is about 1.56 from that corner.
bool BoxVolume::Reaches(Vector3 p, float margin) const {
  return p.x >= min.x - margin && p.y >= min.y - margin && p.z >= min.z - margin &&  //
         p.x <= max.x + margin && p.y <= max.y + margin && p.z <= max.z + margin;
}

// The margin widens the radius and also lengthens both ends, as origin is the bottom and not the
// middle.
bool CylinderVolume::Reaches(Vector3 p, float margin) const {
  float x = p.x - origin.x, z = p.z - origin.z, reach = radius + margin;
  return p.y >= origin.y - margin && p.y <= origin.y + height + margin && x * x + z * z <= reach * reach;
}

// Strictly less, unlike Reaches: with radius 2, a point at distance 2 is outside for
// IsInside(point), but inside for IsInside(point, 0).
bool SphereVolume::Holds(Vector3 point) const { return LengthSquared(point - origin) < radius * radius; }
bool SphereVolume::Reaches(Vector3 point, float margin) const {
  float reach = radius + margin;
  return LengthSquared(point - origin) <= reach * reach;
}

// The result is a member of this object and lives as long as it does. A type outside the enum
// falls back to the box, so there is always a shape.
VolumeBase& GenericVolume::Volume() {
  switch (volumeType) {
    case VolumeType::Sphere:
      return sphere;
    case VolumeType::Cylinder:
      return cylinder;
    default:
      return box;
  }
}

namespace VolumeExtension {

const BoxVolume* FindBoxThatContains(const List<BoxVolume>& volumes, Vector3 position) {
  return volumes.Find([&](const BoxVolume& volume) { return volume.IsInside(position); });
}

// Compares centres, not faces: at x = 90 a box from 101 to 103 (centre 102) beats one from 0 to
// 100 (centre 50) that holds the point. Of equals the first stays. The pointer leads into the
// list.
const BoxVolume* FindNearest(const List<BoxVolume>& volumes, Vector3 position) {
  const BoxVolume* nearest = nullptr;
  for (const BoxVolume& volume : volumes)
    if (!nearest || LengthSquared(volume.Center() - position) < LengthSquared(nearest->Center() - position))
      nearest = &volume;
  return nearest;
}

BoxVolume GetBoundingBoxThatContainsVolumes(const List<BoxVolume>& volumes) {
  if (volumes.IsEmpty()) {
    Log::Error("Error, volumes array is rmpty");
    return {{}, {}};
  }
  // Starts from a real box, since a default one would add its own -1 to 1 to the result.
  BoxVolume all = volumes.First();
  for (const BoxVolume& volume : volumes) {
    all.min = Min(all.min, volume.min);
    all.max = Max(all.max, volume.max);
  }
  return all;
}

}  // namespace VolumeExtension

}  // namespace game

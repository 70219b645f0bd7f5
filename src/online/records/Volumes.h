#pragma once

#include "engine/base/Described.h"
#include "engine/base/List.h"
#include "engine/base/Vector3.h"
#include "foundation/core/Engine.h"

namespace engine {
class Transform;
struct Matrix4;
}  // namespace engine

namespace game {

// A place that points, or balls around them, are in or out of. It lies in the world, or in an object's own space: then
// the tests take that object's transform, or its matrix from the world, and points of the world.
class VolumeBase {
 public:
  virtual ~VolumeBase() = default;

  virtual Vector3 Center() const = 0;
  virtual void OriginToPosition(Vector3 point) = 0;  // moves its centre there

  bool IsInside(Vector3 point) const { return Holds(point); }
  bool IsInside(Vector3 point, float targetRadius, float volumeThikness = 0) const {  // the volume is so much larger
    return Reaches(point, targetRadius + volumeThikness);
  }

  // Space: a Transform, or a Matrix4 from the world.
  template <class Space, class... Margins>
  requires(!std::is_same_v<Space, Vector3>) bool IsInside(const Space& space, Vector3 worldPoint,
                                                          Margins... margins) const {
    return IsInside(IsLocal() ? Localize(space, worldPoint) : worldPoint, margins...);
  }
  template <class Space>
  void OriginToPosition(const Space& space, Vector3 worldPoint) {
    OriginToPosition(IsLocal() ? Localize(space, worldPoint) : worldPoint);
  }
  Vector3 GetWorldCenter(const Transform& localSpace) const;

 protected:
  friend class GenericVolume;
  virtual bool Holds(Vector3 point) const { return Reaches(point, 0); }
  virtual bool Reaches(Vector3 point, float margin) const = 0;
  virtual bool IsLocal() const { return true; }

 private:
  static Vector3 Localize(const Transform& space, Vector3 point);
  static Vector3 Localize(const Matrix4& worldToLocal, Vector3 point);
};

class BoxVolume : public VolumeBase {  // along the axes
 public:
  DESCRIBED(BoxVolume)
  FIELD(min, Vector3) = {-1, -1, -1};
  FIELD(max, Vector3) = {1, 1, 1};

  BoxVolume() = default;
  BoxVolume(Vector3 least, Vector3 most) : min(least), max(most) {}

  using VolumeBase::OriginToPosition;
  Vector3 Center() const override { return (min + max) / 2; }
  void OriginToPosition(Vector3 point) override;
  Vector3 ClosestPoint(Vector3 point) const { return Min(Max(point, min), max); }

 protected:
  bool Reaches(Vector3 point, float margin) const override;
};

class CylinderVolume : public VolumeBase {  // upright
 public:
  DESCRIBED(CylinderVolume)
  FIELD(radius, float) = 2;
  FIELD(height, float) = 3;
  FIELD(origin, Vector3);  // the middle of its bottom

  using VolumeBase::OriginToPosition;
  Vector3 Center() const override { return origin; }
  void OriginToPosition(Vector3 point) override { origin = point; }

 protected:
  bool Reaches(Vector3 point, float margin) const override;
};

class SphereVolume : public VolumeBase {
 public:
  DESCRIBED(SphereVolume)
  FIELD(radius, float) = 2;
  FIELD(origin, Vector3);

  using VolumeBase::OriginToPosition;
  Vector3 Center() const override { return origin; }
  void OriginToPosition(Vector3 point) override { origin = point; }

 protected:
  bool Holds(Vector3 point) const override;  // its surface doesn't belong to it
  bool Reaches(Vector3 point, float margin) const override;
};

enum class VolumeType : int { Box = 0, Cylinder = 1, Sphere = 2 };
ENUM_NAMES(VolumeType, Box, Cylinder, Sphere)

// Any of them, as a scene chooses.
class GenericVolume : public VolumeBase {
 public:
  DESCRIBED(GenericVolume)
  FIELD(volumeType, VolumeType) = VolumeType::Box;
  FIELD(localSpace, bool) = false;  // else the space that a test names doesn't count
  FIELD(box, BoxVolume);
  FIELD(cylinder, CylinderVolume);
  FIELD(sphere, SphereVolume);

  VolumeBase& Volume();
  const VolumeBase& Volume() const { return const_cast<GenericVolume*>(this)->Volume(); }

  using VolumeBase::OriginToPosition;
  Vector3 Center() const override { return Volume().Center(); }
  void OriginToPosition(Vector3 point) override { Volume().OriginToPosition(point); }

 protected:
  bool Holds(Vector3 point) const override { return Volume().Holds(point); }
  bool Reaches(Vector3 point, float margin) const override { return Volume().Reaches(point, margin); }
  bool IsLocal() const override { return localSpace; }
};

// Several boxes, such as those of an arena.
namespace VolumeExtension {

const BoxVolume* FindBoxThatContains(const List<BoxVolume>& volumes, Vector3 position);  // the first; null for none
const BoxVolume* FindNearest(const List<BoxVolume>& volumes, Vector3 position);          // by its centre
BoxVolume GetBoundingBoxThatContainsVolumes(const List<BoxVolume>& volumes);  // without any: an error line, and nothing

template <class... Margins>
bool IsInside(const List<BoxVolume>& volumes, Vector3 point, Margins... margins) {
  for (const BoxVolume& volume : volumes)
    if (volume.IsInside(point, margins...)) return true;
  return false;
}

}  // namespace VolumeExtension

}  // namespace game

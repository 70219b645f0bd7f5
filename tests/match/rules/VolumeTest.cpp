/*
 * Pins down the geometry of volumes: which points count as inside at the very surface, what
 * thickness adds, when a matrix applies, and how lists of boxes are searched and joined.
 */
#include "online/records/Volumes.h"

#include "engine/base/Matrix4.h"
#include "support/TestWorld.h"

namespace game {
namespace {

TEST(VolumeTest, SurfacesBelongToThem) {
  GenericVolume volume;
  volume.localSpace = true;
  struct {
    VolumeType type;
    Vector3 surface;
    bool isPointIn;
  } cases[] = {{VolumeType::Box, {1, 1, -1}, true},
               {VolumeType::Cylinder, {0, 3, 2}, true},
               {VolumeType::Sphere, {0, 2, 0}, false},
               {VolumeType(7), {-1, 0, 0}, true}};
  for (const auto& [type, surface, isPointIn] : cases) {
    volume.volumeType = type;
    EXPECT_EQ(volume.IsInside(surface), isPointIn) << int(type);
    EXPECT_TRUE(volume.IsInside(surface, 0)) << int(type);
    Vector3 outside = surface * 1.01f;
    EXPECT_FALSE(volume.IsInside(outside, 0)) << int(type);
    EXPECT_TRUE(volume.IsInside(outside, 0.02f, 0.02f)) << int(type);
    // The matrix must lead from the world into the volume's space, hence the inverse: it takes 5
    // off x and brings the point back to the surface.
    Matrix4 toLocal = Matrix4::Pose({5, 0, 0}, Quaternion()).Inverse();
    EXPECT_TRUE(volume.IsInside(toLocal, surface + Vector3(5, 0, 0), 0)) << int(type);
  }
  volume.localSpace = false;
  // Without local space the matrix is ignored; otherwise the point would land at x = 5, outside.
  EXPECT_TRUE(volume.IsInside(Matrix4::Pose({5, 0, 0}, Quaternion()), Vector3(0, 0, 0)));

  BoxVolume box({0, 0, 0}, {2, 4, 6});
  box.OriginToPosition({10, 10, 10});
  // The centre is what moves to the position: half the size of 2, 4, 6 is taken from 10 on each
  // axis.
  EXPECT_EQ(box.min, Vector3(9, 8, 7));
  EXPECT_EQ(box.max, Vector3(11, 12, 13));
}

struct VolumesTest : TestWorld {};

TEST_F(VolumesTest, SeveralMakeAnArena) {
  List<BoxVolume> boxes = {{{0, 0, 0}, {1, 1, 1}}, {{-2, 0.5f, 0}, {0.5f, 3, 0.5f}}, {{0, 0, 0}, {1, 1, 1}}};
  // The point lies in all three boxes; the first in the list is returned, as a pointer into the
  // list.
  EXPECT_EQ(VolumeExtension::FindBoxThatContains(boxes, {0.2f, 0.6f, 0.2f}), &boxes[0]);
  EXPECT_EQ(VolumeExtension::FindBoxThatContains(boxes, {5, 0, 0}), nullptr);
  EXPECT_EQ(VolumeExtension::FindNearest(boxes, {5, 0, 0}), &boxes[0]) << "the first of equals";
  // The second box begins at x = -2, so the point is exactly 0.5 away, which still counts.
  EXPECT_TRUE(VolumeExtension::IsInside(boxes, {-2.5f, 1, 0}, 0.5f));
  BoxVolume all = VolumeExtension::GetBoundingBoxThatContainsVolumes(boxes);
  EXPECT_EQ(all.min, Vector3(-2, 0, 0));
  EXPECT_EQ(all.max, Vector3(1, 3, 1));
  ExpectLine("Error, volumes array is rmpty");
  EXPECT_EQ(VolumeExtension::GetBoundingBoxThatContainsVolumes({}).max, Vector3());
  EXPECT_EQ(VolumeExtension::FindNearest({}, {}), nullptr);
}

}  // namespace
}  // namespace game

#include <gtest/gtest.h>

#include "engine/base/PrintMaths.h"

namespace engine {
namespace {

TEST(Rect, HoldsItsLowerEdgesOnly) {
  Rect rect(1, 2, 3, 4);
  EXPECT_TRUE(rect.Contains({1, 2}));
  EXPECT_FALSE(rect.Contains({4, 3}));
  EXPECT_FALSE(rect.Contains({2, 6}));
  EXPECT_TRUE(rect.Overlaps({3.5f, 5.5f, 1, 1}));
  EXPECT_FALSE(rect.Overlaps({4, 2, 1, 1}));
  EXPECT_EQ(rect.Center(), Vector2(2.5f, 4));
}

TEST(Bounds, GrowAndMeet) {
  Bounds bounds = Bounds::Between({0, 0, 0}, {2, 4, 6});
  EXPECT_EQ(bounds.center, Vector3(1, 2, 3));
  EXPECT_TRUE(bounds.Contains({2, 4, 6}));
  EXPECT_FALSE(bounds.Contains({2, 4, 6.1f}));
  EXPECT_TRUE(bounds.Overlaps({{3, 2, 3}, {1.5f, 1, 1}}));
  EXPECT_FALSE(bounds.Overlaps({{3, 2, 9}, {1.5f, 1, 1}}));
  bounds.Include(Vector3(-1, 2, 8));
  EXPECT_EQ(bounds, Bounds::Between({-1, 0, 0}, {2, 4, 8}));
}

TEST(Plane, HitByRays) {
  Plane ground{Vector3::Up(), {5, 1, 5}};
  float distance = -7;
  EXPECT_FALSE(ground.Hit({{0, 3, 0}, {1, 0, 0}}, distance)) << "parallel";
  EXPECT_FALSE(ground.Hit({{0, 1, 0}, {1, 0, 0}}, distance)) << "within the plane";
  EXPECT_FALSE(ground.Hit({{0, 3, 0}, {0, 1, 0}}, distance)) << "behind";
  EXPECT_EQ(distance, -7);
  Ray ray{{0, 3, 0}, {0.6f, -0.8f, 0}};
  ASSERT_TRUE(ground.Hit(ray, distance));
  EXPECT_FLOAT_EQ(distance, 2.5f);
  EXPECT_EQ(ray.At(distance), Vector3(1.5f, 1, 0));
  EXPECT_EQ(ground.Closest({2, 9, 3}), Vector3(2, 1, 3));
}

TEST(Matrix4, Pose) {
  Matrix4 pose = Matrix4::Pose({1, 2, 3}, Euler(0, 90, 0), {1, 1, 2});
  EXPECT_EQ(pose.Point({0, 0, 1}), Vector3(3, 2, 3));
  EXPECT_EQ(pose.Direction({0, 0, 1}), Vector3(2, 0, 0));

  Matrix4 child = Matrix4::Pose({-4, 0, 2}, Euler(10, 20, 30), {0.5f, 2, 3});
  EXPECT_EQ((pose * child).Point({1, 2, 3}), pose.Point(child.Point({1, 2, 3})));
}

TEST(Matrix4, Inverse) {
  Matrix4 pose = Matrix4::Pose({1, 2, 3}, Euler(10, 20, 30), {0.5f, 2, 3});
  Matrix4 perspective{{1, 0, 0, 0}, {0, 2, 0, 0}, {0.5f, 0, -1.5f, 1}, {0, 0, -3, 0}};
  for (const Matrix4& matrix : {pose, perspective, perspective * pose}) {
    EXPECT_EQ(matrix.Inverse() * matrix, Matrix4());
    EXPECT_EQ(matrix * matrix.Inverse(), Matrix4());
  }
  Matrix4 flat = Matrix4::Pose({1, 2, 3}, Quaternion(), {1, 0, 1});
  EXPECT_EQ(flat.Inverse().Point({4, 5, 6}), Vector3::Zero());
}

}  // namespace
}  // namespace engine

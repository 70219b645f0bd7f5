/*
 * Checks the way through a list of knots: its length, its points and directions, and the place on
 * it nearest to a point. Places are given in three units, as knots, as distance or as a share of
 * the whole, and the answers have to agree between them. Further tests cover closed paths, missing
 * handles, a moved and scaled object, and paths without any length.
 */
#include "engine/physics/Path.h"

#include "../base/PrintMaths.h"
#include "support/TestWorld.h"

namespace engine {
namespace {

using Unit = Path::Unit;

struct PathTest : TestWorld {
  Path* path = Add<Path>();

  void SetKnots(std::initializer_list<Vector3> positions, bool closed = false) {
    // A fresh list, so a second call replaces the knots and does not add to them.
    path->knots = List<PathKnot>::Empty();
    for (Vector3 position : positions) path->knots.Add({.position = position});
    path->closed = closed;
    // Called once when everything is in place, so listeners hear of one change however many knots
    // there are.
    path->Changed();
  }
};

TEST_F(PathTest, StraightPathAnswersInEveryUnit) {
  SetKnots({{0, 0, 0}, {0, 0, 2}, {0, 0, 10}});
  EXPECT_NEAR(path->Length(), 10, 1e-4);
  EXPECT_EQ(path->Max(Unit::Knots), 2);
  EXPECT_EQ(path->Max(Unit::Normalized), 1);
  for (float z : {0.0f, 1.0f, 2.0f, 7.5f, 10.0f}) {
    EXPECT_NEAR(path->Point(z).z, z, 0.02) << z;
    EXPECT_NEAR(path->Point(z / 10, Unit::Normalized).z, z, 0.02) << z;
    // The point lies off to the side, but the nearest place is straight across from it at the same
    // z.
    EXPECT_NEAR(path->Closest({3, 1, z}), z, 0.001) << z;
    EXPECT_NEAR(path->Closest({3, 1, z}, Unit::Normalized), z / 10, 0.001) << z;
  }
  // Knot 1 is at 2 and not halfway along 10, so knots do not measure length.
  EXPECT_EQ(path->Point(1, Unit::Knots), Vector3(0, 0, 2));
  EXPECT_NEAR(path->Closest({0, 5, 2}, Unit::Knots), 1, 0.001);
  EXPECT_EQ(path->Rotation(3), Quaternion());
}

TEST_F(PathTest, EndsStopOrWrap) {
  SetKnots({{0, 0, 0}, {0, 0, 10}});
  EXPECT_EQ(path->Point(-3), Vector3(0, 0, 0));
  EXPECT_EQ(path->Point(12), Vector3(0, 0, 10));
  // 2 beyond the end is 2 from the start. Likewise a share of -0.2 is 0.8 of the way, at 8.
  EXPECT_NEAR(path->Point(12, Unit::Distance, Path::Ends::Wrap).z, 2, 0.02);
  EXPECT_NEAR(path->Point(-0.2f, Unit::Normalized, Path::Ends::Wrap).z, 8, 0.02);
  EXPECT_EQ(path->Standardize(12, Unit::Distance), path->Length());
  EXPECT_EQ(path->Standardize(NAN, Unit::Distance), 0);
  path->closed = true;
  path->Changed();
  // Closing adds the way back from the last knot to the first, another 10. So 25 is once round and
  // 5 more.
  EXPECT_NEAR(path->Length(), 20, 1e-3);
  EXPECT_NEAR(path->Standardize(25, Unit::Distance), 5, 1e-3);
  EXPECT_NEAR(path->Standardize(-0.25f, Unit::Normalized), 0.75, 1e-5);
}

TEST_F(PathTest, ClosedPathRunsRound) {
  // Handles that make four knots a circle.
  constexpr float kRadius = 10, kHandle = kRadius * 0.5523f;
  path->closed = true;
  for (float angle : {0, 90, 180, 270}) {
    // The path sets off towards -z from {10, 0, 0}, so out points that way and in points back. The
    // turn by each angle carries both round.
    Vector3 place = Euler(0, angle, 0) * Vector3(kRadius, 0, 0), along = Euler(0, angle, 0) * Vector3(0, 0, -kHandle);
    path->knots.Add({.position = place, .in = -along, .out = along});
  }
  EXPECT_NEAR(path->Length(), 2 * kPi * kRadius, 0.1);
  // The way from the last knot back to the first counts too. An open path of four knots would end
  // at 3.
  EXPECT_EQ(path->Max(Unit::Knots), 4);
  for (float share = 0; share < 1; share += 0.05f) {
    Vector3 wanted = Euler(0, 360 * share, 0) * Vector3(kRadius, 0, 0);
    EXPECT_LT(Distance(path->Point(share, Unit::Normalized), wanted), 0.03f) << share;
    EXPECT_NEAR(path->Closest(wanted * 1.1f, Unit::Normalized), share, 0.001) << share;
    // At the start the path heads for -z, which is a half turn from looking along z, hence the
    // 180.
    EXPECT_LT(Angle(path->Rotation(share, Unit::Normalized), Euler(0, 360 * share + 180, 0)), 1) << share;
  }
}

TEST_F(PathTest, FirstOfEquallyNearPlacesCounts) {
  // Out and back over the same line: z = 4 is passed at 4 and again at 16, and the earlier one is
  // wanted.
  SetKnots({{0, 0, 0}, {0, 0, 10}, {0, 0, 0}});
  EXPECT_NEAR(path->Length(), 20, 1e-3);
  EXPECT_NEAR(path->Closest({2, 0, 4}), 4, 1e-3);
}

TEST_F(PathTest, MissingHandlesMakeItSmooth) {
  SetKnots({{0, 0, 0}, {4, 0, 0}, {4, 1, 1}, {-3, 2, 6}});
  Vector3 before = path->Point(0);
  for (float at = 0.05f; at < path->Length(); at += 0.05f) {
    Vector3 point = path->Point(at);
    // Equal steps in distance must give points equally far apart, although the knots are spaced
    // very unevenly.
    EXPECT_NEAR(Distance(before, point), 0.05, 0.02) << at;
    EXPECT_LT(Angle(path->Rotation(at), path->Rotation(at - 0.05f)), 20) << at;
    EXPECT_NEAR(path->Closest(point), at, 0.05) << at;
    before = point;
  }
}

TEST_F(PathTest, FollowsItsObjectAndTellsOfChanges) {
  SetKnots({{0, 0, 0}, {0, 0, 1}});
  path->GetTransform()->SetPose({5, 0, 0}, Euler(0, 90, 0));
  // Length is measured in the world, so 1 becomes 4. The turn lays the path along x, and it ends
  // at 5 + 4 = 9.
  path->GetTransform()->SetLocalScale(Vector3(4));
  EXPECT_NEAR(path->Length(), 4, 1e-4);
  EXPECT_EQ(path->Point(4), Vector3(9, 0, 0));
  EXPECT_NEAR(path->Closest({7, 3, 3}), 2, 1e-3);
  EXPECT_EQ(path->Rotation(1), Euler(0, 90, 0));

  int changes = 0;
  // Added after the first SetKnots, so only the second one is counted.
  path->OnChanged.Add([&] { ++changes; });
  SetKnots({{0, 0, 0}, {0, 0, 2}});
  EXPECT_EQ(changes, 1);
  EXPECT_NEAR(path->Length(), 8, 1e-4);
}

TEST_F(PathTest, WithoutLengthItIsItsFirstKnot) {
  // With a length of 0 there is nothing to wrap round or to divide by, yet each question must
  // still get a plain answer.
  auto expect = [&](Vector3 place) {
    for (Unit unit : {Unit::Knots, Unit::Distance, Unit::Normalized})
      for (auto ends : {Path::Ends::Stop, Path::Ends::Wrap}) {
        EXPECT_EQ(path->Max(unit), 0);
        EXPECT_EQ(path->Point(0.7f, unit, ends), place);
        EXPECT_EQ(path->Rotation(0.7f, unit, ends), Quaternion());
        EXPECT_EQ(path->Closest({3, 3, 3}, unit), 0);
        EXPECT_EQ(path->Standardize(0.7f, unit), 0);
      }
  };
  path->GetTransform()->SetPosition({1, 0, 0});
  for (bool closed : {false, true}) {
    // No knots at all: the place of the object itself stands in.
    SetKnots({}, closed);
    expect({1, 0, 0});
    SetKnots({{0, 2, 0}}, closed);
    expect({1, 2, 0});
    SetKnots({{0, 2, 0}, {0, 2, 0}, {0, 2, 0}}, closed);
    expect({1, 2, 0});
  }
}

}  // namespace
}  // namespace engine

/*
 * Hangs ropes and a spring on a line renderer's object, lets the world run, and reads the
 * resulting points back from the line. The components share one object, so moving it moves what
 * they draw.
 */
#include "match/rules/arena/ropes/Rope.h"

#include "engine/graphics/LineRenderer.h"
#include "engine/physics/Path.h"
#include "match/presentation/decoration/SpringRenderer.h"
#include "match/rules/arena/ropes/MultiConstraintRope.h"
#include "support/TestWorld.h"

namespace game {
namespace {

struct RopeTest : TestWorld {
  LineRenderer* line = Add<LineRenderer>();
  template <class T>
  T* Beside() {
    return line->GetObject()->AddComponent<T>();
  }
};

TEST_F(RopeTest, SagsBetweenItsEndsAndMovesWithItsObject) {
  Rope* rope = Beside<Rope>();
  rope->EndPoint = {6, 0, 0};
  rope->useWorldSpace = false;
  rope->segmentDistance = 0.7f;
  line->GetTransform()->SetPosition({0, 10, 0});
  Run(10);
  // 6 / 0.7 is 8.57, so nine segments and ten points.
  ASSERT_EQ(line->PointCount(), 10);
  EXPECT_EQ(line->Point(0), Vector3(0, 10, 0));
  EXPECT_LT(Distance(line->Point(9), Vector3(6, 10, 0)), 0.2f);
  EXPECT_LT(line->Point(5).y, 9.5f);
  EXPECT_GT(line->Point(5).y, 8);
}

TEST_F(RopeTest, APinSlidesAlongAndLetsGo) {
  auto* rope = Beside<MultiConstraintRope>();
  rope->segmentDistance = 0.6f;
  Path* path = Beside<Path>();
  path->knots = {{{0, 0, 0}}, {{5, 0, 0}}};
  auto* pin = Add<MultiConstraintRopeAttractor>();
  pin->pathCreator = path;
  pin->rope = rope;
  // At 0.6 a segment, x = 3 gives index 5 and x = 2 (3.33) gives 4. 9 lies past the path's end at
  // 5, which gives 8.33 and so index 9.
  for (auto [x, index] : {std::pair(3.0f, 5), {9.0f, 9}, {2.0f, 4}}) {
    pin->GetTransform()->SetPosition({x, 0.5f, 0});
    Run(0.1);
    EXPECT_EQ(pin->constraint->index, index);
  }
  Run(3);
  EXPECT_NEAR(line->Point(4).y, 0.5f, 0.1f);
  DestroyNow(pin->GetObject());
  EXPECT_EQ(rope->constraints.Count(), 2);
}

TEST_F(RopeTest, ASpringCoilsFromItsStartToAStepBeforeItsEnd) {
  auto* spring = Beside<SpringRenderer>();
  spring->numberOfRevolutions = 3;
  spring->EndPoint = {0, 0, 3};
  Frame();
  // Ten points a turn, each 0.1 further along z: point 5 is half a turn round, point 10 is back on
  // the axis.
  ASSERT_EQ(line->PointCount(), 30);
  EXPECT_EQ(line->Point(0), Vector3());
  EXPECT_EQ(line->Point(5), Vector3(-1, 0, 0.5f));
  EXPECT_EQ(line->Point(10), Vector3(0, 0, 1));
  EXPECT_NEAR(line->Point(29).z, 2.9f, 1e-4f);
}

}  // namespace
}  // namespace game

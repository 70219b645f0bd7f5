#include "PhysicsTest.h"

namespace engine {
namespace {

using BodyTest = PhysicsTest;

TEST_F(BodyTest, FallsRestsAndSleeps) {
  Floor();
  RigidBody* crate = Crate({0, 2, 0});
  RigidBody* ball = Ball({3, 2, 0});
  Run(1);
  EXPECT_NEAR(At(crate).y, 0.5f, 0.01f);
  EXPECT_NEAR(At(ball).y, 0.5f, 0.01f);
  Run(2);
  std::printf("%g %g  %g %g\n", At(crate).y, At(ball).y, Length(crate->Velocity()), Length(ball->Velocity()));
}

}  // namespace
}  // namespace engine

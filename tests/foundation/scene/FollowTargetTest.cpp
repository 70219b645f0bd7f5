/*
 * Checks components that follow a target, find it by name, or turn towards the camera. Settings
 * are changed on the live component and take effect with the next frame, while FindTarget() sets
 * the target at once. The goal stands at (5, 2, 5) for each test, while followers and labels start
 * at the origin.
 */
#include "foundation/scene/FollowTarget.h"

#include "engine/graphics/Camera.h"
#include "foundation/scene/LookAtTarget.h"
#include "support/TestWorld.h"

namespace game {
namespace {

struct FollowTargetTest : TestWorld {
  Transform* goal = NewObject("Far Goal")->GetTransform();
  FollowTargetTest() { goal->SetPosition({5, 2, 5}); }

  template <class T>
  static Vector3 At(T* component) {
    return component->GetTransform()->Position();
  }
};

TEST_F(FollowTargetTest, FollowsAxisByAxis) {
  auto follower = Add<FollowTarget>();
  follower->target = goal;
  // With x and z switched off only y moves, from 0 to 4: the goal's height of 2 at an offsetScale
  // of 2.
  follower->interpolate = follower->followXDimension = follower->followZDimension = false;
  follower->offsetScale = 2;
  Frame();
  EXPECT_EQ(At(follower), Vector3(0, 4, 0));

  follower->GetTransform()->SetPosition({});
  follower->interpolate = true;
  // A step of 1/60 s covers half of the way to 4; the step of 0.05 s after it covers the rest and
  // must not overshoot.
  world.Frame(1 / 60.0);
  EXPECT_NEAR(At(follower).y, 2, 1e-3);
  world.Frame(0.05);
  EXPECT_NEAR(At(follower).y, 4, 1e-5);

  DestroyNow(goal->GetObject());
  Frame();
  // With the target destroyed, neither a frame nor a snap may move the follower.
  follower->SnapToTarget();
  EXPECT_NEAR(At(follower).y, 4, 1e-5);
}

TEST_F(FollowTargetTest, FindsItsTargetByName) {
  Object* root = NewObject("Root");
  auto follower = Add<FollowTarget>("Follower", root);
  Transform* own = NewObject("small goal", follower)->GetTransform();
  Transform* next = NewObject("Second Goal", root)->GetTransform();
  // Puts this goal before the follower, whose own child matches "goal" as well, so the search from
  // the root meets this one first.
  next->MoveToFirst();
  struct {
    AutoFindMethod method;
    const char* name;
    Transform* found;
  } cases[] = {{AutoFindMethod::InChilds, "GOAL", own},
               {AutoFindMethod::InChildsOfRoot, "goal", next},
               {AutoFindMethod::InScene, "Far Goal", goal},
               {AutoFindMethod::InScene, "Goal", nullptr}};
  for (auto& [method, name, found] : cases) {
    follower->autodFindMethod = method;
    follower->targetName = name;
    follower->FindTarget();
    EXPECT_EQ(follower->target, found) << name;
  }
}

TEST_F(FollowTargetTest, LooksAtTheCamera) {
  // Without a camera there is nothing to look at, and the frame must pass without a fault.
  Add<LookAtTarget>();  // no camera yet
  Frame();
  Add<Camera>()->GetTransform()->SetPosition({0, 3, -4});
  auto label = Add<LookAtTarget>();
  auto forward = [&] {
    Frame();
    return label->GetTransform()->Forward();
  };
  // The camera is 5 away from the label, so the direction to it is (0, 3, -4) / 5.
  EXPECT_EQ(forward(), Vector3(0, 0.6f, -0.8f));
  label->inversed = true;
  EXPECT_EQ(forward(), Vector3(0, -0.6f, 0.8f));
  // Dropping y keeps the label upright; still inversed, it looks straight away from the camera.
  label->positionMultiplier = {1, 0, 1};
  EXPECT_EQ(forward(), Vector3(0, 0, 1));
  // LookAxis sets which way is up while looking, not which side faces the camera.
  label->LookAxis = LookAtTarget::Axis::left;
  forward();
  EXPECT_EQ(label->GetTransform()->Up(), Vector3(-1, 0, 0));
}

}  // namespace
}  // namespace game

/*
 * Checks how a virtual camera steers the real one. Each frame the rig places the camera from its
 * own rotation, the followed transform and the framing's damping, and impulses are added on top.
 * The tests move the targets, step the world and compare the camera's position with values worked
 * out by hand.
 */
#include "engine/graphics/Camera.h"
#include "engine/graphics/Screen.h"
#include "engine/graphics/rig/Damp.h"
#include "engine/graphics/rig/Framing.h"
#include "engine/graphics/rig/ImpulseSource.h"
#include "engine/graphics/rig/TargetGroup.h"
#include "engine/graphics/rig/VirtualCamera.h"
#include "support/TestWorld.h"

namespace engine {
namespace {

class RigTest : public TestWorld {
 public:
  Camera* camera = Add<Camera>();
  VirtualCamera* rig = Add<VirtualCamera>();
  Framing* framing = rig->GetObject()->AddComponent<Framing>();
  Transform* hero = NewObject("Hero")->GetTransform();
};

TEST(DampTest, LeavesOnePercentAfterItsTime) {
  float gap = 3;
  // 50 steps of 0.02 s make up the damping time of 1 s, after which 1% of the gap of 3 is left.
  for (int i = 0; i < 50; ++i) gap -= Damp(gap, 1, 0.02f);
  EXPECT_NEAR(gap, 0.03f, 1e-4f);
  // Without a damping time the whole gap closes, even if no time passes; with one, no time means
  // no movement. A tiny gap closes at once instead of shrinking for ever.
  EXPECT_EQ(Damp(3, 0, 0), 3);
  EXPECT_EQ(Damp(3, 1, 0), 0);
  EXPECT_EQ(Damp(5e-5f, 1, 0.02f), 5e-5f);
}

TEST_F(RigTest, FollowsAlongItsOwnAxes) {
  rig->GetTransform()->SetEulerAngles({0, 90, 0});
  rig->Follow = hero;
  rig->fieldOfView = 40;
  // In the rig's axes. Turned by 90 degrees, its depth is the world's x and its side the world's
  // z; its height follows undamped.
  framing->damping = {1, 0, 1};
  hero->SetPosition({10, 1, 0});
  Frame();
  EXPECT_EQ(camera->GetTransform()->Position(), Vector3(0, 1, 0)) << "it jumps there, and no nearer than need be";
  EXPECT_EQ(camera->GetTransform()->Rotation(), rig->GetTransform()->Rotation());
  EXPECT_EQ(camera->fieldOfView, 40);

  hero->SetPosition({40, 2, 1});
  // The camera may be 20 behind, so its goal is x = 40 - 20 = 20. After 1 s it has covered 99% of
  // the way, 19.8, and 0.99 of the 1 along z, while y is already there.
  Run(1);
  EXPECT_LT(Distance(camera->GetTransform()->Position(), Vector3(19.8f, 2, 0.99f)), 1e-3f) << "a hundredth is left";

  rig->Follow = nullptr;
  Frame();
  rig->Follow = hero;
  hero->SetPosition({0, 0, 0});
  Frame();
  EXPECT_EQ(camera->GetTransform()->Position(), Vector3(-3, 0, 0)) << "it jumps again after none";
}

TEST_F(RigTest, KeepsTwoHeroesFramed) {
  Transform* other = NewObject("Other")->GetTransform();
  TargetGroup* group = Add<TargetGroup>();
  rig->Follow = group->GetTransform();
  rig->GetTransform()->SetEulerAngles({35, 20, 0});
  // Far enough for the widest pair; with no damping either, a single frame must be enough to frame
  // them.
  framing->maxDistance = 100;
  framing->damping = {};
  group->Add(hero, 1, 1);
  group->Add(other, 3, 1);
  for (Vector3 place : {Vector3(1, 0, 0), Vector3(9, 0, 4), Vector3(-3, 6, 20)}) {
    other->SetPosition(place);
    Frame();
    // The weights are 1 for the hero at the origin and 3 for the other: 3 / 4 of the way.
    EXPECT_EQ(group->GetTransform()->Position(), place * 0.75f);
    for (Transform* shown : {hero, other}) {
      Vector3 point = camera->WorldToScreen(shown->Position());
      EXPECT_TRUE(Rect(0, 0, float(Screen::Width()), float(Screen::Height())).Contains(Vector2(point)));
      // Points behind the camera can project into the screen as well, so the depth is checked too.
      EXPECT_GT(point.z, 0);
    }
  }
  DestroyNow(other->GetObject());
  Frame();
  EXPECT_EQ(group->GetTransform()->Position(), Vector3());
  EXPECT_FLOAT_EQ(group->Radius(), 1);
  group->Remove(hero);
  hero->SetPosition({7, 7, 7});
  Frame();
  EXPECT_TRUE(group->IsEmpty());
  // An empty group stays where it was and doesn't follow a removed member.
  EXPECT_EQ(group->GetTransform()->Position(), Vector3());
}

TEST_F(RigTest, ImpulsesAddUpAndPass) {
  ImpulseSource* source = Add<ImpulseSource>();
  source->definition.gain = 0.5f;
  source->definition.attack = 0.04f;
  source->definition.sustain = -1;
  source->definition.decay = 0.08f;
  source->Emit({1, 0, 0});
  // Changed after the first impulse was sent, which must keep its gain of 0.5: the x expected
  // below peaks at 0.5 and not at 1.
  source->definition.gain = 1;
  source->Emit({0, 2, 0});
  std::vector<Vector3> seen;
  for (int i = 0; i < 7; ++i) {
    Frame();
    seen.push_back(camera->GetTransform()->Position());
  }
  for (int i = 0; i < 7; ++i) {
    // One entry per frame of 0.02 s: two frames of attack up to 1, no hold for the negative
    // sustain, then four frames of decay down to 0.
    constexpr float kStrength[] = {0.5f, 1, 0.75f, 0.5f, 0.25f, 0, 0};
    EXPECT_LT(Distance(seen[size_t(i)], Vector3(0.5f, 2, 0) * kStrength[i]), 1e-4f) << i;
  }
  // The shake moves the camera and leaves the rig's own transform alone, so nothing builds up
  // there.
  EXPECT_EQ(rig->GetTransform()->Position(), Vector3());
}

}  // namespace
}  // namespace engine

/*
 * Checks small scene components: one that deforms an object as its speed changes, one that bounds
 * the frame rate, and a logger that names the sender. The two components are added to inactive
 * objects and set up first, so their settings are in place when activation wakes them.
 */
#include "engine/graphics/MeshRenderer.h"
#include "engine/world/Clock.h"
#include "foundation/scene/Analyser.h"
#include "foundation/scene/SquashAndStretch.h"
#include "foundation/scene/TargetFrameRate.h"
#include "support/TestWorld.h"

namespace game {
namespace {

struct SceneHelpersTest : TestWorld {};

TEST_F(SceneHelpersTest, SpeedChangesDeform) {
  Object* object = NewObject("Drop");
  object->SetActive(false);
  auto child = Add<MeshRenderer>("Picture", object);
  auto drop = object->AddComponent<SquashAndStretch>();
  drop->childRenderer = child;
  object->SetActive(true);
  Transform* transform = object->GetTransform();
  Vector3 scale;
  // Moves by what the speed covers in one frame of 0.02 s and keeps the scale that results.
  auto fly = [&](float speed, int steps) {
    for (int i = 0; i < steps; ++i) {
      transform->SetPosition(transform->Position() + Vector3(speed * 0.02f, 0, 0));
      Frame();
      scale = transform->LocalScale();
    }
  };
  fly(10, 100);
  // After 100 steps at a steady speed the shape is back to normal: changes of speed deform, not
  // speed itself.
  EXPECT_LT(Distance(scale, {1, 1, 1}), 1e-3f);
  fly(0, 1);
  // Stopping dead from a speed of 10 stretches x by 0.16 and narrows y and z by as much.
  EXPECT_NEAR(scale.x, 1.16f, 1e-3) << "as far as the clamp lets it go";
  EXPECT_NEAR(scale.y, 0.84f, 1e-3);
  EXPECT_NEAR(scale.z, 0.84f, 1e-3);
  fly(0, 100);
  EXPECT_LT(Distance(scale, {1, 1, 1}), 1e-3f);

  transform->SetEulerAngles({0, 45, 0});
  Frame();
  // The object gives its turn to the child with the picture, so its own axes, along which it is
  // scaled, stay straight.
  EXPECT_EQ(transform->Rotation(), Quaternion());
  EXPECT_EQ(child->GetTransform()->Rotation(), Euler(0, 45, 0)) << "the picture keeps its look";
}

TEST_F(SceneHelpersTest, FrameRateStaysWithinItsBounds) {
  struct {
    int before, wanted, after;
  } cases[] = {{-1, -1, 30}, {-1, 120, 60}, {45, -1, 45}, {45, 50, 50}, {45, 10, 30}};
  for (auto& [before, wanted, after] : cases) {
    Clock::SetFrameRate(before);
    Object* object = NewObject();
    object->SetActive(false);
    object->AddComponent<TargetFrameRate>()->setTargetFrameRate = wanted;
    object->SetActive(true);
    EXPECT_EQ(Clock::FrameRate(), after) << before << ", " << wanted;
  }
}

TEST_F(SceneHelpersTest, AnalyserNamesTheSender) {
  Component* sender = Add<Component>("Gate");
  Analyser::Log(*sender, "opens");
  Analyser::LogWarning(*sender, 2.5);
  *Analyser::includeSenderName = false;
  Analyser::LogWarning(*sender, "shut");
  // Only the two warnings arrive in lines; the plain message "opens" does not.
  EXPECT_EQ(lines, (std::vector<std::string>{"Gate : 2.5", "shut"}));
}

}  // namespace
}  // namespace game

/*
 * Fills a driven world with 1,000 moving objects and times its frame against a bare loop that
 * eases and writes as many positions. Then a camera that follows eight of them and two fingers
 * join in, and allocations are counted over 50 frames.
 */
#include "Bench.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/rig/Framing.h"
#include "engine/graphics/rig/TargetGroup.h"
#include "engine/graphics/rig/VirtualCamera.h"
#include "engine/input/Input.h"
#include "engine/motion/Tween.h"
#include "engine/world/Object.h"
#include "engine/world/World.h"

using namespace engine;

BENCH(motion) {
  WorldSettings settings;
  settings.driven = true;
  World world(settings);
  std::vector<Transform*> targets;
  for (int i = 0; i < 1000; ++i) {
    Transform* target = targets.emplace_back(NewObject()->GetTransform());
    Tweens::LocalMove(target, Vector3(1, 2, 3), 0.5f).Ease(Ease::OutBack).Loops(-1, LoopType::Yoyo).Restart();
    Tweens::Move(target, Vector3(1), 1);  // kept, and at rest
  }
  float time = 0;
  bench::Ratio(
      "a frame with 1,000 tweens, to easing and writing as many values", 10, [&] { world.Frame(); },
      [&] {
        // Goes through the whole curve in steps of 0.02 and starts anew once past 1.
        time = time > 1 ? 0 : time + 0.02f;
        // OutBack overshoots its target, so the interpolation must not clamp at 1.
        for (Transform* target : targets)
          target->SetLocalPosition(LerpUnclamped(Vector3(), Vector3(1, 2, 3), Evaluate(Ease::OutBack, time)));
      });

  NewObject()->AddComponent<Camera>();
  auto group = NewObject()->AddComponent<TargetGroup>();
  for (int i = 0; i < 8; ++i) group->Add(targets[size_t(i)], 1, 1);
  auto rig = NewObject()->AddComponent<VirtualCamera>();
  rig->GetObject()->AddComponent<Framing>();
  rig->Follow = group->GetTransform();

  auto play = [&] {
    for (int i = 0; i < 50; ++i) {
      Input::MoveTo(0, Vector2(float(i)));
      Input::Press(1, Vector2(5));
      Input::Release(1);
      world.Frame();
    }
  };
  // Finger 0 stays down throughout and only moves, while finger 1 taps once in each frame.
  Input::Press(0, Vector2(0));
  // A first round outside the count, in which buffers can grow to their size.
  play();
  long before = bench::Allocations();
  play();
  long made = bench::Allocations() - before;
  bench::Count("allocations in 50 frames with tweens, two thumbs and a camera", 0, double(made));
}

#include "Bench.h"
#include "engine/base/Json.h"
#include "engine/world/ContentBuilder.h"
#include "engine/world/Life.h"
#include "engine/world/Object.h"
#include "engine/world/Scenes.h"
#include "engine/world/World.h"

using namespace engine;

namespace {

class Counter : public Component {
  DESCRIBED(Counter, Component)

 public:
  void OnEachFrame() override { ++count; }
  FIELD(count, int) = 0;
  FIELD(next, Ref<Counter>);
};
REGISTER(Counter);

Counter* AddCounter(Transform* parent = nullptr) { return NewObject("Counter", parent)->AddComponent<Counter>(); }

// 2,000 objects as an arena would hold them.
std::string SceneText() {
  std::string text = R"({ "objects": [)";
  for (int i = 0; i < 500; ++i) {
    std::string n = std::to_string(i);
    text += std::string(i ? "," : "") + R"({ "name": "Crate)" + n + R"(", "position": [)" + n + R"(, 0.5, -3.25],
      "rotation": [0, 45, 0], "components": { "Counter": { "count": )" +
            n + R"(, "next": "Lid" } }, "children": [
      { "name": "Lid", "position": [0, 1, 0], "components": { "Counter": { "count": 3 } } },
      { "name": "Left", "scale": [1, 2, 1] }, { "name": "Right", "active": false }] })";
  }
  return text + "] }";
}

}  // namespace

BENCH(world) {
  WorldSettings settings;
  settings.driven = true;
  {
    World world(settings);
    std::vector<Component*> components;
    for (int i = 0; i < 10'000; ++i) components.push_back(AddCounter());
    world.Frame();
    bench::Ratio(
        "a frame over 10,000 components, to as many virtual calls", 2, [&] { world.Frame(); },
        [&] {
          for (Component* component : components) component->OnEachFrame();
        });
    long before = bench::Allocations();
    world.Run(1);
    long made = bench::Allocations() - before;
    bench::Count("allocations in 50 steady frames", 0, double(made));
  }
  {
    World world(settings);
    Counter* root = AddCounter();
    for (int i = 1; i < 50; ++i) AddCounter(root->GetTransform())->next = root;
    bench::Ratio(
        "cloning 50 objects, to making them bare", 3, [&] { DestroyNow(Clone(root)->GetObject()); },
        [&] {
          Object* bare = NewObject();
          for (int i = 1; i < 50; ++i) NewObject("", bare);
          DestroyNow(bare);
        });
  }
  {
    World world(settings);
    std::string text = SceneText();
    bench::Ratio(
        "loading 2,000 objects, to parsing their text", 2,
        [&] {
          for (Object* root : ContentBuilder("Crates").BuildScene(ParseJson(text), &Scenes::Active()))
            Life::Current->Wake(*root);
        },
        [&] { ParseJson(text); });
  }
}

#include <algorithm>
#include <chrono>

#include "Bench.h"
#include "engine/physics/Collider.h"
#include "engine/world/Frame.h"
#include "engine/world/Layers.h"
#include "engine/world/Random.h"
#include "engine/world/World.h"
#include "foundation/core/Prefabs.h"
#include "match/hero/Hero.h"
#include "match/net/InputState.h"

using namespace game;

namespace {

using Moment = std::chrono::steady_clock::time_point;
Moment s_Before, s_Between;

// In each physics step: before and after the heroes' own hooks.
class Starter : public Component {
  DESCRIBED(Starter, Component)
  ORDER(-1000)
 public:
  void OnPhysicsStep() override { s_Before = std::chrono::steady_clock::now(); }
};
REGISTER(Starter);
class Finisher : public Component {
  DESCRIBED(Finisher, Component)
  ORDER(1000)
 public:
  void OnPhysicsStep() override { s_Between = std::chrono::steady_clock::now(); }
};
REGISTER(Finisher);

}  // namespace

// Ten heroes who run about, jump and fight.
BENCH(hero) {
  WorldSettings settings;
  settings.driven = true;
  settings.seed = 1;
  World world(settings);
  *Hero::IsSimulatedOffline = true;
  auto floor = NewObject("Floor")->AddComponent<BoxCollider>();
  floor->GetObject()->SetLayer(Layers::Index("Environment"));
  floor->size = {60, 2, 60};
  floor->center = {0, -1, 0};
  NewObject()->AddComponent<Starter>();
  NewObject()->AddComponent<Finisher>();
  std::vector<Hero*> heroes;
  Ref<Hero> panda = Prefabs::GetCharacter<Hero>("h_panda");
  for (int i = 0; i < 10; ++i)
    heroes.push_back(Clone(panda, Euler(0, 36.0f * float(i), 0) * Vector3(0, 0.01f, 2), Quaternion()));

  std::vector<double> shares;
  Frame::OnSimulate->Add([&] {
    std::chrono::duration<double> own = s_Between - s_Before, physics = std::chrono::steady_clock::now() - s_Between;
    shares.push_back(own / physics);
  });
  auto run = [&](int steps) {
    for (int i = 0; i < steps; ++i) {
      for (Hero* hero : heroes) {
        if (Random::Int(0, 40) == 0) {
          hero->Input->Horizontal = Random::Float(-1, 1);
          hero->Input->Vertical = Random::Float(-1, 1);
        }
        hero->Input->Jump.Set(Random::Int(0, 50) == 0);
        hero->Input->Hit.Set(Random::Int(0, 20) == 0);
        hero->Input->Dive.Set(Random::Int(0, 50) == 0);
      }
      world.Frame();
    }
  };
  run(2000);
  std::nth_element(shares.begin(), shares.begin() + 1000, shares.end());
  bench::Ratio("the heroes' own logic, as a share of their physics", 0.33, shares[1000]);
  shares.reserve(shares.size() + 100);
  long before = bench::Allocations();
  run(100);
  // A fist or head that grows gets a new shape in the simulation.
  bench::Count("allocations in 100 steps", 300, double(bench::Allocations() - before));
}

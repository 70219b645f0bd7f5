#include <GLES3/gl3.h>

#include <chrono>
#include <ctime>
#include <optional>

#include "Bench.h"
#include "HomeBrawl.h"
#include "HomeScreen.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/DecalBatch.h"
#include "engine/graphics/GpuThread.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/Painter.h"
#include "engine/graphics/Particles.h"
#include "engine/graphics/Screen.h"
#include "engine/world/Device.h"
#include "engine/world/Frame.h"
#include "engine/world/Resources.h"
#include "engine/world/World.h"

using namespace game;

namespace {

// An arena in full play: 8 heroes, 200 props, 300 marks on the ground, 2,000 particles and a full interface.
struct Arena {
  Camera* camera = NewObject("Camera")->AddComponent<Camera>();
  DecalBatch* decals = NewObject("Decals")->AddComponent<DecalBatch>();

  Arena() {
    camera->GetTransform()->SetPose({0, 9, -16}, Euler(28, 0, 0));
    Ref<Object> hero = Resources::Load<Object>("Prefabs/Gallery/Guard");
    for (int i = 0; i < 8; ++i) {
      Object* clone = Clone(hero, Vector3(float(i) * 1.5f - 5, 0, -2), Euler(0, 180, 0));
      Ref<MeshRenderer> renderer = clone->GetInChildren<MeshRenderer>();
      renderer->OwnMaterial(0), renderer->OwnMaterial(1);  // each flashes for itself
      Clone(Resources::Load<Object>("Prefabs/Gallery/Status"), clone->GetTransform());
    }
    List<Text> props = Resources::PathsBelow("Meshes/Props/");
    for (int i = 0; i < 200; ++i) {
      MeshRenderer* prop = NewObject("Prop")->AddComponent<MeshRenderer>();
      prop->mesh = Resources::Load<Mesh>(props[i % props.Count()]);
      prop->GetTransform()->SetPose({float(i % 20) - 10, 0, float(i / 20)}, Euler(0, float(i) * 40, 0));
    }
    const char* effects[] = {"Dust", "HitStars", "Heal", "Confetti", "Glow"};
    for (int i = 0; i < 20; ++i) {
      ParticleSystem* system = NewObject("Particles")->AddComponent<ParticleSystem>();
      system->effect = Resources::Load<ParticleEffect>(Text("Effects/") + effects[i % 5]);
      system->GetTransform()->SetPosition({float(i % 10) - 5, 1, float(i / 10)});
      system->Settings().startLifetime = 1e6f;
      system->Settings().rate = 0;
      system->Emit(100);
    }
    Frame::OnRig->Add([this] { AddDecals(); });
    Clone(Resources::Load<Object>("Prefabs/Gallery/Hud"));
  }

  void AddDecals() {
    for (int i = 0; i < 300; ++i)
      decals->Add({float(i % 20) - 10, 0.01f, float(i / 20)}, {1, 1}, i % 12, Color32(0, 0, 0, 90), Euler(90, 0, 0));
  }
};

void MeasureOwnPart() {
  WorldSettings settings;
  settings.driven = true;
  World world(settings);
  bench::OpenWindow();
  Arena arena;
  world.Run(0.2);
  bench::Count("calls to the driver for an arena in full play", 150, Screen::LastCounts().drawCalls);
  long before = bench::Allocations();
  world.Run(0.2);
  long made = bench::Allocations() - before;
  bench::Count("allocations in 10 frames of it", 0, double(made));
  // Without a graphics card the driver also does what that would do. Least of it for the interface, on a tiny screen.
  Screen::SetResolution(64, 36);
  auto frame = [&](bool isArena) {
    Painter::Current->isBlind = isArena;
    arena.camera->SetEnabled(isArena);
    world.Frame();
  };
  auto frameWithDriver = [&] {
    frame(false);
    GpuThread::Do([] {});
  };
  bench::Ratio(
      "a frame's own part, to the driver's for the interface alone", 1, [&] { frame(true); }, frameWithDriver);
}

void SetLevel(World& world, int level) {
  Screen::SetQualityLevel(level);
  world.Frame(0);  // the settings follow at a frame's end
  GpuThread::Do([] { glFinish(); });
}

// Whole frames of a brawl at 30 a second, driver included.
void MeasureQualityLevels(World& world) {
  struct Cost {
    double seconds = 0, processorSeconds = 0;
    std::vector<int> triangles;
  } costs[3];
  constexpr int kFrames = 10;
  const int rounds = bench::OnlyCounts() ? 1 : 10;
  for (int round = -1; round < rounds; ++round)  // the first one builds meshes and shaders
    for (int level : {0, 1, 2}) {
      SetLevel(world, level);
      Cost& cost = costs[level];
      if (round == 0) cost = {};
      auto start = std::chrono::steady_clock::now();
      std::clock_t processorStart = std::clock();
      for (int i = 0; i < kFrames; ++i) {
        world.Frame(1 / 30.0);
        GpuThread::Do([] { glFinish(); });
        cost.triangles.push_back(Screen::LastCounts().triangles);
      }
      cost.seconds += std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
      cost.processorSeconds += double(std::clock() - processorStart) / CLOCKS_PER_SEC;
    }
  const double toMs = 1000.0 / (rounds * kFrames);
  // Not the most: for a moment, afterimages draw a hero many times.
  auto usual = [](const Cost& cost) { return cost.triangles[cost.triangles.size() / 2]; };
  for (Cost& cost : costs) std::ranges::sort(cost.triangles);
  for (const Cost& cost : costs)
    std::printf("  quality %d: a frame takes %.1f ms, and %.1f ms of all processors; %d triangles, at most %d\n",
                int(&cost - costs), cost.seconds* toMs, cost.processorSeconds* toMs, usual(cost),
                cost.triangles.back());
  bench::Count("triangles of a brawl at the lowest quality", 50'000, usual(costs[0]));
  bench::Ratio("its frame's time, to that at the highest", 0.4, costs[0].seconds / costs[2].seconds);
  bench::Ratio("the same in processor time", 0.4, costs[0].processorSeconds / costs[2].processorSeconds);
}

// A game in a window of its own, drawn at the lowest quality.
class Player {
 public:
  // Formerly one thread played and called the driver, for which all of a shader was used and all scenery was new in
  // each frame.
  explicit Player(bool isFormer) : m_IsFormer(isFormer), m_World({.driven = true, .seed = 1}) {
    bench::OpenWindow();
    if (isFormer) Device::Facts->graphics.name = "A card";
  }

  template <class Start>
  void Begin(Start start) {
    World::Use use(m_World);
    if (m_IsFormer) UseWholeShaders();
    start(m_World);
    SetLevel(m_World, 0);
  }

  void Play(bool waits) {
    World::Use use(m_World);
    constexpr int kFrames = 6;
    auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < kFrames; ++i) {
      if (m_IsFormer) Flicker();
      m_World.Frame(1 / 60.0);
      if (waits) GpuThread::Do([] {});
    }
    GpuThread::Do([] { glFinish(); });
    m_Seconds += std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
    m_Frames += kFrames;
  }

  double Rate() const { return m_Frames / m_Seconds; }
  World& GetWorld() { return m_World; }

 private:
  // Gloss and glow that can't be seen still take their time.
  static void UseWholeShaders() {
    constexpr float kUnseen = 1e-5f;
    for (const Text& path : Resources::PathsBelow("Materials/")) {
      Ref<Material> material = Resources::Load<Material>(path);
      if (material->Has("_Gloss")) material->SetFloat("_Gloss", std::max(material->GetFloat("_Gloss"), kUnseen));
      if (material->Has("_Emission") && material->GetColor("_Emission").r <= 0)
        material->SetColor("_Emission", Color(kUnseen, kUnseen, kUnseen));
    }
  }

  // Too little to be seen, but the scenery changes.
  static void Flicker() {
    for (Light& light : *Light::Active) light.intensity += light.intensity > 1 ? -1e-5f : 1e-5f;
  }

  const bool m_IsFormer;
  World m_World;
  int m_Frames = 0;
  double m_Seconds = 0;
};

void CompareWithFormerWay(const std::string& scene, double allowed, Player& now, Player& former) {
  bench::ProcessorRatio(
      scene + ": a frame's processor time, to that formerly", allowed, [&] { now.Play(false); },
      [&] { former.Play(true); });
  std::printf("  %.0f frames a second, formerly %.0f\n", now.Rate(), former.Rate());
}

void MeasureBrawl() {
  Player former(true), now(false);
  for (Player* player : {&former, &now}) player->Begin(bench::StartHomeBrawl);
  // Its view moves, so that nothing can be kept; most of its time goes into triangles, and into what lies over them.
  CompareWithFormerWay("a brawl", 0.9, now, former);
  // In software the driver keeps all processors busy: its thread can save no more than the game's own part.
  bench::Ratio(
      "a frame's time, to that with the driver on the same thread", 1, [&] { now.Play(false); },
      [&] { now.Play(true); });
  World::Use use(now.GetWorld());
  MeasureQualityLevels(now.GetWorld());
}

void MeasureHome() {
  Player former(true), now(false);
  std::optional<tessel::LocalBackend> backends[2];
  int missing = 0;
  auto start = [&](World& world) {
    missing += !bench::StartHomeScreen(world, backends[&world == &now.GetWorld()].emplace());
  };
  for (Player* player : {&former, &now}) player->Begin(start);
  if (missing == 0)
    CompareWithFormerWay("the home screen", 0.55, now, former);
  else
    bench::Count("home screens that never came", 0, missing);
  for (Player* player : {&former, &now}) {
    World::Use use(player->GetWorld());
    player->GetWorld().Close();
    backends[player == &now].reset();
  }
}

}  // namespace

BENCH(picture) {
  MeasureOwnPart();
  MeasureBrawl();
  MeasureHome();
}

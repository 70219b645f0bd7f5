#include "Bench.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/DecalBatch.h"
#include "engine/graphics/DrawList.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/Painter.h"
#include "engine/graphics/Particles.h"
#include "engine/graphics/Screen.h"
#include "engine/graphics/Window.h"
#include "engine/world/Frame.h"
#include "engine/world/Resources.h"
#include "engine/world/World.h"

using namespace engine;

namespace {

// An arena in full play: 8 heroes, 200 props, 300 marks on the ground, 2,000 particles and a full interface.
struct Arena {
  DecalBatch* decals = NewObject("Decals")->AddComponent<DecalBatch>();
  Ref<Material> pictures = Resources::Load<Material>("Materials/Interface");
  Ref<Material> text = Resources::Load<Material>("Materials/Text");
  Ref<Texture> glyphs = Texture::Create(512, 512, TextureFormat::Alpha);

  Arena() {
    Camera* camera = NewObject("Camera")->AddComponent<Camera>();
    camera->GetTransform()->SetPose({0, 9, -16}, Euler(28, 0, 0));
    Ref<Object> hero = Resources::Load<Object>("Prefabs/Gallery/Guard");
    for (int i = 0; i < 8; ++i)
      for (MeshRenderer* renderer :
           {Clone(hero, Vector3(float(i) * 1.5f - 5, 0, -2), Euler(0, 180, 0))->GetInChildren<MeshRenderer>().Get()})
        renderer->OwnMaterial(0), renderer->OwnMaterial(1);  // each flashes for itself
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
    Screen::OnOverlay->Add([this](DrawList* list) { AddInterface(*list); });
  }

  void AddDecals() {
    for (int i = 0; i < 300; ++i)
      decals->Add({float(i % 20) - 10, 0.01f, float(i / 20)}, {1, 1}, i % 12, Color32(0, 0, 0, 90), Euler(90, 0, 0));
  }

  // 60 panels with an icon and ten letters each.
  void AddInterface(DrawList& list) {
    for (int i = 0; i < 60; ++i) {
      Vector2 corner(float(i % 10) * 120 + 10, float(i / 10) * 60 + 10);
      Quad(list, {.material = pictures.Get()}, corner, {110, 50});
      Quad(list, {.material = pictures.Get()}, corner + Vector2(5), {40, 40});
      for (int letter = 0; letter < 10; ++letter)
        Quad(list, {.material = text.Get(), .texture = glyphs.Get()}, corner + Vector2(50 + float(letter) * 5, 15),
             {5, 20});
    }
  }
  static void Quad(DrawList& list, const QuadStyle& style, Vector2 low, Vector2 size) {
    DrawVertex* corner = list.AddQuads(style, 1);
    corner[0].position = low;
    corner[1].position = low + Vector2(0, size.y);
    corner[2].position = low + size;
    corner[3].position = low + Vector2(size.x, 0);
  }
};

}  // namespace

BENCH(picture) {
  WorldSettings settings;
  settings.driven = true;
  World world(settings);
  if (!Window::Open({.width = 1280, .height = 720, .isHidden = true})) return;
  Arena arena;
  world.Run(0.2);
  bench::Count("calls to the driver for an arena in full play", 150, Screen::LastCounts().drawCalls);
  long before = bench::Allocations();
  world.Run(0.2);
  long made = bench::Allocations() - before;
  bench::Count("allocations in 10 frames of it", 0, double(made));
  Painter& painter = *Painter::Current;
  Ref<Camera> camera = Camera::MainOrAny();
  bench::Ratio(
      "preparing what the camera sees, to the driver's part of it", 1, [&] { painter.Gather(*camera); },
      [&] { painter.Submit(); });
}

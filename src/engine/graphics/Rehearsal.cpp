#include "engine/graphics/Rehearsal.h"

#include "engine/graphics/Camera.h"
#include "engine/graphics/DrawList.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Mesh.h"
#include "engine/world/Clock.h"
#include "engine/world/Resources.h"
#include "engine/world/WorldSettings.h"

namespace engine {

REGISTER(Rehearsal);

namespace {

// Shaders come with materials of their own, since effects swap a hero's for others.
struct Programme {
  List<Text> paths = Resources::PathsBelow("Materials/");
  int next = 0;

  Programme() {
    for (const Text& path : Resources::PathsBelow("Shaders/"))
      if (!path.StartsWith("Shaders/Source/")) paths.Add(path);
  }
};
PerWorld<Programme> s_Programme;

// Bright ones have a shader of their own, and in software large ones a way of smoothing. All are too thin to be seen.
void AddQuads(DrawList& list, const Material& material) {
  const View& view = list.GetView();
  for (float brightness : {1, 4})
    for (float texels : {0, 1}) {
      // Cut otherwise, so that they don't join.
      const Rect clip(0, 0, 100 + brightness, 100 + texels);
      DrawVertex* corner = list.AddQuads({.material = &material, .clip = clip}, 1);
      for (int i = 0; i < 4; ++i)
        corner[i] = {.position = view.eye + view.forward,
                     .uv = {i < 2 ? 0 : texels, 0},
                     .color = Color(brightness, brightness, brightness)};
    }
}

void Add(DrawList& list, const Material& material) {
  const Text& source = material.shader->source;
  if (source == "Quad") AddQuads(list, material);
  if (source != "Surface") return;
  const Matrix4 point{{}, {}, {}, {0, 0, 0, 1}};
  Mesh& mesh = *Resources::Load<Mesh>("Meshes/Cylinder");
  list.AddMesh(mesh, 0, material, point);
  list.AddSkinned(mesh, 0, material, list.AddBones({&point, 1}));
}

// By themselves workers don't get that far while a menu has many pictures that nobody has opened.
void PaintSoon(const Text& path) {
  Ref<Material> material = Resources::Load<Material>(path);
  if (!material || !material->shader) return;
  for (const Text& name : material->shader->textures)
    if (Ref<Texture> texture = material->GetTexture(name)) texture->PaintSoon();
}

void Draw(DrawList& list, const Text& path) {
  if (path.StartsWith("Materials/")) {
    if (Ref<Material> material = Resources::Load<Material>(path); material && material->shader) Add(list, *material);
    return;
  }
  Ref<Shader> shader = Resources::Load<Shader>(path);
  for (bool isFlash : {false, true}) {  // as after a hit
    if (isFlash && (shader->queue != DrawQueue::Hero || !shader->Has("_Emission"))) continue;
    Material* material = Resources::Make<Material>();
    material->shader = shader;
    if (isFlash) material->SetColor("_Emission", Color::White());
    Add(list, *material);
  }
}

}  // namespace

// A driven world's clock waits for its frames: nobody sees a stall.
void Rehearsal::OnCreate() {
  if (!WorldSettings::Current->driven) Camera::OnGather->Add(this, &Rehearsal::Draw);
}

void Rehearsal::Draw(DrawList* list) {
  if (!IsActiveAndEnabled()) return;
  auto& [paths, next] = *s_Programme;
  constexpr int kAhead = 6;         // workers paint what those need
  constexpr float kLongest = 0.1f;  // each takes time itself
  const float share = std::min(Clock::RealDelta(), kLongest) * inSecond;
  const int until = inSecond > 0 ? std::min(next + std::max(int(std::lround(share)), 1), paths.Count()) : paths.Count();
  for (int i = next; i < std::min(until + kAhead, paths.Count()); ++i) PaintSoon(paths[i]);
  while (next < until) engine::Draw(*list, paths[next++]);
}

}  // namespace engine

#include "engine/graphics/Rehearsal.h"

#include "engine/graphics/Camera.h"
#include "engine/graphics/DrawList.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Mesh.h"
#include "engine/world/Resources.h"
#include "engine/world/WorldSettings.h"

namespace engine {

REGISTER(Rehearsal);

namespace {

PerWorld<bool> s_IsDone;

}  // namespace

// A driven world's clock waits for its frames: nobody sees a stall.
void Rehearsal::OnCreate() {
  if (!*s_IsDone && !WorldSettings::Current->driven) Camera::OnGather->Add(this, &Rehearsal::Draw);
}

void Rehearsal::Draw(DrawList* list) {
  if (std::exchange(*s_IsDone, true)) return;
  for (const Text& path : Resources::PathsBelow("Materials/"))
    if (Ref<Material> material = Resources::Load<Material>(path); material && material->shader) Add(*list, *material);
  // Effects swap a hero's shaders for others, and a hit lets him flash.
  for (const Text& path : Resources::PathsBelow("Shaders/")) {
    if (path.StartsWith("Shaders/Source/")) continue;
    Ref<Shader> shader = Resources::Load<Shader>(path);
    for (bool isFlash : {false, true}) {
      if (isFlash && (shader->queue != DrawQueue::Hero || !shader->Has("_Emission"))) continue;
      Material* material = Resources::Make<Material>();
      material->shader = shader;
      if (isFlash) material->SetColor("_Emission", Color::White());
      Add(*list, *material);
    }
  }
}

void Rehearsal::Add(DrawList& list, const Material& material) {
  const Text& source = material.shader->source;
  if (source == "Quad") std::fill_n(list.AddQuads({.material = &material}, 1), 4, DrawVertex());
  if (source != "Surface") return;
  const Matrix4 point{{}, {}, {}, {0, 0, 0, 1}};
  Mesh& mesh = *Resources::Load<Mesh>("Meshes/Cylinder");
  list.AddMesh(mesh, 0, material, point);
  list.AddSkinned(mesh, 0, material, list.AddBones({&point, 1}));
}

}  // namespace engine

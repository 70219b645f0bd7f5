/*
 * Gives a mesh its look by whether the character at the root of its hierarchy is controlled
 * locally. Check() finds that character, follows its body's silhouette switch and then sets
 * texture and mesh, each only if its flag is on. Shader and texture may sit on different
 * materials, so each has an index of its own, looked up once.
 */
#include "match/presentation/visuals/LocalPlayerMeshProperties.h"

#include "match/hero/Hero.h"
#include "match/hero/HeroComponentReferences.h"
#include "match/net/Headless.h"
#include "match/players/NetworkCharacter.h"
#include "match/presentation/visuals/PlayerSkinnedMesh.h"

namespace game {

REGISTER(LocalPlayerMeshProperties);

namespace {

PlayerSkinnedMesh* BodyOf(const Ref<NetworkCharacter>& character) {
  return character ? character->Hero()->Refs->playerSkinnedMesh.Get() : nullptr;
}

// Compares names, not identity, so two objects of one name match; null matches nothing.
template <class T>
bool HasName(const Ref<T>& asset, const Ref<T>& other) {
  return asset && other && asset->Name() == other->Name();
}

template <class Test>
int FirstMaterial(const Renderer& renderer, Test test) {  // the first of all, if none is right
  const List<Ref<Material>>& materials = renderer.Materials();
  for (int i = 0; i < materials.Count(); ++i)
    if (test(*materials[i])) return i;
  return 0;
}

}  // namespace

void LocalPlayerMeshProperties::OnCreate() {
  // m_renderer stays null in this case.
  if (EndsOnHeadless(this)) return;
  m_renderer = Get<MeshRenderer>();
}

void LocalPlayerMeshProperties::OnFirstFrame() {
  if (checkOnStart) Check();
}

// Unsubscribes from the old body before the character is replaced, as afterwards there would be no
// way to reach it. Null is fine on either side.
void LocalPlayerMeshProperties::Bind(const Ref<NetworkCharacter>& to) {
  if (PlayerSkinnedMesh* body = BodyOf(character))
    body->OnUseSilhouetteShaderChanged.Remove(this, &LocalPlayerMeshProperties::OnUseSilhouetteShaderChanged);
  character = to;
  if (PlayerSkinnedMesh* body = BodyOf(character))
    body->OnUseSilhouetteShaderChanged.Add(this, &LocalPlayerMeshProperties::OnUseSilhouetteShaderChanged);
}

void LocalPlayerMeshProperties::Check() {
  Transform* root = GetTransform()->Root();
  // The object may have been moved under another root since the last check.
  if (!character || character->GetTransform() != root) Bind(root->Get<NetworkCharacter>());
  if (!character) return;
  bool isLocal = character->IsControlledLocally();
  // The event only reports changes, so the present state is applied by hand.
  if (PlayerSkinnedMesh* body = BodyOf(character)) OnUseSilhouetteShaderChanged(body->UseSilhouetteShader());
  if (setTexture) SetTexture(isLocal ? localTexture : remoteTexture);
  if (setMesh) SetMesh(isLocal ? localMesh : remoteMesh);
}

Material& LocalPlayerMeshProperties::ShaderMaterial() {
  // Either shader will do for the search, since the silhouette may already be on at the first
  // call. The index then stays valid however often the shader is swapped.
  if (shaderMaterialIdx < 0)
    shaderMaterialIdx = FirstMaterial(*m_renderer, [this](const Material& material) {
      return HasName(material.shader, defaultShader) || HasName(material.shader, silhouetteShader);
    });
  return m_renderer->OwnMaterial(shaderMaterialIdx);
}

Material& LocalPlayerMeshProperties::TextureMaterial() {
  // Likewise found by either texture, before SetTexture() can put in another one.
  if (textureMaterialIdx < 0)
    textureMaterialIdx = FirstMaterial(*m_renderer, [this](const Material& material) {
      return HasName(material.MainTexture(), localTexture) || HasName(material.MainTexture(), remoteTexture);
    });
  return m_renderer->OwnMaterial(textureMaterialIdx);
}

void LocalPlayerMeshProperties::OnUseSilhouetteShaderChanged(bool on) {
  if (!setShader) return;
  const Ref<Shader>& wanted = on ? silhouetteShader : defaultShader;
  Material& material = ShaderMaterial();
  if (material.shader == wanted) return;
  material.shader = wanted;
  // The colour goes to the material after the silhouette shader is in place; the default shader
  // gets none.
  if (on) material.SetColor(PlayerSkinnedMesh::SILHOUETTE_ID, PlayerSkinnedMesh::silhouetteColor);
}

void LocalPlayerMeshProperties::SetTexture(const Ref<Texture>& texture) {
  Material& material = TextureMaterial();
  if (material.MainTexture() != texture) material.SetMainTexture(texture);
}

void LocalPlayerMeshProperties::SetMesh(const Ref<Mesh>& mesh) { m_renderer->mesh = mesh; }

}  // namespace game

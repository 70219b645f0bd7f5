#pragma once

#include "engine/graphics/MeshRenderer.h"
#include "foundation/core/Engine.h"
#include "match/hero/rig/IWornLook.h"

namespace game {

class NetworkCharacter;

// Dresses what a hero wears or carries for the local player's one or for others, and lets it show through scenery
// together with the hero.
class LocalPlayerMeshProperties : public Component, public IWornLook {
  DESCRIBED(LocalPlayerMeshProperties, Component)

 public:
  FIELD(checkOnStart, bool) = false;
  FIELD(setShader, bool) = true;
  FIELD(silhouetteShader, Ref<Shader>);
  FIELD(defaultShader, Ref<Shader>);
  FIELD(setTexture, bool) = false;
  FIELD(localTexture, Ref<Texture>);
  FIELD(remoteTexture, Ref<Texture>);
  FIELD(setMesh, bool) = false;
  FIELD(localMesh, Ref<Mesh>);
  FIELD(remoteMesh, Ref<Mesh>);

  void Check() override;
  void SetTexture(const Ref<Texture>& texture);
  void SetMesh(const Ref<Mesh>& mesh);
  void OnUseSilhouetteShaderChanged(bool on);

  void OnCreate() override;
  void OnFirstFrame() override;

 private:
  void Bind(const Ref<NetworkCharacter>& to);
  Material& ShaderMaterial();
  Material& TextureMaterial();

  Ref<MeshRenderer> m_renderer;
  Ref<NetworkCharacter> character;
  int shaderMaterialIdx = -1, textureMaterialIdx = -1;  // -1: not looked up yet
};

}  // namespace game

/*
 * Pins down who owns a material and how its values live. Renderers share the loaded material until
 * OwnMaterial gives one of them a copy in its slot, and from then on the two change independently.
 * That copy belongs to the renderer and ends with it, even if it has left the slot meanwhile.
 * Values are stored by name, apart from the shader, so a shader can be exchanged without losing
 * them.
 */
#include "engine/graphics/Material.h"

#include "engine/graphics/MeshRenderer.h"
#include "engine/world/Resources.h"
#include "support/TestWorld.h"

namespace engine {
namespace {

struct MaterialTest : TestWorld {
  Ref<Material> body = Resources::Load<Material>("Materials/Body");
  MeshRenderer* AddRenderer() {
    MeshRenderer* renderer = Add<MeshRenderer>();
    renderer->SetMaterials({body});
    return renderer;
  }
};

TEST_F(MaterialTest, OnlyOwnCopiesChangeForOneRenderer) {
  MeshRenderer *one = AddRenderer(), *other = AddRenderer();
  Material& own = one->OwnMaterial();
  // Asking again must return the same copy, or values set earlier would be lost.
  EXPECT_EQ(&own, &one->OwnMaterial());
  EXPECT_EQ(one->Materials()[0], &own);
  EXPECT_EQ(own.Name(), "Body");
  own.SetColor("_Emission", Color::White());
  EXPECT_EQ(other->Materials()[0]->GetColor("_Emission"), Color::Black());
  // The shared material changes after the copy was made: the other renderer follows, the copy
  // keeps its white.
  body->SetMainColor(Color::Red());
  EXPECT_EQ(other->Materials()[0]->MainColor(), Color::Red());
  EXPECT_EQ(own.MainColor(), Color::White());
}

TEST_F(MaterialTest, OwnCopyOutlivesItsSlotAndEndsWithItsRenderer) {
  MeshRenderer* renderer = AddRenderer();
  Ref<Material> own = &renderer->OwnMaterial(), ice = Resources::Load<Material>("Materials/Snapshot");
  renderer->SetMaterials({ice});
  EXPECT_TRUE(own);
  // The slot now holds a different shared material, so a new copy is made from that one.
  EXPECT_NE(&renderer->OwnMaterial(), own.Get());
  renderer->SetMaterials({own});
  // Put back into the slot, the old copy is recognized as the renderer's own and isn't copied
  // again.
  EXPECT_EQ(&renderer->OwnMaterial(), own.Get());

  MeshRenderer* copy = Clone(renderer);
  // A cloned renderer starts with the shared material and not with the original's copy, which
  // would vanish along with the original.
  EXPECT_EQ(copy->Materials()[0], body);
  DestroyNow(renderer->GetObject());
  // The copy has to be gone once a frame has passed after its renderer's end.
  Frame();
  EXPECT_FALSE(own);
  EXPECT_EQ(copy->Materials()[0], body);
}

TEST_F(MaterialTest, ValuesAreKeptByNameWhenTheShaderChanges) {
  Ref<Material> material = body->Copy();
  EXPECT_TRUE(material->Has("_Emission"));
  material->SetColor("_Emission", Color(255, 40, 40));
  material->SetFloat("_OutlineWidth", 1.5f);
  material->shader = Resources::Load<Shader>("Shaders/Clothing");
  // Has asks the current shader, which doesn't declare this property. The value is still kept and
  // comes back below, with a shader that does.
  EXPECT_FALSE(material->Has("_Emission"));
  EXPECT_EQ(material->GetFloat("_OutlineWidth"), 1.5f);
  material->shader = Resources::Load<Shader>("Shaders/CharacterSilhouette");
  EXPECT_EQ(material->GetColor("_Emission"), Color(255, 40, 40));
  EXPECT_EQ(material->GetColor("_SilhouetteColor"), Color(0, 0, 0, 0.5f));  // the shader's own
  material->SetTextureOffset("_MainTex", {0.5f, 0});
  // Setting the offset alone must leave the scale at its default of 1.
  EXPECT_EQ(material->GetTextureScale("_MainTex"), Vector2(1, 1));
  EXPECT_EQ(material->GetTextureOffset("_MainTex"), Vector2(0.5f, 0));
}

// What the game's effects ask their materials for.
TEST_F(MaterialTest, ShadersDeclareWhatTheGameKnows) {
  struct {
    const char* shader;
    std::vector<const char*> properties;
  } cases[] = {
      {"Character", {"_Color", "_MainTex", "_Emission", "_SilhouetteColor", "_OutlineColorVertex", "_OutlineWidth"}},
      {"CharacterSilhouette", {"_Emission", "_SilhouetteColor", "_OutlineColorVertex", "_OutlineWidth"}},
      {"Clothing", {"_Color", "_MainTex", "_SilhouetteColor", "_OutlineColorVertex", "_OutlineWidth"}},
      {"ClothingSilhouette", {"_SilhouetteColor", "_OutlineColorVertex", "_OutlineWidth"}},
      {"CharacterDissolve", {"_DissolveValue", "_DissolveMap", "_DissolveGradientTexture", "_DissolveGradientWidth"}},
      {"CharacterInvisible", {"_RimColor", "_RimMinVert", "_RimMaxVert"}},
      {"CharacterInvisibleSilhouette", {"_RimColor", "_RimMinVert", "_RimMaxVert", "_SilhouetteColor"}},
      {"Snapshot", {"_Color", "_Emission"}},
      {"Interface", {"_StencilComp"}},
      {"InterfaceGreyscale", {"_StencilComp"}},
      {"Text", {"_UnderlayColor", "_OutlineWidth", "_StencilComp"}}};
  for (const auto& [name, properties] : cases) {
    Ref<Shader> shader = Resources::Load<Shader>(Text("Shaders/") + name);
    // A missing shader ends the test here, since the lines below dereference it.
    ASSERT_TRUE(shader) << name;
    EXPECT_EQ(shader->Name(), name);
    for (const char* property : properties) EXPECT_TRUE(shader->Has(property)) << name << " " << property;
    // True for Clothing and ClothingSilhouette, which must not declare an emission; the other
    // shaders pass this check whatever they declare.
    bool isClothing = shader->Name().ToLower().Contains("clothing");
    EXPECT_FALSE(isClothing && shader->Has("_Emission"));
  }
}

}  // namespace
}  // namespace engine

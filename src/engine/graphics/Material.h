#pragma once

#include "engine/base/Color.h"
#include "engine/base/Vector4.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/Texture.h"

namespace engine {

// A shader with values for its properties. They are kept by name when the shader changes.
//   { "class": "Material", "shader": "Shaders/Character", "colors": { "_Color": "#F2B37E" } }
class Material : public Asset {
  DESCRIBED(Material, Asset)

 public:
  FIELD(shader, Ref<Shader>);

  bool Has(PropertyId property) const { return shader && shader->Has(property); }

  // What was set, else the shader's own value.
  Color GetColor(PropertyId property) const;
  float GetFloat(PropertyId property) const;
  int GetInt(PropertyId property) const;
  Ref<Texture> GetTexture(PropertyId property) const;
  Vector2 GetTextureOffset(PropertyId property) const;
  Vector2 GetTextureScale(PropertyId property) const;
  void SetColor(PropertyId property, Color value);
  void SetFloat(PropertyId property, float value);
  void SetInt(PropertyId property, int value) { SetFloat(property, float(value)); }
  void SetTexture(PropertyId property, Ref<Texture> value);
  void SetTextureOffset(PropertyId property, Vector2 value);
  void SetTextureScale(PropertyId property, Vector2 value);

  Color MainColor() const { return GetColor(kMainColor); }
  void SetMainColor(Color value) { SetColor(kMainColor, value); }
  Ref<Texture> MainTexture() const { return GetTexture(kMainTexture); }
  void SetMainTexture(Ref<Texture> value) { SetTexture(kMainTexture, value); }

  void SetKeyword(const char* keyword, bool on);
  bool IsKeywordOn(const char* keyword) const;

  Ref<Material> Copy() const;  // of the same name; lasts until Resources::Unload
  void CopyFrom(const Material& other);

  void OnLoaded() override;

  // As shaders read them.
  Vector4 GetVector(PropertyId property) const;
  Vector4 Tiling(PropertyId texture) const;  // its scale and offset
  uint32_t KeywordBits() const;

 private:
  struct Entry {
    PropertyId property;
    Vector4 value;  // of a texture: its scale and offset
    Ref<Texture> texture;
  };
  const Entry* Find(PropertyId property) const;
  Entry& Change(PropertyId property, Vector4 start = {});

  // As content gives them; OnLoaded takes them over.
  FIELD(colors, Map<Text, Color>);
  FIELD(numbers, Map<Text, float>);
  FIELD(textures, Map<Text, Ref<Texture>>);
  FIELD(tiling, Map<Text, Vector2>);
  FIELD(keywords, List<Text>);

  std::vector<Entry> m_Entries;
  std::vector<PropertyId> m_Keywords;  // that are on
};

}  // namespace engine

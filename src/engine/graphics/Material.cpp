/*
 * Keeps the values set for a shader's properties in one short list that is searched from its
 * start, and the keywords that are on in another. OnLoaded feeds the maps read from content
 * through the same setters code uses, so both end up in the same entries. Getters look there
 * first, and numbers and colours fall back to the shader.
 */
#include "engine/graphics/Material.h"

#include "engine/base/Json.h"
#include "engine/world/Resources.h"

namespace engine {

REGISTER(Material);

namespace {

// Scale 1 and offset 0. A texture's entry must start from this, as zeros would shrink its scale to
// nothing.
constexpr Vector4 kUntiled(1, 1, 0, 0);

}  // namespace

void Material::OnLoaded() {
  for (const auto& [name, value] : colors) SetColor(name, value);
  for (const auto& [name, value] : numbers) SetFloat(name, value);
  for (const auto& [name, value] : textures) SetTexture(name, value);
  for (const auto& [name, value] : tiling) SetTextureScale(name, value);
  for (const Text& keyword : keywords) SetKeyword(keyword.c_str(), true);
}

const Material::Entry* Material::Find(PropertyId property) const {
  for (const Entry& entry : m_Entries)
    if (entry.property == property) return &entry;
  return nullptr;
}

// Finds the entry or appends one that starts from the given value. The reference lasts until the
// next entry is added, since the vector may move.
Material::Entry& Material::Change(PropertyId property, Vector4 start) {
  if (const Entry* entry = Find(property)) return const_cast<Entry&>(*entry);
  return m_Entries.emplace_back(Entry{property, start, {}});
}

Vector4 Material::GetVector(PropertyId property) const {
  if (const Entry* entry = Find(property)) return entry->value;
  return shader ? shader->Default(property) : Vector4();
}

Color Material::GetColor(PropertyId property) const {
  Vector4 value = GetVector(property);
  return {value.x, value.y, value.z, value.w};
}
float Material::GetFloat(PropertyId property) const { return GetVector(property).x; }
int Material::GetInt(PropertyId property) const { return int(std::lround(GetFloat(property))); }
void Material::SetColor(PropertyId property, Color value) {
  Change(property).value = Vector4(value.r, value.g, value.b, value.a);
}
// Writes x alone: a new entry has zeros in the rest, and one that was set as a colour keeps its
// other parts.
void Material::SetFloat(PropertyId property, float value) { Change(property).value.x = value; }

Ref<Texture> Material::GetTexture(PropertyId property) const {
  const Entry* entry = Find(property);
  return entry ? entry->texture : Ref<Texture>();
}
void Material::SetTexture(PropertyId property, Ref<Texture> value) { Change(property, kUntiled).texture = value; }

Vector4 Material::Tiling(PropertyId texture) const {
  const Entry* entry = Find(texture);
  return entry ? entry->value : kUntiled;
}
Vector2 Material::GetTextureScale(PropertyId property) const { return {Tiling(property).x, Tiling(property).y}; }
Vector2 Material::GetTextureOffset(PropertyId property) const { return {Tiling(property).z, Tiling(property).w}; }
// Works before or after SetTexture, as either one makes the entry and leaves the other's half
// alone.
void Material::SetTextureScale(PropertyId property, Vector2 value) {
  Vector4& tiling = Change(property, kUntiled).value;
  tiling.x = value.x, tiling.y = value.y;
}
void Material::SetTextureOffset(PropertyId property, Vector2 value) {
  Vector4& tiling = Change(property, kUntiled).value;
  tiling.z = value.x, tiling.w = value.y;
}

void Material::SetKeyword(const char* keyword, bool on) {
  // Erased first even when turned on, so a keyword is in the list at most once.
  std::erase(m_Keywords, PropertyId(keyword));
  if (on) m_Keywords.push_back(keyword);
}
bool Material::IsKeywordOn(const char* keyword) const {
  return std::find(m_Keywords.begin(), m_Keywords.end(), PropertyId(keyword)) != m_Keywords.end();
}
// Needs a shader, since it is the shader that gives each keyword its bit.
uint32_t Material::KeywordBits() const {
  uint32_t bits = 0;
  for (PropertyId keyword : m_Keywords) bits |= shader->KeywordBit(keyword);
  return bits;
}

// The content maps stay behind; their values are already in the entries once OnLoaded has run.
void Material::CopyFrom(const Material& other) {
  shader = other.shader;
  m_Entries = other.m_Entries;
  m_Keywords = other.m_Keywords;
  SetName(other.Name());
}

Ref<Material> Material::Copy() const {
  Material* copy = Resources::Make<Material>();
  copy->CopyFrom(*this);
  return copy;
}

}  // namespace engine

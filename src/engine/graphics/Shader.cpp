/*
 * Gathers a shader's colours, numbers and textures into one list of vectors when it has loaded,
 * and answers lookups from it. Has() and Default() find nothing before OnLoaded() has run. Colours
 * come first, so they win over a number of the same name.
 */
#include "engine/graphics/Shader.h"

#include "engine/base/Json.h"

namespace engine {

REGISTER(Shader);

void Shader::OnLoaded() {
  m_Properties.clear();
  for (const auto& [name, value] : colors) m_Properties.push_back({name, {value.r, value.g, value.b, value.a}});
  for (const auto& [name, value] : numbers) m_Properties.push_back({name, {value, 0, 0, 0}});
  for (const Text& name : textures) m_Properties.push_back({name, {}});
}

const Shader::Property* Shader::Find(PropertyId property) const {
  for (const Property& entry : m_Properties)
    if (entry.name == property) return &entry;
  return nullptr;
}

Vector4 Shader::Default(PropertyId property) const {
  const Property* found = Find(property);
  return found ? found->value : Vector4();
}

uint32_t Shader::KeywordBit(PropertyId keyword) const {
  // The place in the list decides the bit: the third keyword gives 4, an unknown one 0.
  for (int i = 0; i < keywords.Count(); ++i)
    if (PropertyId(keywords[i]) == keyword) return 1u << i;
  return 0;
}

}  // namespace engine

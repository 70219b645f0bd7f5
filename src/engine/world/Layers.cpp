/*
 * Turns the content's table of layers into numbers: a layer's index is its place in the table, and
 * a row of bits says which layers it meets. Index, Name and Meet read the per-world table, while
 * LayerMask packs indices into 32 bits, bit i standing for layer i.
 */
#include "engine/world/Layers.h"

#include "engine/base/Log.h"
#include "engine/world/Resources.h"

namespace engine {

REGISTER(LayerMask);

namespace {

struct Table {
  std::vector<Text> names;
  std::vector<uint32_t> meets;

  Table() {
    Ref<TextAsset> file = Resources::Load<TextAsset>("layers");
    Value tree = file ? ParseJson(file->text) : Value(Value::Object{{"Default", Value::Array{Value("Default")}}});
    for (const auto& [name, others] : *tree.AsObject()) names.push_back(name);
    // A second pass, since a row may name a layer that comes later. For layers A, B, C, a row B:
    // [A, C] becomes 1 | 4 = 5.
    for (const auto& [name, others] : *tree.AsObject()) {
      uint32_t bits = 0;
      for (size_t i = 0; i < names.size(); ++i)
        if (others.AsArray()->Contains(names[i])) bits |= 1u << i;
      meets.push_back(bits);
    }
  }
};
PerWorld<Table> s_Table;

}  // namespace

int Layers::Index(std::string_view name) {
  const Table& table = *s_Table;
  for (size_t i = 0; i < table.names.size(); ++i)
    if (table.names[i] == name) return int(i);
  Log::Error("There is no layer \"" + std::string(name) + "\".");
  return 0;
}

const Text& Layers::Name(int index) {
  static const Text kNone;
  return index >= 0 && index < int(s_Table->names.size()) ? s_Table->names[size_t(index)] : kNone;
}

bool Layers::Meet(int a, int b) {
  const Table& table = *s_Table;
  return a < int(table.meets.size()) && table.meets[size_t(a)] >> b & 1;
}

LayerMask::LayerMask(std::initializer_list<std::string_view> names) {
  for (std::string_view name : names) bits |= 1u << Layers::Index(name);
}

LayerMask LayerMask::Everything() {
  LayerMask mask;
  mask.bits = ~0u;
  return mask;
}

void LayerMask::ReadJson(const Value& value, JsonReader& reader) {
  bits = 0;
  if (value.IsNumber()) {
    // A number is taken as the bits themselves: 5 means layers 0 and 2.
    bits = uint32_t(value.ToInt());
  } else if (const Text* text = value.AsText()) {
    for (const Text& name : text->Split('|'))
      if (!name.IsEmpty()) bits |= 1u << Layers::Index(name.Trim());
  } else {
    reader.Fail("names of layers", value);
  }
}

}  // namespace engine

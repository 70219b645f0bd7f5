#pragma once

#include "engine/base/Described.h"

namespace engine {

// Which kinds of objects there are for physics and cameras, and which of them meet. The table is content: layers.json.
class Layers {
 public:
  static int Index(std::string_view name);  // 0 and an error line for an unknown one
  static const Text& Name(int index);
  static bool Meet(int a, int b);
};

// A set of layers: "Hero|Dynamic" in content.
struct LayerMask {
  DESCRIBED(LayerMask)
  FIELD(bits, uint32_t) = 0;

  LayerMask() = default;
  LayerMask(std::initializer_list<std::string_view> names);
  static LayerMask Everything();
  bool Has(int layer) const { return bits >> layer & 1; }

  void ReadJson(const Value& value, JsonReader& reader);
};

}  // namespace engine

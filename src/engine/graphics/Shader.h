#pragma once

#include "engine/base/Color.h"
#include "engine/base/Vector4.h"
#include "engine/graphics/PropertyId.h"
#include "engine/world/Asset.h"

namespace engine {

// When in a picture something is drawn. What is see-through comes from the back to the front.
enum class DrawQueue { Sky, Scenery, Decal, Hero, Transparent, Overlay };
ENUM_NAMES(DrawQueue, Sky, Scenery, Decal, Hero, Transparent, Overlay)

enum class Blend { Opaque, Alpha, Additive, Premultiplied };
ENUM_NAMES(Blend, Opaque, Alpha, Additive, Premultiplied)

// How a surface is drawn, and which properties of its materials decide about it.
class Shader : public Asset {
  DESCRIBED(Shader, Asset)

 public:
  FIELD(source, Text);  // Shaders/<source>.glsl
  FIELD(defines, List<Text>);
  FIELD(colors, Map<Text, Color>);  // its properties, with their values until a material says otherwise
  FIELD(numbers, Map<Text, float>);
  FIELD(textures, List<Text>);  // white ones
  FIELD(keywords, List<Text>);  // that materials can switch on
  FIELD(queue, DrawQueue) = DrawQueue::Scenery;
  FIELD(blend, Blend) = Blend::Opaque;
  FIELD(depthTest, bool) = true;
  FIELD(depthWrite, bool) = true;
  FIELD(bothSides, bool) = false;
  FIELD(depthOffset, float) = 0;    // towards the eye
  FIELD(outline, bool) = false;     // drawn around it as wide as _OutlineWidth says
  FIELD(silhouette, bool) = false;  // where scenery hides it: flat _SilhouetteColor

  void OnLoaded() override;

  bool Has(PropertyId property) const { return Find(property) != nullptr; }
  Vector4 Default(PropertyId property) const;  // zero for one that it doesn't have
  uint32_t KeywordBit(PropertyId keyword) const;

 private:
  struct Property {
    PropertyId name;
    Vector4 value;
  };
  const Property* Find(PropertyId property) const;
  std::vector<Property> m_Properties;
};

}  // namespace engine

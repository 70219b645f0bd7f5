#pragma once

#include "engine/base/Color.h"
#include "engine/base/Registry.h"
#include "engine/world/Component.h"

namespace engine {

enum class LightKind { Directional, Point };
ENUM_NAMES(LightKind, Directional, Point)

// The newest directional light and the four strongest points reach the heroes and the scenery.
class Light : public Component {
  DESCRIBED(Light, Component)

 public:
  FIELD(kind, LightKind) = LightKind::Directional;  // shines along its object's z axis
  FIELD(color, Color) = Color::White();
  FIELD(intensity, float) = 1;
  FIELD(range, float) = 10;
  FIELD(isBaked, bool) = false;  // only the scenery shows it, in its own colours

  static inline PerWorld<Registry<Light>> Active;

  void OnEnabled() override { Active->Add(this); }
  void OnDisabled() override { Active->Remove(this); }
};

}  // namespace engine

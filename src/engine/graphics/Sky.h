#pragma once

#include "engine/base/Color.h"
#include "engine/base/Registry.h"
#include "engine/world/Component.h"

namespace engine {

// The air around a scene: what shows behind everything, and the light that comes from all sides.
class Sky : public Component {
  DESCRIBED(Sky, Component)

 public:
  FIELD(top, Color) = Color(0.23f, 0.56f, 0.93f);
  FIELD(horizon, Color) = Color(0.72f, 0.9f, 0.98f);
  FIELD(bottom, Color) = Color(0.45f, 0.55f, 0.75f);
  FIELD(shade, Color) = Color(0.47f, 0.47f, 0.72f);  // what surfaces keep of their colour away from the light
  FIELD(clouds, float) = 0.9f;                       // how far they cover what is behind them
  FIELD(hazeFrom, float) = 30;                       // metres; things fade into the horizon
  FIELD(hazeTo, float) = 200;
  FIELD(isVisible, bool) = true;  // else the camera's background shows

  static inline PerWorld<Registry<Sky>> Active;  // the newest counts

  void OnEnabled() override { Active->Add(this); }
  void OnDisabled() override { Active->Remove(this); }
};

}  // namespace engine

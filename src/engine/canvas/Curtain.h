#pragma once

#include "engine/base/Registry.h"
#include "engine/world/Component.h"

namespace engine {

// On an opaque graphic that fills the screen. While it shows, what cameras would draw behind it is left out.
class Curtain : public Component {
  DESCRIBED(Curtain, Component)

 public:
  static bool IsAnyDrawn();

  void OnEnabled() override { s_Enabled->Add(this); }
  void OnDisabled() override { s_Enabled->Remove(this); }

 private:
  static inline PerWorld<Registry<Curtain>> s_Enabled;
};

}  // namespace engine

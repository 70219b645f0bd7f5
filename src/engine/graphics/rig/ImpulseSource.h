#pragma once

#include "engine/base/Vector3.h"
#include "engine/world/Component.h"

namespace engine {

enum class ImpulseSignal { Bump, Rumble };  // there and back; to and fro
ENUM_NAMES(ImpulseSignal, Bump, Rumble)

// Rises for `attack` seconds, stays for `sustain`, falls for `decay`.
struct ImpulseDefinition {
  DESCRIBED(ImpulseDefinition)
  FIELD(signal, ImpulseSignal) = ImpulseSignal::Bump;
  FIELD(gain, float) = 1;
  FIELD(attack, float) = 0;
  FIELD(sustain, float) = 0.2f;
  FIELD(decay, float) = 0.7f;
};

// Shakes the camera.
class ImpulseSource : public Component {
  DESCRIBED(ImpulseSource, Component)

 public:
  FIELD(definition, ImpulseDefinition);

  void Emit(Vector3 velocity) const;  // as the definition is now
  static Vector3 Offset();            // of all that are under way
};

}  // namespace engine

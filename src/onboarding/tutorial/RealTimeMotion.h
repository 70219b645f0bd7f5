#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

// Pops up when it is switched on, and then beats. Unlike a tween it keeps its pace in slow motion.
class RealTimeMotion : public Component {
  DESCRIBED(RealTimeMotion, Component)

 public:
  FIELD(popDuration, float) = 0.25f;  // seconds
  FIELD(popFrom, float) = 0.6f;       // of its size
  FIELD(beat, float) = 0;             // by so much of its size it grows and shrinks
  FIELD(beatsPerSecond, float) = 1.6f;

  void OnEnabled() override;
  void OnLateFrame() override;

 private:
  double m_Since = 0;
};

}  // namespace game

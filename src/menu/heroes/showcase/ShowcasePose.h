#pragma once

#include "engine/base/Vector3.h"
#include "engine/world/Clock.h"
#include "foundation/core/Engine.h"

namespace game {

class HumanoidBodyParts;

// The forces that keep a hero on his feet, and alive: he breathes and shifts his weight. Each has a rhythm of his own.
class ShowcasePose {
 public:
  void Begin(double age) { m_Begin = Clock::Now() - age; }                              // with a new hero
  void Stand(HumanoidBodyParts& body, Vector3 ahead, Vector3 look, float force) const;  // in each physics step
  void RaiseFists(HumanoidBodyParts& body, Vector3 ahead, float force) const;           // likewise; a boxer's guard
  void Jump();
  float FeetHeight() const;  // above the ground

 private:
  float Wave(double seconds) const;

  double m_Begin = 0;
  double m_Jump = std::numeric_limits<float>::lowest();
};

}  // namespace game

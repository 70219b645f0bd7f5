/*
 * Keeps the shakes of a world in one list, whichever source made them. Emit adds one; Offset drops
 * those that are over and sums up the rest.
 */
#include "engine/graphics/rig/ImpulseSource.h"

#include "engine/base/Numbers.h"
#include "engine/base/PerWorld.h"
#include "engine/world/Clock.h"

namespace engine {

REGISTER(ImpulseDefinition);
REGISTER(ImpulseSource);

namespace {

struct Impulse {
  ImpulseDefinition definition;
  Vector3 velocity;
  double start;

  float Time() const { return float(Clock::Now() - start); }
  float Fall() const { return definition.attack + std::max(0.0f, definition.sustain); }  // when it begins
  bool IsOver() const { return Time() >= Fall() + definition.decay; }

  Vector3 Offset() const {
    const float time = Time();
    float strength = 1;
    if (time < definition.attack) strength = time / definition.attack;
    // With the default definition the fall begins at 0.2 seconds, so at 0.55 the strength is 1 -
    // 0.35 / 0.7 = 0.5.
    if (time > Fall()) strength = 1 - (time - Fall()) / definition.decay;
    if (definition.signal == ImpulseSignal::Rumble)
      strength *= 0.6f * std::sin(time * 2 * kPi * 9) + 0.4f * std::sin(time * 2 * kPi * 23);
    return velocity * (definition.gain * strength);
  }
};
PerWorld<std::vector<Impulse>> s_Impulses;

}  // namespace

void ImpulseSource::Emit(Vector3 velocity) const { s_Impulses->push_back({definition, velocity, Clock::Now()}); }

Vector3 ImpulseSource::Offset() {
  // Goes first: an impulse with a decay of 0 is over as soon as its fall begins, so it never gets
  // to the division by decay.
  std::erase_if(*s_Impulses, [](const Impulse& impulse) { return impulse.IsOver(); });
  Vector3 offset;
  for (const Impulse& impulse : *s_Impulses) offset += impulse.Offset();
  return offset;
}

}  // namespace engine

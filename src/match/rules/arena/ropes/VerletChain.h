#pragma once

#include "engine/base/Vector3.h"
#include "engine/graphics/LineRenderer.h"
#include "engine/world/Clock.h"
#include "foundation/core/Engine.h"

// What all ropes do with their points: records of two vectors, where a point is and where it was a step ago.
namespace game::VerletChain {

// All but the first keep their pace and fall. Gravity is a change of pace for each second, so it takes the step once.
template <class Segment>
void Integrate(List<Segment>& segments, Vector3 gravity) {
  for (int i = 1; i < segments.Count(); ++i) {
    auto& [now, old] = segments[i];
    Vector3 pace = now - old;
    old = now;
    now += pace + gravity * float(kStep);
  }
}

// One pass from start to end that brings neighbours to their distance. The first point stays.
template <class Segment>
void KeepDistances(List<Segment>& segments, float distance) {
  for (int i = 0; i + 1 < segments.Count(); ++i) {
    auto& [a, oldA] = segments[i];
    auto& [b, oldB] = segments[i + 1];
    Vector3 error = Normalized(a - b) * (Length(a - b) - distance);
    if (i > 0) a -= error / 2;
    b += i > 0 ? error / 2 : error;
  }
}

template <class Segment>
void Draw(const List<Segment>& segments, LineRenderer& line) {
  line.SetPointCount(segments.Count());
  for (int i = 0; const auto& [now, old] : segments) line.SetPoint(i++, now);
}

}  // namespace game::VerletChain

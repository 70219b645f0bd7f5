/*
 * Makes cubic curves out of knots and tells where the path runs, which way it looks and where it
 * is nearest to a point. HasLength builds curves and samples when first needed, after Changed or
 * under a new scale, so the public questions go through it before they read either. The samples
 * translate between distance and knots; the curve then gives the exact point. Both contain the
 * object's scale but not its position or rotation, which are applied to the answers, so a moving
 * object needs no new build.
 */
#include "engine/physics/Path.h"

namespace engine {

REGISTER(PathKnot);
REGISTER(Path);

namespace {

constexpr float kChordError = 0.02f;  // between two samples the curve leaves the straight line by less

}  // namespace

// The mark is cleared before the event, so a listener that asks the path at once gets the new one.
void Path::Changed() {
  m_IsBuilt = false;
  OnChanged.Raise();
}

Vector3 Path::Bend::Point(float t) const {
  float s = 1 - t;
  return s * s * s * start + 3 * s * s * t * out + 3 * s * t * t * in + t * t * t * end;
}

Vector3 Path::Bend::Slope(float t) const {
  // Handles without length leave the very ends without a slope.
  t = std::clamp(t, 0.001f, 0.999f);
  float s = 1 - t;
  // This is a third of the derivative, which is enough, as Rotation needs the direction alone.
  return s * s * (out - start) + 2 * s * t * (in - out) + t * t * (end - in);
}

bool Path::HasLength() const {
  Vector3 scale = GetTransform()->WorldScale();
  if (!m_IsBuilt || !(scale == m_Scale)) {
    m_Scale = scale;
    m_IsBuilt = true;
    Build();
  }
  // False without knots, for one knot on an open path and for knots that all lie in one place
  // without handles.
  return !m_Samples.empty() && m_Samples.back().distance > 0;
}

void Path::Build() const {
  m_Bends.clear();
  m_Samples.clear();
  int count = knots.Count();
  if (count == 0) return;
  auto position = [&](int i) {
    // A closed path goes round, an open one repeats its end knots. At an end, the missing
    // neighbour thus has no offset and the line follows the real one.
    return m_Scale * knots[closed ? (i + count) % count : std::clamp(i, 0, count - 1)].position;
  };
  // Where a handle is missing, the path passes the knot in line with the other one, or as far off one neighbour as off
  // the other.
  auto handle = [&](int i, std::optional<Vector3> PathKnot::*own, std::optional<Vector3> PathKnot::*other, int side) {
    const PathKnot& knot = knots[i % count];
    if (knot.*own) return m_Scale * *(knot.*own);
    Vector3 at = position(i), ahead = position(i + side) - at, behind = position(i - side) - at;
    // Unit vectors make both neighbours count alike, however far they are. With one 3 ahead along
    // x and one behind along y, the line is (1, -1, 0) and the handle has length 1.
    Vector3 line = knot.*other ? -(m_Scale * *(knot.*other)) : Normalized(ahead) - Normalized(behind);
    return Normalized(line) * (engine::Length(ahead) / 3);
  };

  m_Samples.push_back({position(0), 0, 0});
  for (int i = 0; i < (closed ? count : count - 1); ++i) {
    Vector3 start = position(i), end = position(i + 1);
    Bend bend{start, start + handle(i, &PathKnot::out, &PathKnot::in, 1),
              end + handle(i + 1, &PathKnot::in, &PathKnot::out, -1), end};
    float bulge = std::sqrt(
        std::max(LengthSquared(bend.start - 2 * bend.out + bend.in), LengthSquared(bend.out - 2 * bend.in + bend.end)));
    // A chord over 1/n of the curve strays from it by at most 0.75 * bulge / n². A bulge of 2.4
    // gives the root of 90, about 9.5, and so 10 chords; a straight, even bend gets by with one.
    int chords = int(std::sqrt(0.75f * bulge / kChordError)) + 1;
    for (int chord = 1; chord <= chords; ++chord) {
      float t = float(chord) / float(chords);
      Vector3 point = bend.Point(t);
      const Sample& last = m_Samples.back();
      // The whole part of this knot value names the bend and the fraction its t, which Find takes
      // apart again.
      m_Samples.push_back({point, float(i) + t, last.distance + Distance(last.point, point)});
    }
    m_Bends.push_back(bend);
  }
}

float Path::Max(Unit unit) const {
  if (!HasLength()) return 0;
  return unit == Unit::Knots ? m_Samples.back().knots : unit == Unit::Distance ? m_Samples.back().distance : 1;
}

float Path::Within(float at, Unit unit, Ends ends) const {
  float max = Max(unit);
  // A path without length has nothing to wrap round.
  if (max > 0 && (closed || ends == Ends::Wrap)) at = Repeat(at, max);
  // Asked as at > 0, so that NaN ends at 0 too.
  return at > 0 ? std::min(at, max) : 0;
}

Path::Place Path::Find(float at, Unit unit, Ends ends) const {
  at = Within(at, unit, ends);
  if (unit != Unit::Knots) {
    if (unit == Unit::Normalized) at *= Length();
    // The search leaves out the first and the last sample, so its result has a sample before it
    // and is one itself. It needs two samples, which callers ensure through HasLength.
    auto next = std::lower_bound(m_Samples.begin() + 1, m_Samples.end() - 1, at,
                                 [](const Sample& sample, float distance) { return sample.distance < distance; });
    auto last = next - 1;
    at = Lerp(last->knots, next->knots, InverseLerp(last->distance, next->distance, at));
  }
  // The very end belongs to the last bend: 3 on a path of three bends is bend 2 with t = 1.
  int bend = std::min(int(at), int(m_Bends.size()) - 1);
  return {m_Bends[size_t(bend)], at - float(bend)};
}

Vector3 Path::Point(float at, Unit unit, Ends ends) const {
  Vector3 local;
  if (HasLength()) {
    Place place = Find(at, unit, ends);
    local = place.bend.Point(place.t);
  } else if (!m_Samples.empty()) {
    // A path without length still has the place of its first knot.
    local = m_Samples[0].point;
  }
  return GetTransform()->Position() + GetTransform()->Rotation() * local;
}

Quaternion Path::Rotation(float at, Unit unit, Ends ends) const {
  if (!HasLength()) return {};
  Place place = Find(at, unit, ends);
  return Look(GetTransform()->Rotation() * place.bend.Slope(place.t));
}

float Path::Closest(Vector3 world, Unit unit) const {
  if (!HasLength()) return 0;
  // The scale stays in, as the samples have it too.
  Vector3 point = Inverse(GetTransform()->Rotation()) * (world - GetTransform()->Position());
  float nearest = INFINITY, found = 0;
  for (size_t i = 1; i < m_Samples.size(); ++i) {
    const Sample &from = m_Samples[i - 1], &to = m_Samples[i];
    Vector3 chord = to.point - from.point;
    float squared = LengthSquared(chord);
    // Samples can coincide, and then there is no chord to divide by.
    float t = squared > 0 ? Clamp01(Dot(point - from.point, chord) / squared) : 0;
    float distance = LengthSquared(from.point + chord * t - point);
    if (!(distance < nearest)) continue;
    nearest = distance;
    found = unit == Unit::Knots ? Lerp(from.knots, to.knots, t) : Lerp(from.distance, to.distance, t);
  }
  return unit == Unit::Normalized ? found / Length() : found;
}

}  // namespace engine

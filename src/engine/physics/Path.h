#pragma once

#include "engine/world/Component.h"
#include "engine/world/Transform.h"

namespace engine {

// A point that a path passes, with handles that bend it before and behind: offsets from the position. Missing ones are
// made smooth.
struct PathKnot {
  DESCRIBED(PathKnot)
  FIELD(position, Vector3);
  FIELD(in, std::optional<Vector3>);
  FIELD(out, std::optional<Vector3>);
};

// A smooth way through the scene that moves with its object. It can be asked at any time, also before its first hook.
class Path : public Component {
  DESCRIBED(Path, Component)

 public:
  enum class Unit { Knots, Distance, Normalized };  // Normalized: the share of the length
  enum class Ends { Stop, Wrap };                   // a closed path always wraps

  FIELD(knots, List<PathKnot>);  // local
  FIELD(closed, bool) = false;
  void Changed();  // after writing to them, once the path has been asked something
  Event<> OnChanged;

  float Length() const { return Max(Unit::Distance); }
  float Max(Unit unit) const;
  Vector3 Point(float at, Unit unit = Unit::Distance, Ends ends = Ends::Stop) const;
  Quaternion Rotation(float at, Unit unit = Unit::Distance, Ends ends = Ends::Stop) const;  // looks along the path
  float Closest(Vector3 world, Unit unit = Unit::Distance) const;  // where the path is nearest, the first of equals
  float Standardize(float at, Unit unit) const { return Within(at, unit, Ends::Stop); }

 private:
  struct Bend {  // from knot to knot, with the object's scale but not its place
    Vector3 start, out, in, end;
    Vector3 Point(float t) const;
    Vector3 Slope(float t) const;
  };
  struct Sample {
    Vector3 point;
    float knots, distance;  // from the start
  };
  struct Place {
    const Bend& bend;
    float t;
  };
  bool HasLength() const;  // brings the samples up to date
  void Build() const;
  float Within(float at, Unit unit, Ends ends) const;
  Place Find(float at, Unit unit, Ends ends) const;

  mutable std::vector<Bend> m_Bends;
  mutable std::vector<Sample> m_Samples;
  mutable Vector3 m_Scale;
  mutable bool m_IsBuilt = false;
};

}  // namespace engine

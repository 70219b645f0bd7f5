/*
 * Turns the closest knot value into a distance: 1 out of 4, on a path 100 long, gives 25.
 */
#include "match/presentation/decoration/CinemaPath.h"

namespace game {

REGISTER(CinemaPath);

float CinemaPath::GetClosestDistance(Vector3 worldPos) const {
  return InverseLerp(0, path->Max(Path::Unit::Knots), path->Closest(worldPos, Path::Unit::Knots)) * Length();
}

}  // namespace game

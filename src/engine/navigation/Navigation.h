#pragma once

#include "engine/navigation/NavPath.h"

namespace engine {

class Collider;

// Where walkers can go in the present scene. Without ground everything answers no.
class Navigation {
 public:
  // Both ends may lie 0.5 beside the mesh and 1.5 above or below it. False when one lies farther off.
  static bool FindPath(Vector3 from, Vector3 to, int areas, NavPath& path);
  static bool Nearest(Vector3 point, float radius, int areas, Vector3& onMesh);

  // From all ground as it stands now. Loading a scene does it by itself.
  static void Build();
  static bool IsGround(const Collider& collider);  // solid, and on the layer Environment or Navigation
  static void LeaveOut(Collider& collider);        // before it is built: in OnCreate
};

}  // namespace engine

#pragma once

#include "engine/world/Component.h"
#include "engine/world/Transform.h"

namespace engine {

class NavMesh;

// Joins two places of the ground that no walk connects: a jump, a door. Open while activated, enabled and active, and
// while both ends have ground within 0.5.
class NavLink : public Component {
  DESCRIBED(NavLink, Component)

 public:
  FIELD(start, Ref<Transform>);
  FIELD(end, Ref<Transform>);
  FIELD(activated, bool) = true;
  FIELD(bothWays, bool) = true;
  FIELD(followEnds, bool) = false;  // else they count where they stood when the link was enabled

  void OnCreate() override;
  void OnEnabled() override;
  void OnEachFrame() override;
  void OnDestroying() override;

 private:
  friend class NavWorld;
  void Update(NavMesh& mesh);

  int m_Number = -1;  // in the mesh
  bool m_AreEndsKnown = false;
  bool m_HasGround = false;
};

}  // namespace engine

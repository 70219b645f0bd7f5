#pragma once

#include "engine/world/Component.h"

namespace engine {

class NavWorld;

// Planners walk round it while it is enabled; paths and mesh don't mind it.
class NavObstacle : public Component {
  DESCRIBED(NavObstacle, Component)

 public:
  FIELD(radius, float) = 0.5f;
  FIELD(height, float) = 2;

  void OnEnabled() override;
  void OnDisabled() override;

 private:
  friend class NavWorld;
  void Update(NavWorld& world);  // before each step

  int m_Agent = -1;  // in the crowd
};

}  // namespace engine

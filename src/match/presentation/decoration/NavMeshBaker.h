#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace engine {
class Collider;
}

namespace game {

// Names solids of the level that the navigation mesh leaves out.
class NavMeshBaker : public Component {
  DESCRIBED(NavMeshBaker, Component)

 public:
  FIELD(excludeColliders, List<Ref<Collider>>);

  void OnCreate() override;
};

}  // namespace game

#pragma once

#include "engine/world/Component.h"
#include "engine/world/Transform.h"
#include "foundation/core/Engine.h"

namespace game::Kesh::EditorTools {

// What stands elsewhere, or twice, while light is baked. Nothing bakes light yet.
class PeculiarLightmapBaker : public Component {
  DESCRIBED(PeculiarLightmapBaker, Component)

 public:
  struct MoveTargetOnBake {
    DESCRIBED(MoveTargetOnBake)
    FIELD(target, Ref<Transform>);
    FIELD(deltaPosition, Vector3);  // in the world

    void Apply() const;
    void Revert() const;
  };
  struct DublicateOnBake {
    DESCRIBED(DublicateOnBake)
    FIELD(target, Ref<Transform>);
    FIELD(deltaPosition, Vector3);
    FIELD(scaleInLightmap, float) = 0;
    FIELD(dublicate, Ref<Transform>);
  };

  FIELD(moveOnBake, List<MoveTargetOnBake>);
  FIELD(dublicateOnLighmap, List<DublicateOnBake>);
};

}  // namespace game::Kesh::EditorTools

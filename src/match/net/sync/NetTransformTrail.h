#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace engine {
class Material;
class MeshRenderer;
}  // namespace engine

namespace game {

class NetworkTransform;

// For developers: shows with the line on its object where a shared transform went, and by marks in colours how each
// place was found.
class NetTransformTrail : public Component {
  DESCRIBED(NetTransformTrail, Component)
  ORDER(100)

 public:
  FIELD(netTransform, Ref<NetworkTransform>);
  FIELD(procIndex, int) = 0;  // of the target
  FIELD(onDefault, Ref<Material>);
  FIELD(onInterpolate, Ref<Material>);
  FIELD(onExtrapolate, Ref<Material>);
  FIELD(onTeleport, Ref<Material>);
  FIELD(sphereSize, float) = 0.225f;

  void OnLateFrame() override;
  void OnDestroying() override;

 private:
  void MakeMarks(int count, Vector3 place);

  std::vector<Ref<MeshRenderer>> m_Marks;  // one for each point of the line, the newest first
};

}  // namespace game

#pragma once

#include "match/hero/rig/RagdollPreset.h"

namespace game {

// Builds the simulated body of the model that it stands on, where one is needed.
class RagdollMaker : public Component {
  DESCRIBED(RagdollMaker, Component)

 public:
  FIELD(preset, Ref<RagdollPreset>);
  Ref<Transform> PhysicsRoot;  // none until it is found or built
  Ref<Transform> BonesRoot;

  virtual void DestroyRagdoll();
  virtual void CreateRagdoll();
  void Init();  // finds both
};

}  // namespace game

#pragma once

#include "match/powers/clones/CloneController.h"
#include "match/powers/clones/ClonePower.h"

namespace game {

using ShadowCloneProperties = CloneProperties;

// A copy that steps out of its hero and fights by itself.
class ShadowClone : public ClonePower {
  DESCRIBED(ShadowClone, ClonePower)

 protected:
  Routine StartUp() override;
  std::unique_ptr<AI_BehaviourBase> MakeBehaviour() const override;
};

class ShadowCloneController : public CloneController {
  DESCRIBED(ShadowCloneController, CloneController)
};

}  // namespace game

#pragma once

#include "match/powers/clones/CloneController.h"
#include "match/powers/clones/ClonePower.h"

namespace game {

using MirrorCloneProperties = CloneProperties;

// A copy beside its hero that does what he does.
class MirrorClone : public ClonePower {
  DESCRIBED(MirrorClone, ClonePower)

 protected:
  Routine StartUp() override;
  std::unique_ptr<AI_BehaviourBase> MakeBehaviour() const override;
  std::optional<Vector3> FindFreeOffset() const override;
};

// Its owner's camera keeps the copy in view.
class MirrorCloneController : public CloneController {
  DESCRIBED(MirrorCloneController, CloneController)

 protected:
  void Show(Hero& hero) override;
};

}  // namespace game

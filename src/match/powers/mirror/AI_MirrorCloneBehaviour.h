#pragma once

#include "match/bots/AI_Behaviour.h"

namespace game {

class MirrorCloneController;

// Repeats its owner's input. It runs after all other modules, so nothing that they write counts.
class AI_MirrorCloneBehaviour : public AI_BehaviourBase {
 public:
  void StartAction(Routine) override {}  // no arena tells it what to do

 private:
  void OnInitialize() override;
  void OnUpdate() override;

  Ref<MirrorCloneController> mirrorController;
};

}  // namespace game

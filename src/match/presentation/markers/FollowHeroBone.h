#pragma once

#include "foundation/scene/FollowTarget.h"

namespace game {

class Hero;

// Stays at a bone of the hero above it, farther from it when the hero is larger.
class FollowHeroBone : public FollowTarget {
  DESCRIBED(FollowHeroBone, FollowTarget)

 public:
  void FindTarget() override;
  void OnLateFrame() override;

 private:
  Ref<Hero> hero;
};

}  // namespace game

#pragma once

#include "match/hero/rig/SkinTarget.h"

namespace game {

class CrownObject;
class Hero;
class PlayerData;

// A hero of the match as it wears skins.
class HeroSkinTarget : public SkinTarget {
  DESCRIBED(HeroSkinTarget, SkinTarget)

 public:
  Ref<Hero> hero;

  void RefreshVisability() override;  // what its crown and its power leave to see

  void OnFirstFrame() override;
  void OnDestroying() override;

 private:
  void OnCrownOwnerChanged(Ref<PlayerData>, Ref<PlayerData>, CrownObject*) { RefreshVisability(); }
};

}  // namespace game

#pragma once

#include "engine/base/Text.h"
#include "match/hero/rig/SkinTarget.h"

namespace game {

// Something that a hero wears.
class Skin : public AutorefMono {
  DESCRIBED(Skin, AutorefMono)

 public:
  static void Spawn(SkinTarget* target, const List<Text>& skinIds);
};

}  // namespace game

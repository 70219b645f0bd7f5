#pragma once

#include "foundation/core/AutorefMono.h"

namespace game {

// Keeps the hero that the player has chosen, in his clothes, on the stand beside it.
class OwnHeroShowcase : public AutorefMono {
  DESCRIBED(OwnHeroShowcase, AutorefMono)

 public:
  void OnFirstFrame() override;

 private:
  void Refresh();
};

}  // namespace game

#pragma once

#include "foundation/core/AutorefMono.h"

namespace game {

class PlayerStatusUIStamina;

// Name, health and energy above a hero.
class PlayerStatusUI : public AutorefMono {
  DESCRIBED(PlayerStatusUI, AutorefMono)

 public:
  Ref<PlayerStatusUIStamina> stamina;  // the local player's hero has it, if its actions cost any

  void OnCreate() override;
};

}  // namespace game

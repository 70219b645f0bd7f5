#pragma once

#include "foundation/core/AutorefMono.h"

namespace game {

class Hero;
class NetworkCharacter;

// The stamina of the local player's hero. It ends itself on others, and on heroes whose actions cost none.
class PlayerStatusUIStamina : public AutorefMono {
  DESCRIBED(PlayerStatusUIStamina, AutorefMono)

 public:
  bool CanPlayWhooshSFX() const;                // there is enough for an action, or one has just used it up
  static bool CanPlayWhoosh(const Hero& hero);  // also without such a bar

  void OnFirstFrame() override;

 private:
  Routine SetUp();
  void OnStaminaChanged(NetworkCharacter* character, uint8_t stamina, int delta);

  Ref<NetworkCharacter> character;
  float consumption = 0;
  double allowWhooshUntil = 0;  // game time
};

}  // namespace game

#pragma once

#include "engine/world/Clock.h"
#include "match/hero/Hero.h"
#include "match/hero/StatusHandler.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"

namespace game {

// Host. A person who has just scored takes no damage for a moment; a bot does.
inline void Protect(PlayerData* player, double seconds) {
  Ref<NetworkCharacter> character = player->Character();
  if (character && !character->IsAI()) character->Hero()->Status->ignoreDamageUntil = Clock::Now() + seconds;
}

}  // namespace game

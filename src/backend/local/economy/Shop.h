#pragma once

#include "backend/local/Rules.h"
#include "backend/local/store/LocalUsers.h"

namespace game::tessel {

// When what the player was offered has run out.
void RestockDailyItems(const Rules& rules, LocalUser& user);
void RestockPacks(const Rules& rules, LocalUser& user);
void RestockWheel(const Rules& rules, LocalUser& user);

Shared<ShopStorefront> StorefrontOf(const Rules& rules, const LocalUser& user);

}  // namespace game::tessel

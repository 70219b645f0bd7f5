/*
 * Fills a player's daily shelf and builds the shop around it, in that order.
 */
#pragma once

#include "backend/local/LocalUsers.h"
#include "backend/local/Rules.h"

namespace game::tessel {

void RestockDailyItems(const Rules& rules, LocalUser& user);  // once a day
Shared<ShopStorefront> StorefrontOf(const Rules& rules, const LocalUser& user);

}  // namespace game::tessel

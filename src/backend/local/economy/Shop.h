#pragma once

#include "backend/local/Rules.h"
#include "backend/local/store/LocalUsers.h"

namespace game::tessel {

// When what the player was offered has run out, or is of no use to him any more.
void RestockDailyItems(const Rules& rules, LocalUser& user);
void RestockWheel(const Rules& rules, LocalUser& user);
// Only before he is shown the shop: another pack under the same number would else be sold to who has seen the former.
void RestockPacks(const Rules& rules, LocalUser& user);

bool IsWanted(const LocalUser& user, const SpecialStorefrontPack& pack);
bool IsCoolingDown(const UserDataModel& data, const IStoreItem& item);  // since it was bought

Shared<ShopStorefront> StorefrontOf(const Rules& rules, const LocalUser& user);

}  // namespace game::tessel

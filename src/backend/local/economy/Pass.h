#pragma once

#include "backend/local/Rules.h"
#include "backend/local/store/LocalUsers.h"

namespace game::tessel {

// When the player's has ended. What he had reached by then is his, claimed or not.
void BeginSeason(const Rules& rules, LocalUser& user);
Shared<UserDataModel> ReportSeason(LocalUser& user);  // his data for the game: what that gave him comes once

}  // namespace game::tessel

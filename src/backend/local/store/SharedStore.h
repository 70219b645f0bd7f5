#pragma once

#include "engine/storage/Files.h"
#include "foundation/core/Engine.h"

namespace game::tessel {

struct SharedStoreOwner {
  Text deviceId;
  Text playerId;  // of the account that he has last played, by whatever button he came
  Bytes key;      // the public half of the device's; empty if that has none
};

// Shared backends used to have the store of the player's own one. The first that finds none in the data folder begins
// with a copy of that in the usual folder, since nobody can tell whose accounts are there. The player keeps his as it
// is, so nobody loses anything. He may play meanwhile. Throws FileFault.
void TakeSharedStore(const Files::Path& usualFolder, const SharedStoreOwner& owner);

// Whoever gives his shared backend another folder must take its accounts along, or all begin anew: he is told how, as
// long as nobody has.
void TellOfAccountsLeftBehind(const Files::Path& usualSharedFolder);

}  // namespace game::tessel

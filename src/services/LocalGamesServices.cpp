/*
 * Signs in the account named on the command line, or none.
 */
#include "services/LocalGamesServices.h"

#include "engine/world/WorldSettings.h"

namespace services {

GamesServices& GamesServices::Inst() { return *LocalGamesServices::Current; }

LocalGamesServices::LocalGamesServices() {
  std::string name = engine::WorldSettings::Current->ArgumentAfter("-games");
  if (!name.empty()) account = name;
}

void LocalGamesServices::Authenticate(Callback<Status> done) {
  Reply("Authenticate", [this, done](const Text& error) {
    isAuthenticated = error.IsAbsent() && !account.IsAbsent();
    // Without an error but also without an account it is Canceled; with an error it is whatever
    // failure says. Either way an earlier sign-in is over.
    done(isAuthenticated ? Status::Success : error.IsAbsent() ? Status::Canceled : failure);
  });
}

}  // namespace services

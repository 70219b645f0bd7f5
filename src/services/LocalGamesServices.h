#pragma once

#include "engine/base/PerWorld.h"
#include "services/GamesServices.h"
#include "services/StandIn.h"

namespace services {

// A device has an account when the command line has "-games NAME"; without one, authenticating is refused.
class LocalGamesServices : public GamesServices, public StandIn {
 public:
  static inline engine::PerWorld<LocalGamesServices> Current;
  LocalGamesServices();

  Text account;  // of the device; absent without one
  Status failure = Status::Failed;
  bool isAuthenticated = false;

  void Authenticate(Callback<Status> done) override;
  bool IsAuthenticated() const override { return isAuthenticated; }
  Text UserId() const override { return isAuthenticated ? "games-" + account : Text(); }
  Text DisplayName() const override { return isAuthenticated ? account : Text(); }
};

}  // namespace services

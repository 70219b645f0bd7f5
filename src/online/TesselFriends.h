#pragma once

#include "foundation/core/ModuleBase.h"
#include "models/UserDataModel.h"

namespace game {

class TesselManager;

// The player's friends, as the backend told of them last.
class TesselFriends : public ModuleBase<TesselManager> {
 public:
  List<Shared<PlayerProfileModel>> Profiles;

  void Update(const List<Shared<PlayerProfileModel>>& profiles) { Profiles = profiles; }
};

}  // namespace game

#pragma once

#include "foundation/core/ModuleBase.h"
#include "models/ShopStorefront.h"
#include "models/UserDataModel.h"
#include "online/data/DataContainer.h"

namespace game {

class TesselManager;

// What the backend keeps of the player.
class TesselUserData : public ModuleBase<TesselManager> {
 public:
  DataContainer<Shared<UserAccountInfo>> Account;
  DataContainer<Shared<UserDataModel>> Data;
  DataContainer<Shared<game::RemoteSettings>> RemoteSettings;
  DataContainer<Shared<game::ShopStorefront>> ShopStorefront;
};

}  // namespace game

#pragma once

#include "foundation/core/MonoDontDestroySingleton.h"
#include "online/data/DataContainer.h"

namespace game {

class TesselUserData;
class TesselUserInventory;

// The game's connection to its backend, with one module for each concern.
class TesselManager : public MonoDontDestroySingleton<TesselManager> {
  DESCRIBED(TesselManager, MonoDontDestroySingleton<TesselManager>)

 public:
  TesselManager();
  ~TesselManager() override;

  DataContainer<bool> IsReady;  // catalogue, title data, user data and inventory are in; it stays so
  const std::unique_ptr<TesselUserData> User;
  const std::unique_ptr<TesselUserInventory> Inventory;

 protected:
  void OnAwake() override;
};

}  // namespace game

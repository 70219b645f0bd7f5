#pragma once

#include "foundation/core/MonoDontDestroySingleton.h"
#include "online/data/DataContainer.h"

namespace game {

class TesselAuth;
class TesselClient;
class TesselError;
class TesselFriends;
class TesselRooms;
class TesselTeams;
class TesselUserData;
class TesselUserInventory;

// The game's connection to its backend, with one module for each concern.
class TesselManager : public MonoDontDestroySingleton<TesselManager> {
  DESCRIBED(TesselManager, MonoDontDestroySingleton<TesselManager>)

 public:
  TesselManager();
  ~TesselManager() override;

  DataContainer<bool> IsReady;  // catalogue, title data, user data and inventory are in; it stays so
  const std::unique_ptr<TesselClient> Client;
  const std::unique_ptr<TesselAuth> Auth;
  const std::unique_ptr<TesselUserData> User;
  const std::unique_ptr<TesselUserInventory> Inventory;
  const std::unique_ptr<TesselFriends> Friends;
  const std::unique_ptr<TesselTeams> Teams;
  const std::unique_ptr<TesselRooms> Rooms;
  const std::unique_ptr<TesselError> Error;

  void CheckReady();

  void OnAwake() override;
  void OnFirstFrame() override;
  void OnEachFrame() override;
  void OnDestroying() override;

 private:
  void OnApplicationPaused(bool paused);
  void OnFontChanged();
};

}  // namespace game

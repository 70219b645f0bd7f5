#pragma once

#include "foundation/core/MonoSingleton.h"
#include "foundation/core/Owned.h"
#include "online/data/DataContainer.h"

namespace game {

class MatchSearch;
class TesselAuth;
class TesselError;
class TesselFriends;
class TesselPresence;
class TesselRooms;
class TesselTeams;
class TesselUserData;
class TesselUserInventory;

namespace tessel {
class TesselClient;
}

// The game's session with its backend, with one module for each concern. Each has a header of its own.
//   TesselManager::Inst()->Inventory->Coins.AddListener({this, &CoinsLabel::Show}, true);
class TesselManager : public MonoDontDestroySingleton<TesselManager> {
  DESCRIBED(TesselManager, MonoDontDestroySingleton<TesselManager>)

 public:
  TesselManager();
  ~TesselManager() override;

  DataContainer<bool> IsReady;  // catalogue, title data, user data and inventory are in; it stays so
  Owned<tessel::TesselClient> Client;

  // In the order in which they hear of what happens.
  Owned<TesselAuth> Auth;
  Owned<TesselPresence> Presence;
  Owned<TesselUserData> User;
  Owned<TesselUserInventory> Inventory;
  Owned<TesselFriends> Friends;
  Owned<TesselTeams> Teams;
  Owned<TesselRooms> Rooms;
  Owned<MatchSearch> Search;
  Owned<TesselError> Error;

  void CheckReady();

  void OnFirstFrame() override;
  void OnEachFrame() override;
  void OnDestroying() override;

 protected:
  void OnAwake() override;

 private:
  template <class Work>
  void ForEachModule(Work work);
  void OnWordsChanged();
  void OnHalted(bool isHalted);
};

}  // namespace game

#pragma once

#include "foundation/core/MonoDontDestroySingleton.h"
#include "online/data/DataContainer.h"

namespace game {

class FontPreset;
class TesselAuth;
class TesselError;
class TesselFriends;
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
  const std::unique_ptr<tessel::TesselClient> Client;

  // In the order in which they hear of what happens.
  const std::unique_ptr<TesselAuth> Auth;
  const std::unique_ptr<TesselUserData> User;
  const std::unique_ptr<TesselUserInventory> Inventory;
  const std::unique_ptr<TesselFriends> Friends;
  const std::unique_ptr<TesselTeams> Teams;
  const std::unique_ptr<TesselRooms> Rooms;
  const std::unique_ptr<TesselError> Error;

  void CheckReady();

  void OnFirstFrame() override;
  void OnEachFrame() override;
  void OnDestroying() override;

 protected:
  void OnAwake() override;

 private:
  template <class Work>
  void ForEachModule(Work work);
  void OnFontChanged(FontPreset* font);
  void OnPaused(bool isPaused);
};

}  // namespace game

/*
 * Owns the backend client and the modules around it, and passes the engine's calls on to them.
 * OnAwake sets the modules up before OnFirstFrame starts Auth, so that their listeners stand
 * before a log-in can be answered. After that the client is updated once a frame, and user data
 * calls CheckReady when a message has been handed out. OnDestroying undoes this and empties the
 * static stores.
 */
#include "online/TesselManager.h"

#include "backend/client/TesselClient.h"
#include "backend/client/messaging/NetworkKeepAlive.h"
#include "backend/client/messaging/TcpTransportClient.h"
#include "engine/world/App.h"
#include "online/MatchSearch.h"
#include "online/TesselAuth.h"
#include "online/TesselError.h"
#include "online/TesselPresence.h"
#include "online/TesselUserData.h"
#include "online/TesselUserInventory.h"
#include "online/data/Title.h"
#include "online/social/TesselFriends.h"
#include "online/social/TesselRooms.h"
#include "online/social/TesselTeams.h"
#include "ui/localization/LocalizationEvents.h"

namespace game {

REGISTER(TesselManager);

TesselManager::TesselManager()
    : Client(std::make_unique<tessel::TesselClient>(std::make_unique<tessel::TcpTransportClient>(1'048'000))),
      Auth(std::make_unique<TesselAuth>()),
      Presence(std::make_unique<TesselPresence>()),
      User(std::make_unique<TesselUserData>()),
      Inventory(std::make_unique<TesselUserInventory>()),
      Friends(std::make_unique<TesselFriends>()),
      Teams(std::make_unique<TesselTeams>()),
      Rooms(std::make_unique<TesselRooms>()),
      Search(std::make_unique<MatchSearch>()),
      Error(std::make_unique<TesselError>()) {}
TesselManager::~TesselManager() = default;

// A new module has to be added here too, or it gets neither SetUp nor Destroy.
template <class Work>
void TesselManager::ForEachModule(Work work) {
  work(*Auth), work(*Presence), work(*User), work(*Inventory), work(*Friends), work(*Teams), work(*Rooms);
  work(*Search), work(*Error);
}

void TesselManager::OnAwake() {
  ForEachModule([this](auto& module) { module.SetUp(this); });
  App::OnHalted->Add(this, &TesselManager::OnHalted);
}

void TesselManager::OnFirstFrame() {
  LocalizationEvents::OnWordsChanged->Add(this, &TesselManager::OnWordsChanged);
  Auth->Start();
}

void TesselManager::OnEachFrame() {
  // The client goes first, so that what its update changes in the inventory is told in the same
  // frame.
  Client->Update();
  Inventory->TellOfChanges();
}

void TesselManager::CheckReady() {
  // Later messages stop here, so listeners hear of readiness once.
  if (IsReady.Value) return;
  if (*SharedCatalog::IsFetched && *Title::IsFetched && User->IsFetched() && Inventory->IsFetched())
    IsReady.UpdateValue(true);
}

void TesselManager::OnWordsChanged() {
  // The data is the same; raising the events lets listeners build their texts again in the new
  // language.
  User->RaiseAllOnUpdated();
  Inventory->RaiseAllOnUpdated();
}

// A minimised game that goes on is heard of like any other.
void TesselManager::OnHalted(bool isHalted) {
  tessel::NetworkClient& client = *Client->Client;
  if (client.Connected()) client.KeepAlive->Pause(*client.Connection, isHalted ? 120 : 1);
}

void TesselManager::OnDestroying() {
  MonoSingleton::OnDestroying();
  if (!Auth->IsInitialized()) return;  // a second one: all that follows is the first one's
  LocalizationEvents::OnWordsChanged->Remove(this, &TesselManager::OnWordsChanged);
  ForEachModule([](auto& module) { module.Destroy(); });
  Client->Client->Disconnect();
  // Static data outlives this object: left in place, it would count as fetched in the next
  // manager's CheckReady.
  SharedCatalog::Destroy();
  Title::Destroy();
  IsReady.TryUpdateValue(false);
}

}  // namespace game

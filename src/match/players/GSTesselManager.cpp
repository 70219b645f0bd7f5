/*
 * Ties a headless match server to its backend and to the fleet that runs it. Settings lead to a
 * connection, the connection to a log-in, and the log-in's answer to the title data, the first
 * state report and the fleet's ready mark. From then on the fleet's allocation state drives the
 * server: Allocated starts the watch for desertion, Shutdown gives back what is still held and
 * quits. A finished match releases its room at once and its players as soon as they are no longer
 * awaited.
 */
#include "match/players/GSTesselManager.h"

#include "backend/client/gameserver/TesselGameServerClient.h"
#include "backend/client/messaging/TcpTransportClient.h"
#include "backend/protocol/PushMessages.h"
#include "backend/protocol/ServerSecret.h"
#include "engine/base/Environment.h"
#include "engine/base/Json.h"
#include "engine/world/App.h"
#include "engine/world/Device.h"
#include "engine/world/WorldSettings.h"
#include "foundation/core/Tools.h"
#include "foundation/time/TaskMaster.h"
#include "match/net/ClusterManager.h"
#include "match/players/IMatch.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/NetworkPlayer.h"
#include "match/players/PlayerData.h"
#include "models/RoomModel.h"
#include "models/SharedCatalog.h"
#include "online/SettingsDownload.h"
#include "online/data/Title.h"

namespace game {

REGISTER(GSTesselManager);

namespace {

constexpr const char* kNoFleet = "Cluster manager instance is NULL";
constexpr float kWaitForAnybody = 30, kWaitForOthers = 60;  // seconds
constexpr double kQuitDelay = 0.3;                          // in which the last requests go out
constexpr double kRetryDelay = 1;
constexpr int kResultFrames = 2;  // until the result is on its way
constexpr double kReleaseInterval = 0.5;

// OnCreate keeps the component only where this secret isn't empty.
tessel::gameserver::TesselGameServerClientSettings GivenSecret() {
  return {.AuthSecret = Environment(tessel::ServerSecret::kVariable), .AuthAlphabet = tessel::ServerSecret::kAlphabet};
}

// Converts by number, so both enums must give the same state the same value.
tessel::AllocationState ToBackend(AllocationState state) { return tessel::AllocationState(int(state)); }

}  // namespace

GSTesselManager::GSTesselManager()
    : Client(std::make_unique<tessel::gameserver::TesselGameServerClient>(
          GivenSecret(), std::make_unique<tessel::TcpTransportClient>(1'048'000))) {}
GSTesselManager::~GSTesselManager() = default;

bool GSTesselManager::IsLinked() { return HasInstance() && Inst()->IsEnabled(); }

// Only the component goes: the rest of the server stands on the same object.
void GSTesselManager::OnCreate() {
  // A second instance removes itself without a log line, for the first may well be at work. The
  // first stays only on a headless server that has a secret.
  bool isFirst = Inst() == this;
  if (isFirst && net::NetworkServer::IsHeadless() && !Client->Settings.AuthSecret.IsEmpty())
    return KeepAcrossScenes(GetObject());
  if (isFirst) Log::Info("#GAME SERVER directive is disabled");
  DestroyNow(Ref<Component>(this));
}

void GSTesselManager::OnFirstFrame() {
  // The handlers are added before the download starts, so that no connection or answer can come
  // before somebody listens.
  Client->Client->OnConnected.Add(this, &GSTesselManager::LogIn);
  Client->Client->OnDisconnected.Add(this, &GSTesselManager::OnDisconnected);
  Client->Auth.OnLogInResponse.Add(this, &GSTesselManager::OnLogInResponse);
  Client->Auth.OnLoggedOut.Add(this, &GSTesselManager::OnLoggedOut);
  Client->Data.OnCombinedDataMessage.Add(this, &GSTesselManager::OnCombinedDataMessage);
  Client->Client->Messages.AddListener<tessel::UserLeftGroupMessage>(this, &GSTesselManager::OnUserLeftRoom);
  if (Ref<ClusterManager> fleet = ClusterManager::Inst()) {
    fleet->AllocationState.OnUpdated.Add(this, &GSTesselManager::AllocationStateUpdated);
    // Copies the state that the fleet is in already, so that the first report after the log-in is
    // right even if no update has come since.
    State.allocationState = ToBackend(fleet->AllocationState.Value());
  }
  ModeEventsBase::OnPlayerCreated->Add(this, &GSTesselManager::OnPlayerCreated);
  ModeEventsBase::OnPlayerDestroy->Add(this, &GSTesselManager::OnPlayerDestroy);
  ModeEventsBase::OnMatchStatusChange->Add(this, &GSTesselManager::OnMatchStatusChange);
  Settings.AddListener({this, &GSTesselManager::OnSettingsUpdated}, true);
  fetchSettings.Start(DownloadSettings());
  Log::Info("GS Application Version: " + Device::Facts->version);
}

void GSTesselManager::OnEachFrame() { Client->Update(); }

void GSTesselManager::OnDestroying() {
  MonoSingleton::OnDestroying();
  ModeEventsBase::OnPlayerCreated->Remove(this, &GSTesselManager::OnPlayerCreated);
  ModeEventsBase::OnPlayerDestroy->Remove(this, &GSTesselManager::OnPlayerDestroy);
}

// ---- Logging in

Routine GSTesselManager::DownloadSettings() {
  // The log-in brings the allocation, of which the rules hear only from their first frame on.
  co_await Until([] { return net::NetworkServer::IsActive() && *IMatch::Current; });
  co_await NextFrame();
  // Each source is tried only if the one before gave nothing valid, so an override or an argument
  // spares the download.
  Shared<TesselConnectionSettings> settings = overrideSettings;
  if (!Extensions::IsValid(settings))
    settings = Shared<TesselConnectionSettings>::Make(
        TesselConnectionSettings{.endpoints = {WorldSettings::Current->ArgumentAfter("-endpoint")}});
  // The download fills the local variable through its address; it lives in the coroutine's frame
  // and so outlasts the wait.
  if (!Extensions::IsValid(settings)) co_await DownloadConnectionSettings(&settings, &Log::Error);
  if (Extensions::IsValid(settings))
    Settings.UpdateValue(settings);
  else
    Log::Error("Unable to fetch settings " + ToJson(TesselConnectionSettings::URIs()));
}

void GSTesselManager::OnSettingsUpdated(const Shared<TesselConnectionSettings>& settings) {
  if (!Extensions::IsValid(settings)) return Log::Error("Tessel endpoints are null");
  // Settings that arrive during a connection don't move it; Connect reads them when it is next
  // called.
  if (!Client->Client->Connected()) Connect();
}

void GSTesselManager::Connect() {
  if (!Extensions::IsValid(Settings.Value)) return Log::Error("Error, endpoints are invalid");
  // Drawing at random spreads servers with the same list over its endpoints.
  if (!Client->Client->Connected()) Client->Start(Tools::RandomElement(Settings.Value->endpoints));
}

// Passes itself as the request to repeat, so it tries again every second or so until it succeeds
// or meets an error that isn't of the passing kind.
void GSTesselManager::LogIn() { Client->Auth.LogIn(AgainIfInVain({this, &GSTesselManager::LogIn})); }

void GSTesselManager::SendState() {
  // Nothing is lost without a log-in, because OnLogInResponse calls this again. A repeat sends
  // State as it is by then, not as it was when the first attempt failed.
  if (Client->Auth.IsLoggedIn())
    Client->Data.UpdateState(State, {}, AgainIfInVain({this, &GSTesselManager::SendState}));
}

// Its players wait meanwhile, on tickets that they can't cancel.
Callback<tessel::ErrorResponse> GSTesselManager::AgainIfInVain(Callback<> request) {
  // The request is captured by copy, since the callback runs after this method has returned.
  // Errors of other kinds end the matter here.
  return {this, [request](const tessel::ErrorResponse& error) {
            if (tessel::IsLostOrRefusedForNow(error)) TaskMaster::AddDelayed(request, kRetryDelay);
          }};
}

void GSTesselManager::OnLogInResponse(const tessel::GameServerLogInResponse& response) {
  Log::Info("GS Tessel Client authenticated");
  // Title data and catalog come before SetReady, so that a match which is allocated to this server
  // finds them in place.
  Title::Update(response.combinedData->titleData);
  SharedCatalog::Update(response.combinedData->catalog);
  SendState();
  ClusterManager::HasInstanceCheck() ? ClusterManager::Inst()->SetReady() : Log::Info(kNoFleet);
}

void GSTesselManager::OnLoggedOut() {
  // This only asks the fleet for the end. The program quits when the fleet reports Shutdown to
  // AllocationStateUpdated.
  ClusterManager::HasInstanceCheck() ? ClusterManager::Inst()->Shutdown() : Log::Info(kNoFleet);
}

void GSTesselManager::OnDisconnected() {
  if (ClusterManager::HasInstanceCheck()) ClusterManager::Inst()->Shutdown();
}

void GSTesselManager::OnCombinedDataMessage(const tessel::CombinedDataMessage& message) {
  // An empty part leaves the present data alone: a message with just a catalog doesn't wipe the
  // title data.
  if (!message.titleData.IsEmpty()) Title::Update(message.titleData);
  if (!message.catalog.IsEmpty()) SharedCatalog::Update(message.catalog);
}

// ---- The match

void GSTesselManager::OnPlayerCreated(PlayerData* player) {
  if (Client->Auth.IsLoggedIn()) Client->Data.SendUserConnectedMessage(player->PlayerID(), player->TicketID());
}

void GSTesselManager::OnPlayerDestroy(PlayerData* player) {
  if (Client->Auth.IsLoggedIn()) Client->Data.SendUserDisconnectedMessage(player->PlayerID());
}

void GSTesselManager::AllocationStateUpdated(AllocationState state, AllocationState) {
  // Stored even without a log-in, in which case SendState does nothing and the log-in's answer
  // sends it later.
  State.allocationState = ToBackend(state);
  SendState();
  if (state == AllocationState::Allocated) Start(ShutDownWhenDeserted());
  if (state == AllocationState::Shutdown) ApplicationExit();
}

// Before he has come to its match: nobody waits for him. If he has come just then, he plays.
void GSTesselManager::OnUserLeftRoom(int, const tessel::UserLeftGroupMessage& message) {
  Ref<ClusterManager> fleet = ClusterManager::Inst();
  if (!fleet || PlayerData::FindById(message.userId)) return;
  List<Text> users = fleet->AssignedUsers.Value();
  // Written back only if the id was in the list, so that a stranger's leaving causes no update.
  if (users.Remove(message.userId)) fleet->AssignedUsers.UpdateValue(users);
}

void GSTesselManager::OnMatchStatusChange(MatchStatus status, MatchStatus) {
  // Is never taken back: from here on ShutDownWhenDeserted asks the match whether it is deserted
  // and no longer looks at the clock.
  if (status == MatchStatus::Active) m_HasMatchBegun = true;
  if (status == MatchStatus::Finished) Start(ReleasePlayers());
}

// With the result its players are free, however long they look at it. Whoever hasn't heard it keeps his ticket: it
// leads him back here.
Routine GSTesselManager::ReleasePlayers() {
  for (int frame = 0; frame < kResultFrames; ++frame) co_await NextFrame();
  // The room needn't wait for anybody, while the tickets must last as long as a player may still
  // come back.
  ReleaseRoom();
  Ref<ClusterManager> fleet = ClusterManager::Inst();
  List<Text> held = fleet->AssignedUsers.Value(), free;
  // Asks the match anew in each round, so one who has returned, or is no longer awaited, counts as
  // free at the next look.
  auto isFree = [](const Text& id) { return !(*IMatch::Current)->IsAwaited(id); };
  while (true) {
    free.Clear();
    for (const Text& id : held)
      if (isFree(id)) free.Add(id);
    held.RemoveIf(isFree);
    // Say A and C are free and B is awaited: the first round unassigns A and C and holds B. Once B
    // is free too, nobody is held, and the loop ends without unassigning him, as DestroyTickets
    // then does away with the tickets themselves.
    if (held.IsEmpty()) break;
    if (!free.IsEmpty())
      for (const Text& ticketId : fleet->AssignedTickets.Value()) Client->Methods.UnassignTicket(ticketId, free);
    co_await Seconds(kReleaseInterval);
  }
  DestroyTickets();
}

// ---- The end

// Before the match, who leaves again must not take the server from those who are still on their way. Should it never
// begin, they don't wait there for ever.
Routine GSTesselManager::ShutDownWhenDeserted() {
  Ref<ClusterManager> fleet = ClusterManager::Inst();
  co_await Until([=, this] {
    bool isAnybodyThere = NetworkPlayer::IsAnybodyThere();
    if (m_HasMatchBegun) return (*IMatch::Current)->IsDeserted();
    // Counts from the last change of the allocation, not from a player's arrival. After 40 seconds
    // an empty server shuts down, while one with a player on it waits until 60 have passed.
    return fleet->AllocationState.ElapsedSinceLastUpdate() > (isAnybodyThere ? kWaitForOthers : kWaitForAnybody);
  });
  fleet->Shutdown();
}

void GSTesselManager::ApplicationExit() {
  Log::Info("ApplicationExit");
  Guard("the end of the match", [this] {
    // After a finished match ReleasePlayers may have done both already. Tickets and room are
    // emptied when they are given back, so a second call sends nothing.
    DestroyTickets();
    ReleaseRoom();
  });
  TaskMaster::AddDelayed([] { App::Quit(); }, kQuitDelay);
}

void GSTesselManager::DestroyTickets() {
  Ref<ClusterManager> fleet = ClusterManager::Inst();
  // Also reached without a fleet, hence the check before anything is read from it.
  if (!fleet || !Client->Auth.IsLoggedIn()) return;  // without a link the backend has released them itself
  Guard("destroying the tickets", [&] {
    List<Text> ids = fleet->AssignedTickets.Value();
    if (ids.IsEmpty()) return;
    Client->Methods.DestroyTickets(ids);
    Log::Info("Destroying tickets : " + ToJson(ids));
    fleet->AssignedTickets.UpdateValue({});
  });
}

void GSTesselManager::ReleaseRoom() {
  Ref<ClusterManager> fleet = ClusterManager::Inst();
  if (!fleet || !Client->Auth.IsLoggedIn()) return;
  Guard("releasing the room", [&] {
    Shared<RoomModel> room = fleet->AssignedRoom.Value();
    // No room was assigned, or it has been released before.
    if (!room) return;
    Client->Methods.UnassignRoomMatch(room->id);
    Log::Info("Unassign Room Match : " + room->id);
    fleet->AssignedRoom.UpdateValue({});
  });
}

}  // namespace game

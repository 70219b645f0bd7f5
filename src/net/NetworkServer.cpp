/*
 * Runs the host's side of a match: lets clients in, tells them of the scene and its objects, and
 * sends what has changed as the frame ends. Receive drains the transport, gives new links to
 * Accept and passes messages to the handlers; SendAll writes changed states and flushes. A client
 * gets in by steps: Join tells it the scene, its answer reaches OnReady, and only then is it told
 * of the spawned objects. All of this works on one State per world. Ended connections are kept for
 * a while, so that pointers to them outlast the handler or event that uses them.
 */
#include "net/NetworkServer.h"

#include <random>

#include "engine/base/Format.h"
#include "engine/world/Clock.h"
#include "engine/world/Device.h"
#include "engine/world/Object.h"
#include "engine/world/Scenes.h"
#include "engine/world/WorldSettings.h"
#include "net/Connection.h"
#include "net/Log.h"
#include "net/NetworkClient.h"
#include "net/NetworkIdentity.h"
#include "net/NetworkManager.h"
#include "net/NetworkSettings.h"
#include "net/NetworkTime.h"
#include "net/RemoteCall.h"
#include "net/Wire.h"

namespace net {
namespace {

// Empty until the first question or an override; an override therefore also skips the detection.
PerWorld<std::optional<bool>> s_IsHeadless;

}  // namespace

// The two lists only point to connections; owned keeps them alive, and gone does so for ended ones
// until the next Receive.
struct NetworkServer::State {
  bool isActive = false;
  Ref<NetworkSettings> settings;
  Ref<Transport> transport;
  List<Connection*> connections;  // all; ended ones until the next receive point
  List<Connection*> ready;
  int lastConnection = 0;
  uint32_t lastObject = 0;
  bool hasMetOthers = false;  // of another version: one line tells it
  std::vector<std::unique_ptr<Connection>> owned, gone;

  Connection* Find(Transport::Link link) {
    Connection** found = connections.Find([&](Connection* client) { return client->m_Link == link; });
    return found ? *found : nullptr;
  }
  // The list does not follow the flag by itself: code that changes isReady or removes a connection
  // has to call this.
  void UpdateReady() {
    ready.Clear();
    for (Connection* client : connections)
      if (client->isReady) ready.Add(client);
  }
};

NetworkServer::State& NetworkServer::Current() {
  static PerWorld<State> state;
  return *state;
}

bool NetworkServer::IsActive() { return Current().isActive; }
const List<Connection*>& NetworkServer::Connections() { return Current().connections; }
bool NetworkServer::HasGuests() {
  return std::ranges::any_of(Connections(), [](Connection* client) { return !client->IsLocalClient(); });
}
const List<Connection*>& NetworkServer::ReadyConnections() { return Current().ready; }

bool NetworkServer::IsHeadless() {
  if (!*s_IsHeadless) *s_IsHeadless = WorldSettings::Current->HasArgument("-batchmode") || !Device::HasGraphics();
  return **s_IsHeadless;
}
void NetworkServer::OverrideHeadlessValue(bool value) { *s_IsHeadless = value; }

// The default argument is evaluated at the call, so the warning names the function that asked.
bool HostOnly(std::source_location caller) {
  if (!NetworkServer::IsActive()) WarnHostOnly(caller.function_name());
  return NetworkServer::IsActive();
}
void WarnHostOnly(std::string_view function) {
  Log::Warning("[Server] function '" + std::string(function) + "' called on client");
}

Handlers& NetworkServer::TheHandlers() {
  static PerWorld<Handlers> handlers;
  return *handlers;
}

// ---- Start and stop

bool NetworkServer::Start(NetworkSettings& settings, Transport& transport, uint16_t port) {
  // Listening comes first, so a port that can't be had leaves the State as it was.
  if (!transport.Listen(port, settings.maxConnections)) {
    Log::Error("Can't listen on port " + std::to_string(port) + ".");
    return false;
  }
  State& state = Current();
  state.isActive = true;
  state.settings = &settings;
  state.transport = &transport;
  // Both counters are raised before use, so the first connection and the first object of each
  // match get 1.
  state.lastConnection = 0;
  state.lastObject = 0;
  *NetworkManager::NetworkSceneName = Scenes::ActiveName();
  // Needs isActive set above, because Spawn does nothing unless HostOnly agrees.
  SpawnScenePlaced();
  return true;
}

void NetworkServer::Stop() {
  State& state = Current();
  if (state.transport) state.transport->Close(EndReason::Ended);
  for (Connection* client : state.connections) client->NoteEnd(EndReason::Ended);
  state.connections.Clear();
  state.ready.Clear();
  // A handler may be under way: what it works with lasts for a while.
  std::ranges::move(state.owned, std::back_inserter(state.gone));
  // The move has left null pointers behind; this drops them.
  state.owned.clear();
  // The connections are cleared by now, so a TellEnd from here would reach nobody.
  NetworkIdentity::EndAll();
  state.isActive = false;
}

// ---- Connections

void NetworkServer::AddHandlers() {
  HandleRaw(wire::kReady, &OnReady);
  HandleRaw(wire::kCall, &RemoteCall::Receive);
  HandleRaw(wire::kPing, [](Connection& from, Reader& reader) {
    // The sender's own time goes back unchanged beside the host's, so the host has to remember
    // nothing about a ping.
    auto sent = reader.Read<double>();
    Writer& writer = BeginMessage(WireId(wire::kPong));
    writer.Write(sent);
    writer.Write(NetworkTime::LocalTime());
    from.Post(writer.Bytes(), Transport::Delivery::Sequenced);
  });
}

void NetworkServer::Join(std::unique_ptr<Connection> joining) {
  State& state = Current();
  // The reference stays good when owned grows, since the vector moves only the pointers and not
  // the connections.
  Connection& client = *state.owned.emplace_back(std::move(joining));
  state.connections.Add(&client);
  client.m_Heard = Clock::Real();
  client.lastMessageTime = Clock::Now();
  NetworkManager::OnServerConnected->RaiseGuarded(&client);
  TellScene(client, false);
}

void NetworkServer::TellOfOtherVersion(const Text& address) {
  // The exchange returns the former value, so only the first call logs. Start does not reset the
  // flag.
  if (!std::exchange(Current().hasMetOthers, true))
    Log::Warning(Format("{0} has another version of the game, and can't join.", address));
}

void NetworkServer::Accept(const Transport::Incoming& incoming) {
  State& state = Current();
  auto refuse = [&](EndReason why) { state.transport->Disconnect(incoming.link, false, why); };
  // Asked before MakeRoom, which may put somebody out: a client that can't play must not cost
  // another his place.
  if (!incoming.hasOurVersion) {
    TellOfOtherVersion(incoming.address);
    return refuse(EndReason::OtherVersion);
  }
  if (!MakeRoom()) return refuse(EndReason::Full);
  auto client = std::make_unique<Connection>();
  client->connectionId = ++state.lastConnection;
  client->address = incoming.address;
  client->m_Transport = state.transport;
  client->m_Link = incoming.link;
  Join(std::move(client));
}

// Places belong to players. Whoever has not joined gives up his first, at the address that holds the most of such; then
// who isn't heard any more.
bool NetworkServer::MakeRoom() {
  State& state = Current();
  std::vector<Connection*> remote, strangers;
  std::map<Text, int> strangersAt;
  for (Connection* client : state.connections) {
    if (client->IsLocalClient() || client->HasEnded()) continue;
    remote.push_back(client);
    // The manager's own HasJoined is true for everyone, so without an override there are no
    // strangers and only the silent can lose their place.
    if ((*NetworkManager::Singleton)->HasJoined(*client)) continue;
    strangers.push_back(client);
    ++strangersAt[client->address];
  }
  // With a maximum of 8, a seventh remote client leaves room and an eighth does not. With 0 there
  // is nobody to put out, so the search below ends in false and every remote client is refused.
  if (int(remote.size()) < state.settings->maxConnections) return true;

  auto count = [&](const Connection* client) { return strangersAt[client->address]; };
  // With one stranger at one address and three at another, the first listed of the three goes.
  // Without strangers the result is end(), and the search goes on among the silent.
  if (auto stranger = std::ranges::max_element(strangers, {}, count); stranger != strangers.end()) {
    (*stranger)->Disconnect(EndReason::Full);
    return true;
  }
  auto isSilent = [](const Connection* client) {  // and not only because the host stood still
    return client->m_IsSilent && client->Silence() > Connection::kLongSilence;
  };
  auto silent = std::ranges::find_if(remote, isSilent);
  if (silent != remote.end()) (*silent)->Disconnect(EndReason::Lost);
  return silent != remote.end();
}

void NetworkServer::JoinLocal(Connection& toHost) {
  auto client = std::make_unique<Connection>();
  client->address = "localClient";
  client->m_Other = &toHost;
  // Each side now points to the other. The mark on toHost also tells Receive that this client has
  // joined already.
  toHost.m_Other = client.get();
  Join(std::move(client));
}

void NetworkServer::Receive() {
  State& state = Current();
  // Comes before the check for an active server, so that what Stop put aside is freed too.
  state.gone.clear();
  if (!state.isActive) return;
  RemoveEnded();
  if (Connection* own = NetworkClient::Connection(); own && !own->m_Other.WasSet()) JoinLocal(*own);

  Transport::Incoming incoming;
  // Asked again for each message, since a handler may have stopped the server.
  while (state.isActive && state.transport && state.transport->Poll(incoming)) {
    // Null for a link that was refused or has ended; its later messages and its disconnection
    // match no branch and are dropped.
    Connection* client = state.Find(incoming.link);
    if (incoming.kind == Transport::Incoming::Connected) {
      Accept(incoming);
    } else if (client && incoming.kind == Transport::Incoming::Disconnected) {
      if (incoming.reason == EndReason::OtherVersion) TellOfOtherVersion(client->address);
      // Cleared before Disconnect, as the link is gone already; Find can't match this client by it
      // any more.
      client->m_Link = nullptr;
      client->Disconnect(incoming.reason);
    } else if (client) {
      client->Receive(TheHandlers(), incoming);
    }
  }
  for (int i = 0; i < state.connections.Count(); ++i) {  // a handler may stop the server
    Connection* client = state.connections[i];
    if (client->IsLocalClient()) client->ReceiveLocal(TheHandlers());
    // Still valid if the handler above stopped the server: Stop moves the connection to gone,
    // which is emptied only by the next Receive.
    client->EndIfLost(Connection::kMostSilence);
  }
}

// Their player objects have closed by now.
void NetworkServer::RemoveEnded() {
  State& state = Current();
  // One that ended in frame 100 is removed in frame 101 at the earliest, so the rest of its last
  // frame still finds it listed.
  auto isOver = [](const Connection* client) { return client->HasEnded() && client->m_EndFrame < Clock::Frames(); };
  // Searched from the start each round, because the removal and the listeners may change the list.
  while (Connection** found = state.connections.Find(isOver)) {
    Connection* client = *found;
    state.connections.Remove(client);
    state.UpdateReady();
    auto owned = std::ranges::find(state.owned, client, &std::unique_ptr<Connection>::get);
    // Moved before the event is raised, so the pointer that listeners get stays valid until the
    // next Receive.
    state.gone.push_back(std::move(*owned));
    state.owned.erase(owned);
    NetworkManager::OnServerDisconnected->RaiseGuarded(client);
  }
}

// Its number comes back when the client has loaded it. An answer may be to a former one, or from somebody who has only
// pretended to be there, so that the match is sent to another's address: he can't have heard it.
void NetworkServer::TellScene(Connection& client, bool isChange) {
  client.m_SceneNumber = std::random_device()();
  Writer& writer = BeginMessage(WireId(wire::kScene));
  writer.Write(client.m_SceneNumber);
  writer.Write(isChange);
  writer.Write(*NetworkManager::NetworkSceneName);
  writer.Write(NetworkTime::LocalTime());
  client.Post(writer.Bytes());
}

void NetworkServer::ChangeScene(const Text& name) {
  // If the scene can't be loaded, no client is told and all stay ready.
  if (!HostOnly() || !Scenes::Load(name)) return;
  State& state = Current();
  *NetworkManager::NetworkSceneName = name;
  for (Connection* client : state.connections) {
    // Holds back spawns and states until the client answers with the number of the new scene.
    client->isReady = false;
    TellScene(*client, true);
  }
  state.UpdateReady();
}

void NetworkServer::OnReady(Connection& client, Reader& reader) {
  State& state = Current();
  // Drops an answer to a former scene, and a repeated one, which would have every object told
  // twice.
  if (reader.Read<uint32_t>() != client.m_SceneNumber || client.isReady) return;
  client.isReady = true;
  state.UpdateReady();
  // Two passes over the same map: first the objects that the scene placed, then the others, each
  // in order of id. Entries whose object has ended are skipped.
  for (bool isPlaced : {true, false})
    for (auto& [id, identity] : *NetworkIdentity::Spawned)
      if (identity && identity->IsScenePlaced() == isPlaced) TellSpawn(*identity, client);

  // A client whose player object outlived the scene change keeps it and gets no second one.
  if (!state.settings->autoCreatePlayer || client.identity) return;
  if (NetworkIdentity* player = state.settings->playerPrefab.Value()) Spawn(Clone(player)->GetObject(), &client);
}

// ---- Objects

void NetworkServer::Spawn(Object* object, Connection* owner) {
  if (!HostOnly()) return;
  Ref<NetworkIdentity> identity = object->Get<NetworkIdentity>();
  if (!identity) return Log::Error("\"" + object->Name() + "\" can't be spawned: it has no NetworkIdentity.");
  // A second spawn of the same object does nothing, so it keeps its id and owner.
  if (identity->m_IsSpawned) return;
  identity->Number();
  identity->ClearChanges();
  identity->netId = NextId();
  identity->connectionToClient = owner;
  // Only the first object spawned for an owner becomes his player object; later ones are merely
  // owned.
  if (owner && !owner->identity) owner->identity = identity;
  // These two flags speak of this machine, so they stay false for a remote owner. Without an owner
  // the first is false, which keeps the next line from dereferencing null.
  identity->m_IsOwned = owner && owner->IsLocalClient();
  identity->m_IsPlayer = identity->m_IsOwned && owner->identity == identity;
  // Told before Enter, so that whatever Enter sends about the object is posted after its spawn.
  for (Connection* client : Current().ready) TellSpawn(*identity, *client);
  identity->Enter();
}

// Streams carry the low 16 bits only, and 0 means none.
uint32_t NetworkServer::NextId() {
  uint32_t& last = Current().lastObject;
  auto isTaken = [&](const auto& entry) { return uint16_t(entry.first) == uint16_t(last); };
  // After 65535 comes 65536, whose low bits are 0, so it is skipped; 65537 has 1 there and is
  // taken only if no spawned object has a 1 too. Up to 65535 the ids of a match can't repeat, so
  // the search is spared. One low number must be free for the loop to end.
  do {
    ++last;
  } while (uint16_t(last) == 0 || (last > UINT16_MAX && std::ranges::any_of(*NetworkIdentity::Spawned, isTaken)));
  return last;
}

void NetworkServer::OnSceneLoaded(const Text& name) {
  // Scenes are loaded on clients too, where there is nothing to spawn.
  if (!IsActive()) return;
  *NetworkManager::NetworkSceneName = name;
  SpawnScenePlaced();
}

void NetworkServer::SpawnScenePlaced() {
  // Goes over a copy, since spawning runs code that may change the list.
  for (const Ref<NetworkIdentity>& identity : std::vector(NetworkIdentity::ScenePlaced()))
    if (identity && !identity->IsEnding()) Spawn(identity->GetObject());
}

void NetworkServer::TellSpawn(NetworkIdentity& identity, Connection& client) {
  // The host's own client shares the host's objects, so a spawn message would be one too many.
  if (!client.isReady || client.IsLocalClient()) return;
  Writer& writer = BeginMessage(WireId(wire::kSpawn));
  writer.Write(identity.netId);
  identity.WriteSpawn(writer, client);
  client.Post(writer.Bytes());
}

void NetworkServer::Destroy(Object* object) {
  if (!object) return;
  // A mere client is warned and stopped here. With no match active the object is still destroyed,
  // just locally.
  if (NetworkClient::IsActive() && !HostOnly()) return;
  for (const Ref<NetworkIdentity>& identity : object->GetAllInChildren<NetworkIdentity>()) identity->Leave(false);
  engine::Destroy(object);
}

// Also to those who load a scene: they may have kept it.
void NetworkServer::TellEnd(uint32_t netId, bool isClosed) {
  State& state = Current();
  if (!state.isActive) return;
  Writer& writer = BeginMessage(WireId(wire::kEnd));
  writer.Write(netId);
  writer.Write(isClosed);
  for (Connection* client : state.connections)
    if (!client->IsLocalClient()) client->Post(writer.Bytes());
}

// ---- The end of the frame

void NetworkServer::SendChanges() {
  State& state = Current();
  auto& spawned = *NetworkIdentity::Spawned;
  // The iterator moves on inside the loop, because erase returns the next entry itself.
  for (auto at = spawned.begin(); at != spawned.end();) {
    NetworkIdentity* identity = at->second.Get();
    if (!identity) {  // it ended without ever having been active
      TellEnd(at->first, true);
      at = spawned.erase(at);
      continue;
    }
    ++at;
    if (!identity->HasChanges()) continue;
    Writer& writer = BeginMessage(WireId(wire::kState));
    writer.Write(identity->netId);
    identity->WriteStates(writer, false);
    // Cleared even when nobody is ready: who becomes ready later hears of the object through
    // TellSpawn.
    identity->ClearChanges();
    for (Connection* client : state.ready)
      if (client->isReady && !client->IsLocalClient()) client->Post(writer.Bytes());
  }
}

void NetworkServer::SendAll() {
  State& state = Current();
  if (!state.isActive) return;
  SendChanges();
  // Goes to all connections, not only the ready ones: those that still load have scene and end
  // messages waiting.
  for (Connection* client : state.connections) client->Flush();
  if (state.transport) state.transport->Flush();
}

}  // namespace net

/*
 * Runs a player's side of the match, with a host behind a transport or in this same world. Receive
 * drains the line into the handlers, stops the client once the connection has ended, and else lets
 * AnswerScene report that the host's scene is there; SendAll pings and flushes. They share one
 * State per world, whose connection exists from Start to Stop. Handlers may stop or restart the
 * client, so Receive compares the connection again after they ran.
 */
#include "net/NetworkClient.h"

#include "engine/world/Clock.h"
#include "engine/world/Object.h"
#include "engine/world/Scenes.h"
#include "net/NetworkIdentity.h"
#include "net/NetworkManager.h"
#include "net/NetworkServer.h"
#include "net/NetworkTime.h"
#include "net/RemoteCall.h"
#include "net/Wire.h"

namespace net {
namespace {

// Seconds.
constexpr double kMostConnecting = 10;
constexpr double kPingInterval = 0.5;
constexpr double kCallInterval = 0.1;  // while the host is silent: when it hears of us it sends again what was lost

}  // namespace

struct NetworkClient::State {
  bool isActive = false;
  bool isConnected = false;
  bool isKnown = false;  // OnClientConnected was raised
  std::unique_ptr<net::Connection> connection;
  std::vector<std::unique_ptr<net::Connection>> gone;  // a handler may be under way
  double lastPing = 0, lastFrame = 0;                  // real time

  // The scene that the host has, until it was told that this one is there, too.
  std::optional<Text> scene;
  uint32_t sceneNumber = 0;
  int sceneFrame = 0;
};

NetworkClient::State& NetworkClient::Current() {
  static PerWorld<State> state;
  return *state;
}

Handlers& NetworkClient::TheHandlers() {
  static PerWorld<Handlers> handlers;
  return *handlers;
}

bool NetworkClient::IsActive() { return Current().isActive; }
bool NetworkClient::IsConnected() { return Current().isConnected; }
net::Connection* NetworkClient::Connection() { return Current().connection.get(); }

bool NetworkClient::Send(const Message& message, Channel channel) {
  // IsActive comes first, as there is no connection to call while the client is inactive.
  return IsActive() && Connection()->Send(message, channel);
}

// ---- Start and stop

void NetworkClient::Start(Transport* transport, const Text& address) {
  State& state = Current();
  state.isActive = true;
  state.isConnected = state.isKnown = false;
  state.scene.reset();
  state.connection = std::make_unique<net::Connection>();
  state.connection->address = address;
  state.connection->m_IsToHost = true;
  state.connection->m_Transport = transport;
  // Both times begin now, or the first Receive would take the time before the start for silence.
  state.connection->m_Heard = state.lastFrame = Clock::Real();
}

net::Connection* NetworkClient::Stop() {
  State& state = Current();
  // Stop uses the connection unchecked, so it may only be called after Start and once for each.
  if (state.connection->m_Transport) state.connection->m_Transport->Close(EndReason::Left);
  state.connection->NoteEnd(EndReason::Left);
  // Where a host runs in this world the spawned objects are the host's as well, and stay.
  if (!NetworkServer::IsActive()) NetworkIdentity::EndAll();
  state.isActive = state.isConnected = false;
  // Set aside instead of destroyed, as the handler that led here may still use it. The returned
  // pointer holds until the next Receive clears the list.
  return state.gone.emplace_back(std::move(state.connection)).get();
}

// ---- Each frame

void NetworkClient::Receive() {
  State& state = Current();
  state.gone.clear();
  if (!state.isActive) return;
  net::Connection* host = state.connection.get();  // a handler may begin with another one
  // The host has given up on who stood still for so long, whatever else has come from it meanwhile.
  double pause = Clock::Real() - std::exchange(state.lastFrame, Clock::Real());
  if (host->m_Transport && pause > net::Connection::kMostSilence) host->Disconnect(EndReason::Lost);

  Transport::Incoming incoming;
  // Compared before each Poll: once a handler has stopped or restarted the client, the rest of the
  // line is not for this host.
  while (host == state.connection.get() && host->m_Transport && host->m_Transport->Poll(incoming)) {
    if (incoming.kind == Transport::Incoming::Packet) {
      host->Receive(TheHandlers(), incoming);
    } else {
      // Whatever is no packet changes the link: Connected brings one, anything else takes it away
      // and ends the connection with the reason given.
      state.isConnected = incoming.kind == Transport::Incoming::Connected;
      host->m_Link = state.isConnected ? incoming.link : nullptr;
      host->m_Heard = Clock::Real();
      if (!state.isConnected) host->Disconnect(incoming.reason);
    }
  }
  if (host != state.connection.get()) return;
  // A host in this world sends no Connected event, so the client counts as connected from here on.
  if (host->m_Other.WasSet()) {
    state.isConnected = true;
    host->ReceiveLocal(TheHandlers());
    if (host != state.connection.get()) return;
  }
  // An attempt to connect gets 10 seconds; once connected, kMostSilence is the limit.
  host->EndIfLost(state.isConnected ? net::Connection::kMostSilence : kMostConnecting);
  if (host->HasEnded())
    (*NetworkManager::Singleton)->StopClient();
  else
    AnswerScene();
}

void NetworkClient::SendAll() {
  State& state = Current();
  if (!state.isActive) return;
  // After 1.5 * 0.5 = 0.75 seconds of silence the ping goes out every 0.1 seconds instead of every
  // 0.5.
  double interval = state.connection->Silence() > 1.5 * kPingInterval ? kCallInterval : kPingInterval;
  if (state.isConnected && Clock::Real() - state.lastPing >= interval) {
    state.lastPing = Clock::Real();
    Writer& writer = BeginMessage(WireId(wire::kPing));
    writer.Write(NetworkTime::LocalTime());
    state.connection->Post(writer.Bytes(), Transport::Delivery::Sequenced);
  }
  state.connection->Flush();
  if (state.connection->m_Transport) state.connection->m_Transport->Flush();
}

// ---- What the host says

void NetworkClient::AddHandlers() {
  HandleRaw(wire::kScene, [](net::Connection&, Reader& reader) { OnScene(reader); });
  HandleRaw(wire::kPong, [](net::Connection&, Reader& reader) {
    // Read into a variable first: the order in which arguments are evaluated is not fixed, and two
    // reads in one call could be swapped.
    auto sent = reader.Read<double>();
    NetworkTime::OnAnswer(sent, reader.Read<double>());
  });
  HandleRaw(wire::kCall, &RemoteCall::Receive);
  HandleRaw(wire::kSpawn, [](net::Connection&, Reader& reader) {
    auto id = reader.Read<uint32_t>();
    NetworkIdentity::ReadSpawn(id, reader);
  });
  HandleRaw(wire::kState, [](net::Connection&, Reader& reader) {
    // A state for an id that is not spawned here is dropped.
    if (NetworkIdentity* identity = NetworkIdentity::Find(reader.Read<uint32_t>())) identity->ReadStates(reader, false);
  });
  HandleRaw(wire::kEnd, [](net::Connection&, Reader& reader) {
    NetworkIdentity* identity = NetworkIdentity::Find(reader.Read<uint32_t>());
    if (!identity) return;
    Ref<Object> object = identity->GetObject();
    bool isClosed = reader.Read<bool>();
    identity->Leave(isClosed);
    isClosed ? DestroyNow(object) : Destroy(object);  // as the host has it
  });
}

// Only notes the scene and starts to load it; AnswerScene reports it later. A scene that comes
// before the last one was answered takes its place.
void NetworkClient::OnScene(Reader& reader) {
  State& state = Current();
  state.sceneNumber = reader.Read<uint32_t>();
  bool isChange = reader.Read<bool>();
  state.scene = reader.Read<Text>();
  state.sceneFrame = Clock::Frames();
  state.connection->isReady = false;
  // The scene is noted all the same, since a host's own client has to answer, too.
  if (NetworkServer::IsActive()) return;  // it has loaded it, or does so
  if (!isChange) NetworkTime::Start(reader.Read<double>());
  // A change loads the scene even if one of that name is active; whoever joins keeps the one that
  // is there.
  if ((isChange || Scenes::ActiveName() != *state.scene) && !Scenes::Load(*state.scene))
    state.connection->Disconnect(EndReason::Lost);
}

// One frame after the scene is there.
void NetworkClient::AnswerScene() {
  State& state = Current();
  // OnScene runs earlier in the same Receive. Without the look at the frame, a change to a scene
  // of the same name would be answered before the new one is there.
  if (!state.scene || state.sceneFrame == Clock::Frames() || Scenes::ActiveName() != *state.scene) return;
  state.scene.reset();
  // This has to come before the answer: what is switched off here waits for the host's spawns to
  // switch it on.
  if (!NetworkServer::IsActive()) NetworkIdentity::HoldBack();
  state.connection->isReady = true;
  Writer& writer = BeginMessage(WireId(wire::kReady));
  // The host's own number goes back, so that the answer names the scene it belongs to.
  writer.Write(state.sceneNumber);
  state.connection->Post(writer.Bytes());
  // Raised for the first scene after a Start only; later scenes find isKnown set.
  if (!std::exchange(state.isKnown, true)) NetworkManager::OnClientConnected->RaiseGuarded(state.connection.get());
}

}  // namespace net

/*
 * Starts and stops the host's and the client's side of a match, and ties both to the world's
 * scenes and frames. One layer object registers the handlers and the frame's callbacks; one
 * Singleton per world holds the settings and the transport. A start passes CanStart first, then
 * brings up the server, the client or both, with hooks and events along the way. Stop goes the
 * other way: hooks and events while all is still active, then the teardown.
 */
#include "net/NetworkManager.h"

#include <charconv>

#include "engine/world/Clock.h"
#include "engine/world/Object.h"
#include "engine/world/Scenes.h"
#include "engine/world/World.h"
#include "net/EnetTransport.h"
#include "net/NetworkClient.h"
#include "net/NetworkIdentity.h"
#include "net/NetworkServer.h"
#include "net/NetworkTime.h"
#include "net/Processors.h"

namespace net {

REGISTER(NetworkManager);

const EngineLayer NetworkManager::s_Layer([] {
  NetworkServer::AddHandlers();
  NetworkClient::AddHandlers();
  Scenes::OnBuilt->Add(&NetworkIdentity::OnSceneBuilt);
  Scenes::OnLoaded->Add(&NetworkServer::OnSceneLoaded);
  // IsPlayedWithOthers must be asked first: it is false without a Singleton, which the second half
  // dereferences.
  World::ReasonsToGoOn->push_back([] { return IsPlayedWithOthers() && (*Singleton)->sett->runInBackground; });
  Frame::OnBegin->Add(&NetworkTime::Advance);
  Frame::OnSend->Add(&NetworkServer::SendAll);
  Frame::OnSend->Add(&NetworkClient::SendAll);
});

PeerType NetworkManager::Peer() {
  if (NetworkServer::IsActive()) return NetworkClient::IsActive() ? PeerType::Host : PeerType::Server;
  return NetworkClient::IsActive() ? PeerType::Client : PeerType::None;
}
Text NetworkManager::TransportText() {
  Ref<NetworkManager> manager = *Singleton;
  return manager && manager->sett->transport ? manager->sett->transport->ToText() : Text();
}
Text NetworkManager::ServerAddress() {
  return NetworkClient::IsActive() ? NetworkClient::Connection()->address : Text();
}
bool NetworkManager::IsPlayedWithOthers() {
  if (!*Singleton || Peer() == PeerType::None) return false;
  // A host that plays alone does not count: it takes a transport that is for others, or a guest
  // already there.
  return Peer() == PeerType::Client || EnetTransport::IsForOthers() || NetworkServer::HasGuests();
}
uint16_t NetworkManager::ServerPort() { return *Singleton ? (*Singleton)->m_Port : uint16_t(0); }

// ---- The manager itself

void NetworkManager::InitializeSingleton() {
  // A second manager closes its own object and returns before it touches any setting, so the first
  // one stays in charge.
  if (*Singleton && *Singleton != this) return Destroy(Ref(GetObject()));
  *Singleton = this;
  static PerWorld<NetworkSettings> defaults;
  if (!sett) sett = &*defaults;
  *Log::Level = sett->LogLevel;
  if (sett->dontDestroyOnLoad) KeepAcrossScenes(GetObject());
  if (!sett->transport) {
    const ClassInfo* kind = *Transport::Kind;
    sett->transport = static_cast<Transport*>(GetObject()->AddComponent(kind ? *kind : ClassOf<EnetTransport>()));
  }
  ReceiveAt(sett->ServerReceive, *GetObject(), &NetworkServer::Receive);
  ReceiveAt(sett->ClientReceive, *GetObject(), &NetworkClient::Receive);
}

void NetworkManager::OnFirstFrame() {
  App::OnQuitting->Add(this, &NetworkManager::StopHost);
  if (sett->startOnHeadless && NetworkServer::IsHeadless() && Peer() == PeerType::None) StartServer();
}

void NetworkManager::OnDestroying() {
  // A surplus manager is not the Singleton, so its end leaves the running match alone.
  if (*Singleton == this) StopHost();
}

// ---- Start

void NetworkManager::Tell(void (NetworkManager::*hook)(), const Event<>& event) {
  Guard("the network manager's own hook", [&] { (this->*hook)(); });
  event.RaiseGuarded();
}

bool NetworkManager::CanStart() const {
  if (Peer() != PeerType::None) Log::Error("The network is active already, as " + EnumText(Peer()) + ".");
  return Peer() == PeerType::None;
}

void NetworkManager::StartHost() { StartHost(sett->defaultPort); }
void NetworkManager::StartServer() { StartServer(sett->defaultPort); }

void NetworkManager::StartServer(uint16_t port, bool withClient) {
  // When the port can't be had, Start returns false and nothing here has changed: no hook runs.
  if (!CanStart() || !NetworkServer::Start(*sett, *sett->transport, port)) return;
  m_Port = port;
  m_IsHost = withClient;
  if (!withClient) Clock::SetFrameRate(sett->serverTickRate);  // who plays keeps that of his settings
  Tell(&NetworkManager::OnStartServer, *OnStartServerEvent);
  if (withClient) {
    Tell(&NetworkManager::OnStartHost, *OnStartHostEvent);
    // It gets no transport: NetworkServer::Receive joins the host's own client directly.
    NetworkClient::Start(nullptr, "localhost");
    Tell(&NetworkManager::OnStartClient, *OnStartClientEvent);
  }
  OnStarted->RaiseGuarded();
  if (!sett->onlineScene.IsEmpty() && sett->onlineScene != Scenes::ActiveName()) ServerChangeScene(sett->onlineScene);
}

void NetworkManager::StartClient(const Text& endpoint) {
  // Without a colon rfind gives npos, so the minimum leaves port empty and from_chars fails.
  // "host:7777" has its colon at 4, so port is "7777" and the host is the first 9 - 4 - 1 = 4
  // characters. ":7777" is refused, since 4 + 1 is not less than 5.
  std::string_view text = endpoint, port = text.substr(std::min(text.rfind(':'), text.size() - 1) + 1);
  uint16_t number = 0;
  auto [end, fault] = std::from_chars(port.begin(), port.end(), number);
  if (fault != std::errc() || end != port.end() || number == 0 || port.size() + 1 >= text.size())
    return Log::Error("\"" + endpoint + "\" is no host with a port.");
  StartClient(text.substr(0, text.size() - port.size() - 1), number);
}

void NetworkManager::StartClient(const Text& address, uint16_t port) {
  if (!CanStart()) return;
  m_Port = port;
  NetworkClient::Start(sett->transport.Get(), address);
  sett->transport->Connect(address, port);
  Tell(&NetworkManager::OnStartClient, *OnStartClientEvent);
  OnStarted->RaiseGuarded();
}

// ---- Stop

// The game tears its match down in the events, so all is still there.
void NetworkManager::Stop(bool withServer) {
  bool server = withServer && NetworkServer::IsActive(), client = NetworkClient::IsActive();
  // A hook or listener may ask for a stop while one is under way; m_IsStopping makes that do
  // nothing.
  if (m_IsStopping || (!server && !client)) return;
  m_IsStopping = true;
  if (server && m_IsHost) Tell(&NetworkManager::OnStopHost, *OnStopHostEvent);
  if (server) Tell(&NetworkManager::OnStopServer, *OnStopServerEvent);
  if (client) Tell(&NetworkManager::OnStopClient, *OnStopClientEvent);
  if (server) NetworkServer::Stop();
  Connection* host = client ? NetworkClient::Stop() : nullptr;
  // Peer() is asked anew: a host that only drops its own client is still a server, and stays in
  // its scene.
  if (!sett->offlineScene.IsEmpty() && Peer() == PeerType::None) Scenes::Load(sett->offlineScene);
  m_IsStopping = false;
  // Raised last, after the teardown and with m_IsStopping off again, so that a listener finds the
  // manager idle.
  if (client) OnClientDisconnected->RaiseGuarded(host);
}

void NetworkManager::ServerChangeScene(const Text& name) { NetworkServer::ChangeScene(name); }

}  // namespace net

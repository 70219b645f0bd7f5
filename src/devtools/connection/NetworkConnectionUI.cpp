/*
 * Runs the panel from which a network peer is started and stopped. The controls feed targetPeer,
 * targetIp and targetPort, which StartPeer reads when the button is pressed while nothing runs;
 * otherwise the button stops what runs. A press doesn't redraw the panel itself: OnEachFrame
 * compares the peer and the client's connection with those it saw last and calls the handlers on a
 * change, so a peer started elsewhere is shown as well.
 */
#include "devtools/connection/NetworkConnectionUI.h"

#include "devtools/connection/UIDropdownFilter.h"
#include "engine/base/Format.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/Label.h"
#include "foundation/core/Tools.h"
#include "match/rules/ModeManagerBase.h"
#include "net/NetworkClient.h"
#include "net/NetworkManager.h"
#include "net/NetworkSettings.h"
#include "ui/core/UIButton.h"

namespace game {

REGISTER(NetworkConnectionUI);

using net::NetworkManager, net::PeerType;

namespace {

void Offer(UIDropdownFilter& filter, List<Text>& options, const Text& usual) {
  // A usual value that is listed already keeps its place; a missing one is added to the caller's
  // own list.
  if (!options.Contains(usual)) options.Insert(0, usual);
  filter.Offer(options);
}

}  // namespace

void NetworkConnectionUI::SetShown(const Component& part, bool isShown) { part.GetObject()->SetActive(isShown); }

NetworkManager& NetworkConnectionUI::Manager() {
  // The manager that is there already wins; the prefab is cloned only when there is none.
  if (!manager) manager = *NetworkManager::Singleton;
  if (!manager) manager = Clone(managerPrefab);
  return *manager;
}

void NetworkConnectionUI::OnCreate() {
  canvasGroup = Get<CanvasGroup>();
  actionButton->onClickKadraEvent.Add(this, &NetworkConnectionUI::OnAction);
  peerDropdown->Clear();
  for (const char* name : {"Client", "Server", "Host"}) peerDropdown->Add(name);
  peerDropdown->OnChanged.Add(this, &NetworkConnectionUI::OnPeerDropdownChanged);
  const net::NetworkSettings& settings = *Manager().sett;
  Offer(*ipDropdown, serverIps, settings.defaultNetworkAddress);
  Offer(*portDropdown, serverPorts, std::to_string(settings.defaultPort));
  ipDropdown->inputField->OnEdited.Add(this, &NetworkConnectionUI::OnIpInputChanged);
  portDropdown->inputField->OnEdited.Add(this, &NetworkConnectionUI::OnPortInputChanged);
  // The handlers were added after the fields were filled, so the targets are read from the
  // controls once by hand.
  OnPeerDropdownChanged(peerDropdown->Index());
  OnIpInputChanged(ipDropdown->GetText());
  OnPortInputChanged(portDropdown->GetText());
}

void NetworkConnectionUI::OnEachFrame() {
  if (canvasGroup) {
    Ref<ModeManagerBase> match = ModeManagerBase::HasInstanceNoCheck() ? ModeManagerBase::Inst() : nullptr;
    bool isOver = match && match->MatchStatus() == MatchStatus::Finished;
    canvasGroup->alpha = isOver ? 0 : alpha;  // the result needs its place
    // At alpha 0 the panel would still catch touches meant for what lies below.
    canvasGroup->blocksTouches = !isOver;
  }
  // The exchange stores the new peer while comparing the old, so a change is handled once. As the
  // field begins with None, a peer that already runs on the first frame counts as a change.
  if (PeerType peer = NetworkManager::Peer(); std::exchange(lastNetworkPeer, peer) != peer) OnNetworkPeerChanged(peer);
  bool connected = net::NetworkClient::IsConnected();
  if (std::exchange(lastClientConnectedState, connected) != connected) OnClientConnectionStateChanged(connected);
}

// ---- Setting up

void NetworkConnectionUI::OnPeerDropdownChanged(int index) {
  // Relies on PeerType numbering the entries from 1 in the order in which OnCreate adds them:
  // index 0 is Client, index 2 gives 3, Host.
  targetPeer = PeerType(index + 1);
  SetShown(*peerDropdown, true);
  SetShown(*ipDropdown, targetPeer == PeerType::Client);
  SetShown(*portDropdown, true);
  SetShown(*actionButton, true);
  SetShown(*stateDescriptionText, false);
  actionButtonText->text = targetPeer == PeerType::Client ? "Connect" : "Start";
}

void NetworkConnectionUI::OnAction() {
  // Goes by what runs, not by what the dropdown says.
  switch (NetworkManager::Peer()) {
    case PeerType::None:
      return StartPeer();
    case PeerType::Client:
      return Manager().StopClient();
    case PeerType::Server:
      return Manager().StopServer();
    case PeerType::Host:
      return Manager().StopHost();
  }
}

void NetworkConnectionUI::StartPeer() {
  // The port stays text until here; if it can't be read as a 16-bit number, nothing starts.
  std::optional<uint16_t> port = Tools::ParseNumber<uint16_t>(targetPort);
  if (!port) return Log::Error("\"" + targetPort + "\" is no port.");
  if (targetPeer == PeerType::Client) Manager().StartClient(targetIp, *port);
  if (targetPeer == PeerType::Server) Manager().StartServer(*port);
  if (targetPeer == PeerType::Host) Manager().StartHost(*port);
}

// ---- Running

void NetworkConnectionUI::OnNetworkPeerChanged(PeerType peer) {
  // Back to the setup view, for the entry that is still selected.
  if (peer == PeerType::None) return OnPeerDropdownChanged(peerDropdown->Index());
  SetShown(*peerDropdown, false);
  SetShown(*ipDropdown, false);
  SetShown(*portDropdown, false);
  SetShown(*actionButton, true);
  SetShown(*stateDescriptionText, true);
  actionButtonText->text = peer == PeerType::Client ? "Disconnect" : "Stop";
  stateDescriptionText->text = StateText(peer);
}

void NetworkConnectionUI::OnClientConnectionStateChanged(bool connected) {
  // The peer is Client from the attempt on, so its change can't tell of success; this redraw turns
  // "Connecting to" into the connected text.
  if (connected) OnNetworkPeerChanged(NetworkManager::Peer());
}

Text NetworkConnectionUI::StateText(PeerType peer) const {
  if (peer == PeerType::Host) return Format("Host: active. \nTransport: {0}", NetworkManager::TransportText());
  if (peer == PeerType::Server) return Format("Server: active. \nTransport: {0}", NetworkManager::TransportText());
  Text address = NetworkManager::ServerAddress();
  uint16_t port = NetworkManager::ServerPort();
  // An empty address or a port of 0 falls back to what was typed.
  return Format("{0} {1} : {2}", net::NetworkClient::IsConnected() ? "Client: address =" : "Connecting to",
                address.IsEmpty() ? targetIp : address, port ? Text(std::to_string(port)) : targetPort);
}

}  // namespace game

/*
 * Declares the connection panel: controls that content wires up, handlers that a derived panel may
 * extend, and the last seen network state. An override should call its base, which sets the
 * targets and shows or hides the common controls.
 */
#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "net/PeerType.h"

namespace engine {
class CanvasGroup;
class DropDown;
class Label;
}  // namespace engine
namespace net {
class NetworkManager;
}

namespace game {

class UIButton;
class UIDropdownFilter;

// Starts this device as a client, a server or a host, shows how that fares, and stops it.
class NetworkConnectionUI : public Component {
  DESCRIBED(NetworkConnectionUI, Component)

 public:
  // Written to the canvas group on each frame, so a value set there directly doesn't last.
  FIELD(alpha, float) = 1;
  FIELD(peerDropdown, Ref<DropDown>);
  FIELD(ipDropdown, Ref<UIDropdownFilter>);
  FIELD(portDropdown, Ref<UIDropdownFilter>);
  FIELD(actionButton, Ref<UIButton>);
  FIELD(actionButtonText, Ref<Label>);
  FIELD(stateDescriptionText, Ref<Label>);
  FIELD(serverIps, List<Text>);
  FIELD(serverPorts, List<Text>);
  FIELD(managerPrefab, Ref<net::NetworkManager>);  // for a scene without one

  void OnCreate() override;
  // The index counts entries from 0. Also called when the network returns to no peer.
  virtual void OnPeerDropdownChanged(int index);
  virtual void OnIpInputChanged(const Text& text) { targetIp = text; }
  virtual void OnPortInputChanged(const Text& text) { targetPort = text; }
  virtual void OnAction();
  virtual void OnNetworkPeerChanged(net::PeerType peer);
  virtual void OnClientConnectionStateChanged(bool connected);
  void OnEachFrame() override;

 protected:
  static void SetShown(const Component& part, bool isShown);

  // What the dropdown asks for, not what runs.
  net::PeerType targetPeer = net::PeerType::None;

 private:
  net::NetworkManager& Manager();
  void StartPeer();
  Text StateText(net::PeerType peer) const;

  Ref<CanvasGroup> canvasGroup;
  Ref<net::NetworkManager> manager;
  // As typed; the port is parsed only when a peer starts.
  Text targetIp, targetPort;
  bool lastClientConnectedState = false;
  net::PeerType lastNetworkPeer = net::PeerType::None;
};

}  // namespace game

#pragma once

#include "devtools/connection/ConnectionPreset.h"
#include "devtools/connection/NetworkConnectionUI.h"
#include "engine/world/Routine.h"
#include "online/TesselConnectionSettings.h"

namespace game {

// The same for an arena that was started without the menu: as whom the player joins, and a start by itself.
class DeveloperConnectionUI : public NetworkConnectionUI {
  DESCRIBED(DeveloperConnectionUI, NetworkConnectionUI)

 public:
  FIELD(tesselOverrideSettings, TesselConnectionSettings);  // for a session that it makes, when none are stored
  FIELD(playerIds, List<Text>) = Fresh;
  FIELD(ticketIds, List<Text>) = Fresh;
  FIELD(playerIdDropdown, Ref<UIDropdownFilter>);
  FIELD(ticketIdDropdown, Ref<UIDropdownFilter>);
  FIELD(autoConnectOnPlay, ConnectionPreset);

  void OnPlayerIdInputChanged(const Text& playerId);
  void OnTicketIdInputChanged(const Text& ticket);

  void OnCreate() override;
  void OnFirstFrame() override { Start(AutoConnect()); }
  void OnPeerDropdownChanged(int index) override;
  void OnNetworkPeerChanged(net::PeerType peer) override;

 private:
  void OfferPlayerIds();
  void ShowIds(bool isShown);
  void MakeSession();
  void OnSessionReady(bool isReady);
  void Apply(const ConnectionPreset& preset);
  Routine AutoConnect();

  Text m_ChosenId;  // by the developer or his preset, rather than by the account
};

}  // namespace game

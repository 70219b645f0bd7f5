/*
 * Adds an identity to the connection panel, a player id and a ticket, and can start a peer without
 * a press of the button. Edits of either field go to LocalPlayerInfo. OnCreate makes a session
 * when there is none; AutoConnect, begun on the first frame, fills the panel from its preset,
 * waits until that session is ready and then takes the same OnAction as the button. Signing in may
 * replace the player's id, so a chosen one is kept in m_ChosenId and written again afterwards.
 */
#include "devtools/connection/DeveloperConnectionUI.h"

#include "devtools/connection/UIDropdownFilter.h"
#include "engine/canvas/Canvas.h"
#include "engine/world/Resources.h"
#include "menu/shell/start/LogInDialog.h"
#include "net/NetworkClient.h"
#include "net/NetworkManager.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselAuth.h"
#include "online/TesselManager.h"
#include "ui/settings/GameSettings.h"

namespace game {

REGISTER(ConnectionPreset);
REGISTER(DeveloperConnectionUI);

using net::NetworkManager, net::PeerType;

namespace {

List<Text> WithFirst(List<Text> options, const Text& first) {
  if (first.IsEmpty()) return options;
  options.Remove(first);
  options.Insert(0, first);
  return options;
}

}  // namespace

void DeveloperConnectionUI::OnCreate() {
  // The base calls the virtual OnPeerDropdownChanged, which ends in ShowIds, so both id dropdowns
  // must be wired by now.
  NetworkConnectionUI::OnCreate();
  OfferPlayerIds();
  ticketIdDropdown->Offer(WithFirst(ticketIds, *LocalPlayerInfo::TicketID));
  if (net::NetworkClient::IsActive()) OnTicketIdInputChanged(ticketIdDropdown->GetText());
  // Added after the offers, so that filling the fields above can't pass for a choice of the
  // developer.
  playerIdDropdown->inputField->OnEdited.Add(this, &DeveloperConnectionUI::OnPlayerIdInputChanged);
  ticketIdDropdown->inputField->OnEdited.Add(this, &DeveloperConnectionUI::OnTicketIdInputChanged);
  // Must come before the next line, which needs an instance to listen to.
  if (!TesselManager::HasInstanceCheck()) MakeSession();
  TesselManager::Inst()->IsReady.AddListener({this, &DeveloperConnectionUI::OnSessionReady}, false);
}

void DeveloperConnectionUI::MakeSession() {
  Object* session = Clone(Resources::Load<Object>("Prefabs/Services/Session"));
  session->SetName("TesselManager");
  auto& stored = TesselManager::Inst()->Auth->ConnectionSettings;
  // Stored settings win; the override only fills a gap.
  if (!Extensions::IsValid(stored.Value))
    stored.UpdateValue(Shared<TesselConnectionSettings>::Make(tesselOverrideSettings));
  if (!GameTools::GameSettings::HasInstanceCheck()) session->AddComponent<GameTools::GameSettings>();
  LogInDialog::SetLogInMethod();
}

// ---- As whom

void DeveloperConnectionUI::OfferPlayerIds() {
  playerIdDropdown->Offer(WithFirst(playerIds, LocalPlayerInfo::PlayerID()));
  LocalPlayerInfo::SetPlayerID(playerIdDropdown->GetText());
}

// Signing in has made the account's id the player's.
void DeveloperConnectionUI::OnSessionReady(bool isReady) {
  if (!isReady) return;
  // Without a choice the ids are offered anew, now led by the account's; otherwise the choice is
  // written over it.
  if (m_ChosenId.IsEmpty())
    OfferPlayerIds();
  else
    LocalPlayerInfo::SetPlayerID(m_ChosenId);
}

void DeveloperConnectionUI::OnPlayerIdInputChanged(const Text& playerId) {
  m_ChosenId = playerId;
  LocalPlayerInfo::SetPlayerID(playerId);
}

void DeveloperConnectionUI::OnTicketIdInputChanged(const Text& ticket) { *LocalPlayerInfo::TicketID = ticket; }

void DeveloperConnectionUI::ShowIds(bool isShown) {
  SetShown(*playerIdDropdown, isShown);
  SetShown(*ticketIdDropdown, isShown);
}

void DeveloperConnectionUI::OnPeerDropdownChanged(int index) {
  NetworkConnectionUI::OnPeerDropdownChanged(index);
  // A host plays too, so only a pure server hides the ids.
  ShowIds(targetPeer != PeerType::Server);
}

void DeveloperConnectionUI::OnNetworkPeerChanged(PeerType peer) {
  NetworkConnectionUI::OnNetworkPeerChanged(peer);
  // For None the base has already called OnPeerDropdownChanged, which decides whether the ids
  // show.
  if (peer != PeerType::None) ShowIds(false);
}

// ---- By itself

void DeveloperConnectionUI::Apply(const ConnectionPreset& preset) {
  // Undoes the index + 1 of NetworkConnectionUI: PeerType 2 is the entry at index 1, "Server".
  peerDropdown->SetIndex(int(preset.peer) - 1);
  if (!preset.ip.IsEmpty()) ipDropdown->SetValue(preset.ip, false);
  if (!preset.port.IsEmpty()) portDropdown->SetValue(preset.port, false);
  if (!preset.playerTicket.IsEmpty()) ticketIdDropdown->SetValue(preset.playerTicket, false);
  if (preset.playerId.IsEmpty()) return;
  playerIdDropdown->SetValue(preset.playerId, false);
  OnPlayerIdInputChanged(preset.playerId);  // also when the field held it already
}

Routine DeveloperConnectionUI::AutoConnect() {
  const ConnectionPreset preset = autoConnectOnPlay;
  if (!preset.Enabled() || NetworkManager::Peer() != PeerType::None) co_return;
  if (preset.disableUI) GetInParents<Canvas>()->SetEnabled(false);
  bool serves = preset.peer == PeerType::Server || preset.peer == PeerType::Host;
  // A client doesn't wait here. What is typed during the wait gives way to the preset, which is
  // applied after it.
  if (serves && preset.waitForSeconds > 0) co_await Seconds(preset.waitForSeconds);
  Apply(preset);
  co_await Until([] { return TesselManager::Inst()->IsReady.Value; });
  if (NetworkManager::Peer() == PeerType::None) OnAction();  // it would stop what was started by hand meanwhile
}

}  // namespace game

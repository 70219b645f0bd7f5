/*
 * Keeps a table of controller slots on the host, ties each slot to a player's record through a
 * shared id, and turns client messages into input events. A message goes from HandleClientInput,
 * which finds the sender's record, to UpdateClientInput, which stores it in the slot and raises
 * OnInputReceived. OnEachFrame sends a released input down the same path for slots that have been
 * silent too long. Init must run while the server is active, as it makes the instance and
 * registers the message handler.
 */
#include "match/players/ServerInputManager.h"

#include "engine/world/Clock.h"
#include "match/players/NetworkPlayer.h"
#include "match/players/PlayerBackendData.h"
#include "match/players/PlayerData.h"
#include "net/Connection.h"
#include "net/NetworkIdentity.h"

namespace game {

REGISTER(ServerInputManager);

void InputController::Assign(PlayerData* player) {
  if (Player == player) return;
  Player = player;
  player->SetControllerID(ControllerId);
  // The empty message wipes what was last held through this slot and restarts its time of silence.
  Update({});
}

void InputController::Unassign() {
  // The record may carry another id by now; it is reset only if it still names this slot.
  if (Player && Player->ControllerID() == ControllerId) Player->SetControllerID(0);
  Player = nullptr;
  Update({});
}

void InputController::Update(const InputMessage& newMessage) {
  Message = newMessage;
  Timestamp = Clock::Now();
}

// ---- Who has which controller

void ServerInputManager::AssignController(PlayerData* player) {
  if (!net::NetworkServer::IsActive()) return Log::Error("RequestController should be called on server only");
  if (IsControllerAssigned(player)) return Log::Info("RequestedPlayer already has an AssignedController");
  int id = player->ControllerID();
  // A record's own id is preferred: one with 7 gets 7 again if that is free. 0 is never available,
  // so a newcomer's search starts at 1; with all 254 slots taken it ends at 255.
  if (!IsControllerAvailable(uint8_t(id)))
    for (id = 1; id <= kMostControllers && !IsControllerAvailable(uint8_t(id));) ++id;
  if (id > kMostControllers) return Log::Error("No Controller IDs are available, out of range");
  CreateController(uint8_t(id));
  InputController& controller = *Find(uint8_t(id));
  controller.Assign(player);
  // Set at each assignment, because a slot may pass from a bot to a human, whose silence does
  // count.
  controller.skipReset = player->Backend() && player->Backend()->IsAI();
  OnControllerAssigned->RaiseGuarded(player);
}

bool ServerInputManager::IsControllerAssigned(const PlayerData* player) {
  const InputController* controller = Find(player->ControllerID());
  // Both sides must agree: the record's id leads to a slot, and that slot holds this very record.
  return controller && controller->Player == player;
}

bool ServerInputManager::IsControllerAvailable(uint8_t id) {
  const InputController* controller = Find(id);
  return id != 0 && !(controller && controller->Player);
}

void ServerInputManager::CreateController(uint8_t id) {
  if (Controllers->Add(id, Shared<InputController>::Make(id))) OnControllerCreated->RaiseGuarded(id);
}

void ServerInputManager::UnassignController(uint8_t id) {
  InputController* controller = Find(id);
  if (!controller || !controller->Player) return;
  // Taken before Unassign empties the slot, so that listeners still learn who had it.
  Ref<PlayerData> player = controller->Player;
  controller->Unassign();
  OnControllerUnassigned->RaiseGuarded(id, player.Get());
}

void ServerInputManager::UnassignPlayer(PlayerData* player) {
  if (!player) return;
  // A record can carry an id without holding its slot. Such an id is cleared only if nobody else
  // has the slot.
  if (IsControllerAssigned(player))
    UnassignController(player->ControllerID());
  else if (IsControllerAvailable(player->ControllerID()))
    player->SetControllerID(0);
}

void ServerInputManager::RemoveController(uint8_t id) {
  InputController* controller = Find(id);
  if (!controller) return;
  if (controller->Player && controller->Player->ControllerID() == id)
    return Log::Info("Unable to remove controller that has assigned Player!");
  Controllers->Remove(id);
  OnControllerRemoved->RaiseGuarded(id);
}

// ---- What players do

void ServerInputManager::Init() {
  if (!net::NetworkServer::IsActive()) return Log::Info("Should be initialized on Server only!");
  Inst();  // makes it
  net::NetworkServer::Handle<InputMessage>(&HandleClientInput);
}

void ServerInputManager::HandleClientInput(net::Connection& connection, const InputMessage& message) {
  if (!connection.isReady || !connection.identity) return;
  Ref<NetworkPlayer> player = NetworkPlayer::Find(connection.identity->netId);
  Ref<PlayerData> record = player ? player->Data() : nullptr;
  if (record && (Find(record->ControllerID()) || connection.IsFirst("input without a controller")))
    UpdateClientInput(record->ControllerID(), message);
}

void ServerInputManager::UpdateClientInput(uint8_t controllerId, const InputMessage& message) {
  // Holds a share of its own, so the controller outlives the event even if a listener removes it
  // from the table.
  Shared<InputController> controller = Controllers->Get(controllerId);
  if (!controller) return net::Log::Warning("Unknown player Controller ID! " + std::to_string(controllerId));
  controller->Update(message);
  OnInputReceived->RaiseGuarded(controller.Get());
}

// An aim goes a second before its button does: whoever is cut off shoots nothing.
InputMessage ServerInputManager::LetGo(const InputMessage& held) {
  InputMessage left;
  left.SetFlag(PackedInput::Aim, held.HoriAim != 0 || held.VertAim != 0);
  return left;
}

void ServerInputManager::OnEachFrame() {
  std::vector<uint8_t> silent;  // listeners may change the controllers
  for (const auto& [id, controller] : *Controllers)
    if (!controller->skipReset && Clock::Now() - controller->Timestamp > RESET_CONTROLLER_MESSAGE_TIMOUT)
      silent.push_back(id);
  // Update renews the timestamp, so a slot that stays silent comes up again after another second.
  // Last heard at 10.0, it is let go soon after 11.0 and again soon after 12.0.
  for (uint8_t id : silent) UpdateClientInput(id, LetGo(Controllers->Get(id)->Message));
}

void ServerInputManager::OnDestroying() {
  MonoSingleton::OnDestroying();
  Controllers->Clear();
}

}  // namespace game

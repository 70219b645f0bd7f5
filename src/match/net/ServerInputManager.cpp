/*
 * Gives each player on the server a controller with a number of its own. The link has two ends,
 * the player's ControllerID and the controller's Player, and counts as assigned only while both
 * agree. Controllers outlive their players: unassigning empties one, and a later player can take
 * it over until RemoveController drops it.
 */
#include "match/net/ServerInputManager.h"

#include "match/rules/PlayerBackendData.h"
#include "match/rules/PlayerData.h"

namespace game {

REGISTER(ServerInputManager);

void InputController::Assign(PlayerData* player) {
  if (Player == player) return;
  Player = player;
  player->SetControllerID(ControllerId);
}

void InputController::Unassign() {
  // The player may have been given another id meanwhile, which must stay.
  if (Player && Player->ControllerID() == ControllerId) Player->SetControllerID(0);
  Player = nullptr;
}

void ServerInputManager::AssignController(PlayerData* player) {
  if (!net::NetworkServer::IsActive()) return Log::Error("RequestController should be called on server only");
  if (IsControllerAssigned(player)) return Log::Info("RequestedPlayer already has an AssignedController");
  int id = player->ControllerID();
  // The player keeps an id that is free. Otherwise, as with 0, the lowest free one is taken: with
  // 1 and 2 in use, he gets 3.
  if (!IsControllerAvailable(uint8_t(id)))
    for (id = 1; id <= kMostControllers && !IsControllerAvailable(uint8_t(id));) ++id;
  if (id > kMostControllers) return Log::Error("No Controller IDs are available, out of range");
  CreateController(uint8_t(id));
  InputController& controller = *Find(uint8_t(id));
  controller.Assign(player);
  controller.skipReset = player->Backend() && player->Backend()->IsAI();
  OnControllerAssigned->RaiseGuarded(player);
}

bool ServerInputManager::IsControllerAssigned(const PlayerData* player) {
  const InputController* controller = Find(player->ControllerID());
  return controller && controller->Player == player;
}

bool ServerInputManager::IsControllerAvailable(uint8_t id) {
  const InputController* controller = Find(id);
  return id != 0 && !(controller && controller->Player);
}

void ServerInputManager::CreateController(uint8_t id) {
  // An emptied controller is still in the list, so the event is raised only if one was really
  // added.
  if (Controllers->Add(id, Shared<InputController>::Make(id))) OnControllerCreated->RaiseGuarded(id);
}

void ServerInputManager::UnassignController(uint8_t id) {
  InputController* controller = Find(id);
  if (!controller || !controller->Player) return;
  // Kept for the event, since Unassign clears the controller's Player.
  Ref<PlayerData> player = controller->Player;
  controller->Unassign();
  OnControllerUnassigned->RaiseGuarded(id, player.Get());
}

void ServerInputManager::UnassignPlayer(PlayerData* player) {
  if (!player) return;
  // An id that leads to another player's controller is left alone; one that leads to no player is
  // set back to 0.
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

void ServerInputManager::OnDestroying() {
  MonoSingletonCreateable::OnDestroying();
  Controllers->Clear();
}

}  // namespace game

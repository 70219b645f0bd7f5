/*
 * Passes the state of the fleet on to the game as trackable values, and requests to it the other
 * way. While enabled it listens to the fleet; on allocation it copies the match's data first and
 * the state last.
 */
#include "match/net/ClusterManager.h"

#include "engine/base/Json.h"
#include "models/RoomModel.h"
#include "net/NetworkServer.h"

namespace game {

REGISTER(ClusterManager);

using services::Fleet;

void ClusterManager::OnAwake() {
  // Only a headless server keeps this component.
  if (!net::NetworkServer::IsHeadless()) DestroyNow(Ref<Component>(this));
}

void ClusterManager::OnEnabled() {
  Fleet::Inst().OnStateChanged.Add(this, &ClusterManager::OnStateChanged);
  // The state may have changed before the subscription, so the present one is taken at once.
  OnStateChanged(Fleet::Inst().GetState());
}
void ClusterManager::OnDisabled() { Fleet::Inst().OnStateChanged.Remove(this, &ClusterManager::OnStateChanged); }

void ClusterManager::OnStateChanged(game::AllocationState state) {
  // A repeated state must not assign the match again.
  if (state == AllocationState.Value()) return;
  if (state == game::AllocationState::Allocated) {
    const services::FleetAllocation& match = Fleet::Inst().Allocation();
    Shared<RoomModel> room;
    // The room stays null when there is none, or when reading it doesn't complete.
    if (!match.room.IsNull())
      Guard("the room of the match", [&] { room = Shared<RoomModel>::Make(FromTree<RoomModel>(match.room)); });
    AssignedMode.UpdateValue(match.mode);
    AssignedScene.UpdateValue(match.scene);
    AssignedRoom.UpdateValue(room);
    AssignedTickets.UpdateValue(match.tickets);
    AssignedUsers.UpdateValue(match.users);
  }
  AllocationState.UpdateValue(state);
}

void ClusterManager::SetReady() {
  Log::Info("Cluster Set Ready");
  Fleet::Inst().SetReady();
}
void ClusterManager::Shutdown() {
  Log::Info("Cluster Shutdown");
  Fleet::Inst().Shutdown();
}

}  // namespace game

/*
 * Spreads the news that a chicken entered or left a pen from the host to every peer's listeners.
 * The host's Raise calls go through Tell, which sends network ids by RPC; on arrival Hear turns
 * the ids back into objects and raises the event there. A host without a client raises it
 * directly.
 */
#include "match/rules/modes/chicken/ChickenModeEvents.h"

#include "engine/base/Format.h"
#include "engine/world/Scenes.h"
#include "match/players/PlayerData.h"
#include "match/rules/modes/chicken/ChickenArenaBase.h"
#include "match/rules/modes/chicken/ChickenObject.h"
#include "net/Log.h"
#include "net/NetworkClient.h"

namespace game {

REGISTER(ChickenModeEvents);

bool ChickenModeEvents::HasInstance() { return bool(Scenes::Find<ChickenModeEvents>()); }

Ref<ChickenModeEvents> ChickenModeEvents::Instance() {
  Ref<ChickenModeEvents> hub = Scenes::Find<ChickenModeEvents>();
  // Callers still get an empty reference, which is why Tell asks HasInstance first.
  if (!hub) Log::Error("ChickenModeEvents instance is not found");
  return hub;
}

void ChickenModeEvents::RaiseOnChickenEnteredBase(Ref<PlayerData> player, ChickenObject* chicken,
                                                  ChickenArenaBase* base) {
  if (net::HostOnly()) Tell(*OnChickenEnteredBase, &ChickenModeEvents::RpcOnChickenEnteredBase, player, chicken, base);
}

void ChickenModeEvents::RaiseOnChickenLeftBase(Ref<PlayerData> player, ChickenObject* chicken, ChickenArenaBase* base) {
  if (net::HostOnly()) Tell(*OnChickenLeftBase, &ChickenModeEvents::RpcOnChickenLeftBase, player, chicken, base);
}

// The clients first: the score may end the match, and the chicken with it. A host who plays hears the call himself.
void ChickenModeEvents::Tell(const PenEvent& event, PenCall ChickenModeEvents::*call, Ref<PlayerData> player,
                             ChickenObject* chicken, ChickenArenaBase* base) {
  // Id 0 stands for no player, and Hear does not report it as missing.
  if (HasInstance()) (*Instance().*call)(player ? player->NetId() : 0, chicken->NetId(), base->ownerId);
  // With a client on the host the RPC raises the event through Hear; raising it here too would
  // reach the listeners twice.
  if (!net::NetworkClient::IsActive()) event.RaiseGuarded(player, chicken, base);
}

void ChickenModeEvents::Hear(const PenEvent& event, uint32_t playerNetId, uint32_t chickenNetId, uint32_t ownerId) {
  if (!event.HasListeners()) return;
  // Lookups can fail, for instance when an object is already gone on this peer. That is logged,
  // but the event is raised all the same, so listeners must cope with empty references.
  Ref<PlayerData> player = PlayerData::Find(playerNetId);
  Ref<ChickenObject> chicken = ChickenObject::Find(chickenNetId);
  Ref<ChickenArenaBase> base = ChickenArenaBase::FindByOwner(ownerId);
  auto name = [](const auto& found) { return found ? found->Name() : ""; };
  if ((playerNetId && !player) || (chickenNetId && !chicken) || (ownerId && !base))
    net::Log::Error(
        Format("Can't find Object, Player {0}, Chicken {1}, ChickenBase {2}", name(player), name(chicken), name(base)));
  event.RaiseGuarded(player, chicken, base);
}

}  // namespace game

#pragma once

#include "engine/base/List.h"
#include "engine/base/PerWorld.h"
#include "engine/base/Shared.h"
#include "foundation/core/Engine.h"

namespace game {

class NetworkPlayer;
struct GameModeSettings;

// What players and heroes have to know of the match that they are in. Its GameplayManager tells them.
struct IMatch {
  static inline PerWorld<Ref<IMatch>> Current;

  virtual ~IMatch() = default;
  virtual Shared<GameModeSettings> ModeSettings() const = 0;  // of the running mode; absent without one

  // Host.
  virtual bool EndFinishedMatch() = 0;  // for the only player who is there. True: he is asked again, in the new arena
  virtual bool IsAwaited(const Text& playerId) const = 0;  // he has lost his line, and may come back
  virtual bool IsDeserted() const = 0;                     // nobody is there, or awaited
  virtual void SpawnPlayerData(NetworkPlayer* player, const Text& ticketId, const Text& heroId,
                               const List<Text>& skinIds, const List<Text>& ragdollActionIds) = 0;
};

}  // namespace game

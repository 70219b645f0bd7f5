#pragma once

#include "engine/base/Event.h"
#include "engine/base/List.h"
#include "engine/base/PerWorld.h"
#include "foundation/core/Engine.h"

namespace game {

class PlayerData;

// How far a runner has come. The track's PathProgressTracker keeps them, on every peer.
struct PlayerProgress {
  static PerWorld<engine::List<PlayerProgress>> List;  // as last sorted: the leader first
  static inline PerWorld<Event<>> OnListUpdated;

  Ref<PlayerData> player;
  float progress = 0;  // 0..1

  static int IndexOf(const Ref<PlayerData>& player);          // -1 without an entry
  static PlayerProgress* Get(const Ref<PlayerData>& player);  // null likewise; good until the list changes
};

}  // namespace game

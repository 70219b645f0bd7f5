#pragma once

#include "engine/base/Map.h"
#include "foundation/core/MonoSpawnable.h"

namespace game {

class Hero;
class Hero_VolumeTrigger;
class PlayerData;

// A line across the track, beside a Hero_VolumeTrigger. The host counts each runner once and tells the first ones
// their place.
class RaceCheckpoint : public MonoSpawnable<RaceCheckpoint> {
  DESCRIBED(RaceCheckpoint, MonoSpawnable<RaceCheckpoint>)

 public:
  FIELD(isFinalCheckpoint, bool) = false;          // of exactly one in a track
  FIELD(checkpointId, uint8_t) = 0;                // on the wire
  FIELD(scoreRewards, List<int16_t>) = {3, 2, 1};  // by them clients know the place; they bring no score

  static Ref<RaceCheckpoint> FindById(uint8_t id);

 private:
  void OnInitialized() override;
  void OnHeroEntered(Hero* hero);
  int16_t Reward(PlayerData& player);

  Ref<Hero_VolumeTrigger> volume2;
  List<uint32_t> rewardedPlayers;  // network ids by arrival; 0: still free
  Set<uint32_t> passedPlayers;
};

}  // namespace game

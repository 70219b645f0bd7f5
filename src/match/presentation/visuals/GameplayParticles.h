#pragma once

#include "foundation/core/MonoSingleton.h"
#include "match/players/DamageInfo.h"
#include "match/presentation/visuals/ParticlePool.h"
#include "online/records/MatchTypes.h"

namespace game {

class ChickenArenaBase;
class ChickenObject;
class CrownObject;
class PlayerData;
class RaceCheckpoint;
enum class FootballEventType : uint8_t;

// The effects of what happens in a match: hits, scores, prizes.
class GameplayParticles : public MonoSingleton<GameplayParticles> {
  DESCRIBED(GameplayParticles, MonoSingleton<GameplayParticles>)

 public:
  // Those of others, by a name of theirs.
  Map<Text, List<ParticlePool>> Pools;
  void CreatePool(const Text& id, const List<ParticleSystemResource>& effects);
  Ref<ParticleSystem> GetFromPool(const Text& id);  // any of them, to be placed and played

  // The flash of a hit, in the colour of the team that dealt it. It goes along with `parent`, if there is one.
  void PlayHit(uint8_t teamId, Vector3 position, Transform* parent = nullptr, float scale = 1);

  // Any pool of the side that the team is on in the local player's eyes; null without one.
  static ParticlePool* GetParticlePool(List<ParticlePool>& blue, List<ParticlePool>& red, uint8_t teamId);

  void OnCreate() override;
  void OnEachFrame() override;

 private:
  void PlayOn(ParticlePool& pool, Vector3 position, Transform* target);

  void OnGameplayModeChanged(GameplayMode mode);
  void OnPlayerTookDamage(const Hit& hit);
  void OnCrownOwnerChanged(Ref<PlayerData> owner, Ref<PlayerData> former, CrownObject* crown);
  void OnChickenEnteredBase(Ref<PlayerData> player, Ref<ChickenObject> chicken, Ref<ChickenArenaBase> base);
  void OnPlayerReachedCheckpoint(Ref<PlayerData> player, Ref<RaceCheckpoint> checkpoint, int scoreReward);
  void OnFootbalEvent(FootballEventType type, Ref<PlayerData> player);

  FIELD(crownOwnerChanged, ParticlePool);
  FIELD(chickenDelivered, ParticlePool);
  FIELD(checkpointReached, ParticlePool);
  FIELD(alwaysPlayCheckpoints, bool) = false;
  FIELD(playCheckpointsOnScored, bool) = false;
  FIELD(playCheckpointsOnFinish, bool) = false;
  FIELD(blueHit, List<ParticlePool>);
  FIELD(redHit, List<ParticlePool>);
  FIELD(blueBallKick, List<ParticlePool>);
  FIELD(redBallKick, List<ParticlePool>);

  std::vector<Ref<ParticleSystem>> playing;  // on something that moves and may end before them
};

}  // namespace game

#pragma once

#include "match/net/NetworkObject.h"
#include "match/players/HealthState.h"
#include "match/players/IStandIn.h"
#include "match/powers/clones/CloneProperties.h"
#include "online/records/MatchTypes.h"
#include "ui/sound/SoundIdentityReference.h"

namespace engine {
class ParticleSystem;
class Shader;
}  // namespace engine

namespace game {

class ClonePower;
class Hero;
class NetworkCharacter;
class PlayerData;

// Beside a clone's record, on all peers. It lets the clone's hero age, removes him once he has fallen, and hands what
// he has scored to his owner.
class CloneController : public NetworkObject<CloneController>, public IStandIn {
  DESCRIBED(CloneController, NetworkObject<CloneController>)

 public:
  static constexpr float kRemovalDelay = 5;  // seconds after its fall

  Ref<PlayerData> Data;                  // the clone's record
  Ref<PlayerData> OriginalData() const;  // its owner's

  void Init(const ClonePower& power);  // host

  void OnCreate() override;
  void OnEachFrame() override;

 protected:
  virtual void Show(Hero& hero);  // where somebody looks

 private:
  bool IsOwn(const NetworkCharacter& character) const;
  void Puff(Hero& hero, const SoundIdentityReference& sound) const;
  void HandScoreOver();
  void End();

  void OnHeroSpawned(Hero* hero);
  void OnHeroDestroyed(Hero* hero);
  void OnHealthStateChange(NetworkCharacter* character, HealthState state);
  void OnCharacterDestroy(NetworkCharacter* character);
  void OnMatchStatusChange(MatchStatus status, MatchStatus oldStatus);
  void OnPlayerDestroyed(PlayerData* player);

  FIELD(spawnSfx, SoundIdentityReference);
  FIELD(vanishSfx, SoundIdentityReference);
  FIELD(puff, Ref<ParticleSystem>);
  FIELD(characterSnapshotEmissive, Ref<Shader>);

  SyncVar<uint32_t> originalDataNetId{this};
  mutable Ref<PlayerData> originalData;
  CloneProperties props;
  double nextHealthUpdateTime = INFINITY;  // game time
};

}  // namespace game

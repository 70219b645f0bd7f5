#pragma once

#include "engine/base/Color.h"
#include "engine/motion/Tween.h"
#include "match/powers/bomber/Bomber.h"
#include "models/MinMax.h"
#include "ui/sound/SoundIdentityReferenceArray.h"

namespace engine {
class ParticleSystem;
class Renderer;
class RigidBody;
}  // namespace engine

namespace game {

class Hero_VolumeTrigger;
class HostileCollider;
class InteractableObject;
class NetworkSceneObject;
class PlayerData;
class SoundSource;
struct DamageInfo;

// Lies until an opponent comes close, and explodes when its fuse has burnt down. Then it rests unseen until anybody
// throws the next one.
class BomberBomb : public NetworkObject<BomberBomb> {
  DESCRIBED(BomberBomb, NetworkObject<BomberBomb>)

 public:
  enum class BombState : uint8_t { Idle, Spawned, Tiggered };

  static inline PerWorld<Event<BomberBomb*>> OnStateChanged;  // on every peer
  static void Spawn(Bomber* bomber, Vector3 position, Vector3 force);

  Ref<PlayerData> Owner;  // host; none while it is idle
  BombState State() const { return m_state; }
  void SetState(BombState value);

  void OnInitialized() override;
  void OnFirstFrame() override;

 private:
  static BomberBomb& IdleOrNew(const Ref<BomberBomb>& prefab);
  void SetUpOnHost();
  void Arm(Bomber& bomber);
  void Launch(Vector3 position, Vector3 force);

  void OnStateChangeHook(BombState value);
  void StateChanged(BombState oldState, BombState newState);
  void ApplyState(BombState state);
  void LeaveAllHands();

  void OnHeroTriggerEnter(Hero* hero);
  void OnOutOfSceneBounds(NetworkSceneObject*) { SetState(BombState::Idle); }
  void OnHostileColliderTookDamage(HostileCollider* collider, DamageInfo damage);
  void OnPlayerDestroyed(PlayerData* player);
  Routine DelayedExplosion(float delay);
  void Explode();
  void BlowAway(const Ref<RigidBody>& body) const;

  void TellOfThrower();  // host: everybody, also those who join later
  void SetThrower(uint8_t team);
  void PaintAlarm();
  void LightFuse();
  void PutOutFuse();
  void ShowExplosion();
  void OnSuperCoolCompeted();

  FIELD(explosionsSFX, SoundIdentityReferenceArray);
  FIELD(fuseSFX, SoundIdentityReferenceArray);
  FIELD(spawnScale, MinMaxFloat) = {1, 1};
  FIELD(rendererPrefab, Ref<Renderer>);
  FIELD(friendlyAlarm, Color) = Color::Cyan();  // of the ring around a lit one
  FIELD(hostileAlarm, Color) = Color::Red();

  SyncVar<BombState> m_state{this, &BomberBomb::OnStateChangeHook};
  BomberProperties props;           // of its last throw
  Ref<Hero_VolumeTrigger> trigger;  // host
  Ref<InteractableObject> io;
  Ref<RigidBody> rigid;
  Ref<NetworkSceneObject> sceneObject;
  List<Ref<Renderer>> renderers;
  Ref<ParticleSystem> fuseParticles, alarm;
  std::optional<uint8_t> teamId;  // its thrower's, once that is known
  Tween scaleUpTween;
  RoutineHandle explosion;
  Ref<SoundSource> fusePlayer;
  int fuseClipId = 0;

  ClientRpc<uint8_t> RpcThrown{this, "RpcThrown", &BomberBomb::SetThrower};
};

}  // namespace game

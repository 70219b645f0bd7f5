#pragma once

#include "engine/base/Color.h"
#include "match/powers/ice/IceBall.h"
#include "match/powers/victims/VictimController.h"
#include "models/MinMax.h"
#include "ui/sound/SoundIdentityReference.h"

namespace engine {
class Mesh;
class ParticleSystem;
class Renderer;
}  // namespace engine

namespace game {

class PlayerData;

enum class FreezeState { None, Anticipating, Attack, Sustain };

// The ball flies, ice grows on its hero, holds it weightless, and bursts. Hits hasten that, and fire does at once.
class IceBallTargetController : public VictimController<IceBallTargetController, IceBall> {
  DESCRIBED(IceBallTargetController, VictimController<IceBallTargetController, IceBall>)

 public:
  IceBallTargetController();
  ~IceBallTargetController() override;

  bool IsFrozen = false;  // from the throw to the thaw
  FreezeState State() const { return state; }
  bool IsBusy() const { return IsFrozen; }

  void SetUp();
  void Freeze(IceBall* superpower);
  float TimeLeft() const { return SecondsUntil(sustainTime); }
  void EndIn(double seconds) {
    Skip(sustainTime, seconds, {&projectileCastTime, &freezeTime, &attackTime, &sustainTime});
  }
  void Unfreeze();
  void ModifySustainTime(double seconds);  // it never breaks before it is complete
  void ShortenTo(float sustainDuration);

  void OnPhysicsStep() override;
  void OnLateFrame() override;
  void OnDestroying() override;

 private:
  struct ClingedParticle {  // a shard on the skin
    Ref<Transform> trans;
    Vector3 random01;  // so that each shakes in its own way
    Vector3 scale = Vector3(1), localPosition;

    void LerpScale(float t) { trans->SetLocalScale(scale * Clamp01(t)); }
  };

  void OnImpact();
  void SustainState();
  void SetPhysicsFreezeValue(float t);
  void SetUseGravity(bool useGravity);

  void OnPlayerTookDamage(const Hit& hit);
  void OnFireEvent(Vector3 position, float radius);
  void Melt(float seconds);

  void ThrowBall();
  void PlaceBall();
  void PlaceParticles();
  void HideParticles();
  void ShakeParticles();
  void Crack();
  void Shatter();
  void EndCracking();

  FIELD(iceSphere, Ref<Transform>);
  FIELD(iceSphereMesh, Ref<Renderer>);
  FIELD(splashParticles, Ref<ParticleSystem>);
  FIELD(iceBrakeParticles, Ref<ParticleSystem>);
  FIELD(iceParticlePrefabs, List<Ref<Transform>>);
  FIELD(iceBallCast, SoundIdentityReference);
  FIELD(iceBallImpact, SoundIdentityReference);
  FIELD(iceBallCrashAnticipation, SoundIdentityReference);
  FIELD(iceBallCrash, SoundIdentityReference);
  FIELD(frozenColor, Color) = Color::Cyan();
  FIELD(iceParticleCount, int) = 15;
  FIELD(iceParticleScaleRange, MinMaxFloat) = {0.7f, 2};

  FreezeState state = FreezeState::None;
  IceBallProperties props;
  bool iceBallCasting = false;  // the ball is on its way
  Vector3 iceBallCastPosition;
  // Game time: the ball leaves, it hits, the ice is complete, it breaks.
  double projectileCastTime = 0, freezeTime = 0, attackTime = 0, sustainTime = 0;
  double nextIterativeDamageTime = 0;
  float particleShakeTrauma = 0;
  bool isCrashAnticipationPlaying = false;
  std::vector<ClingedParticle> particles;
  std::unique_ptr<Mesh> cachedMesh;
};

}  // namespace game

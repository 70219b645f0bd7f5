#pragma once

#include "engine/graphics/Mesh.h"
#include "foundation/core/TemplatePool.h"
#include "match/hero/BodyOrgan.h"
#include "match/players/DamageInfo.h"
#include "match/players/HealthState.h"
#include "match/powers/balloon/BalloonPull.h"
#include "match/powers/victims/VictimController.h"
#include "match/presentation/visuals/ParticlePool.h"
#include "ui/sound/SoundIdentityReferenceArray.h"

namespace game {

class PlayerData;
class Rope;

enum class PullState { None, ProjectileCasting, Pull };

// Lifts its hero by one knee and drags it after the caster, until time is up, hits have popped all balloons or the
// caster is down.
class BalloonPullTargetController : public VictimController<BalloonPullTargetController, BalloonPull> {
  DESCRIBED(BalloonPullTargetController, VictimController<BalloonPullTargetController, BalloonPull>)

 public:
  PullState State() const { return state; }
  bool IsBusy() const { return state != PullState::None; }
  int BalloonCount() const { return balloonCount; }
  int BalloonsLeft() const { return state == PullState::Pull ? balloonCount : props.balloonCount; }
  BodyOrgan Organ() const { return bodyOrgan; }
  float TimeLeft() const { return SecondsUntil(endTime); }
  void EndIn(double seconds);
  void SetBalloonCount(int count);

  void SetUp();
  void Pull(BalloonPull* superpower, BodyOrgan organ, int balloons);
  void Stop();

  void OnPhysicsStep() override;
  void OnLateFrame() override;

 private:
  void SetState(PullState value);
  void OnStateChanged();
  void Lift();
  void ProbeGround();

  void OnHealthStateChange(NetworkCharacter* character, HealthState health);
  void OnHeroDestroyed(game::Hero* hero);
  void OnPlayerTookDamage(const Hit& hit);
  int DamagePerBalloon() const;

  Vector3 Knot() const;  // where rope and balloons are tied, as drawn
  void CoilRope();
  void PlaceRope();
  void PlaceBalloons();
  void OnBalloonCountChange(int delta);
  void AddBalloon();
  void Inflate(const Ref<Transform>& balloon);
  void PopBalloon();
  void UpdateRendererStates();

  FIELD(balloonJoint, Ref<Transform>);
  FIELD(balloonEtalon, Ref<Transform>);  // its string stands on its origin
  FIELD(balloonPopFX, ParticlePool);
  FIELD(blueBalloonMesh, Ref<Mesh>);
  FIELD(redBalloonMesh, Ref<Mesh>);
  FIELD(balloonZapSfx, SoundIdentityReferenceArray);
  FIELD(balloonInflateSfx, SoundIdentityReferenceArray);
  FIELD(balloonPopSfx, SoundIdentityReferenceArray);
  FIELD(bluePopFXColor, Color);
  FIELD(redPopFXColor, Color);
  FIELD(balloonHeight, float) = 1;   // of its middle
  FIELD(balloonSpread, float) = 25;  // degrees from upright

  PullState state = PullState::None;
  BalloonPullProperties props;
  double projectileCastTime = 0, startTime = 0, endTime = 0;  // game time
  std::optional<Vector3> ground;                              // below the victim
  Ref<Rope> rope;
  BodyOrgan bodyOrgan = BodyOrgan::None;
  int requiredDamageForBalloonPop = 0;
  std::optional<TemplatePool<Transform>> balloonPool;
  List<Ref<Transform>> balloons;  // the oldest first
  int balloonCount = 0;
  bool useBlueColor = false;
};

}  // namespace game

/*
 * Keeps one victim's shrink as points in time, together with the state last derived from them.
 * Strike sets the points, the physics step turns them into states, and each change of state drives
 * body, attack and view. ShrinkRay looks in through IsBusy and TimeLeft, and shifts the whole by
 * EndIn.
 */
#pragma once

#include "engine/base/Color.h"
#include "engine/base/Curve.h"
#include "match/hero/BodyOrgan.h"
#include "match/powers/shrink/ShrinkRay.h"
#include "match/powers/victims/VictimController.h"
#include "ui/sound/SoundIdentityReferenceArray.h"

namespace engine {
class LineRenderer;
class Renderer;
}  // namespace engine

namespace game {

class HeroPhysicsScaler;
class PlayerData;

// In the order of a shrink, which begins and ends with None. Decay can fall back to Sustain when
// there is no room to grow.
enum class ShrinkState { None, ProjectileCasting, Attack, Sustain, Decay };

// After the ray its hero shrinks limb by limb, stays small, and grows back where there is room: the host sees to that.
class ShrinkRayTargetController : public VictimController<ShrinkRayTargetController, ShrinkRay> {
  DESCRIBED(ShrinkRayTargetController, VictimController<ShrinkRayTargetController, ShrinkRay>)

 public:
  // In seconds. With the default shrinkDuration of 10 a shrink takes 1.5 + 2 + 10 + 2 = 15.5, and
  // the attack is weak for the last 12.
  static constexpr double PROJECTILE_CAST_DURATION = 1.5, ATTACK_DURATION = 2, DECAY_DURATION = 2;

  ShrinkState State() const { return state; }
  bool IsBusy() const { return state != ShrinkState::None; }

  void SetUp();
  void Strike(ShrinkRay* superpower);
  float TimeLeft() const { return SecondsUntil(endTime); }
  // All points go along, so the phases keep their lengths: with 3 s left, EndIn(5) puts each of
  // them 2 s later.
  void EndIn(double seconds) {
    Skip(endTime, seconds, {&projectileCastTime, &attackTime, &sustainTime, &decayTime, &endTime});
  }

  void OnPhysicsStep() override;
  void OnLateFrame() override;
  void OnDestroying() override;

 private:
  // Attack does not count, though limbs shrink in it: the body is swapped and the attack weakened
  // as Sustain begins.
  bool IsSmall() const { return state == ShrinkState::Sustain || state == ShrinkState::Decay; }
  void SetState(ShrinkState value);
  void OnStateChanged();
  bool HasRoom(Vector3& pelvisPosition) const;
  void StaySmall();
  void TryToEnd();
  void SwapBody(float scale, Vector3 pelvisPosition);

  void ShowState();
  void ShowSize(float scale);
  void Pop();
  void ShowRay(bool isShown);
  void PlaceRay();
  void PlaceCircles(Vector3 from, Vector3 to, float progress);
  void PlaceWave(Vector3 from, Vector3 to);
  void AnimateBodyParts(float t, float fromScale, float toScale);
  void ResetBodyParts();
  void OnSlowMotion(bool isInSlowMo);

  FIELD(shrinkEffectCircles, List<Ref<Renderer>>);
  FIELD(rayLineRenderer, Ref<LineRenderer>);
  FIELD(rayPointCount, int) = 24;
  FIELD(raySfx, SoundIdentityReference);
  FIELD(popSfx, SoundIdentityReferenceArray);
  // Along the ray: the circles' size as the cast begins and ends, and the wave's height.
  FIELD(startCircleCurve, Curve) = Curve::Constant(1);
  FIELD(endCircleCurve, Curve) = Curve::Constant(1);
  FIELD(rayLineCurve, Curve) = Curve::Constant(1);
  FIELD(shrinkCircleSpeed, float) = 15;  // runs of each circle in a cast
  FIELD(blueCircleColor, Color) = Color::Cyan();
  FIELD(redCircleColor, Color) = Color::Red();

  // Set by Strike for an active hero only, so ask IsActive before using it.
  Ref<HeroPhysicsScaler> heroScaler;
  Ref<PlayerData> record;  // outlives the hero
  ShrinkState state = ShrinkState::None;
  // A copy, as the ray may be gone before the shrink is over.
  ShrinkRayProperties props;
  double projectileCastTime = 0, attackTime = 0, sustainTime = 0, decayTime = 0, endTime = 0;  // game time
  // Shuffled in place. Neighbours change together, so the last one changes alone.
  std::array<BodyOrgan, 5> scaleAnimationOrgans{BodyOrgan::Head, BodyOrgan::LeftShoulder, BodyOrgan::RightShoulder,
                                                BodyOrgan::LeftFemur, BodyOrgan::RightFemur};
};

}  // namespace game

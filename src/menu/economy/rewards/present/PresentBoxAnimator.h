/*
 * Declares the present as a JellyBox with a separate lid: the base supplies fall, spring and
 * creak, and this class adds the tapping, the lid's flight and the debris. Init is called once,
 * then Animate for each showing.
 */
#pragma once

#include "engine/base/Curve.h"
#include "engine/motion/Tween.h"
#include "menu/economy/rewards/studio/JellyBox.h"

namespace game {

class PresentBoxScene;

// The present: quick taps press it down until its lid flies off and it bursts.
class PresentBoxAnimator : public JellyBox {
  DESCRIBED(PresentBoxAnimator, JellyBox)

 public:
  // Shared by the debris tweens and the wait that ends the release, so the pieces are hidden when
  // they have arrived.
  static constexpr float debriBreakDuration = 0.25f;

  FIELD(box, Ref<SkinnedMeshRenderer>);
  FIELD(boxCover, Ref<SkinnedMeshRenderer>);  // its blend shapes 2 and 3 bow it
  FIELD(boxDebris, List<Ref<Transform>>);
  FIELD(coverSquashPos, Vector3);
  FIELD(coverNormalPos, Vector3);
  FIELD(coverStretchPos, Vector3);
  // Turns lid speed, in metres per 60th of a second, into bow: at 0.2 a speed of 2.5 gives half,
  // and 5 or more gives all of it.
  FIELD(bowVelocityMultiplier, float) = 0.2f;
  FIELD(addTraumaPerTap, float) = 0.2f;
  // Read at the current press, from 0 to 1, so that taps can count for more or less the further
  // the box is down.
  FIELD(traumaMultiplierOverTesnion, Curve) = Curve::Constant(1);
  FIELD(presentDropSwish, SoundIdentityReference);
  FIELD(presentDropBounce, SoundIdentityReference);
  FIELD(presentClick, SoundIdentityReference);
  FIELD(presentCoverFlyOff, SoundIdentityReference);
  FIELD(presentExplosion, SoundIdentityReference);

  void Init();
  void Animate() { Begin(DropCoroutine()); }

  void OnEachFrame() override;

 private:
  void ShowShape() override;
  void ResetValues() override;
  void SetBoxCoverVelocity(float value);
  void ShowParts(bool isWhole, bool areDebrisShown);
  Routine DropCoroutine();
  Routine BuildUpCoroutine();
  Routine ReleaseCoroutine();

  Ref<PresentBoxScene> scene;
  float boxCoverVelocity = 0;
  Vector3 prevCoverPosition, coverPosOffset;
  std::vector<Tween> debrisMove, debrisRotate;
};

}  // namespace game

#pragma once

#include "engine/graphics/Material.h"
#include "engine/motion/Tween.h"
#include "match/powers/AimedPowerFX.h"
#include "ui/sound/SoundIdentityReference.h"

namespace game {

class SpringPunch;
class SpringRenderer;
struct AnchoringPreset;

// The gloves, and their flight on a spring: out in an arc, a moment's rest in the victim's face, and back.
class SpringPunchFX : public AimedPowerFX {
  DESCRIBED(SpringPunchFX, AimedPowerFX)

 public:
  static constexpr float targetOffsetDistance = 0.45f, springStartOffsetDistance = 0.3f;

  FIELD(leftGlove, Ref<SkinElement>);
  FIELD(rightGlove, Ref<SkinElement>);
  FIELD(leftSpring, Ref<SpringRenderer>);
  FIELD(rightSpring, Ref<SpringRenderer>);

  static Vector3 GetBezierCurvePoint(Vector3 p0, Vector3 p1, Vector3 p2, float t);

 protected:
  void SetUp() override;
  void OnActiveChanged(bool isActive) override;

 private:
  struct Flight {
    Ref<Transform> glove;
    Ref<SpringRenderer> spring;
    float distance = 0;
    Vector3 far;

    Vector3 Hand() const;
    void Place(float share);  // of the way to the far point
  };

  void OnPunch(bool useRightHand);
  Routine Launch(Ref<SkinElement> glove, Ref<SpringRenderer> spring, Ref<Transform> target);
  void ShowImpact(Vector3 glove, Vector3 head);
  void Retract();
  void ShowGloves(bool shown);
  const AnchoringPreset* AnchorOf(const SkinElement& glove) const;

  FIELD(blueGloveMaterial, Ref<Material>);
  FIELD(redGloveMaterial, Ref<Material>);
  FIELD(armSfx, SoundIdentityReference);
  FIELD(launchSfx, SoundIdentityReference);

  Ref<SpringPunch> Super;
  Tween leftActivateTween, rightActivateTween;
  RoutineHandle currentAnimation;
};

}  // namespace game

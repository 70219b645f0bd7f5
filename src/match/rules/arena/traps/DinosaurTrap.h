#pragma once

#include "engine/motion/Tween.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "ui/sound/SoundIdentityReference.h"

namespace game {

class Hero_VolumeTrigger;

// A head that snaps shut on whoever stands in its mouth. Its object ends on clients, so the head lies outside it and is
// streamed.
class DinosaurTrap : public Component {
  DESCRIBED(DinosaurTrap, Component)

 public:
  FIELD(dinosaurHead, Ref<Transform>);
  FIELD(idleRotation, Vector3) = Vector3(0, 0, 25);  // local, in degrees
  FIELD(anticipatingRotation, Vector3) = Vector3(0, 0, 65);
  FIELD(closedRotation, Vector3) = Vector3(0, 0, -3);
  FIELD(anticipationDuration, float) = 1.3f;
  FIELD(attackDelay, float) = 0.2f;
  FIELD(attackDuration, float) = 0.35f;
  FIELD(sustainDuration, float) = 1.6f;
  FIELD(decayDuration, float) = 1;
  FIELD(anticipationSfx, SoundIdentityReference);
  FIELD(attackSfx, SoundIdentityReference);

  CALLABLE(Trigger) void Trigger();  // unless it is biting already

  void OnCreate() override;
  void OnFirstFrame() override;
  void OnDisabled() override { isPlaying = false; }
  void OnDestroying() override;

 private:
  void SetUp();
  Routine Bite();
  void KillThoseInside();

  Tween anticipation, attack, decay;
  bool isPlaying = false;
  Ref<Hero_VolumeTrigger> heroVolume;
};

}  // namespace game

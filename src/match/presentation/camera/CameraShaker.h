#pragma once

#include "engine/graphics/rig/ImpulseSource.h"
#include "foundation/core/MonoSingleton.h"
#include "match/players/DamageInfo.h"
#include "models/MinMax.h"

namespace game {

class PlayerData;
class PlayerParticles;

// Shakes the camera with what the local player's hero does. Hits that follow each other closely shake it more.
class CameraShaker : public MonoSingleton<CameraShaker> {
  DESCRIBED(CameraShaker, MonoSingleton<CameraShaker>)

 public:
  void AddTrauma(float value);
  void OnPlayerTookDamage(const Hit& hit);
  void PlayContinuous(Vector3 impulse, float duration = -1);  // below 0: the usual one
  void HeadbuttImpulse();
  void OnJumpStart(PlayerParticles* particles);
  void OnJumpEnd(PlayerParticles* particles);

  void OnCreate() override;
  void OnEachFrame() override;

 private:
  Vector3 ToWorld(Vector3 impulse, bool isLocal) const;
  Routine ShakeWithHead(Ref<Hero> hero);

  // Local impulses are seen from this object.
  FIELD(punchSources, List<Ref<ImpulseSource>>);
  FIELD(headbuttSource, Ref<ImpulseSource>);
  FIELD(jumpStartSource, Ref<ImpulseSource>);
  FIELD(jumpEndSource, Ref<ImpulseSource>);
  FIELD(contentiousSource, Ref<ImpulseSource>);
  FIELD(traumaRange, MinMaxFloat) = {0.5f, 1.3f};
  FIELD(traumaDecayPerSecond, float) = 0.3f;
  FIELD(addTraumaPerHit, float) = 0.5f;
  FIELD(punchDisabled, bool) = false;
  FIELD(punchUseLocalSpace, bool) = true;
  FIELD(punchUsePredefinedImpulse, bool) = true;  // else the way from the aggressor to the victim
  FIELD(punchPrefefinedImpulse, Vector3) = {0, 0, -1};
  FIELD(punchImpulseMagnitude, Vector3) = Vector3(1);
  FIELD(heabuttMagnitude, float) = 1;
  FIELD(jumpUseLocalSpace, bool) = true;
  FIELD(jumpStartImpulse, Vector3) = {0, 2, 0};
  FIELD(jumpEndImpulse, Vector3) = {0, -2, 0};
  FIELD(contentiousUseLocalSpace, bool) = true;
  FIELD(contentiousdefaultSustain, float) = 0.5f;

  float trauma = 0;
  double headbutDownTime = -1;  // game time
};

}  // namespace game

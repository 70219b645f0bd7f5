#pragma once

#include "engine/physics/RigidBody.h"
#include "foundation/core/MonoSpawnable.h"
#include "models/MinMax.h"
#include "online/records/MatchTypes.h"
#include "ui/sound/SoundIdentityReferenceArray.h"

namespace game {

class BodyPartController;

// Knocks out or kills the heroes that touch it, as pits, spikes and cars do. The host decides.
class DeadlyCollider : public MonoSpawnable<DeadlyCollider> {
  DESCRIBED(DeadlyCollider, MonoSpawnable<DeadlyCollider>)

 public:
  FIELD(sfx, SoundIdentityReferenceArray);  // one of them is heard
  FIELD(soundDelay, float) = 0;
  FIELD(limitVelocity, bool) = false;  // it is dangerous only while it is so fast
  FIELD(velocityRange, MinMaxFloat);
  FIELD(OnPlayerEntered, HeroStatusAction) = HeroStatusAction::Kill;

  void PerformPlayerAction(BodyPartController* victimBodyPart);
  static bool InRangeMagnitude(float min, float max, Vector3 vector) {
    float squared = LengthSquared(vector);
    return min * min <= squared && squared <= max * max;
  }

  void OnCreate() override;
  void OnTriggerBegin(Collider& other) override { Touch(other); }
  void OnContactBegin(const Contact& contact) override;

 protected:
  virtual void Touch(Collider& other);
  bool Affects(const BodyPartController& part) const;

  Ref<RigidBody> rigid;  // its own

 private:
  void PlaySound(Vector3 position);
};

// It flings what it touches, too.
class MovingDeadlyCollider : public DeadlyCollider {
  DESCRIBED(MovingDeadlyCollider, DeadlyCollider)

 public:
  FIELD(forceMode, ForceMode) = ForceMode::VelocityChange;
  FIELD(forceValue, float) = 40;
  FIELD(forceDirection, Vector3) = Vector3::Forward();  // as it is turned itself

 protected:
  void Touch(Collider& other) override;

 private:
  void Push(Collider& other);
};

}  // namespace game

/*
 * Turns a contact or trigger into the knockout or death of the hero whose body part was touched.
 * Both events lead to Touch, which finds the part by its transform's id; PerformPlayerAction then
 * deals the damage and plays a sound. The moving kind pushes what it touches first and then goes
 * the same way.
 */
#include "match/hero/DeadlyCollider.h"

#include "engine/physics/Contact.h"
#include "engine/world/Object.h"
#include "foundation/core/Tools.h"
#include "foundation/time/TaskMaster.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/hero/StatusHandler.h"
#include "match/net/NetworkedSFX.h"
#include "net/NetworkServer.h"

namespace game {

REGISTER(DeadlyCollider);
REGISTER(MovingDeadlyCollider);

void DeadlyCollider::OnCreate() {
  rigid = Get<RigidBody>();
  MonoSpawnable::OnCreate();
}

void DeadlyCollider::OnContactBegin(const Contact& contact) { Touch(*contact.other); }

void DeadlyCollider::Touch(Collider& other) {
  if (!net::NetworkServer::IsActive() || OnPlayerEntered == HeroStatusAction::None) return;
  // Lengths are compared squared and both ends count as inside: with a range of 3 to 5, a speed of
  // 4 passes as 9 <= 16 <= 25. With the limit on but no rigid body, nobody is harmed.
  if (limitVelocity && (!rigid || !InRangeMagnitude(velocityRange.min, velocityRange.max, rigid->Velocity()))) return;
  if (Ref<BodyPartController> part = BodyPartController::Spawned->Items.Get(other.GetTransform()->Id()))
    PerformPlayerAction(part.Get());
}

bool DeadlyCollider::Affects(const BodyPartController& part) const {
  if (!part.hero || !part.hero->IsActive()) return false;
  HealthState state = part.hero->Status->HealthState();
  // A kill still works on a hero that is down but not dead; a knockout needs a healthy one.
  return OnPlayerEntered == HeroStatusAction::Kill ? state != HealthState::Dead : state == HealthState::Healthy;
}

void DeadlyCollider::PerformPlayerAction(BodyPartController* victimBodyPart) {
  if (OnPlayerEntered == HeroStatusAction::None || !Affects(*victimBodyPart)) return;
  // The credit goes to whoever brought the victim into danger, not to this collider.
  Ref<Hero> credited = victimBodyPart->hero->Status->WhoBroughtItIntoDanger();
  bool kills = OnPlayerEntered == HeroStatusAction::Kill;
  victimBodyPart->ReceiveDamage(
      DamageInfo::Create(credited, kills ? DamageType::DeadlyCollider : DamageType::KnockOutCollider));
  PlaySound(victimBodyPart->GetTransform()->Position());
}

void DeadlyCollider::PlaySound(Vector3 position) {
  if (sfx.sounds.IsEmpty()) return;
  // The sound's id and the position are copied, so a delayed call needs nothing from this
  // collider, which may be gone by then.
  auto play = [id = Tools::RandomElement(sfx.sounds).identityId, position] {
    Ref<NetworkedSFX> everywhere = NetworkedSFX::Inst();
    if (everywhere && net::NetworkServer::IsActive()) everywhere->Play(id, position);  // the match may be over
  };
  if (soundDelay < 0.01f)
    play();
  else
    TaskMaster::AddDelayed(play, soundDelay);
}

void MovingDeadlyCollider::Touch(Collider& other) {
  if (OnPlayerEntered == HeroStatusAction::None) return;
  // The push comes before the damage, because Affects could refuse a hero that has just been
  // knocked out or killed, and the body would then not be flung.
  Push(other);
  DeadlyCollider::Touch(other);
}

void MovingDeadlyCollider::Push(Collider& other) {
  Vector3 force = GetTransform()->DirectionToWorld(forceDirection) * forceValue;
  int id = other.GetTransform()->Id();
  if (Ref<BodyPartController> part = BodyPartController::Spawned->Items.Get(id)) {
    if (!Affects(*part)) return;
    BodyParts& body = *part->hero->Body;
    for (BodyPart* pushed : body.All)
      if (pushed != &body.Anchor && pushed != &body.AnchorSphere) pushed->rigid->Add(force, forceMode);
  } else if (Ref<InteractableObject> thing = InteractableObject::Spawned->Items.Get(id); thing && thing->rigid) {
    thing->rigid->Add(force, forceMode);
  }
}

}  // namespace game

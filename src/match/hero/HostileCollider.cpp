/*
 * Hurts what its object hits, on behalf of an owner. Create adds the component to the object;
 * OnContactBegin then sifts contacts by speed, group, team and time since the last hit before it
 * deals damage and raises OnTookDamage.
 */
#include "match/hero/HostileCollider.h"

#include "engine/physics/Contact.h"
#include "engine/world/Clock.h"
#include "engine/world/Object.h"
#include "match/hero/BodyPartController.h"
#include "match/hero/Hero.h"
#include "match/players/NetworkCharacter.h"

namespace game {

REGISTER(HostileCollider);

HostileCollider* HostileCollider::Create(Hero* owner, InteractableObject* target, DamageType type, float minVelocity,
                                         float removeAfter) {
  auto* made = target->GetObject()->AddComponent<HostileCollider>();
  made->owner = owner;
  made->io = target;
  made->damageType = type;
  made->minVelocity = minVelocity;
  if (removeAfter > 0) Destroy(Ref<Component>(made), removeAfter);
  return made;
}

void HostileCollider::OnContactBegin(const Contact& contact) {
  if (!IsActiveAndEnabled() || !takeDamage || !owner || !io || !io->rigid) return;
  if (LengthSquared(io->rigid->Velocity()) < minVelocity * minVelocity) return;
  Ref<DamagableObject> touched = DamagableObject::Spawned->Items.Get(contact.otherObject->Id());
  // A group equal to the owner's transform id marks what belongs to the owner, which is spared.
  if (!touched || touched->groupId == owner->GetTransform()->Id()) return;

  // Team 0 counts, too: where nobody has a team, thrown things hurt no hero.
  if (auto* part = dynamic_cast<BodyPartController*>(touched.Get()))
    if (part->hero && part->hero->Character()->TeamID() == owner->Character()->TeamID()) return;
  // The interval runs per group, not per object. With 2 seconds, a hit at 10.0 blocks one at 11.5
  // but not one at 12.0.
  if (const double* last = harmedTargetTimestamps.Find(touched->groupId))
    if (Clock::Now() - *last < damageIntervalForSameTarget) return;

  harmedTargetTimestamps.Set(touched->groupId, Clock::Now());
  DamageInfo damage = DamageInfo::Create(owner, damageType, DamageFlags::None, 0, io, contact.normal);
  touched->ReceiveDamage(damage);
  OnTookDamage->RaiseGuarded(this, damage);
}

}  // namespace game

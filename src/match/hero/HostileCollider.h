#pragma once

#include "match/hero/InteractableObject.h"
#include "match/players/DamageInfo.h"

namespace game {

// Makes its object hurt what it hits, in its owner's name: a thrown crate, for a second.
class HostileCollider : public Component {
  DESCRIBED(HostileCollider, Component)

 public:
  static inline PerWorld<Event<HostileCollider*, DamageInfo>> OnTookDamage;  // it has hit

  FIELD(takeDamage, bool) = true;
  Ref<Hero> owner;
  FIELD(minVelocity, float) = 0;
  FIELD(damageIntervalForSameTarget, float) = 2;  // seconds
  Ref<InteractableObject> io;                     // what carries it
  FIELD(damageType, DamageType) = DamageType::DeadlyCollider;
  Map<int, double> harmedTargetTimestamps;  // game time of the last hit, by group

  static HostileCollider* Create(Hero* owner, InteractableObject* target, DamageType type, float minVelocity,
                                 float removeAfter);  // seconds; 0: it stays

  void OnContactBegin(const Contact& contact) override;
};

}  // namespace game

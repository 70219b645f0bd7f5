/*
 * Turns a hit on a button into its wired actions. Before these run, each other active hero within
 * the danger areas is marked as indirectly attacked by whoever struck, so the credit is in place
 * when the actions do their harm.
 */
#include "match/rules/arena/doors/SwitchTrigger.h"

#include "engine/motion/TweenAnimation.h"
#include "engine/world/Object.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/hero/StatusHandler.h"
#include "match/players/DamageInfo.h"

namespace game {

REGISTER(SwitchTrigger);

void SwitchTrigger::OnCreate() {
  DamagableObject::OnCreate();
  anim = Get<TweenAnimation>();
}

void SwitchTrigger::ReceiveDamage(DamageInfo damage) {
  // Hits that follow too soon are dropped whole; the initial timestamp of minus infinity lets the
  // first one through.
  if (Clock::Now() - lastActionTimestamp < minDelayBetweenActions) return;
  lastActionTimestamp = Clock::Now();
  if (anim) anim->Restart();
  for (Hero& hero : *Hero::Spawned)
    if (damage.aggressor != &hero && hero.IsActive() && IsInDanger(hero))
      hero.Status->IndirectlyAttackedBy.SetAggressor(damage.aggressor.Get());
  Guard("a switch's actions", [&] { onTrigerred.Raise(); });
}

bool SwitchTrigger::IsInDanger(const Hero& hero) const {
  const BodyParts& body = *hero.Body;
  // One of the four body points within an area is enough.
  for (Vector3 place :
       {body.Pelvis.Position(), body.Head.Position(), body.LeftHand.Position(), body.RightHand.Position()})
    if (VolumeExtension::IsInside(areasToApplyIndirectAttack, areasSpace ? areasSpace->ToLocal(place) : place))
      return true;
  return false;
}

}  // namespace game

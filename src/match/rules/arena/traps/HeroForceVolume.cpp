/*
 * On the server, adds the same push to the anchor body of each hero inside, in every physics step.
 */
#include "match/rules/arena/traps/HeroForceVolume.h"

#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/movement/WalkAction.h"
#include "match/rules/Hero_VolumeTrigger.h"

namespace game {

REGISTER(HeroForceVolume);

void HeroForceVolume::OnCreate() { volume = Get<Hero_VolumeTrigger>(); }

void HeroForceVolume::OnPhysicsStep() {
  if (!net::NetworkServer::IsActive() || volume->InsideVolume.IsEmpty()) return;
  // With localSpace the direction follows the object's present rotation, so a turning fan turns
  // its push. It is worked out once and shared by all heroes in the step.
  const Vector3 push = (localSpace ? GetTransform()->DirectionToWorld(force) : force) * forceMultiplier;
  for (Hero& hero : volume->InsideVolume)
    if (!onlyWhenOnGround || hero.Movement->walking->IsOnGround()) hero.Body->Anchor.rigid->Add(push, forceMode);
}

}  // namespace game

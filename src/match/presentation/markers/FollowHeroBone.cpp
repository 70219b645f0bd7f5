/*
 * Follows its target as FollowTarget does, but refreshes the offset's scale from the hero before
 * each move, so growing or shrinking shows at once.
 */
#include "match/presentation/markers/FollowHeroBone.h"

#include "engine/world/Object.h"
#include "match/hero/Hero.h"
#include "match/hero/rig/HeroTransformSyncher.h"

namespace game {

REGISTER(FollowHeroBone);

void FollowHeroBone::FindTarget() {
  FollowTarget::FindTarget();
  hero = GetInParents<Hero>();
}

void FollowHeroBone::OnLateFrame() {
  if (hero) offsetScale = hero->Syncher()->Scale();
  FollowTarget::OnLateFrame();
}

}  // namespace game

/*
 * Draws a line between the local hero and the target, anew each late frame. Both ends are pulled
 * in by their radii and dropped to the ground. It is hidden without a target or a ready hero, and
 * during the super effect.
 */
#include "onboarding/tutorial/TutorialPlayerPath.h"

#include "engine/graphics/LineRenderer.h"
#include "engine/physics/Physics.h"
#include "match/hero/Constants.h"
#include "match/hero/Hero.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/players/Players.h"
#include "match/presentation/camera/SuperCoolEffect.h"

namespace game {

REGISTER(TutorialPlayerPath);

namespace {

Vector3 OnGround(Vector3 point) {
  RayHit hit;
  // Looks 3 units down for the environment. Without a hit the point keeps its height; otherwise it
  // lies slightly above the ground.
  bool isAbove = Physics::Ray(point, -Vector3::Up(), 3, Constants::Layers->ENVIRONMENT_SHIFTED, &hit);
  return isAbove ? hit.point + Vector3(0, 0.08f, 0) : point;
}

}  // namespace

Ref<Transform> ShownPelvis(Hero* hero) {
  return hero && hero->IsReady() ? hero->Syncher()->RenderRig->pelvis : nullptr;
}

void TutorialPlayerPath::OnCreate() { lineRenderer = Get<LineRenderer>(); }

void TutorialPlayerPath::OnLateFrame() {
  Ref<Transform> pelvis = ShownPelvis(HeroOf(LocalRecord()));
  lineRenderer->SetEnabled(target && pelvis && !SuperCoolEffect::IsPlayingNow());
  if (!target || !pelvis) return;
  const Vector3 player = pelvis->Position(), goal = target->Position();
  // With the player at 0, the goal at 10 and both radii 1, the line runs from 9 to 1.
  points = {OnGround(MoveTowards(goal, player, targetRadius)), OnGround(MoveTowards(player, goal, playerRadius))};
  // Keeps the line level, at the height of the player's end.
  points[0].y = points[1].y;
  lineRenderer->SetPoints(points);
  // Where its ends have passed each other it would point the wrong way.
  if (Distance(player, goal) < playerRadius + targetRadius) lineRenderer->SetEnabled(false);
}

}  // namespace game

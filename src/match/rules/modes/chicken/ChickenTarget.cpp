/*
 * Tells whether a position is within a target's reach and tracks the chickens using that target. A
 * hero's target also follows his body anchor and keeps a NavObstacle there, which AddUser and
 * RemoveUser switch with the user list.
 */
#include "match/rules/modes/chicken/ChickenTarget.h"

#include "engine/navigation/NavObstacle.h"
#include "engine/world/Object.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/rules/modes/chicken/ChickenController.h"

namespace game {

REGISTER(ChickenTarget);
REGISTER(HeroChickenTarget);

Vector3 ChickenTarget::Position() const { return trans ? trans->Position() : GetTransform()->Position(); }

bool ChickenTarget::IsWithin(float reach, Vector3 position, float radius) const {
  // The squares are added: reach 3 and radius 1 span about 3.16.
  return LengthSquared(Position() - position) < radius * radius + reach * reach;
}

void ChickenTarget::AddUser(ChickenController* chicken) { Users.Add(chicken); }
void ChickenTarget::RemoveUser(ChickenController* chicken) { Users.Remove(chicken); }

// A hero of another size has another body.
void HeroChickenTarget::FollowBody() {
  const Ref<Transform>& anchor = Get<Hero>()->Body->Anchor.trans;
  // FollowBody runs every frame; without this the obstacle would be rebuilt each time.
  if (trans == anchor) return;
  trans = anchor;
  if (obstacle) Destroy(obstacle);
  obstacle = anchor->GetObject()->AddComponent<NavObstacle>();
  obstacle->radius = obstacleRadius;
  obstacle->height = obstacleHeight;
}

void HeroChickenTarget::AddUser(ChickenController* chicken) {
  ChickenTarget::AddUser(chicken);
  if (obstacle) obstacle->SetEnabled(true);
}

void HeroChickenTarget::RemoveUser(ChickenController* chicken) {
  ChickenTarget::RemoveUser(chicken);
  // The base call has already removed this chicken, so the last one to go disables the obstacle.
  if (obstacle) obstacle->SetEnabled(!Users.IsEmpty());
}

}  // namespace game

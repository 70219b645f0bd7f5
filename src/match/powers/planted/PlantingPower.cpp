#include "match/powers/planted/PlantingPower.h"

#include "engine/physics/Physics.h"
#include "engine/world/Random.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/hero/power/EnergyConsumer.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/net/InputState.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "match/powers/PowerTools.h"

namespace game {

namespace {

// From the breast: before it, behind it, beside it.
constexpr Vector3 trySpawnPoints[] = {{0, 0, 1},  {1, 0, 1},   {-1, 0, 1}, {0, 0, -1},
                                      {1, 0, -1}, {-1, 0, -1}, {1, 0, 0},  {-1, 0, 0}};
constexpr float kClearance = 0.5f, kDeepestGround = 2;

// On a lift, below a gate or at their edge it would jam them.
bool IsInWayOfMover(Vector3 ground) {
  constexpr float kHeight = 3;
  Collider* found[1];
  return Physics::OverlapCapsule(ground, ground + Vector3(0, kHeight, 0), kClearance, {"Mover"}, found) != 0;
}

}  // namespace

Routine PlantingPower::StartUp() {
  co_await Superpower::StartUp();
  EnergyConsumer = std::make_unique<EnergyPerUsageConsumer>(*this);
}

void PlantingPower::OnEachFrame() {
  if (!IsReady || !Hero()->IsActive()) return;
  SetCanBeUsed(HasOneLeft());
  if (Hero()->Input->Super.WentDown() && CanBeUsed() && EnergyConsumer->CanConsume() && TrySpawn())
    EnergyConsumer->Consume();
}

uint32_t PlantingPower::OwnerNetId() const {
  Ref<PlayerData> record = Hero()->Character()->Data();
  return record ? record->NetId() : 0;
}

std::optional<PlantingPower::Place> PlantingPower::FindPlace() const {
  const LayerMask solid{"Dynamic", "Environment", "Mover"};
  const Transform& breast = *Hero()->Syncher()->Bones[HeroRig::Breast];
  // Whoever was shrunk has his breast near the ground, but needs as much room between himself and what he plants.
  const float smallness = std::min(Hero()->Body->scale, 1.0f);
  Collider* sphereOverlap[1];
  for (Vector3 offset : trySpawnPoints) {
    Vector3 point = breast.ToWorld(offset / smallness);
    RayHit ground;
    if (Physics::OverlapSphere(point, kClearance * smallness, solid, sphereOverlap) == 0 &&
        PowerTools::FindGround(point, kDeepestGround, ground) && !IsInWayOfMover(ground.point))
      return Place{ground.point, FromTo(Vector3::Up(), ground.normal) * Euler(0, Random::Float(0, 360), 0)};
  }
  return {};
}

}  // namespace game

/*
 * Turns a press of the super button into a thrown bomb and keeps one player's live bombs within a
 * limit. OnEachFrame pays the energy and calls Spawn, where the host launches the bomb and has the
 * peers play the throw. Changes of a bomb's state come back through OnStateChanged to CountBombs,
 * which locks or unlocks the power.
 */
#include "match/powers/bomber/Bomber.h"

#include "engine/world/Object.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/hero/power/EnergyConsumer.h"
#include "match/hero/rig/SkinElement.h"
#include "match/net/InputState.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "match/powers/bomber/BomberBomb.h"
#include "match/powers/bomber/BomberFX.h"

namespace game {

REGISTER(BomberProperties);
REGISTER(Bomber);

void Bomber::OnCreate() {
  Superpower::OnCreate();
  if (IsHeadless) return;
  fx = Clone(fxPrefab, this);
  fx->SetUp(this);
}

Routine Bomber::StartUp() {
  co_await Superpower::StartUp();
  Props = Properties<BomberProperties>();
  EnergyConsumer = std::make_unique<EnergyPerUsageConsumer>(*this);
  if (net::NetworkServer::IsActive()) {
    BomberBomb::OnStateChanged->Add(this, &Bomber::OnStateChanged);
    CountBombs();  // his last hero may have left some
  }
  if (fx) fx->OnSuperpowerReady();
  OnReady();
}

void Bomber::OnEachFrame() {
  if (!IsReady || !Hero()->IsActive() || !Hero()->Input->Super.WentDown()) return;
  if (!EnergyConsumer->CanConsume() || !CanBeUsed() || !Hero()->Character()->HasData()) return;
  EnergyConsumer->Consume();
  Spawn();
}

void Bomber::Spawn() {
  if (!net::HostOnly()) return;
  const Transform& part = *Hero()->Body->GetBodyPart(spawnOrgan)->trans;
  BomberBomb::Spawn(this, part.ToWorld(spawnPosition), part.DirectionToWorld(spawnForce));
  RpcPlant.Everywhere();
}

void Bomber::Plant() {
  if (fx && IsReady) fx->OnPlantAnimationStart();
}

void Bomber::CountBombs() {
  if (!Hero()) return;
  int count = 0;
  for (BomberBomb& bomb : *BomberBomb::Spawned)
    count += bomb.State() != BomberBomb::BombState::Idle && bomb.Owner == Hero()->Character()->Data();
  // With a maxSpawnedCount of 5, the fifth live bomb gives 5 < 5, so the power stays locked until
  // one of them goes idle.
  SetCanBeUsed(count < Props.maxSpawnedCount);
}

// Takes the Back bit out of the mask while the backpack shows; the other areas pass through
// unchanged.
int Bomber::OverrideSkinVisibility(int visibleAreas) {
  return fx && fx->BackpackIsVisible() ? visibleAreas & ~int(SkinArea::Back) : visibleAreas;
}

}  // namespace game

/*
 * Finds out on the host which chickens are in a pen and keeps the answer in the chicken's own
 * OwnerId. OnEachFrame checks the active chickens at intervals, Check compares the box with the
 * recorded owner, and SetChickenOwner stores a change and reports it with the player to be
 * credited.
 */
#include "match/rules/modes/chicken/ChickenArenaBase.h"

#include "engine/world/Clock.h"
#include "match/hero/Hero.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "match/rules/ModeManagerBase.h"
#include "match/rules/modes/chicken/ChickenModeEvents.h"
#include "match/rules/modes/chicken/ChickenObject.h"

namespace game {

REGISTER(ChickenArenaBase);

namespace {

// Who carries it, or has just dropped or thrown it.
Ref<PlayerData> CreditedFor(const ChickenObject& chicken) {
  const LiftedByInfo& lifted = chicken.LiftedBy;
  Ref<Hero> hero = lifted.CurrentlyPickedUpBy;
  // Thrown 1.5 seconds ago, a chicken still counts for the thrower; from 2 seconds on it counts
  // for nobody.
  if (!hero && lifted.ElapsedSinceDroped() < 2) hero = lifted.PreviouslyDroppedUpBy;
  return hero ? hero->Character()->Data() : nullptr;
}

}  // namespace

Ref<ChickenArenaBase> ChickenArenaBase::FindByOwner(uint32_t ownerId) {
  for (ChickenArenaBase& pen : *Spawned)
    if (pen.ownerId == ownerId) return &pen;
  return {};
}

bool ChickenArenaBase::IsOwnedBy(const PlayerData* player) const {
  return player && ownerId == (ownerType == GameplayType::Team ? player->TeamID() : player->NetId());
}

void ChickenArenaBase::OnInitialized() {
  if (centerToTransformOnAwake) CenterToTransform();
}

// The box does not follow the transform: a pen that is moved later needs this call again.
void ChickenArenaBase::CenterToTransform() { boxVolume.OriginToPosition(GetTransform()->Position() + centerOffset); }

void ChickenArenaBase::OnEachFrame() {
  if (!net::NetworkServer::IsActive() || Clock::Now() < nextCheckTimestamp || !ModeManagerBase::HasInstanceNoCheck())
    return;
  nextCheckTimestamp = Clock::Now() + collisionCheckInterval;
  Ref<ModeManagerBase> match = ModeManagerBase::Inst();
  if (!match || match->GameplayMode() != GameplayMode::Chicken) return;
  for (ChickenObject& chicken : ChickenObject::Container->ItemsList)
    if (chicken.IsActiveAndEnabled() && !chicken.IsEnding()) Check(chicken);
}

void ChickenArenaBase::Check(ChickenObject& chicken) {
  const bool wasInside = chicken.OwnerId() == ownerId;
  // The margin applies only to a chicken that is already this pen's. Without it, one on the edge
  // could enter and leave with every check.
  const bool isInside =
      boxVolume.IsInside(chicken.GetTransform()->Position(), chicken.radius, wasInside ? colliderThickness : 0);
  // A pen clears only its own id, so it leaves chickens in other pens alone.
  if (isInside != wasInside) SetChickenOwner(&chicken, isInside ? ownerId : 0);
}

void ChickenArenaBase::SetChickenOwner(ChickenObject* chicken, uint32_t ownerId) {
  if (!net::HostOnly()) return;
  // Stored before the event, so that listeners read the new owner.
  chicken->SetOwnerId(ownerId);
  if (ownerId != 0)
    ChickenModeEvents::RaiseOnChickenEnteredBase(CreditedFor(*chicken), chicken, this);
  else
    ChickenModeEvents::RaiseOnChickenLeftBase(CreditedFor(*chicken), chicken, this);
}

}  // namespace game

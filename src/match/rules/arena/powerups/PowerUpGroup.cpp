/*
 * Keeps a fixed number of power-ups on the server and brings taken ones back after
 * respawnInterval. A repeating task calls Check, which fills up the number with Spawn and moves
 * waiting ones to a free slot with Place. When one turns inactive, its event calls Release, which
 * frees its entry in positionSlots.
 */
#include "match/rules/arena/powerups/PowerUpGroup.h"

#include "engine/world/Clock.h"
#include "engine/world/Random.h"
#include "foundation/time/TaskMaster.h"
#include "match/rules/ModeManagerBase.h"

namespace game {

REGISTER(PowerUpGroup);

void PowerUpGroup::OnCreate() {
  constexpr int kMost = 30;
  if (powerUpPrefabs.Count() == 0) return Log::Error("\"" + Name() + "\" has no power-ups to draw from.");
  positionSlots.Resize(positions.Count());
  // Never more than there are positions, so Place finds a free slot: a draw of 5 with 3 positions
  // gives 3.
  maxCount = std::min({targetMaxCount.Random(), positions.Count(), kMost});
  respawnInterval = targetRespawnInterval.Random();
  Check();
  TaskMaster::Inst()->Listeners.AddRepeating(this, 1);
}

void PowerUpGroup::OnDestroying() {
  if (TaskMaster::HasInstance()) TaskMaster::Inst()->Listeners.Remove(this);
}

void PowerUpGroup::Check() {
  if (!net::NetworkServer::IsActive() || !ModeManagerBase::HasInstance() || !GetObject()->IsActiveInHierarchy()) return;
  spawned.RemoveIf([](const Ref<PowerUpObject>& powerUp) { return !powerUp; });  // they end with their server
  while (spawned.Count() < maxCount) Spawn();
  for (const Ref<PowerUpObject>& powerUp : spawned)
    if (!powerUp->IsActive() && Clock::Now() > powerUp->LastActiveChangeTimestamp + respawnInterval) Place(*powerUp);
}

void PowerUpGroup::Spawn() {
  PowerUpObject* powerUp = Clone(powerUpPrefabs.Drop(), Vector3(), Quaternion(), GetTransform());
  spawned.Add(powerUp);
  Place(*powerUp);
  // Place also raises this event when it activates a power-up, so the slot is freed only on the
  // change to inactive.
  powerUp->OnActiveStateChanged.Add(this, [this](PowerUpObject* changed) {
    if (!changed->IsActive()) Release(*changed);
  });
  net::NetworkServer::Spawn(powerUp->GetObject());
}

void PowerUpGroup::Place(PowerUpObject& powerUp) {
  Release(powerUp);
  int slot = 0;
  // With three free slots, the second replaces the first with a chance of 1/2 and the third
  // replaces either with 1/3, so the first stays with 1/2 * 2/3 = 1/3.
  for (int i = 0, free = 0; i < positionSlots.Count(); ++i)
    if (!positionSlots[i] && Random::Int(0, ++free) == 0) slot = i;  // each free one is as likely
  positionSlots[slot] = &powerUp;
  powerUp.SetPosition(GetTransform()->ToWorld(positions[slot]));
  powerUp.SetIsActive(true);
}

void PowerUpGroup::Release(PowerUpObject& powerUp) {
  for (Ref<PowerUpObject>& slot : positionSlots)
    if (slot == &powerUp) slot = nullptr;
}

}  // namespace game

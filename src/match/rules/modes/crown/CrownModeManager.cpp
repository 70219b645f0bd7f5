/*
 * Pays crown wearers at intervals, slows them down and runs the crown spawner while the match is
 * Active. OnActive does the paying, whereas the speed changes only when CrownModeEvents reports a
 * new owner. That event is subscribed to on every peer, but its handler acts on the host alone.
 */
#include "match/rules/modes/crown/CrownModeManager.h"

#include "engine/world/Clock.h"
#include "match/hero/Hero.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/movement/WalkAction.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "match/rules/NetworkObjectSpawner.h"
#include "match/rules/SceneData.h"
#include "match/rules/modes/Protect.h"
#include "match/rules/modes/crown/CrownModeEvents.h"
#include "match/rules/modes/crown/CrownObject.h"

namespace game {

REGISTER(CrownModeManager);

void CrownModeManager::OnCreate() {
  ModeManagerBase::OnCreate();
  CrownModeEvents::OnCrownOwnerChanged->Add(this, &CrownModeManager::OnCrownOwnerChanged);
}

void CrownModeManager::OnDestroying() {
  ModeManagerBase::OnDestroying();
  if (!HasInstance()) RunSpawner(false);  // else the next match has begun
}

void CrownModeManager::SetStatus(game::MatchStatus status) {
  ModeManagerBase::SetStatus(status);
  RunSpawner(status == game::MatchStatus::Active);
}

// Else it would end with the head that it is on.
void CrownModeManager::HandOver(PlayerData& former, PlayerData& newcomer) {
  // Crowns are matched by the former player's network id, so this must come before the base class
  // hands over.
  for (CrownObject& crown : *CrownObject::Spawned)
    if (crown.OwnerId() == former.NetId()) crown.SetOwner(nullptr);
  ModeManagerBase::HandOver(former, newcomer);
}

void CrownModeManager::RunSpawner(bool runs) {
  if (SceneData::HasInstanceCheck())
    NetworkObjectSpawnerBase::RunOrClear("crownSpawner", SceneData::Inst()->crownSpawner, runs);
}

void CrownModeManager::OnActive() {
  ModeManagerBase::OnActive();
  // Time beyond the interval is not carried over: with an interval of 1 and a payment at 11.02,
  // the next is due after 12.02.
  if (Clock::Now() <= lastScoreUpdateTimestamp + scoreUpdateFreaquency) return;
  lastScoreUpdateTimestamp = Clock::Now();
  // Each crown pays by its own multiplier; one whose owner id finds no record pays nobody.
  for (CrownObject& crown : *CrownObject::Spawned)
    if (Ref<PlayerData> owner = PlayerData::Find(crown.OwnerId()))
      owner->SetScore(owner->Score() + scorePointsPerUpdate * crown.scorePointMultiplier);
}

void CrownModeManager::OnCrownOwnerChanged(Ref<PlayerData> owner, Ref<PlayerData>, CrownObject*) {
  if (!net::NetworkServer::IsActive()) return;
  // Every hero is set anew, not just the new owner, so the one who lost the crown returns to 1 in
  // the same pass.
  for (Hero& hero : *Hero::Spawned) {
    if (hero.IsEnding()) continue;
    const NetworkCharacter& character = *hero.Character();
    float burdened = character.IsAI() ? crownOwnerAISpeedMultiplier : crownOwnerSpeedMultiplier;
    hero.Movement->walking->WalkSpeedMultiplier.Set("crown", CrownObject::IsWornBy(character.Data()) ? burdened : 1);
  }
  if (owner) Protect(owner.Get(), 1);
}

}  // namespace game

/*
 * Counts what the local player does in a fight. Trackers of the first group subscribe in OnInit,
 * after the base class has done its own part, and add to current as events come in; the score
 * tracker instead reads its number when the result arrives. The last two wait for no result and
 * advance their mission at once. Narrower trackers override only the handler and share the
 * parent's subscription.
 */
#include "missions/trackers/FightTrackers.h"

#include "foundation/math/MathX.h"
#include "match/hero/Hero.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "match/rules/ModeManagerBase.h"
#include "online/GameEvents.h"

namespace game {

void TrackDealXDamage::OnInit() {
  TrackMatchProgress::OnInit();
  // The handler is virtual, so this one subscription also serves the tracker of critical hits.
  ModeEventsBase::OnLocalPlayerTookDamage->Add(this, &TrackDealXDamage::OnLocalPlayerTookDamage);
}

void TrackDealXDamage::OnLocalPlayerTookDamage(const Hit& hit) {
  current += hit.amount;  // the event tells of what he has dealt
}

void TrackDealCritDamageXTimes::OnLocalPlayerTookDamage(const Hit& hit) {
  // Hits are counted here, not their damage: a critical hit of 50 adds 1.
  if (IsFlagSet(hit.flags, DamageFlags::Critical)) ++current;
}

void TrackHealXHitpoints::OnInit() {
  TrackMatchProgress::OnInit();
  ModeEventsBase::OnHealthChanged->Add(this, &TrackHealXHitpoints::OnHealthChanged);
}

void TrackHealXHitpoints::OnHealthChanged(NetworkCharacter* character, uint16_t health, int delta) {
  // A hero who appears with 100 has health 100 and delta 100 and is left out. One healed from 40
  // to 65 has health 65 and delta 25, which adds 25.
  bool isSpawned = health == delta;  // a new hero gains all that he has
  if (delta > 0 && !isSpawned && character->IsControlledLocally() && character->HealthState() == HealthState::Healthy)
    current += delta;
}

void TrackKillXOpponents::OnInit() {
  TrackMatchProgress::OnInit();
  ModeEventsBase::OnPlayerKilled->Add(this, &TrackKillXOpponents::OnPlayerKilled);
}

void TrackKillXOpponents::OnPlayerKilled(const Hit& hit) {
  if (IsLocal(hit.attacker)) ++current;
}

void TrackKnockOutXOpponents::OnInit() {
  TrackMatchProgress::OnInit();
  ModeEventsBase::OnPlayerKnockedOut->Add(this, &TrackKnockOutXOpponents::OnPlayerKnockedOut);
}

void TrackKnockOutXOpponents::OnPlayerKnockedOut(const Hit& hit) {
  if (IsLocal(hit.attacker)) ++current;
}

void TrackKnockOutXOpponentsUsingAbility::OnPlayerKnockedOut(const Hit& hit) {
  // Any one of the three is enough. The parent then checks who dealt the blow.
  if (IsKick(hit.type) || hit.type == DamageType::ThrownObject || IsFlagSet(hit.flags, DamageFlags::PowerPunch))
    TrackKnockOutXOpponents::OnPlayerKnockedOut(hit);
}

void TrackReviveXTeammates::OnInit() {
  TrackMatchProgress::OnInit();
  ModeEventsBase::OnTeammateRevived->Add(this, &TrackReviveXTeammates::OnTeammateRevived);
}

void TrackReviveXTeammates::OnTeammateRevived(Hero* reviver, Hero* revived) {
  if (reviver && reviver->Character()->IsControlledLocally()) ++current;
}

void TrackScoreXPoints::OnMatchResultReceived(const MatchResultMessage* result) {
  Ref<PlayerData> record = LocalRecord();
  if (!record) return;
  // The score is already the match's total, so it is set and not added. It must be in place before
  // the base class handles the result.
  current = MathX::RoundToInt(record->Score());
  TrackMatchProgress::OnMatchResultReceived(result);
}

// ---- These need no result

void TrackThrowObjectAtTwoOpponents::OnInit() {
  ModeEventsBase::OnPlayerTookDamage->Add(this, &TrackThrowObjectAtTwoOpponents::OnPlayerTookDamage);
}

void TrackThrowObjectAtTwoOpponents::OnPlayerTookDamage(const Hit& hit) {
  constexpr double kWindow = 2;
  if (hit.type != DamageType::ThrownObject || !TrackPlayMatches::IsLocal(hit.attacker) || !hit.victim) return;
  // Victim 7 at 10.0 and victim 9 at 11.5 make a pair. Victim 9 at 12.5 comes too late and starts
  // a new wait, as does a second hit on victim 7.
  if (ModeManagerBase::PlayTime() - lastThrowTimestamp > kWindow || hit.victim->NetId() == lastVictimNetId) {
    lastThrowTimestamp = ModeManagerBase::PlayTime();
    lastVictimNetId = hit.victim->NetId();
  } else if (MayProgress()) {
    // Both fields are cleared so that a third victim can't pair with the second: each success
    // needs two new hits.
    lastThrowTimestamp = kLongAgo;
    lastVictimNetId = 0;
    Advance();
  }
}

void TrackUseGameplayEmotesXTimes::OnInit() {
  GameEvents::OnPlayerUsedGameplayEmote->Add(this, &TrackUseGameplayEmotesXTimes::OnPlayerUsedGameplayEmote);
}

bool TrackUseGameplayEmotesXTimes::MayProgress() const { return TrackMission::MayProgress() && FitsHeroAndMode(); }

void TrackUseGameplayEmotesXTimes::OnPlayerUsedGameplayEmote() { AdvanceIf(true); }

}  // namespace game

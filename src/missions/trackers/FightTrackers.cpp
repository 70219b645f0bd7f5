#include "missions/trackers/FightTrackers.h"

#include "engine/world/Clock.h"
#include "foundation/math/MathX.h"
#include "match/hero/Hero.h"
#include "match/net/NetworkCharacter.h"
#include "match/rules/ModeEventsBase.h"
#include "match/rules/PlayerData.h"
#include "online/GameEvents.h"

namespace game {

void TrackDealXDamage::OnInit() {
  TrackMatchProgress::OnInit();
  ModeEventsBase::OnLocalPlayerTookDamage->Add(this, &TrackDealXDamage::OnLocalPlayerTookDamage);
}

void TrackDealXDamage::OnLocalPlayerTookDamage(Player aggressor, Player victim, uint16_t damage, DamageType type,
                                               DamageFlags flags) {
  current += damage;  // the event tells of what he has dealt
}

void TrackDealCritDamageXTimes::OnLocalPlayerTookDamage(Player aggressor, Player victim, uint16_t damage,
                                                        DamageType type, DamageFlags flags) {
  if (IsFlagSet(flags, DamageFlags::Critical)) ++current;
}

void TrackHealXHitpoints::OnInit() {
  TrackMatchProgress::OnInit();
  ModeEventsBase::OnHealthChanged->Add(this, &TrackHealXHitpoints::OnHealthChanged);
}

void TrackHealXHitpoints::OnHealthChanged(NetworkCharacter* character, uint16_t health, int delta) {
  bool isSpawned = health == delta;  // a new hero gains all that he has
  if (delta > 0 && !isSpawned && character->IsControlledLocally() && character->HealthState() == HealthState::Healthy)
    current += delta;
}

void TrackKillXOpponents::OnInit() {
  TrackMatchProgress::OnInit();
  ModeEventsBase::OnPlayerKilled->Add(this, &TrackKillXOpponents::OnPlayerKilled);
}

void TrackKillXOpponents::OnPlayerKilled(Player aggressor, Player victim, DamageType type, DamageFlags flags) {
  if (IsLocal(aggressor)) ++current;
}

void TrackKnockOutXOpponents::OnInit() {
  TrackMatchProgress::OnInit();
  ModeEventsBase::OnPlayerKnockedOut->Add(this, &TrackKnockOutXOpponents::OnPlayerKnockedOut);
}

void TrackKnockOutXOpponents::OnPlayerKnockedOut(Player aggressor, Player victim, DamageType type, DamageFlags flags) {
  if (IsLocal(aggressor)) ++current;
}

void TrackKnockOutXOpponentsUsingAbility::OnPlayerKnockedOut(Player aggressor, Player victim, DamageType type,
                                                             DamageFlags flags) {
  bool isKick = type == DamageType::LeftKick || type == DamageType::RightKick;
  if (isKick || type == DamageType::ThrownObject || IsFlagSet(flags, DamageFlags::PowerPunch))
    TrackKnockOutXOpponents::OnPlayerKnockedOut(aggressor, victim, type, flags);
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
  current = MathX::RoundToInt(record->Score());
  TrackMatchProgress::OnMatchResultReceived(result);
}

// ---- These need no result

void TrackThrowObjectAtTwoOpponents::OnInit() {
  ModeEventsBase::OnPlayerTookDamage->Add(this, &TrackThrowObjectAtTwoOpponents::OnPlayerTookDamage);
}

void TrackThrowObjectAtTwoOpponents::OnPlayerTookDamage(const Ref<PlayerData>& aggressor, const Ref<PlayerData>& victim,
                                                        uint16_t damage, DamageType type, DamageFlags flags) {
  constexpr double kWindow = 2;
  if (type != DamageType::ThrownObject || !TrackPlayMatches::IsLocal(aggressor) || !victim) return;
  if (Clock::Real() - lastThrowTimestamp > kWindow || victim->NetId() == lastVictimNetId) {
    lastThrowTimestamp = Clock::Real();
    lastVictimNetId = victim->NetId();
  } else if (MayProgress()) {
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

/*
 * Applies hits, recovery and energy gains to one hero, whose values stand in its NetworkCharacter
 * and whose posture is the ragdoll's state. AddDamage lowers health and, when none is left, hands
 * over to Kill or KnockOut as the mode's settings say; these change the ragdoll's state and then
 * raise the mode's event. Update reads that state to choose between regeneration and revival.
 * Energy is earned in the handlers of the mode's events, which Setup adds and OnDestroy removes,
 * so Setup has to come first.
 */
#include "match/hero/StatusHandler.h"

#include "match/hero/Hero.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/movement/WalkAction.h"
#include "match/hero/power/Superpower.h"
#include "match/net/InputState.h"
#include "match/players/IMatch.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "models/HeroConfig.h"
#include "online/records/GameModeSettings.h"

namespace game {

namespace {

constexpr double kSameAggressorInterval = 0.1;  // seconds
// In points of health. A loss up to this much lowers health but leaves LastDamage alone, raises no
// event and makes nobody dizzy.
constexpr float kRealDamage = 0.5f;
constexpr double kNoDizzinessAfterDizziness = 2;

Shared<GameModeSettings> SettingsOfMode() {
  // Without a match, or in one without settings, default ones are made, so callers needn't test
  // for null.
  Shared<GameModeSettings> settings = *IMatch::Current ? (*IMatch::Current)->ModeSettings() : nullptr;
  return settings ? settings : Shared<GameModeSettings>::Make();
}

// The part of a whole recovery that falls due after so long; a hitch doesn't speed it up.
float ShareOf(double elapsed, float step, float duration) {
  // With a step of 0.5 and a duration of 10, a wait of 0.5 gives 0.05, and so does a wait of 3,
  // since 0.3 is more than one step's share. A duration of 0 gives nothing.
  return duration > 0 ? std::min(Clamp01(float(elapsed) / duration), step / duration) : 0;
}

PlayerData* RecordOf(const Ref<Hero>& hero) { return hero ? hero->Character()->Data().Get() : nullptr; }

}  // namespace

void StatusHandler::Setup(Hero* owner) {
  hero = owner;
  // For an inactive hero the rest is skipped: maxHealth keeps its 0, and Update then does no more
  // than refill stamina.
  if (!hero->IsActive()) return;
  hero->Character()->SetStamina(100);
  maxHealth = hero->Character()->Hitpoints();
  SetHealth(maxHealth);
  modeSettings = SettingsOfMode();
  ModeEventsBase::OnPlayerTookDamage->Add(this, &StatusHandler::OnPlayerTookDamage);
  ModeEventsBase::OnPlayerKnockedOut->Add(this, &StatusHandler::OnPlayerKnockedOut);
  ModeEventsBase::OnPlayerKilled->Add(this, &StatusHandler::OnPlayerKilled);
}

void StatusHandler::OnDestroy() {
  ModeEventsBase::OnPlayerTookDamage->Remove(this, &StatusHandler::OnPlayerTookDamage);
  ModeEventsBase::OnPlayerKnockedOut->Remove(this, &StatusHandler::OnPlayerKnockedOut);
  ModeEventsBase::OnPlayerKilled->Remove(this, &StatusHandler::OnPlayerKilled);
}

float StatusHandler::Health() const { return hero->Character()->Health(); }
void StatusHandler::SetHealth(float value) { hero->Character()->SetHealth(value); }
float StatusHandler::Energy() const { return hero->Character()->Energy(); }
void StatusHandler::SetEnergy(float value) { hero->Character()->SetEnergy(value); }

void StatusHandler::ModifyEnergy(float delta) {
  // A configured gain of 0 ends here and writes nothing.
  if (std::abs(delta) > 0.001f) SetEnergy(Energy() + delta);
}

HealthState StatusHandler::HealthState() const { return hero->Character()->HealthState(); }

void StatusHandler::SetHealthState(game::HealthState state) {
  if (state == HealthState()) return;
  hero->Character()->SetHealthState(state);
  // Leaving unconsciousness ends a teammate's help. A deadline left standing would count as help
  // if the hero went down again before it passed.
  if (state != game::HealthState::Unconscious) {
    beingRevivedByTeammateUntil = 0;
    hero->Character()->SetIsBeingRevived(false);
  }
  OnHealthStateChanged.RaiseGuarded(state);
}

bool StatusHandler::IsDown() const {
  HeroState state = hero->Movement->ragdoll->State();
  return state == HeroState::Unconscious || state == HeroState::Dead;
}

void StatusHandler::ChangeHealth(float value) {
  // Callers may overshoot either way: a hit beyond the health left ends at 0, a revival at
  // maxHealth.
  value = std::clamp(value, 0.0f, float(maxHealth));
  if (value != Health()) SetHealth(value);
}

bool StatusHandler::CanTeammatesHurt() const { return modeSettings && modeSettings->damagableTeammates; }

// ---- Hits

void StatusHandler::AddDamage(const DamageInfo& damage) {
  // These two hazards go past all tests below, so ignoreDamageUntil doesn't hold them off.
  if (damage.damageType == DamageType::KnockOutCollider) return KnockOut(damage);
  if (damage.damageType == DamageType::DeadlyCollider) return Kill(damage);
  double now = Clock::Now();
  float before = Health();
  // Written as a negation so that a NaN is turned away along with zero and negative damage.
  if (IsDown() || before <= 0 || !(damage.value > 0) || now <= ignoreDamageUntil) return;
  // Hits without an aggressor are never held back by the interval.
  bool isByTheSame = damage.aggressor && damage.aggressor == LastDamage.aggressor;
  if (isByTheSame && now - LastHealthDamageTimestamp < kSameAggressorInterval) return;

  // Slight hits set this too, so they also put off HealthRegen.
  LastHealthDamageTimestamp = now;
  ChangeHealth(before - damage.value);
  if (Health() <= 0) {
    if (modeSettings->onHitpointsLost == HeroStatusAction::Kill) Kill(damage);
    if (modeSettings->onHitpointsLost == HeroStatusAction::KnockOut) KnockOut(damage);
  }
  // What counts is the health really lost: a hit of 30 on the last 10 points counts as 10.
  if (before - Health() <= kRealDamage) return;
  LastDamage = damage;
  OnDamageReceived.RaiseGuarded(damage.aggressor.Get(), damage);

  // A reference, so the assignment below changes the movement's own field. If dizziness ends at
  // 11, a heavy hit can bring it on again only after 13.
  double& dizzyUntil = hero->Movement->disableUntil;
  if (IsHeavy(damage.damageType, damage.damageFlags) && hero->Movement->ragdoll->State() != HeroState::Unconscious &&
      now > dizzyUntil + kNoDizzinessAfterDizziness)
    dizzyUntil = now + hero->Movement->ragdoll->Config().dizzinessDuration;
}

// Works on an unconscious hero too, unlike KnockOut. A dead one is left alone, so the event isn't
// raised again. Without a record the hero still dies, but nobody is told.
void StatusHandler::Kill(const DamageInfo& damage) {
  RagdollState& ragdoll = *hero->Movement->ragdoll;
  if (ragdoll.State() == HeroState::Dead) return;
  SetHealth(0);
  ragdoll.SetState(HeroState::Dead);
  if (PlayerData* victim = RecordOf(hero); victim && ModeEventsBase::HasInstance())
    ModeEventsBase::Instance()->RaiseOnPlayerKilled(
        {RecordOf(damage.aggressor), victim, damage.damageType, damage.damageFlags});
}

void StatusHandler::KnockOut(const DamageInfo& damage) {
  if (IsDown()) return;
  SetHealth(0);
  hero->Movement->ragdoll->SetState(HeroState::Unconscious);
  if (PlayerData* victim = RecordOf(hero); victim && ModeEventsBase::HasInstance())
    ModeEventsBase::Instance()->RaiseOnPlayerKnockOut(
        {RecordOf(damage.aggressor), victim, damage.damageType, damage.damageFlags});
}

Ref<Hero> StatusHandler::WhoBroughtItIntoDanger() const {
  // The first case that fits wins: an indirect attack less than 5 seconds old, then a drop less
  // than 10 seconds old, then damage less than 3 seconds old. The last may still yield none, if
  // that damage had no aggressor.
  if (IndirectlyAttackedBy.Aggressor && IndirectlyAttackedBy.ElapsedSinceLastAttack() < 5)
    return IndirectlyAttackedBy.Aggressor;
  if (LiftedBy.PreviouslyDroppedUpBy && LiftedBy.ElapsedSinceDroped() < 10) return LiftedBy.PreviouslyDroppedUpBy;
  if (Clock::Now() - LastHealthDamageTimestamp < 3) return LastDamage.aggressor;
  return {};
}

// ---- Recovery

void StatusHandler::Update() {
  RagdollState& ragdoll = *hero->Movement->ragdoll;
  if (ragdoll.State() == HeroState::Dead) return;
  if (maxHealth == 0) return StaminaRefill();  // without a record nobody counts its health
  if (ragdoll.State() != HeroState::Unconscious) {
    HealthRegen();
    StaminaRefill();
    return;
  }
  Revive();
  // Kept full while unconscious, so the hero gets up with all its stamina.
  hero->Character()->SetStamina(100);
  // Within one point counts as whole: with a maxHealth of 100, it gets up at 99.
  if (float(maxHealth) - Health() > 1) return;
  ragdoll.SetState(HeroState::Fall);
  hero->Movement->walking->Stumble();
}

// By a teammate who stands by, and by its own player's jumps.
void StatusHandler::Revive() {
  double now = Clock::Now();
  // Both kinds of help add to this one sum, which is written once at the end and capped there.
  float health = Health(), whole = maxHealth;
  bool isHelped = now < beingRevivedByTeammateUntil;
  if (isHelped != hero->Character()->IsBeingRevived()) hero->Character()->SetIsBeingRevived(isHelped);
  if (isHelped) {
    // The last regeneration may lie far back when help begins; ShareOf then grants one step's
    // worth.
    health += whole * ShareOf(now - lastHealthRegenTimestamp, modeSettings->reviveTeammatesFreaquency,
                              modeSettings->reviveTeammatesDuration);
    lastHealthRegenTimestamp = now;
  }
  // A tap gives a fixed share and then blocks for 0.1 seconds. Holding gives 0.2 seconds' worth
  // every 0.2 seconds or so: with a selfReviveDuration of 10 and a maxHealth of 100, 2 points each
  // time.
  if (now >= nextSelfReviveTimestamp) {
    if (hero->Input->Jump.JustDown()) {
      health += modeSettings->selfRevivePerTap * whole;
      nextSelfReviveTimestamp = now + 0.1;
    } else if (hero->Input->Jump.State) {
      health += 0.2f / modeSettings->selfReviveDuration * whole;
      nextSelfReviveTimestamp = now + 0.2;
    }
  }
  ChangeHealth(health);
}

void StatusHandler::HealthRegen() {
  const HeroConfig& config = hero->Movement->ragdoll->Config();
  double now = Clock::Now();
  // Being hurt and attacking both start the delay anew.
  if (Health() >= maxHealth || now - LastHealthDamageTimestamp < config.regenerationDelay ||
      now - lastAttackTimestamp < config.regenerationDelay ||
      now - lastHealthRegenTimestamp <= config.regenerationFrequency)
    return;
  // More than one regenerationFrequency has passed by now, so one step's share falls due: at 0.5
  // out of 10 seconds, 5 points of 100.
  float share = ShareOf(now - lastHealthRegenTimestamp, config.regenerationFrequency, config.fullRegenerationInSeconds);
  lastHealthRegenTimestamp = now;
  ChangeHealth(Health() + share * maxHealth);
}

bool StatusHandler::ConsumeStamina(float value01) {
  const HeroConfig& config = hero->Movement->ragdoll->Config();
  // A consumption of 0 makes every effort free, even with no stamina left.
  if (config.staminaConsumption == 0) return true;
  float needed = config.staminaConsumption * value01, stamina = hero->Character()->Stamina();
  if (stamina < needed) return false;
  // Set only when stamina is really spent, so a refused effort doesn't put off the refill.
  nextStaminaRefill = Clock::Now() + config.refillStaminaDelay;
  hero->Character()->SetStamina(stamina - needed);
  return true;
}

void StatusHandler::StaminaRefill() {
  const HeroConfig& config = hero->Movement->ragdoll->Config();
  float stamina = hero->Character()->Stamina();
  if (stamina >= 100 || Clock::Now() < nextStaminaRefill) return;
  // The amount doesn't depend on the time passed: with a refillStaminaInSeconds of 3, each refill
  // brings 10 points, up to 100.
  hero->Character()->SetStamina(std::min(stamina + 0.3f / config.refillStaminaInSeconds * 100, 100.0f));
  nextStaminaRefill = Clock::Now() + config.regenerationFrequency;
}

// ---- What fighting brings

bool StatusHandler::IsOwn(const Ref<PlayerData>& record) const {
  // Compares the characters behind the records. A missing record belongs to nobody, so a hit
  // without an attacker earns nothing as an attack.
  return record && hero && record->Character() == hero->Character();
}

void StatusHandler::OnPlayerTookDamage(const Hit& hit) {
  if (!collectEnergy) return;
  // The attacker's side is asked first, so a hero who hurts itself is paid for the attack and not
  // for the damage. A victim's gain is the same for every type of hit.
  if (!IsOwn(hit.attacker)) {
    if (IsOwn(hit.victim)) ModifyEnergy(energyConfig.damageReceivedValue);
    return;
  }
  switch (hit.type) {
    case DamageType::Headbutt:
      return ModifyEnergy(energyConfig.headbuttValue);
    case DamageType::LeftPunch:
    case DamageType::RightPunch:
      return ModifyEnergy(energyConfig.punchValue);
    case DamageType::LeftKick:
    case DamageType::RightKick:
      return ModifyEnergy(energyConfig.kickValue);
    case DamageType::ThrownObject:
      return ModifyEnergy(energyConfig.thrownObjectValue);
    default:
      return;
  }
}

void StatusHandler::OnPlayerKnockedOut(const Hit& hit) {
  if (!collectEnergy) return;
  // As with damage, the attacker's side goes first, and one knockout pays a hero once.
  if (IsOwn(hit.attacker))
    ModifyEnergy(energyConfig.knockOutValue);
  else if (IsOwn(hit.victim))
    ModifyEnergy(energyConfig.gotKnockedOutValue);
}

void StatusHandler::OnPlayerKilled(const Hit& hit) {
  if (collectEnergy && IsOwn(hit.attacker)) ModifyEnergy(energyConfig.killValue);
}

}  // namespace game

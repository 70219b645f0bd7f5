/*
 * Listens to damage, knock-outs, kills and football events, and starts slow motion on the effects
 * of heroes, thrown things and the ball. Settings come from the running mode's rules, except for
 * football, whose two sets are fields of the class. The handlers hand the two players to SlowMo,
 * which slows their heroes first and then, given a radius, other spawned effects near either.
 * Plain damage leaves a slow motion that already runs alone, while knock-outs, kills and goals
 * renew it.
 */
#include "match/presentation/slowmotion/GameplaySlowMotion.h"

#include "match/hero/Hero.h"
#include "match/hero/HeroComponentReferences.h"
#include "match/net/Headless.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/Players.h"
#include "match/presentation/slowmotion/SlowMotionEffect.h"
#include "match/rules/ModeManagerBase.h"
#include "match/rules/modes/football/BallTransform.h"
#include "match/rules/modes/football/FootballModeEvents.h"
#include "online/records/GameModeSettings.h"

namespace game {

REGISTER(GameplaySlowMotion);

namespace {

constexpr float kRadius = 2;  // around a fight, in which all slows down with it

const GameModeSettings* Rules() {
  // Null while no mode is running; the handlers that ask for the rules then leave at once.
  return ModeManagerBase::HasInstance() ? ModeManagerBase::Inst()->Settings().Get() : nullptr;
}

void Slow(const Ref<SlowMotionEffect>& effect, const SlowMotionSettings& settings, bool overrideCurrent = true) {
  // With overrideCurrent an effect that is already slow gets a second SlowMotion call, which can
  // extend its sustain and brings in the new time scale. A missing effect is passed over.
  if (effect && (overrideCurrent || !effect->InSlowMo())) effect->SlowMotion(settings);
}

void SlowWhatWasThrown(const Hit& hit, const SlowMotionSettings& settings) {
  // The thing is found by place, as the spawned effect nearest to the victim's breast; other
  // damage types slow nothing here.
  if (Hero* hero = HeroOf(hit.victim); hero && hit.type == DamageType::ThrownObject)
    Slow(GameplaySlowMotion::FindNearest(hero->BreastPosition()), settings);
}

}  // namespace

void GameplaySlowMotion::OnCreate() { EndsOnHeadless(this); }

void GameplaySlowMotion::OnFirstFrame() {
  ModeEventsBase::OnPlayerTookDamage->Add(this, &GameplaySlowMotion::OnPlayerTookDamage);
  ModeEventsBase::OnPlayerKnockedOut->Add(this, &GameplaySlowMotion::OnPlayerKnockedOut);
  ModeEventsBase::OnPlayerKilled->Add(this, &GameplaySlowMotion::OnPlayerKilled);
  FootballModeEvents::OnFootbalEvent->Add(this, &GameplaySlowMotion::OnFootbalEvent);
}

Ref<SlowMotionEffect> GameplaySlowMotion::Get(const Ref<PlayerData>& player) {
  Hero* hero = HeroOf(player);
  return hero ? hero->Refs->slowMotion : nullptr;
}

Ref<SlowMotionEffect> GameplaySlowMotion::FindNearest(Vector3 position) {
  return Nearest(*SlowMotionEffect::Spawned, position,
                 [](SlowMotionEffect& effect) { return std::optional(effect.GetTransform()->Position()); });
}

void GameplaySlowMotion::SlowMo(const Ref<PlayerData>& localPlayer, const Ref<PlayerData>& remotePlayer,
                                const SlowMotionSettings& localPlayerSettings, const SlowMotionSettings& othersSettings,
                                float radius, bool overrideCurrent) {
  Slow(Get(localPlayer), localPlayerSettings, overrideCurrent);
  Slow(Get(remotePlayer), othersSettings, overrideCurrent);
  // Goals pass 0 to slow the two players alone.
  if (radius <= 0.01f) return;
  for (SlowMotionEffect& effect : *SlowMotionEffect::Spawned) {
    // The two heroes were started just above, so they are normally skipped here, like all that is
    // already slow: overrideCurrent does not reach the surroundings. Effects without targets have
    // no place to measure from.
    if (effect.targets.IsEmpty() || effect.InSlowMo()) continue;
    auto isNear = [&](Hero* hero) {
      return hero && Distance(hero->BreastPosition(), effect.targets[0].trans->Position()) < radius;
    };
    // What is near both players takes the local player's settings, since he is tested first.
    if (isNear(HeroOf(localPlayer)))
      effect.SlowMotion(localPlayerSettings);
    else if (isNear(HeroOf(remotePlayer)))
      effect.SlowMotion(othersSettings);
  }
}

void GameplaySlowMotion::OnPlayerTookDamage(const Hit& hit) {
  const GameModeSettings* rules = Rules();
  // Only hits dealt by the local player count, and of damage types only those up to ThrownObject
  // in the enum's order.
  if (!rules || hit.type > DamageType::ThrownObject || !IsLocal(hit.attacker)) return;
  if (!HeroOf(hit.victim) || hit.victim->Character()->Health() <= 1) return;  // its knock-out follows
  bool isPowerful = IsFlagSet(hit.flags, DamageFlags::Critical | DamageFlags::PowerPunch);
  // A powerful hit falls back to the ordinary settings if the mode has its own switched off.
  const auto& chosen =
      isPowerful && rules->slowMoTookPowerDamage.enabled ? rules->slowMoTookPowerDamage : rules->slowMoTookDamage;
  if (chosen.enabled) SlowMo(hit.attacker, hit.victim, chosen, chosen, kRadius, false);
}

void GameplaySlowMotion::OnPlayerKnockedOut(const Hit& hit) {
  const GameModeSettings* rules = Rules();
  if (!rules || hit.type == DamageType::AgeDecay) return;
  // The victim's side is tested first: a local victim never reaches the attacker's branch, even
  // when slowMoKnockedOut is disabled.
  if (IsLocal(hit.victim)) {
    if (!rules->slowMoKnockedOut.enabled) return;
    SlowWhatWasThrown(hit, rules->slowMoKnockedOut);
    SlowMo(hit.victim, hit.attacker, rules->slowMoKnockedOut, rules->slowMoKnockedOut, kRadius, true);
  } else if (const auto& own = rules->slowMoKnockedSomeoneOutLocalPlayer; own.enabled && IsLocal(hit.attacker)) {
    SlowWhatWasThrown(hit, own);
    // Only the local player's settings are asked whether they are enabled; the remote ones just
    // shape how the victim is slowed.
    SlowMo(hit.attacker, hit.victim, own, rules->slowMoKnockedSomeoneOutRemotePlayer, kRadius, true);
  }
}

void GameplaySlowMotion::OnPlayerKilled(const Hit& hit) {
  const GameModeSettings* rules = Rules();
  if (!rules || hit.type == DamageType::AgeDecay) return;
  if (IsLocal(hit.victim)) {
    if (!rules->slowMoDie.enabled) return;
    SlowWhatWasThrown(hit, rules->slowMoDie);
    SlowMo(hit.victim, hit.attacker, rules->slowMoDie, rules->slowMoDie, kRadius, true);
  } else if (rules->slowMoKillLocalPlayer.enabled && IsLocal(hit.attacker)) {
    // A thrown thing goes with the victim's settings here, whereas a knock-out gives it the
    // attacker's.
    SlowWhatWasThrown(hit, rules->slowMoKillRemotePlayer);
    SlowMo(hit.attacker, hit.victim, rules->slowMoKillLocalPlayer, rules->slowMoKillRemotePlayer, kRadius, true);
  }
}

void GameplaySlowMotion::OnFootbalEvent(FootballEventType type, Ref<PlayerData> player) {
  Ref<SlowMotionEffect> ball =
      BallTransform::HasInstanceCheck() ? BallTransform::Inst()->Get<SlowMotionEffect>() : nullptr;
  // Without a ball, or with one that has no effect, the players are not slowed either.
  if (!ball) return;
  if (type == FootballEventType::Goal) {
    const SlowMotionSettings& freeze = footballGoalScoredSlowMotion;
    Slow(ball, freeze);
    // The local player is slowed whoever scored. A local scorer is passed only once, with none in
    // the second place, so that his effect is not started twice.
    SlowMo(LocalRecord(), IsLocal(player) ? nullptr : player, freeze, freeze, 0, true);
  } else if (type == FootballEventType::GoalInterception && IsLocal(player)) {
    Slow(ball, footballGoalInterceptSlowMotion);
    Slow(Get(player), footballGoalInterceptSlowMotion, false);
  }
}

}  // namespace game

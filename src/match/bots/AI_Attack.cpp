/*
 * Chases and hits a target, and carries it to a kill spot once it is down. SetTarget stores the
 * target, OnUpdate turns its health into a state, and SetState starts the coroutine for that
 * state: Attack follows and hits, Kill hands the body to Relocate. Both coroutines end by asking
 * for None, also when Target becomes null under them. Blows are button presses on the hero's
 * input, and nextHitTime spaces them, whether they come from Attack or from AggressiveMode.
 */
#include "match/bots/AI_Attack.h"

#include "foundation/time/TaskMaster.h"
#include "match/bots/AI_Controller.h"
#include "match/bots/AI_Movement.h"
#include "match/bots/AI_Relocate.h"
#include "match/bots/AI_WalkPoints.h"
#include "match/hero/AimDriver.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/net/InputState.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerBackendData.h"
#include "match/players/PlayerData.h"
#include "match/players/Teams.h"
#include "models/GD.h"

namespace game {

namespace {

bool IsTarget(Hero& hero) {
  return hero.Character()->HealthState() == HealthState::Healthy && !AimDriver::IgnoredHeroes->Contains(&hero);
}

}  // namespace

void AI_Attack::OnInitialize() {
  updateFrequency = 0.1;
  AimDriver::OnIgnoreChanged->Add(this, &AI_Attack::OnIgnoreChanged);
}

double AI_Attack::TimeSinceStateChanged() const { return Clock::Now() - stateChangeTimestamp; }

void AI_Attack::UpdateAttackTypes() {
  const auto& learnt = m_Manager->player->ragdollActions;
  // Weights are taken away here and not given back, so a move learnt after this call keeps its
  // weight of 0.
  if (!learnt.Contains(GD::RagdollActions::ACTION_JUMP_KICK)) AttackTypes.SetWeight(AttackType::JumpKick, 0);
  if (!learnt.Contains(GD::RagdollActions::ACTION_POWER_PUNCH)) AttackTypes.SetWeight(AttackType::PowerPunch, 0);
}

void AI_Attack::SetTarget(Hero* target, bool tryToKill) {
  // Going from one target to another skips this: a running Attack reads Target anew on each pass
  // and follows the new one without a restart.
  if (Target && !target) {
    m_Manager->Movement->SetFollowTarget(nullptr);
    m_Manager->Relocate->Relocate(nullptr, {});
  }
  Target = target;
  TryToKill = tryToKill;
  UpdateSoon();  // before its behaviour finds that it does nothing, and changes its mind
}

void AI_Attack::OnUpdate() {
  if (AggressiveMode) HitWhoeverIsNear();
  if (!Target) return;
  switch (Target->Character()->HealthState()) {
    case HealthState::Healthy:
      return SetState(AttackState::Attack);
    case HealthState::Unconscious:
      return SetState(TryToKill ? AttackState::Kill : AttackState::None);
    case HealthState::Dead:
      return SetState(AttackState::None);
  }
}

void AI_Attack::HitWhoeverIsNear() {
  bool areTeams = Teams::Dict->Count() > 1, punchAllowed = !Bot().Body->HoldsSomething();
  for (Hero& other : *Hero::Spawned) {
    if (&other == &Bot() || !IsTarget(other) || (areTeams && IsInOwnTeam(other))) continue;
    if (TryAttackTarget(other.Body->Breast.Position(), punchAllowed)) return;
  }
}

// True means in reach and due, not that a button went down: a headbutt with no ground ahead and no
// punch allowed presses nothing, yet costs the pause. Lengths are compared squared, so 1.9 becomes
// 3.61, and a target at exactly 1.9 is too far.
bool AI_Attack::TryAttackTarget(Vector3 place, bool punchAllowed) {
  constexpr float kReach = 1.9f;
  if (Clock::Now() < nextHitTime || LengthSquared(place - Breast()) >= kReach * kReach) return false;
  const AttackType type = punchAllowed ? AttackTypes.Drop() : AttackType::Headbutt;
  const bool isLeap = type == AttackType::Headbutt || type == AttackType::JumpKick;
  if (!isLeap || m_Manager->Movement->CanLeap(place - Breast()))
    Press(type);
  else if (punchAllowed)
    Press(AttackType::Punch);
  RandomValue& pause = m_Manager->settings->attackFrequency;
  nextHitTime = Clock::Now() + pause.Value();
  pause.Refresh();
  return true;
}

void AI_Attack::Press(AttackType type) {
  InputState& input = *Bot().Input;
  // Punch and power punch share a button and differ by how long it is pressed, 0.05 against 0.5.
  switch (type) {
    case AttackType::Punch:
      return input.Hit.Press(0.05f);
    case AttackType::Headbutt:
      return input.Dive.Press(0.05f);
    case AttackType::PowerPunch:
      return input.Hit.Press(0.5f);
    case AttackType::JumpKick:
      input.Jump.Press(0.25f);
      TaskMaster::AddDelayed({&Bot(), [&input] { input.Hit.Press(0.1f); }}, 0.2);
  }
}

void AI_Attack::SetState(AttackState state) {
  // OnUpdate asks for the same state ten times a second; without this return each call would
  // restart the coroutine.
  if (state == m_State) return;
  m_State = state;
  stateChangeTimestamp = Clock::Now();
  m_Current.Stop();
  // Relocate and the follow target are cleared if they still point at this target, so orders for
  // something else stay; the destination goes in either case. Target is emptied last, as the
  // comparisons need it.
  if (state == AttackState::None && Target) {
    Ref<Component> breast = Target->Body->Breast.controller;
    AI_Movement& movement = *m_Manager->Movement;
    if (m_Manager->Relocate->Target == breast) m_Manager->Relocate->Relocate(nullptr, {});
    if (movement.FollowTarget() == Target->Body->Breast.trans) movement.SetFollowTarget(nullptr);
    movement.UnsetDestination();
    Target = nullptr;
  }
  if (m_Manager->hero) Bot().Input->Lift.Set(false);
  if (state == AttackState::Attack) m_Current.Start(Attack());
  if (state == AttackState::Kill) m_Current.Start(Kill());
}

Routine AI_Attack::Attack() {
  constexpr double kPatience = 1;  // s, with a target that no way leads to, as one high in the air
  AI_Movement& movement = *m_Manager->Movement;
  for (; Target; co_await Seconds(0.1)) {
    movement.SetFollowTarget(Target->Body->Breast.trans.Get());
    // StuckTimeElapsed is -1 without a destination, so a bot that has arrived beside its target
    // doesn't lose patience.
    if (!movement.Agent.HasPath() && movement.StuckTimeElapsed() > kPatience) break;
    TryAttackTarget(Target->Body->Breast.Position(), true);
  }
  SetState(AttackState::None);
}

Routine AI_Attack::Kill() {
  while (Target) {
    const WalkPoint* spot =
        WalkPoint::FindNearest(WalkPoint::Filtered(WalkTargetType::KillSpot), Bot().Body->Middle.Position());
    if (!spot) break;
    AI_Relocate& relocate = *m_Manager->Relocate;
    Ref<Component> load = Target->Body->Breast.controller;
    // The wait below ends when Relocate has dropped this load or taken another. If the target is
    // still set half a second later, the nearest spot is sought again from where the bot then
    // stands.
    relocate.Relocate(load.Get(), spot->position);
    while (Target && relocate.Target && relocate.Target == load) co_await Seconds(0.1);
    co_await Seconds(0.5);
  }
  SetState(AttackState::None);
}

// Whoever attacks it comes first, then people, then anybody.
Ref<Hero> AI_Attack::FindEnemyToAttack() {
  List<Ref<Hero>> aggressors, people, all;
  for (Hero& other : *Hero::Spawned) {
    if (Target == &other || IsInOwnTeam(other) || !IsTarget(other) || !other.Character()->HasData()) continue;
    all.Add(&other);
    Ref<PlayerData> record = other.Character()->Data();
    Ref<AI_Controller> bot = record->GetObject()->Get<AI_Controller>();
    if (bot && bot->Attack->Target == m_Manager->hero) aggressors.Add(&other);
    if (!record->Backend()->IsAI()) people.Add(&other);
  }
  const AI_Settings& settings = *m_Manager->settings;
  // A failed chance falls through to the next list, and the last one holds aggressors and people
  // too, so they can still be drawn there.
  if (!aggressors.IsEmpty() && Tools::RandomChance(settings.pickAgressorAsAttackTargetChance))
    return Tools::RandomElement(aggressors);
  if (!people.IsEmpty() && Tools::RandomChance(settings.pickPlayerAsAttackTargetChance))
    return Tools::RandomElement(people);
  return Tools::RandomElement(all);
}

// A bot takes a moment to notice that somebody can't be seen any more.
void AI_Attack::OnIgnoreChanged(Hero* hero, bool isIgnored) {
  if (!isIgnored || Target != hero) return;
  auto notice = [this, hidden = Ref(hero)] {
    // By now the bot may have another target, or the hero may be visible again, so both are
    // checked once more.
    if (hidden && Target == hidden && AimDriver::IgnoredHeroes->Contains(hidden)) Target = nullptr;
  };
  TaskMaster::AddDelayed({this, notice}, Random::Float(0.2f, 1.3f));
}

}  // namespace game

/*
 * Drives a bot that carries chickens to its team's pen. Idle decides what to do, with three extra
 * choices for hard bots, and hands over to hunting, attacking, reviving or a random action. The
 * hunt picks a chicken and leaves the fetching and carrying to the bot's Relocate, then watches
 * whether that still has a target. Both states look for enemy carriers nearby, so a hunt can turn
 * into an attack until the bot has lifted its chicken.
 */
#include "match/bots/chicken/AI_ChickenBehaviour.h"

#include "foundation/core/Tools.h"
#include "match/bots/AI_Attack.h"
#include "match/bots/AI_Controller.h"
#include "match/bots/AI_Relocate.h"
#include "match/hero/AimDriver.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "match/players/Teams.h"
#include "match/rules/ModeManagerBase.h"
#include "match/rules/modes/chicken/ChickenArenaBase.h"
#include "match/rules/modes/chicken/ChickenObject.h"

namespace game {

namespace {

Ref<ChickenArenaBase> HomeOf(const AI_Controller& bot) { return ChickenArenaBase::FindByOwner(bot.player->TeamID()); }

// A chicken with owner 0 passes as well, since just the bot's own team is ruled out.
bool IsToBeHad(const ChickenObject& chicken, const AI_Controller& bot) {
  return !chicken.LiftedBy.CurrentlyPickedUpBy && chicken.OwnerId() != bot.player->TeamID();
}

}  // namespace

void AI_ChickenBehaviour::OnInitialize() {
  AI_Behaviour::OnInitialize();
  m_Manager->Attack->AggressiveMode = true;
}

// ---- Deciding

AI_Chicken_Idle::AI_Chicken_Idle(AI_ChickenBehaviour& behaviour) : AI_State(behaviour), m_Chicken(behaviour) {}

void AI_Chicken_Idle::Update() {
  AI_Controller& own = Manager();
  if (own.hero->Character()->HealthState() == HealthState::Unconscious) return m_Chicken.SetState(&m_Chicken.revive);
  if (Tools::RandomChance(own.settings->randomActionChance)) return m_Chicken.SetState(&m_Chicken.randomAction);
  // The order is the priority, and the first that starts ends the turn. When none does, a hard bot
  // goes on like the others.
  if (own.Difficulty() == Difficulty::Hard && (TryRaidLeader() || TryDefend() || TrySteal())) return;
  // Measured from the bot itself here, while the raid and the theft measure from the place of the
  // loot.
  if (TryChaseCarrier() || m_Chicken.hunt.TryStart(own.hero->Body->Anchor.Position())) return;
  if (!m_Chicken.attacking.TryStart(false)) m_Chicken.SetState(&m_Chicken.randomAction);
}

bool AI_Chicken_Idle::TryRaidLeader() {
  const Team* leader = ModeManagerBase::Inst()->GetHighestScoredTeam();
  // The limit is a little under 2, so that a float sum just short of 2 still counts as two points.
  if (!leader || Teams::GetID(leader) == Manager().player->TeamID() || leader->GetTotalScore() < 1.999f) return false;
  Ref<ChickenArenaBase> pen = ChickenArenaBase::FindByOwner(Teams::GetID(leader));
  // The pen is just the centre of the search: the hunt takes the nearest chicken to it that can be
  // had, even if that lies outside.
  return pen && m_Chicken.hunt.TryStart(pen->GetTransform()->Position());
}

bool AI_Chicken_Idle::TryDefend() {
  Ref<ChickenArenaBase> home = HomeOf(Manager());
  if (!home) return false;
  auto intruders = List<Ref<Hero>>::Empty();
  // An intruder must be healthy, less than 5 from the pen's position and less than 10 from the
  // bot, so a bot far from home doesn't turn back for him.
  for (Hero& hero : *Hero::Spawned) {
    const Vector3 place = hero.Body->Anchor.Position();
    if (IsFoe(hero) && hero.Character()->HealthState() == HealthState::Healthy &&
        Length(place - home->GetTransform()->Position()) < 5 &&
        Length(place - Manager().hero->Body->Anchor.Position()) < 10)
      intruders.Add(&hero);
  }
  return TryAttackAny(intruders);
}

bool AI_Chicken_Idle::TrySteal() {
  auto loot = List<Vector3>::Empty();
  for (ChickenObject& chicken : *ChickenObject::Spawned)
    if (chicken.OwnerId() != 0 && IsToBeHad(chicken, Manager())) loot.Add(chicken.GetTransform()->Position());
  // The position of a random chicken goes in, and FindChicken finds the one lying there at
  // distance 0. The choice is therefore spread over the loot instead of falling on the nearest.
  return !loot.IsEmpty() && m_Chicken.hunt.TryStart(Tools::RandomElement(loot));
}

// Also called from the hunt's Update, where true means that an attack has taken over.
bool AI_Chicken_Idle::TryChaseCarrier() {
  auto carriers = List<Ref<Hero>>::Empty();
  for (ChickenObject& chicken : *ChickenObject::Spawned) {
    Ref<Hero> carrier = chicken.LiftedBy.CurrentlyPickedUpBy;
    if (carrier && IsFoe(*carrier) &&
        Length(carrier->Body->Breast.Position() - Manager().hero->Body->Breast.Position()) < 5)
      carriers.Add(carrier);
  }
  return TryAttackAny(carriers);
}

bool AI_Chicken_Idle::IsFoe(Hero& hero) const {
  return hero.Character()->TeamID() != Manager().player->TeamID() && !AimDriver::IgnoredHeroes->Contains(&hero);
}

bool AI_Chicken_Idle::TryAttackAny(const List<Ref<Hero>>& heroes) {
  // The check for an empty list comes first, since there is no element to draw from one.
  return !heroes.IsEmpty() && m_Chicken.attacking.TryStart(Tools::RandomElement(heroes), false);
}

// ---- Hunting

AI_Chicken_Hunt::AI_Chicken_Hunt(AI_ChickenBehaviour& behaviour) : AI_State(behaviour), m_Chicken(behaviour) {}

bool AI_Chicken_Hunt::TryStart(Vector3 position) {
  Ref<ChickenObject> chicken = FindChicken(position);
  // Both are checked before the state changes, so a failed start leaves the bot as it was. Hunt
  // relies on the pen being there and doesn't look again.
  if (!chicken || !HomeOf(Manager())) return false;
  Hunt(chicken);
  return true;
}

Ref<ChickenObject> AI_Chicken_Hunt::FindChicken(Vector3 position) const {
  auto distance = [&](const ChickenObject& chicken) {
    return LengthSquared(chicken.GetTransform()->Position() - position);
  };
  Ref<ChickenObject> nearest;
  // Distance is taken from the given position, not from the bot. Chickens that are being carried
  // or belong to the bot's team are skipped.
  for (ChickenObject& chicken : *ChickenObject::Spawned)
    if (IsToBeHad(chicken, Manager()) && (!nearest || distance(chicken) < distance(*nearest))) nearest = &chicken;
  return nearest;
}

void AI_Chicken_Hunt::Hunt(Ref<ChickenObject> chicken) {
  if (!chicken) {
    Log::Error("Chicken is null, unable to start hunting");
    return Leave();
  }
  // Entered before target is set, because Finish clears it and breaks off the relocation.
  Enter();
  target = chicken;
  Manager().Relocate->Relocate(chicken->Get<InteractableObject>().Get(), HomeOf(Manager())->GetTransform()->Position());
}

void AI_Chicken_Hunt::Update() {
  Ref<Hero> carrier = target ? target->LiftedBy.CurrentlyPickedUpBy : nullptr;
  // While nobody carries the target, a foe with a chicken close by is worth more. Once the bot has
  // lifted it, carrier is its own hero and this is skipped.
  if (!carrier && m_Chicken.idle.TryChaseCarrier()) return;
  // Ends when somebody else has picked the chicken up, or when Relocate has no target any more. A
  // bot that carries it itself goes on.
  if ((carrier && carrier != Manager().hero) || !Manager().Relocate->Target) Leave();
}

void AI_Chicken_Hunt::Finish() {
  target = nullptr;
  Manager().Relocate->Break();
}

}  // namespace game

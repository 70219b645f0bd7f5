/*
 * Drives a bot in the brawl mode. Idle picks the next state in a fixed order: revive when
 * unconscious, now and then a random action, then points within reach, then an attack. Events cut
 * into this from outside: a knocked out enemy can start an attack, a point that appears can start
 * collecting, and the bot's own score sets how likely it is to run to a safe spot. The states
 * share the bot's Movement, so collecting gives up its destination when it finishes.
 */
#include "match/bots/brawl/AI_BrawlBehaviour.h"

#include "foundation/core/Tools.h"
#include "match/bots/AI_Attack.h"
#include "match/bots/AI_Controller.h"
#include "match/bots/AI_Movement.h"
#include "match/hero/AimDriver.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "match/rules/ModeManagerBase.h"
#include "match/rules/modes/brawl/BrawlModeEvents.h"
#include "match/rules/modes/brawl/BrawlPointObject.h"

namespace game {

void AI_BrawlBehaviour::OnInitialize() {
  AI_Behaviour::OnInitialize();
  m_Manager->Attack->AggressiveMode = true;
  ModeEventsBase::OnPlayerKnockedOut->Add(this, &AI_BrawlBehaviour::OnPlayerKnockedOut);
  ModeEventsBase::OnPlayerScoreChange->Add(this, &AI_BrawlBehaviour::OnPlayerScoreChange);
}

void AI_BrawlBehaviour::OnPlayerScoreChange(PlayerData* player, float score, float) {
  if (m_Manager->player != player) return;
  float target = ModeManagerBase::Inst()->MaxTeamScore();
  // The higher threshold must be tested first, since a score above it passes both. With a target
  // of 10, a score of 8 gives 1, 6 gives 0.7, and exactly 5 removes the override; a score that
  // falls again lowers the chance too.
  runToSafeSpot.overrideRunChance = score > 0.7f * target   ? std::optional(1.0f)
                                    : score > 0.5f * target ? std::optional(0.7f)
                                                            : std::nullopt;
}

// One of them goes and finishes him off.
void AI_BrawlBehaviour::OnPlayerKnockedOut(const Hit& hit) {
  Ref<NetworkCharacter> fallen = hit.victim->Character();
  // The random roll lets a bot pass up the chance now and then, more often with a higher
  // randomActionChance.
  if (!fallen || !m_Manager->IsHealthy() || hit.victim->TeamID() == m_Manager->player->TeamID() ||
      Tools::RandomChance(m_Manager->settings->randomActionChance) ||
      AimDriver::IgnoredHeroes->Contains(fallen->Hero()))
    return;
  // The event reaches each bot's behaviour, so a hero whom some bot already targets, this one
  // included, is left to that bot.
  for (AI_Controller& bot : *AI_Controller::Spawned)
    if (bot.Attack->Target == fallen->Hero()) return;
  attacking.TryStart(fallen->Hero(), true);
}

AI_Brawl_Idle::AI_Brawl_Idle(AI_BrawlBehaviour& behaviour) : AI_State(behaviour), m_Brawl(behaviour) {}

void AI_Brawl_Idle::Update() {
  int random = Manager().settings->randomActionChance;
  if (Manager().hero->Character()->HealthState() == HealthState::Unconscious) return m_Brawl.SetState(&m_Brawl.revive);
  if (Tools::RandomChance(random)) return m_Brawl.SetState(&m_Brawl.randomAction);
  if (m_Brawl.collectPoints.TryCollectPoints(m_Brawl.collectPoints.FindNearest())) return;
  // This is a second roll, independent of the one above. A random action is also the fallback when
  // no attack can start.
  if (!m_Brawl.attacking.TryStart(!Tools::RandomChance(random))) m_Brawl.SetState(&m_Brawl.randomAction);
}

// ---- Points

AI_Brawl_CollectPoints::AI_Brawl_CollectPoints(AI_Behaviour& behaviour) : AI_State(behaviour) {
  // Subscribed from construction on, not just while collecting, so a new point can pull the bot
  // out of another state.
  BrawlModeEvents::OnPointActivityChanged->Add(this, &AI_Brawl_CollectPoints::OnPointActivityChanged);
}

BrawlPointObject* AI_Brawl_CollectPoints::FindNearest() const {
  if (!Manager().hero) return nullptr;
  Vector3 own = Manager().hero->Body->Pelvis.Position();
  BrawlPointObject* nearest = nullptr;
  // Squared lengths are enough for comparing; of two equally near points the first stays.
  for (BrawlPointObject& point : *BrawlPointObject::ActivePoints)
    if (!nearest || LengthSquared(point.WorldPosition() - own) < LengthSquared(nearest->WorldPosition() - own))
      nearest = &point;
  return nearest;
}

bool AI_Brawl_CollectPoints::TryCollectPoints(BrawlPointObject* point) {
  constexpr float kReach = 15;
  // FindNearest returns null for a bot without a hero, so the null check on the point also covers
  // the hero used here.
  if (!point || LengthSquared(point->WorldPosition() - Manager().hero->Body->Pelvis.Position()) > kReach * kReach)
    return false;
  // Entering comes before the two assignments, because Finish clears both target and destination,
  // and a change of state that runs it would undo them.
  Enter();
  target = point;
  Manager().Movement->SetDestination(point->WorldPosition());
  return true;
}

void AI_Brawl_CollectPoints::Update() {
  // The destination is gone once the walk has ended or somebody else has unset it. Then the
  // nearest active point within reach follows, else the state ends.
  if (!Manager().Movement->HasDestination && !TryCollectPoints(FindNearest())) Leave();
}

void AI_Brawl_CollectPoints::Finish() {
  target = nullptr;
  Manager().Movement->UnsetDestination();
}

// For a new point this just enters the state without a target; Update then picks the nearest once
// there is no destination, or leaves if that is too far off. When the bot's own target changes,
// the next point is chosen at once.
void AI_Brawl_CollectPoints::OnPointActivityChanged(BrawlPointObject* point) {
  if (!Manager().IsHealthy()) return;  // points can wait
  if (point->IsActive() && !target)
    Enter();
  else if (target == point && !TryCollectPoints(FindNearest()))
    Leave();
}

}  // namespace game

/*
 * Drives a bot in the crown mode. Idle tries a free crown first, then running with one the bot
 * wears, then fighting, where a hard bot goes for an enemy wearer before anybody else. Fetching
 * depends on the destination lying close below a free crown: its Update compares the two to notice
 * that the crown was taken or has moved. A change of owner is also heard in other states and can
 * make the bot decide anew at once.
 */
#include "match/bots/crown/AI_CrownBehaviour.h"

#include "engine/navigation/Navigation.h"
#include "engine/physics/Physics.h"
#include "foundation/core/Tools.h"
#include "match/bots/AI_Attack.h"
#include "match/bots/AI_Controller.h"
#include "match/bots/AI_Movement.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Constants.h"
#include "match/hero/Hero.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "match/rules/modes/crown/CrownModeEvents.h"
#include "match/rules/modes/crown/CrownObject.h"

namespace game {

namespace {

// Beside the ground below the crown, unless no way ends there.
Vector3 GoalFor(Vector3 crown) {
  // Looks for ground up to 4 below the crown. Without any, the goal is the place 1 below it.
  RayHit hit;
  if (!Physics::Ray(crown, -Vector3::Up(), 4, Constants::Layers->ENVIRONMENT_SHIFTED, &hit))
    return crown - Vector3::Up();
  // Shifted by 0.5 on each axis, which is 0.71 away on the plane. That has to stay under the
  // distance of 1 that IsCrownAtDestination allows, or the walk would end as soon as it began:
  // 0.25 + 0.25 = 0.5.
  Vector3 beside = hit.point + Vector3(0.5f), onMesh;
  return Navigation::Nearest(beside, 0.6f, -1, onMesh) ? beside : hit.point;
}

}  // namespace

void AI_CrownBehaviour::OnInitialize() {
  AI_Behaviour::OnInitialize();
  m_Manager->Attack->AggressiveMode = true;
}

AI_Crown_Idle::AI_Crown_Idle(AI_CrownBehaviour& behaviour) : AI_State(behaviour), m_Crown(behaviour) {}

void AI_Crown_Idle::Update() {
  int random = Manager().settings->randomActionChance;
  if (Manager().hero->Character()->HealthState() == HealthState::Unconscious) return m_Crown.SetState(&m_Crown.revive);
  if (Tools::RandomChance(random)) return m_Crown.SetState(&m_Crown.randomAction);
  // A free crown comes before keeping one, so with several crowns about a wearer still goes for
  // the next.
  if (m_Crown.moveTowards.TryStart() || m_Crown.keep.TryStart()) return;
  if (Manager().Difficulty() == Difficulty::Hard && TryAttackWearer()) return;
  if (!m_Crown.attacking.TryStart(!Tools::RandomChance(random))) m_Crown.SetState(&m_Crown.randomAction);
}

bool AI_Crown_Idle::TryAttackWearer() {
  for (CrownObject& crown : *CrownObject::Spawned) {
    Ref<PlayerData> wearer = PlayerData::Find(crown.OwnerId());
    // The first crown on an enemy with a character decides; if that attack can't start, other
    // wearers aren't tried and Update goes on to an ordinary attack.
    if (wearer && wearer->HasCharacter() && wearer->TeamID() != Manager().player->TeamID())
      return m_Crown.attacking.TryStart(wearer->Character()->Hero(), false);
  }
  return false;
}

// ---- Fetching it

AI_Crown_MoveTowards::AI_Crown_MoveTowards(AI_Behaviour& behaviour) : AI_State(behaviour) {
  // Subscribed for as long as the state object is in use, so the handler also runs while the bot
  // is doing something else.
  CrownModeEvents::OnCrownOwnerChanged->Add(this, &AI_Crown_MoveTowards::OnCrownOwnerChanged);
}

bool AI_Crown_MoveTowards::TryStart() {
  constexpr float kArriveRadius = 0.2f;  // the goal lies beside the crown: who stops short of it doesn't touch that
  auto free = List<Vector3>::Empty();
  for (CrownObject& crown : *CrownObject::Spawned)
    if (crown.OwnerId() == 0) free.Add(crown.GetTransform()->Position());
  if (free.IsEmpty()) return false;
  // A random free crown, not the nearest.
  Manager().Movement->SetDestination(GoalFor(Tools::RandomElement(free)), kArriveRadius);
  Enter();
  return true;
}

void AI_Crown_MoveTowards::Update() {
  // A missing destination means that the walk is over or was called off. The second test catches a
  // crown that somebody took on the way.
  if (!Manager().Movement->HasDestination || !IsCrownAtDestination()) Leave();
}

bool AI_Crown_MoveTowards::IsCrownAtDestination() const {
  return Tools::Exists(*CrownObject::Spawned, [&](const CrownObject& crown) {
    // Height is left out, because the goal lies near the ground and the crown above it. Any free
    // crown within 1 will do, not just the one that was chosen.
    Vector3 way = crown.GetTransform()->Position() - Manager().Movement->Destination;
    return crown.OwnerId() == 0 && way.x * way.x + way.z * way.z < 1;
  });
}

// In whatever state the bot is.
void AI_Crown_MoveTowards::OnCrownOwnerChanged(Ref<PlayerData> owner, Ref<PlayerData>, CrownObject* crown) {
  AI_Controller& own = Manager();
  if (!own.hero || own.hero->IsEnding()) return;
  // The 5 is compared with a squared length, so near means within about 2.2.
  bool fellNear = !owner && LengthSquared(crown->GetTransform()->Position() - own.hero->Body->Pelvis.Position()) < 5;
  // Three cases end what the bot is doing: it got the crown itself and should now keep it, one
  // fell close by, or the crown it was walking to is no longer free there. The last counts just in
  // this state, as the destination means something else in others.
  if (owner == own.player || fellNear || (Behaviour.State() == this && !IsCrownAtDestination())) Leave();
}

// ---- Keeping it

AI_Crown_Keep::AI_Crown_Keep(AI_CrownBehaviour& behaviour) : AI_State(behaviour), m_Crown(behaviour) {}

bool AI_Crown_Keep::TryStart() {
  // TryToRun comes before Enter, so that this state and not runToSafeSpot is the one in charge
  // while the bot runs.
  if (!CrownObject::IsWornBy(Manager().player) || !m_Crown.runToSafeSpot.TryToRun()) return false;
  Enter();
  return true;
}

void AI_Crown_Keep::Update() {
  if (!CrownObject::IsWornBy(Manager().player)) return Leave();
  // Nothing is decided on the way; the choice between a fight and the next spot comes when the
  // destination is gone.
  if (Manager().Movement->HasDestination) return;
  if (Tools::RandomChance(Manager().settings->randomActionChance) && m_Crown.attacking.TryStart(false)) return;
  // The result isn't needed: if no spot was found there is still no destination, and the next
  // Update tries again.
  m_Crown.runToSafeSpot.TryToRun();
}

}  // namespace game

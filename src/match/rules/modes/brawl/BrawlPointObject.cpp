/*
 * Carries a point through its cycle from idle to lying in the arena and back. On the host Activate
 * and Withdraw change the synced flag; clients follow through its hook, and both sides end in
 * OnActiveChanged, which keeps ActivePoints and raises the mode's event. A hero who enters the
 * host's trigger scores and sends the point back to idle, where TryFindIdle finds it.
 */
#include "match/rules/modes/brawl/BrawlPointObject.h"

#include "engine/world/Clock.h"
#include "engine/world/Object.h"
#include "match/hero/Hero.h"
#include "match/net/Hook.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "match/rules/Hero_VolumeTrigger.h"
#include "match/rules/ModeManagerBase.h"
#include "match/rules/modes/brawl/BrawlModeEvents.h"

namespace game {

REGISTER(BrawlPointObject);

void BrawlPointObject::OnCreate() {
  // Clients destroy their trigger, so the host alone decides who took a point.
  heroVolume = Get<Hero_VolumeTrigger>();
  if (net::NetworkServer::IsActive())
    heroVolume->OnEnter.Add(this, &BrawlPointObject::OnHeroEntered);
  else
    Destroy(heroVolume);
  NetworkObject::OnCreate();
}

void BrawlPointObject::OnDestroying() {
  NetworkObject::OnDestroying();
  ActivePoints->Remove(this);
}

Ref<BrawlPointObject> BrawlPointObject::TryFindIdle() {
  for (BrawlPointObject& point : *Spawned)
    if (!point.IsActive()) return &point;
  return {};
}

double BrawlPointObject::TimeElapsedSinceActiveChanged() const { return Clock::Now() - activeChangeTimestamp; }

void BrawlPointObject::Activate(Vector3 fromPos, Vector3 toPos) {
  if (!net::HostOnly()) return;
  // Must come before SetIsActive, which moves the transform to worldPosition at once.
  worldPosition = toPos;
  SetIsActive(true);
  RpcSpawnFX(fromPos);
}

void BrawlPointObject::Withdraw(uint8_t controllerId) {
  if (!net::HostOnly()) return;
  SetIsActive(false);
  RpcClaimFX(controllerId);
}

void BrawlPointObject::SetIsActive(bool value) {
  // An unchanged value ends here, so it neither restarts the lifetime nor raises the event again.
  if (value == m_IsActive || Hook::AssignError()) return;
  m_IsActive = value;
  OnActiveChanged();
}

void BrawlPointObject::OnActiveChangeHook(bool value) {
  Hook::Apply([&] { SetIsActive(value); });
}

void BrawlPointObject::OnActiveChanged() {
  if (net::NetworkServer::IsActive()) {
    // An Arm left over from an earlier activation would open the trigger too soon for this one.
    Stop(m_Arming);
    if (m_IsActive)
      m_Arming = Start(Arm());
    else
      heroVolume->SetEnabled(false);
  }
  activeChangeTimestamp = Clock::Now();
  ActivePoints->Remove(this);
  if (m_IsActive) {
    GetTransform()->SetPosition(worldPosition);  // sounds come from there
    ActivePoints->Add(this);
  }
  BrawlModeEvents::RaiseOnPointActivityChanged(this);
}

Routine BrawlPointObject::Arm() {
  co_await Seconds(1.5);
  heroVolume->SetEnabled(m_IsActive);
}

void BrawlPointObject::OnHeroEntered(Hero* hero) {
  if (ModeManagerBase::HasInstance() && ModeManagerBase::Inst()->MatchStatus() == MatchStatus::Finished) return;
  Ref<PlayerData> record = hero->Character()->Data();
  // When two heroes enter together, the first has already cleared m_IsActive, so the second scores
  // nothing.
  if (!m_IsActive || !record || record->IsIgnored() || hero->Character()->HealthState() != HealthState::Healthy) return;
  record->SetScore(record->Score() + ScoreValue);
  Withdraw(record->ControllerID());
}

}  // namespace game

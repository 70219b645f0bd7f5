/*
 * Gives energy to a hero who enters the volume and shows the change on the other peers. The server
 * detects the entry and Claim turns the object inactive; on clients the sync hooks run the same
 * setters inside Hook::Apply, so look, sound and event follow one path.
 */
#include "match/rules/arena/powerups/PowerUpObject.h"

#include "match/hero/Hero.h"
#include "match/hero/StatusHandler.h"
#include "match/net/Hook.h"
#include "match/rules/Hero_VolumeTrigger.h"
#include "ui/core/TweenPlayer.h"

namespace game {

REGISTER(PowerUpObject);

using net::NetworkServer;

namespace {

bool IsUnseen() { return NetworkServer::IsActive() && NetworkServer::IsHeadless(); }

}  // namespace

void PowerUpObject::OnCreate() {
  NetworkObject::OnCreate();
  volumeTrigger = Get<Hero_VolumeTrigger>();
}

void PowerUpObject::OnFirstFrame() {
  if (IsUnseen() && startTween) Destroy(startTween->GetObject());
  if (!NetworkServer::IsActive()) return Destroy(volumeTrigger);
  // The state may have been set before the first frame, so the volume takes it over here.
  volumeTrigger->SetEnabled(m_isActive);
  volumeTrigger->OnEnter.Add(this, &PowerUpObject::Claim);
}

void PowerUpObject::Claim(Hero* hero) {
  SetIsActive(false);
  hero->Status->ModifyEnergy(energyReward.Random());
}

void PowerUpObject::SetIsActive(bool value) {
  // An unchanged value leaves before the timestamp is written, so setting it twice doesn't prolong
  // the wait for a respawn.
  if (Hook::AssignError() || value == m_isActive) return;
  m_isActive = value;
  LastActiveChangeTimestamp = Clock::Now();
  if (NetworkServer::IsActive()) {
    volumeTrigger->InsideVolume.Clear();  // the second of two who came at once was noted after it had been taken
    volumeTrigger->SetEnabled(value);
  }
  if (!IsUnseen()) Show();
  OnActiveStateChanged.RaiseGuarded(this);
}

void PowerUpObject::Show() {
  if (Ref<TweenPlayer> former = m_isActive ? endTween : startTween) former->Pause();
  if (Ref<TweenPlayer> next = m_isActive ? startTween : endTween) next->Restart();
  if (!m_isActive) onClaimedSfx.Play(m_position);
}

void PowerUpObject::SetPosition(Vector3 value) {
  // NaN differs even from itself and would pass the comparison, hence the separate test for finite
  // values.
  if (Hook::AssignError() || value == m_position.Get() || !IsFinite(value)) return;
  m_position = value;
  GetTransform()->SetPosition(value);
}

void PowerUpObject::OnIsActiveSync(bool value) {
  Hook::Apply([&] { SetIsActive(value); });
}
void PowerUpObject::OnPositionSync(Vector3 value) {
  Hook::Apply([&] { SetPosition(value); });
}

}  // namespace game

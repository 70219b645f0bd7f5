#include "match/rules/Hero_VolumeTrigger.h"

#include "engine/world/Clock.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "net/NetworkServer.h"

namespace game {

REGISTER(Hero_VolumeTrigger);
REGISTER(Hero_VolumeTriggerKadraAction);

void Hero_VolumeTrigger::OnCreate() { Hero::OnDestroyed->Add(this, &Hero_VolumeTrigger::Forget); }

bool Hero_VolumeTrigger::IsInside(const Hero& hero) const {
  return hero.Body->Pelvis.trans && IsInside(hero.Body->Pelvis.Position());
}
bool Hero_VolumeTrigger::IsInside(const Hero& hero, float radius, float thickness) const {
  return hero.Body->Pelvis.trans && IsInside(hero.Body->Pelvis.Position(), radius, thickness);
}

void Hero_VolumeTrigger::OnEachFrame() {
  if (!net::NetworkServer::IsActive() || m_NextCheckTime > Clock::Now()) return;
  m_NextCheckTime = Clock::Now() + 1.0 / updateFrequency;
  OnUpdate();
}

void Hero_VolumeTrigger::OnUpdate() {
  CheckOnStay();
  CheckOnEnter();
}

void Hero_VolumeTrigger::CheckOnStay() {
  if (InsideVolume.IsEmpty()) return;
  Registry<Hero> leaving;  // after all others have been told that they stay
  for (Hero& hero : InsideVolume)
    if (IsInside(hero, 0, onStayVolumeThickness))
      OnVolumeStay(&hero);
    else
      leaving.Add(&hero);
  for (Hero& hero : leaving) {
    InsideVolume.Remove(&hero);
    OnVolumeExit(&hero);
  }
}

void Hero_VolumeTrigger::CheckOnEnter() {
  for (Hero& hero : *Hero::Spawned) {
    if (!IsInside(hero) || InsideVolume.Contains(&hero)) continue;
    InsideVolume.Add(&hero);
    OnVolumeEnter(&hero);
  }
}

void Hero_VolumeTriggerKadraAction::OnCreate() {
  Ref<Hero_VolumeTrigger> trigger = Get<Hero_VolumeTrigger>();
  auto pass = [this](bool isWanted, Event<Hero*>& event, WiredEvent& wired) {
    if (isWanted) event.Add(this, [&wired](Hero*) { Guard("a wired event", [&] { wired.Raise(); }); });
  };
  pass(onEnter, trigger->OnEnter, onEnterEvent);
  pass(onStay, trigger->OnStay, onStayEvent);
  pass(onExit, trigger->OnExit, onExitEvent);
}

}  // namespace game

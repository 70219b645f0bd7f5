/*
 * Tracks heroes in a volume and relays its enter, stay and exit events to wired scene events.
 */
#include "match/rules/Hero_VolumeTrigger.h"

#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"

namespace game {

REGISTER(Hero_VolumeTrigger);
REGISTER(Hero_VolumeTriggerKadraAction);

Ref<Transform> PresenceOf(const Hero& hero) { return hero.Body->Pelvis.trans; }

void Hero_VolumeTrigger::OnCreate() { Hero::OnDestroyed->Add(this, &Hero_VolumeTrigger::Forget); }

void Hero_VolumeTriggerKadraAction::OnCreate() {
  Ref<Hero_VolumeTrigger> trigger = Get<Hero_VolumeTrigger>();
  // The flags are read once, here, so switching one later neither adds nor removes a subscription.
  // The handler refers to this component's own WiredEvent field.
  auto pass = [this](bool isWanted, Event<Hero*>& event, WiredEvent& wired) {
    if (isWanted) event.Add(this, [&wired](Hero*) { wired.RaiseGuarded(); });
  };
  pass(onEnter, trigger->OnEnter, onEnterEvent);
  pass(onStay, trigger->OnStay, onStayEvent);
  pass(onExit, trigger->OnExit, onExitEvent);
}

}  // namespace game

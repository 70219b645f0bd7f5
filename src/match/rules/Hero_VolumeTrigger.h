#pragma once

#include "engine/world/WiredEvent.h"
#include "match/rules/VolumeTrigger.h"

namespace game {

class Hero_VolumeTrigger : public VolumeTrigger<Hero> {
  DESCRIBED(Hero_VolumeTrigger, VolumeTrigger<Hero>)

 public:
  void OnCreate() override;

 private:
  void Forget(Hero* hero) { InsideVolume.Remove(hero); }
};

// Passes its object's trigger on to what a scene has wired.
class Hero_VolumeTriggerKadraAction : public Component {
  DESCRIBED(Hero_VolumeTriggerKadraAction, Component)

 public:
  FIELD(onEnter, bool) = false;  // which of them
  FIELD(onStay, bool) = false;
  FIELD(onExit, bool) = false;
  FIELD(onEnterEvent, WiredEvent);
  FIELD(onStayEvent, WiredEvent);
  FIELD(onExitEvent, WiredEvent);

  void OnCreate() override;
};

}  // namespace game

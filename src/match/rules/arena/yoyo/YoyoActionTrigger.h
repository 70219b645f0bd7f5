#pragma once

#include "engine/base/Vector2.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "match/rules/arena/yoyo/YoYoState.h"

namespace engine {
class NavLink;
}

namespace game {

class Hero_VolumeTrigger;
class YoyoRigidbody;

// Watches whether a mechanism that goes to and fro is in a part of its cycle.
class YoyoActionTrigger : public Component {
  DESCRIBED(YoyoActionTrigger, Component)

 public:
  enum class TargetMethod { YoYoState, NormalizedTime, ElapsedTime };

  FIELD(controller, Ref<YoyoRigidbody>);  // none: the first on its object or below
  FIELD(targetMethod, TargetMethod) = TargetMethod::YoYoState;
  FIELD(targetStates, YoYoState) = YoYoState::Disabled;  // any of them
  FIELD(normalizedTime, Vector2);                        // from x to y
  FIELD(elapsedTime, Vector2);                           // seconds, likewise
  FIELD(reversed, bool) = false;

  virtual bool InRange() const { return m_inRange; }
  virtual void SetInRange(bool value);

  void OnCreate() override;
  void OnEachFrame() override;

 protected:
  virtual void OnNormalizedTimeChanged(float time);
  virtual void OnElapsedTimeChanged(float time);
  virtual void OnStateChanged(YoYoState state);
  virtual void OnInRangeChanged(bool inRange) {}

 private:
  FIELD(m_inRange, bool) = false;
};
ENUM_NAMES(YoyoActionTrigger::TargetMethod, YoYoState, NormalizedTime, ElapsedTime)

// Links that bots may take only in that part of the cycle.
class YoyoMeshLink : public YoyoActionTrigger {
  DESCRIBED(YoyoMeshLink, YoyoActionTrigger)

 public:
  FIELD(offLinks, List<Ref<NavLink>>);  // are activated
  FIELD(navLinks, List<Ref<NavLink>>);  // are enabled

  void OnCreate() override;

 protected:
  void OnInRangeChanged(bool inRange) override;
};

// Starts and stops a mechanism as heroes come and go, for each of them.
class YoyoVolumeTrigger : public Component {
  DESCRIBED(YoyoVolumeTrigger, Component)

 public:
  enum class TriggerAction { None, Play, Stop, StopDeferred };

  FIELD(yoyo, Ref<YoyoRigidbody>);
  FIELD(trigger, Ref<Hero_VolumeTrigger>);
  FIELD(onEnterAction, TriggerAction) = TriggerAction::None;
  FIELD(onExitAction, TriggerAction) = TriggerAction::None;

  void OnCreate() override;

 private:
  void Perform(TriggerAction action);
};
ENUM_NAMES(YoyoVolumeTrigger::TriggerAction, None, Play, Stop, StopDeferred)

}  // namespace game

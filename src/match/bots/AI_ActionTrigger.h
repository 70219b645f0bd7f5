#pragma once

#include "foundation/math/RandomDrop.h"
#include "match/bots/AI_ActionState.h"
#include "match/rules/arena/yoyo/YoyoActionTrigger.h"

namespace game {

class AI_Controller;
class AI_VolumeTrigger;

// What an arena tells a bot to do.
struct AI_ActionSettings {
  DESCRIBED(AI_ActionSettings)
  FIELD(action, AI_ActionState) = AI_ActionState::None;
  FIELD(terminate, bool) = false;   // to stop doing it
  FIELD(targetDirection, Vector3);  // of jumps
  FIELD(targetPoint, Vector3);
  FIELD(actionDuration, float) = 0;  // seconds
  FIELD(obstacleRadius, float) = 0;  // how far it steps aside
  FIELD(obstacleDoubleJumpTime, float) = 0;

  void Invoke(AI_Controller& bot, AI_VolumeTrigger* trigger) const;
};

// Beside a volume: bots that come or go do one of several things. Jump here, wait there.
class AI_ActionTrigger : public Component {
  DESCRIBED(AI_ActionTrigger, Component)

 public:
  FIELD(pathDirectionCondition, bool) = false;  // only those who are on their way there
  FIELD(pathDirection, Vector3);
  FIELD(pathDirectionMaxAngleDifference, float) = 90;
  FIELD(onEnterActions, RandomDrop<AI_ActionSettings>);
  FIELD(onExitActions, RandomDrop<AI_ActionSettings>);

  bool MeetsConditions(const AI_Controller& bot) const;
  void OnCreate() override;

 private:
  void Apply(const RandomDrop<AI_ActionSettings>& actions, AI_Controller& bot);

  Ref<AI_VolumeTrigger> trigger;
};

// The same for what isn't an action.
class AI_MethodTrigger : public Component {
  DESCRIBED(AI_MethodTrigger, Component)

 public:
  enum class Method { None = 0, RecalculatePath = 1 };
  struct AI_MethodSettings {
    DESCRIBED(AI_MethodSettings)
    FIELD(method, Method) = Method::None;
    void Invoke(AI_Controller& bot) const;
  };
  FIELD(onEnterActions, RandomDrop<AI_MethodSettings>);
  FIELD(onExitActions, RandomDrop<AI_MethodSettings>);

  void OnCreate() override;
};
ENUM_NAMES(AI_MethodTrigger::Method, None, RecalculatePath)

// Bots in its volume do something as long as a mechanism is in its range.
class AI_TriggerYoyoInRange : public YoyoActionTrigger {
  DESCRIBED(AI_TriggerYoyoInRange, YoyoActionTrigger)

 public:
  FIELD(targetAction, AI_ActionSettings);
  FIELD(terminateAction, bool) = true;  // afterwards

  void OnCreate() override;

 protected:
  void OnInRangeChanged(bool inRange) override;

 private:
  void CheckAI(AI_Controller& bot, bool inRange);

  Ref<AI_VolumeTrigger> trigger;
};

}  // namespace game

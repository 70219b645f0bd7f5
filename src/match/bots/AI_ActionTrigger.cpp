/*
 * Turns bots entering or leaving a volume, or a mechanism coming into range, into orders for those
 * bots. The triggers subscribe to their volume's events on creation, and the handlers draw one of
 * the configured settings or use the single one they have. AI_ActionSettings::Invoke then starts a
 * routine through the bot's behaviour, presses a button or stops what the bot does.
 */
#include "match/bots/AI_ActionTrigger.h"

#include "match/bots/AI_Actions.h"
#include "match/bots/AI_Behaviour.h"
#include "match/bots/AI_Movement.h"
#include "match/bots/AI_VolumeTrigger.h"
#include "match/hero/Hero.h"
#include "match/net/InputState.h"

namespace game {

REGISTER(AI_ActionSettings);
REGISTER(AI_ActionTrigger);
REGISTER(AI_MethodTrigger::AI_MethodSettings);
REGISTER(AI_MethodTrigger);
REGISTER(AI_TriggerYoyoInRange);

void AI_ActionSettings::Invoke(AI_Controller& bot, AI_VolumeTrigger* trigger) const {
  AI_Actions& actions = *bot.Actions;
  // Stops the bot only if it is doing this very action; another one goes on.
  if (terminate) return actions.TerminateAction(action);
  // Without this, a repeated order would start the same action again from its beginning.
  if (action == actions.State) return;
  auto start = [&](Routine routine) { bot.Behaviour->StartAction(std::move(routine)); };
  switch (action) {
    case AI_ActionState::Jump:
      return start(actions.Jump(targetDirection, actionDuration));
    case AI_ActionState::DoubleJump:
      return start(actions.DoubleJump(targetDirection, actionDuration));
    case AI_ActionState::AvoidVelocityVolume:
      // Null if the trigger is of another kind; the routine then finds the bot in no volume and
      // ends at once.
      return start(actions.AvoidVelocityVolume(dynamic_cast<AI_VelocityVolumeTrigger*>(trigger), obstacleRadius,
                                               obstacleDoubleJumpTime));
    case AI_ActionState::DiveAndWalkArround:
      return start(actions.DiveAndWalkArround());
    case AI_ActionState::PickUpRandomItemAndRelocateOrThrow:
      return start(actions.PickUpRandomItemAndRelocateOrThrow());
    case AI_ActionState::StopAndWait:
      return start(actions.StopAndWait(actionDuration));
    case AI_ActionState::GoToSafeSpotAndWait:
      return start(actions.GoToSafeSpotAndWait(actionDuration));
    case AI_ActionState::GoToDestinationAndWait:
      return start(actions.GoToDestinationAndWait(targetPoint, actionDuration, true));
    case AI_ActionState::GoToDestinationWhileDiving:
      return start(actions.GoToDestinationWhileDiving(targetPoint, actionDuration));
    case AI_ActionState::PressDive:
      // Only presses the button: the bot's present action and State stay as they are.
      return bot.hero->Input->Dive.Press(actionDuration);
    case AI_ActionState::PressJump:
      return bot.hero->Input->Jump.Press(actionDuration);
    case AI_ActionState::Stop:
      return actions.StopAction();
    case AI_ActionState::None:
    // Nothing to start: these settings have no teammate to name.
    case AI_ActionState::ReviveTeammate:
      return;
  }
}

void AI_ActionTrigger::OnCreate() {
  trigger = Get<AI_VolumeTrigger>();
  trigger->OnEnter.Add(this, [this](AI_Controller* bot) { Apply(onEnterActions, *bot); });
  trigger->OnExit.Add(this, [this](AI_Controller* bot) { Apply(onExitActions, *bot); });
}

bool AI_ActionTrigger::MeetsConditions(const AI_Controller& bot) const {
  if (!pathDirectionCondition) return true;
  // Towards the next corner of its path, not the final goal, so a bend right ahead decides.
  Vector3 heading = bot.Movement->Agent.NextCorner - bot.Movement->Position;
  // The limit itself still counts: with 90, a bot that walks exactly across the direction passes.
  return Angle(heading, pathDirection) <= pathDirectionMaxAngleDifference;
}

void AI_ActionTrigger::Apply(const RandomDrop<AI_ActionSettings>& actions, AI_Controller& bot) {
  // The condition comes first, so nothing is drawn for a bot that doesn't meet it.
  if (MeetsConditions(bot)) actions.Drop().Invoke(bot, trigger.Get());
}

void AI_MethodTrigger::AI_MethodSettings::Invoke(AI_Controller& bot) const {
  if (method == Method::RecalculatePath) bot.Movement->Agent.RecalculatePath();
}

void AI_MethodTrigger::OnCreate() {
  Ref<AI_VolumeTrigger> trigger = Get<AI_VolumeTrigger>();
  trigger->OnEnter.Add(this, [this](AI_Controller* bot) { onEnterActions.Drop().Invoke(*bot); });
  trigger->OnExit.Add(this, [this](AI_Controller* bot) { onExitActions.Drop().Invoke(*bot); });
}

void AI_TriggerYoyoInRange::OnCreate() {
  YoyoActionTrigger::OnCreate();
  trigger = Get<AI_VolumeTrigger>();
  // The range may have changed long before this bot came, so it is brought up to date on entering;
  // those already inside hear of changes through OnInRangeChanged.
  trigger->OnEnter.Add(this, [this](AI_Controller* bot) { CheckAI(*bot, InRange()); });
}

void AI_TriggerYoyoInRange::OnInRangeChanged(bool inRange) {
  for (AI_Controller& bot : trigger->InsideVolume) CheckAI(bot, inRange);
}

// Harmless to repeat: Invoke skips an action that is already going on, and TerminateAction leaves
// other actions alone.
void AI_TriggerYoyoInRange::CheckAI(AI_Controller& bot, bool inRange) {
  if (inRange)
    targetAction.Invoke(bot, trigger.Get());
  else if (terminateAction)
    bot.Actions->TerminateAction(targetAction.action);
}

}  // namespace game

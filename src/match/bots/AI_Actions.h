#pragma once

#include "foundation/time/CoroutineX.h"
#include "match/bots/AI_ActionState.h"
#include "match/bots/AI_Module.h"

namespace game {

class AI_VelocityVolumeTrigger;

// Small scripts that bots carry out, one at a time.
//   bot->Actions->StartAction(bot->Actions->StopAndWait(2));
class AI_Actions : public AI_Module {
 public:
  explicit AI_Actions(Component* host) : m_Current(host) {}

  AI_ActionState State = AI_ActionState::None;
  bool IsRunning() const { return m_Current.IsStarted(); }
  double CurrentTimestamp = 0;  // of its start, in game time

  void StartAction(Routine action);
  void StopAction();
  void TerminateAction(AI_ActionState action);  // if it is this one

  // Nothing happens before StartAction. Times are in seconds.
  Routine Jump(Vector3 direction, float duration);
  Routine DoubleJump(Vector3 direction, float duration);
  Routine AvoidVelocityVolume(Ref<AI_VelocityVolumeTrigger> volume, float radius, float doubleJumpTime);
  Routine DiveAndWalkArround();
  Routine PickUpRandomItemAndRelocateOrThrow();
  Routine StopAndWait(float duration);
  Routine GoToSafeSpotAndWait(float duration);
  Routine GoToDestinationAndWait(Vector3 destination, float duration, bool resetDestinationWhenStrayed);
  Routine GoToDestinationWhileDiving(Vector3 destination, float timeLimit);
  Routine ReviveTeammate(Ref<Hero> teammate);

 private:
  void Begin(AI_ActionState state);  // where it stands
  Routine Run(Routine action);
  Routine Steer(Vector3 direction, double seconds);
  Routine StayAt(Vector3 place, float duration, float leash);

  CoroutineX m_Current;
};

}  // namespace game

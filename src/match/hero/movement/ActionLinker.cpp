/*
 * Listens for the start and end of kicks, throws and dashes, and answers a start by delaying other
 * actions. OnModulesChanged looks the three actions up and subscribes to those that exist; Destroy
 * undoes both. After that everything happens inside the callbacks.
 */
#include "match/hero/movement/ActionLinker.h"

#include "engine/world/Clock.h"
#include "match/hero/movement/DashAction.h"
#include "match/hero/movement/GrabAction.h"
#include "match/hero/movement/JumpKickAction.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/movement/PunchAction.h"
#include "match/hero/movement/ThrowAction.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/NetworkPlayer.h"
#include "match/players/PlayerData.h"

namespace game {

void ActionLinker::OnModulesChanged() {
  // The handlers must come off the old actions before the references are replaced. Otherwise an
  // action that stays would get its handler a second time, and one that goes would keep a handler
  // nobody removes.
  Destroy();
  kicking = movement.GetAction<JumpKickAction>();
  throwing = movement.GetAction<ThrowAction>();
  dashing = movement.GetAction<DashAction>();
  if (kicking) kicking->IsKicking.OnChanged.Add(this, &ActionLinker::OnKicking);
  if (throwing) throwing->IsThrowing.OnChanged.Add(this, &ActionLinker::OnThrowing);
  if (dashing) dashing->IsDashing.OnChanged.Add(this, &ActionLinker::OnDashing);
}

void ActionLinker::Destroy() {
  if (kicking) kicking->IsKicking.OnChanged.Remove(this, &ActionLinker::OnKicking);
  if (throwing) throwing->IsThrowing.OnChanged.Remove(this, &ActionLinker::OnThrowing);
  if (dashing) dashing->IsDashing.OnChanged.Remove(this, &ActionLinker::OnDashing);
  kicking = nullptr;
  throwing = nullptr;
  dashing = nullptr;
}

void ActionLinker::OnKicking(bool starts) {
  // The end of a kick changes nothing; the half second counts from its start.
  if (starts) movement.punching->DelayFor(0.5);
}

void ActionLinker::OnThrowing(bool starts) {
  if (!starts) return;
  if (kicking) kicking->DelayFor(1);
  movement.punching->DelayFor(1);
  movement.grabbing->DelayFor(1);
  // The button that the player still holds doesn't count again at once.
  if (!character->HasData() || character->IsAI()) return;
  if (Ref<NetworkPlayer> player = character->Data()->NetPlayer()) player->TargetRpcResetClientInput();
}

void ActionLinker::OnDashing(bool starts) {
  // The dash sets its Timeline before it reports the start, so the end can be read here: a dash of
  // 0.4 s holds the kick off for 0.45 s, as the Timeline adds 0.05.
  if (starts && kicking) kicking->DelayFor(dashing->Timeline.max - Clock::Now());
}

}  // namespace game

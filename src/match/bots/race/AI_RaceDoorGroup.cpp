/*
 * Locks all doors of a group, unlocks a random few, and has bots plan anew as doors are found out.
 * A door's reveal event reaches the group, which may reveal the rest and then recalculates the
 * paths of bots inside its volume. A bot that enters later replans at once if some door is already
 * revealed.
 */
#include "match/bots/race/AI_RaceDoorGroup.h"

#include "foundation/core/Tools.h"
#include "match/bots/AI_Movement.h"
#include "match/bots/race/AI_RaceDoor.h"
#include "match/net/NetworkRole.h"

namespace game {

REGISTER(AI_RaceDoorGroup);

void AI_RaceDoorGroup::OnCreate() {
  AI_VolumeTrigger::OnCreate();
  for (const Ref<AI_RaceDoor>& door : doors) door->OnStateRevealed.Add(this, &AI_RaceDoorGroup::OnDoorStateRevealed);
}

void AI_RaceDoorGroup::OnFirstFrame() {
  NetworkRole::WhenKnown({this, [this] {
                            if (generateOnStart && net::NetworkServer::IsActive()) Generate();
                          }});
}

void AI_RaceDoorGroup::Generate() {
  // A drop of 5 with 3 doors unlocks 3.
  int count = std::min(unlockedDoorsDrop.Drop(), doors.Count());
  for (const Ref<AI_RaceDoor>& door : doors) door->SetIsLocked(true);
  // Draws from a copy and removes what it drew, so the doors list stays whole.
  for (List<Ref<AI_RaceDoor>> locked = doors; count > 0; --count) {
    Ref<AI_RaceDoor> door = Tools::RandomElement(locked);
    locked.Remove(door);
    door->SetIsLocked(false);
  }
}

void AI_RaceDoorGroup::OnDoorStateRevealed(AI_RaceDoor* door) {
  if (revealAllWhenPathIsDiscovered && !door->IsLocked())
    for (const Ref<AI_RaceDoor>& other : doors) other->Reveal(false);
  for (AI_Controller& bot : InsideVolume)
    if (!IsAtOpenDoor(bot)) bot.Movement->Agent.RecalculatePath();
}

bool AI_RaceDoorGroup::IsAtOpenDoor(const AI_Controller& bot) const {
  return Tools::Exists(doors, [&](const auto& door) { return !door->IsLocked() && door->InsideVolume.Contains(&bot); });
}

void AI_RaceDoorGroup::OnVolumeEnter(AI_Controller* bot) {
  AI_VolumeTrigger::OnVolumeEnter(bot);
  if (Tools::Exists(doors, [](const auto& door) { return door->IsStateRevealed(); }))
    bot->Movement->Agent.RecalculatePath();
}

}  // namespace game

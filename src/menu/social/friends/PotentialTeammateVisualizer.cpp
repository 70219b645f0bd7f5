/*
 * Shows what a friend is doing and sets up the button that invites or joins him. SetStatus takes
 * the status message, gets its line from LineOf, and enables the button by state and free places.
 * CapacityOf supplies the limit for both, and for the list's own checks, so they agree on when a
 * group is full.
 */
#include "menu/social/friends/PotentialTeammateVisualizer.h"

#include "backend/protocol/Statuses.h"
#include "online/social/TesselTeams.h"
#include "ui/core/UIButtonBase.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/localization/LocalizedText.h"

namespace game {

REGISTER(PotentialTeammateVisualizer);

using tessel::GameState;
using tessel::GroupState;

int PotentialTeammateVisualizer::CapacityOf(const tessel::PlayerStatusMessage& status) {
  constexpr int kUsualRoom = 6;
  // Zero stands for no limit given; then a room counts as 6 and a team as kMostMembers. A given 4
  // is used as it is.
  if (status.maxGroupMemberCount != 0) return status.maxGroupMemberCount;
  return status.groupState == GroupState::InRoom ? kUsualRoom : TesselTeams::kMostMembers;
}

void PotentialTeammateVisualizer::SetStatus(const Shared<tessel::PlayerStatusMessage>& status) {
  statusText->SetTextValue(status ? LineOf(*status) : "");
  if (!status) return;
  // A friend without a group can be invited; one who has a group is joined there.
  inviteActionText->SetKey(status->groupState == GroupState::Idle ? invite : join);
  inviteActionButton->SetInteractable(status->gameState == GameState::InMenu && !status->doNotDisturb &&
                                      status->groupMemberCount < CapacityOf(*status));
}

Text PotentialTeammateVisualizer::LineOf(const tessel::PlayerStatusMessage& status) {
  // The order sets what wins: a match hides "do not disturb", and that in turn hides the group.
  if (status.gameState == GameState::Brawling) return brawling.Value();
  if (status.gameState == GameState::Matchmaking) return matching.Value();
  if (status.doNotDisturb) return doNotDisturb.Value();
  if (status.groupState == GroupState::Idle) return inMenus.Value();
  LocalizedKey place = status.groupState == GroupState::InRoom ? "in a room" : "in a team";
  // Three members in a room of six give "in a room (3/6)".
  return LocalizationOrder::FixOrder(
      Format("{0} ({1}/{2})", place.Value(), int(status.groupMemberCount), CapacityOf(status)));
}

}  // namespace game

/*
 * Gives the join-with-code button its wording, its current group and its join request for teams.
 * Join hands both callbacks on unchanged, so success and failure are reported straight to whoever
 * passed them in.
 */
#include "menu/social/team/JoinTeamWithCodeButton.h"

#include "backend/client/modules/Group.h"
#include "online/social/TesselTeams.h"
#include "ui/localization/LoKeys.h"

namespace game {

REGISTER(JoinTeamWithCodeButton);

Social::CodeQuestion JoinTeamWithCodeButton::Question() const {
  return {"Join team", "#to_join_team_pop_up", LoKeys::Join, "Enter team code"};
}

Shared<tessel::Group> JoinTeamWithCodeButton::CurrentGroup() const { return Social::Teams().Current; }

void JoinTeamWithCodeButton::Join(const Text& code, const Callback<Shared<tessel::Group>>& onJoined,
                                  const Callback<tessel::ErrorResponse>& onError) {
  Social::Teams().Join(code, onJoined, onError);
}

}  // namespace game

/*
 * Tells the graphics of both teams whether to swap colours, which is the case when the local
 * player is on red. The registered graphics are refreshed first, then the listeners of OnRefresh.
 */
#include "match/presentation/visuals/LocalTeamColorManager.h"

#include "match/players/ModeEventsBase.h"
#include "match/players/PlayerData.h"
#include "match/players/Teams.h"
#include "match/presentation/visuals/LocalTeamGraphic.h"

namespace game {

REGISTER(LocalTeamColorManager);

bool LocalTeamColorManager::IsBlue(uint8_t teamId) {
  // True if both or neither are red. For a local player on red, red gives true == true, so blue;
  // the other team gives false == true, so red.
  return (teamId == Team::RED) == (Teams::LocalTeam() == Team::RED);
}

void LocalTeamColorManager::OnEnabled() {
  ModeEventsBase::OnPlayerTeamChanged->Add(this, &LocalTeamColorManager::OnPlayerTeamChanged);
  Refresh(Teams::LocalTeam() == Team::RED);
}

void LocalTeamColorManager::OnFirstFrame() { Refresh(Teams::LocalTeam() == Team::RED); }

void LocalTeamColorManager::OnDisabled() {
  ModeEventsBase::OnPlayerTeamChanged->Remove(this, &LocalTeamColorManager::OnPlayerTeamChanged);
}

void LocalTeamColorManager::OnPlayerTeamChanged(PlayerData* player, uint8_t) {
  // Other players changing teams doesn't alter the local view.
  if (!player->IsControlledLocally()) return;
  IsReversed = player->TeamID() == Team::RED;
  Refresh(IsReversed);
}

void LocalTeamColorManager::Refresh(bool reversed) {
  for (LocalTeamGraphic& graphic : Graphics) graphic.Refresh(reversed);
  OnRefresh->RaiseGuarded(reversed);
}

}  // namespace game

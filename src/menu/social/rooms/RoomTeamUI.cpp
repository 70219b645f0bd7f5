/*
 * Stores a side's index, writes its name and colours its background; with two colours, index 2
 * takes colour 0.
 */
#include "menu/social/rooms/RoomTeamUI.h"

#include "engine/canvas/Image.h"
#include "menu/social/rooms/RoomScreens.h"
#include "ui/localization/LocalizedText.h"

namespace game {

REGISTER(RoomTeamUI);

void RoomTeamUI::SetTeamIndex(int index) {
  TeamIndex = index;
  teamText->SetTextValue(RoomScreens::TeamName(index));
  teamBg->color = teamColors[index % teamColors.Count()];
}

}  // namespace game

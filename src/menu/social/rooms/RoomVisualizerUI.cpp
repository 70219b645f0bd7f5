/*
 * Shows pictures of the room's mode and arena, and the mode's name. It draws once on
 * initialization from the current room and again at each OnValueUpdated, with a null room allowed.
 */
#include "menu/social/rooms/RoomVisualizerUI.h"

#include "engine/canvas/Image.h"
#include "match/rules/GameplaySettings.h"
#include "menu/social/Social.h"
#include "online/records/GameModeSettings.h"
#include "online/social/TesselRooms.h"
#include "ui/localization/LocalizedText.h"
#include "ui/widgets/SpriteContainer.h"

namespace game {

REGISTER(RoomVisualizerUI);

void RoomVisualizerUI::OnInitialize() {
  Social::Rooms().Room.OnValueUpdated.Add(this, &RoomVisualizerUI::Visualize);
  Visualize(RoomScreens::CurrentRoom());
}

void RoomVisualizerUI::Visualize(const Shared<RoomModel>& room) {
  if (Social::IsEnding()) return;
  RoomScreens::Show(modeImage, RoomScreens::ModePicture(room, *modeSprites, *gameplaySettings));
  RoomScreens::Show(sceneImage, RoomScreens::ScenePicture(room, *sceneSprites, *gameplaySettings));
  if (!modeText) return;
  Shared<GameModeSettings> mode = room ? gameplaySettings->GetMode(room->mode) : nullptr;
  // A known mode's name is a localization key, hence SetKey; without a room or a known mode the
  // old name has to be wiped.
  mode ? modeText->SetKey(mode->modeName) : modeText->SetTextValue("");
}

}  // namespace game

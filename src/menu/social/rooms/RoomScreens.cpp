/*
 * Gives the room screens one way to reach the rules, the current room and the room requests, and
 * holds their small helpers for seats, texts and pictures. The picture functions return an empty
 * sprite for a missing room or an unknown id, and Show turns that into a disabled image.
 */
#include "menu/social/rooms/RoomScreens.h"

#include "backend/client/modules/UserRooms.h"
#include "engine/canvas/Image.h"
#include "match/rules/GameplaySettings.h"
#include "menu/social/Social.h"
#include "models/TitleSettings.h"
#include "online/TesselManager.h"
#include "online/data/Title.h"
#include "online/records/GameModeSettings.h"
#include "online/records/SceneSettings.h"
#include "online/social/TesselRooms.h"
#include "ui/localization/Localization.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/widgets/SpriteContainer.h"

namespace game::RoomScreens {

// The title's settings must be loaded before this is called, as nothing here checks for them.
const RoomSettings& Rules() { return *Title::Settings->Room.Value; }
// Refers to the live value, so a caller that must hold on to one room while it may change needs a
// copy.
const Shared<RoomModel>& CurrentRoom() { return Social::Rooms().Room.Value; }
tessel::UserRooms& Requests() { return *TesselManager::Inst()->Client->Rooms; }

List<Shared<RoomMemberGroup>> FreeSeats() {
  // Every side gets a group of its own, so changing one leaves the other alone: 2 groups, each
  // made with 3.
  List<Shared<RoomMemberGroup>> groups;
  while (groups.Count() < kSides) groups.Add(Shared<RoomMemberGroup>::Make(kSeatsPerSide));
  return groups;
}

Text TeamName(int groupIdx) {
  // Indexes count from zero and names from one: group 0 is team 1.
  return Format(Localization::Translate("Team {0}"), LocalizationOrder::FixOrder(groupIdx + 1));
}

Text LeaderOnly() { return Localization::Translate("#only_the_room_leader_can_do_this_action"); }

Ref<Sprite> ModePicture(const Shared<RoomModel>& room, const SpriteContainer& sprites, const GameplaySettings& known) {
  // Known ids are checked first, because the lookup that follows is one with a fallback.
  return room && known.GetMode(room->mode) ? sprites.FallbackGetSprite(room->mode) : Ref<Sprite>();
}

Ref<Sprite> ScenePicture(const Shared<RoomModel>& room, const SpriteContainer& sprites, const GameplaySettings& known) {
  return room && known.GetScene(room->scene) ? sprites.FallbackGetSprite(room->scene) : Ref<Sprite>();
}

void Show(const Ref<Image>& image, const Ref<Sprite>& sprite) {
  if (!image) return;
  image->sprite = sprite;
  image->SetEnabled(bool(sprite));  // or it would be a white plate
}

}  // namespace game::RoomScreens

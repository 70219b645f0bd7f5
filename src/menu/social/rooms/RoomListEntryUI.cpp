/*
 * Fills one row of the room list from a room and lets the player join that room. The list calls
 * Visualize when it takes a row for a page and Clear when it puts the row back into its pool,
 * while the pictures come from sprite containers that the list owns. A tap on the join button
 * either asks to join or, when the room is full, says so and has the list search again past its
 * cache.
 */
#include "menu/social/rooms/RoomListEntryUI.h"

#include "engine/canvas/Image.h"
#include "match/rules/GameplaySettings.h"
#include "menu/social/Social.h"
#include "menu/social/rooms/RoomListUI.h"
#include "models/RoomExtensions.h"
#include "online/social/TesselRooms.h"
#include "ui/core/UIButtonBase.h"
#include "ui/localization/Localization.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/localization/LocalizedText.h"
#include "ui/widgets/SimpleSpriteContainer.h"
#include "ui/widgets/SpriteContainer.h"

namespace game {

REGISTER(RoomListEntryUI);

using RoomExtensions::GetMaxMembers;
using RoomScreens::Show;

namespace {

void Write(const Ref<LocalizedText>& label, const Text& text) {
  if (label) label->SetTextValue(LocalizationOrder::FixOrder(text));
}

}  // namespace

void RoomListEntryUI::OnFirstFrame() {
  if (joinButon) joinButon->onClickKadraEvent.Add(this, &RoomListEntryUI::OnJoinClicked);
}

// Walks the spots of all groups: with two groups of three spots, two of them mutable, it returns
// 4.
int RoomListEntryUI::CountNonMutable(const RoomModel& room) {
  int count = 0;
  for (const Shared<RoomMemberGroup>& group : room.groups)
    for (const Shared<RoomMember>& spot : group->members) count += !RoomExtensions::IsMutable(*spot);
  return count;
}

void RoomListEntryUI::Visualize(const Shared<RoomModel>& room) {
  // Kept even when null, since OnJoinClicked does nothing without a room.
  Room = room;
  if (!room) return Clear();
  const RoomListUI& list = *roomListUI;
  bool hasCountry = room->country != CountryCode::Unknown;
  Show(flagImage, hasCountry ? list.flagSprites->GetSprite(EnumText(room->country)) : Ref<Sprite>());
  Show(modeImage, RoomScreens::ModePicture(room, *list.modeSprites, *list.gameplaySettings));
  Show(sceneImage, RoomScreens::ScenePicture(room, *list.sceneSprites, *list.gameplaySettings));
  Show(voiceChatImage, room->voiceChat == VoiceChatOption::On ? voiceChatOn : voiceChatOff);
  Write(codeText, Social::CodeOf(room->id));
  Write(playerCountText, Format("{0}/{1}", CountNonMutable(*room), GetMaxMembers(room->groups)));
}

void RoomListEntryUI::Clear() {
  for (const Ref<Image>& image : {flagImage, modeImage, sceneImage, voiceChatImage}) Show(image, {});
  for (const Ref<LocalizedText>& label : {codeText, playerCountText}) Write(label, "");
}

void RoomListEntryUI::UpdateAltColor() {
  // The index counts all children of the parent, the list's inactive template and pooled rows
  // included, so it is right only once the rows have their final order.
  if (altColor) altColor->color = GetTransform()->SiblingIndex() % 2 == 1 ? oddColor : evenColor;
}

void RoomListEntryUI::OnJoinClicked() {
  if (!Room) return;
  // Copied into the callback below, which can run after this method has returned.
  auto searchAfresh = [this] { roomListUI->Search(true); };
  if (!RoomExtensions::IsFull(Room->groups))
    return Social::Rooms().Join(Room->id, {}, {this, [=](const auto&) { searchAfresh(); }});
  Social::Toast(Localization::Translate("#room_is_full"));
  searchAfresh();  // seats may have come free since
}

}  // namespace game

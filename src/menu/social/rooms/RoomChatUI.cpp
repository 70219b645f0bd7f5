/*
 * Sends the player's texts, emojis, videos and typing notes to the room's group, and finds names
 * and heroes for the base chat. What is said goes through Say and reports errors to the player;
 * typing goes through TellOfTyping, which is not stored.
 */
#include "menu/social/rooms/RoomChatUI.h"

#include "backend/client/modules/UserGroups.h"
#include "backend/protocol/Payloads.h"
#include "backend/protocol/Statuses.h"
#include "menu/social/Social.h"
#include "online/TesselError.h"
#include "online/TesselManager.h"
#include "online/social/TesselRooms.h"
#include "ui/settings/GameSettings.h"

namespace game {

REGISTER(RoomChatUI);

using tessel::GroupMessageOptions;
using tessel::TypingEvent;

namespace {

// Without a group there is nobody to talk to, so the message is dropped with no error shown.
template <class Message>
void Say(const Text& groupId, const Message& message, const Callback<tessel::ErrorResponse>& onError) {
  if (!groupId.IsAbsent()) Social::Groups().PushToGroup(groupId, message, GroupMessageOptions::None, {}, onError);
}

// A typing note is worthless later, hence DoNotStore. The player didn't ask for it to be sent, so
// a failure goes to the Unasked handler and not to a popup.
void TellOfTyping(const Text& groupId, TypingEvent event) {
  Social::Groups().PushToGroup(groupId, tessel::RoomChatTypingMessage{.typingEvent = event},
                               GroupMessageOptions::DoNotStore, {}, TesselManager::Inst()->Error->Unasked());
}

}  // namespace

void RoomChatUI::OnSceneStart() {
  GroupChatBaseUI::OnSceneStart();
  Follow(Social::Rooms());
}

// The base class's name wins; the member's room status fills in when there is none. With neither,
// the absent name is returned.
Text RoomChatUI::GetPlayerName(const Text& memberId) const {
  Text name = GroupChatBaseUI::GetPlayerName(memberId);
  auto status = Social::Rooms().GetMemberStatus(memberId);
  return name.IsAbsent() && status ? status->playerName : name;
}

Text RoomChatUI::GetHeroId(const Text& memberId) const {
  auto status = Social::Rooms().GetMemberStatus(memberId);
  return status ? status->characterId : Text();
}

// The text is censored before it leaves, so the others receive the filtered one.
void RoomChatUI::SendText(const Text& text) {
  if (text.IsEmpty()) return;
  Say(groupId, tessel::RoomChatTextMessage{.text = GameTools::GameSettings::BadWordFilter->CensorString(text)},
      Social::ErrorPopup());
}

void RoomChatUI::SendEmoji(uint16_t emojiId) {
  Say(groupId, tessel::RoomChatEmojiMessage{.emojiId = emojiId}, Social::ErrorPopupForEmotes());
}

void RoomChatUI::SendVideo(uint16_t videoId) {
  Say(groupId, tessel::RoomChatVideoMessage{.videoId = videoId}, Social::ErrorPopupForEmotes());
}

void RoomChatUI::SendTypingStarted() { TellOfTyping(groupId, TypingEvent::Started); }
void RoomChatUI::SendTypingCancelled() { TellOfTyping(groupId, TypingEvent::Canceled); }

}  // namespace game

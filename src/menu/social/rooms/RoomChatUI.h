/*
 * Adapts the shared group chat to a room: the base class calls these overrides to send messages
 * and to learn the names and heroes of members.
 */
#pragma once

#include "menu/social/chat/GroupChatBaseUI.h"

namespace game {

// The room's chat.
class RoomChatUI : public GroupChatBaseUI {
  DESCRIBED(RoomChatUI, GroupChatBaseUI)

 public:
  void SendEmoji(uint16_t emojiId) override;
  void SendVideo(uint16_t videoId) override;
  void SendText(const Text& text) override;

  void OnSceneStart() override;

 protected:
  // {0} is the place for the member's name.
  LocalizedKey XJoinedGroupKey() const override { return "{0} joined the room"; }
  void SendTypingStarted() override;
  void SendTypingCancelled() override;
  Text GetPlayerName(const Text& memberId) const override;
  Text GetHeroId(const Text& memberId) const override;
};

}  // namespace game

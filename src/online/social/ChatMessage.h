#pragma once

#include "engine/base/Text.h"
#include "foundation/core/Engine.h"

namespace game {

enum class ChatMessageType { Text, Emoji, Video };

// A line of a team's or a room's chat.
struct ChatMessage {
  ChatMessage() = default;
  ChatMessage(Text senderId, Text text) : senderId(std::move(senderId)), textMessage(std::move(text)) {}
  ChatMessage(Text senderId, uint16_t id, ChatMessageType type) : senderId(std::move(senderId)), type(type), id(id) {}

  Text senderId;
  ChatMessageType type = ChatMessageType::Text;
  uint16_t id = 0;  // of the emoji or video
  Text textMessage;
};

}  // namespace game

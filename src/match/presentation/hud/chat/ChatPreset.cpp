#include "match/presentation/hud/chat/ChatPreset.h"

namespace game {

REGISTER(ChatTextMessage);
REGISTER(ChatSpriteMessage);
REGISTER(ChatVideoMessage);
REGISTER(ChatPreset);

namespace {

template <class Message, class Key>
bool Look(const List<Message>& messages, Key Message::*key, const Key& wanted, Message& message) {
  const Message* found = messages.Find([&](const Message& each) { return each.*key == wanted; });
  message = found ? *found : Message();
  return found;
}

}  // namespace

bool ChatPreset::GetText(uint16_t id, ChatTextMessage& message) const {
  return Look(texts, &ChatTextMessage::mId, id, message);
}

bool ChatPreset::GetEmote(uint16_t id, ChatSpriteMessage& message) const {
  return Look(emotes, &ChatSpriteMessage::mId, id, message);
}

bool ChatPreset::GetVideo(uint16_t id, ChatVideoMessage& message) const {
  return Look(videos, &ChatVideoMessage::mId, id, message);
}

bool ChatPreset::GetVideo(const Text& itemId, ChatVideoMessage& message) const {
  return Look(videos, &ChatVideoMessage::itemId, itemId, message);
}

}  // namespace game

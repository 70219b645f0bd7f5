#pragma once

#include "engine/graphics/Sprite.h"
#include "engine/video/VideoClip.h"
#include "ui/localization/LocalizedKey.h"

namespace game {

struct IChatMessage {
  enum class ChatMessageType { Emote, Text, Video };  // the chats of teams and rooms have their own

  virtual ~IChatMessage() = default;
  virtual uint16_t Id() const = 0;
  virtual ChatMessageType Type() const = 0;
};

struct ChatTextMessage : IChatMessage {
  DESCRIBED(ChatTextMessage)
  FIELD(mId, uint16_t) = 0;
  FIELD(textKey, LocalizedKey);

  uint16_t Id() const override { return mId; }
  ChatMessageType Type() const override { return ChatMessageType::Text; }
};

struct ChatSpriteMessage : IChatMessage {
  DESCRIBED(ChatSpriteMessage)
  FIELD(itemId, Text);
  FIELD(mId, uint16_t) = 0;
  FIELD(sprite, Ref<Sprite>);

  uint16_t Id() const override { return mId; }
  ChatMessageType Type() const override { return ChatMessageType::Emote; }
};

struct ChatVideoMessage : IChatMessage {
  DESCRIBED(ChatVideoMessage)
  FIELD(itemId, Text);
  FIELD(mId, uint16_t) = 0;
  FIELD(preview, Ref<Sprite>);
  FIELD(video, Ref<VideoClip>);

  uint16_t Id() const override { return mId; }
  ChatMessageType Type() const override { return ChatMessageType::Video; }
};

// All that players can say without typing. An id stands once in the three lists together.
class ChatPreset : public Asset {
  DESCRIBED(ChatPreset, Asset)

 public:
  FIELD(texts, List<ChatTextMessage>);
  FIELD(emotes, List<ChatSpriteMessage>);
  FIELD(videos, List<ChatVideoMessage>);

  // Whether there is one; else the message is emptied.
  bool GetText(uint16_t id, ChatTextMessage& message) const;
  bool GetEmote(uint16_t id, ChatSpriteMessage& message) const;
  bool GetVideo(uint16_t id, ChatVideoMessage& message) const;
  bool GetVideo(const Text& itemId, ChatVideoMessage& message) const;

  void OnLoaded() override;

 private:
  void OpenFilm(ChatVideoMessage& message) const;

  // Where an entry's picture and film are found by its item id, unless it names them. A film is opened only by
  // GetVideo, and may be missing: then its preview is shown.
  FIELD(picturesPath, Text);  // of a SpriteContainer
  FIELD(filmFolder, Text);
};

}  // namespace game

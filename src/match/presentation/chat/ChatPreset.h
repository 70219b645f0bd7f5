#pragma once

#include "engine/world/Asset.h"
#include "ui/localization/LocalizedKey.h"

namespace engine {
class Sprite;
class VideoClip;
}  // namespace engine

namespace game {

// Its id is all that travels. No two of a preset share one, whatever their kinds.
struct IChatMessage {
  DESCRIBED(IChatMessage)
  FIELD(mId, uint16_t) = 0;
};

struct ChatTextMessage : IChatMessage {
  DESCRIBED(ChatTextMessage, IChatMessage)
  FIELD(textKey, LocalizedKey);
};

struct ChatSpriteMessage : IChatMessage {
  DESCRIBED(ChatSpriteMessage, IChatMessage)
  FIELD(itemId, Text);  // of the emote that one must own
  FIELD(sprite, Ref<Sprite>);
};

struct ChatVideoMessage : IChatMessage {
  DESCRIBED(ChatVideoMessage, IChatMessage)
  FIELD(itemId, Text);
  FIELD(preview, Ref<Sprite>);  // on buttons, and in place of a film that is missing
  FIELD(video, Ref<VideoClip>);
};

// All that players can say in a match.
class ChatPreset : public Asset {
  DESCRIBED(ChatPreset, Asset)

 public:
  FIELD(texts, List<ChatTextMessage>) = List<ChatTextMessage>::Empty();
  FIELD(emotes, List<ChatSpriteMessage>) = List<ChatSpriteMessage>::Empty();
  FIELD(videos, List<ChatVideoMessage>) = List<ChatVideoMessage>::Empty();

  // Null for an unknown one. A film is opened only here, when it is first asked for.
  const ChatTextMessage* GetText(uint16_t id) const;
  const ChatSpriteMessage* GetEmote(uint16_t id) const;
  const ChatVideoMessage* GetVideo(uint16_t id);
  const ChatVideoMessage* GetVideo(const Text& itemId);

  void OnLoaded() override;

 private:
  const ChatVideoMessage* WithFilm(ChatVideoMessage* message);

  // Where an entry's picture and film are found by its item id, unless it names them.
  FIELD(picturesPath, Text);  // of a SpriteContainer
  FIELD(filmFolder, Text);
};

}  // namespace game

/*
 * Finds ready-made messages by number or item id and completes them with their pictures and films.
 * Pictures are put into the lists once, at loading, and so come with every copy handed out. A film
 * is put only into the caller's copy, after GetVideo has found its entry.
 */
#include "match/presentation/hud/chat/ChatPreset.h"

#include "engine/world/Resources.h"
#include "net/NetworkServer.h"
#include "ui/widgets/SpriteContainer.h"

namespace game {

REGISTER(ChatTextMessage);
REGISTER(ChatSpriteMessage);
REGISTER(ChatVideoMessage);
REGISTER(ChatPreset);

namespace {

// The key is a pointer to a member, so one search serves all three kinds of message and both kinds
// of id. The first match is copied out; on a miss a default message overwrites what the caller
// had.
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
  bool found = Look(videos, &ChatVideoMessage::mId, id, message);
  if (found) OpenFilm(message);
  return found;
}

bool ChatPreset::GetVideo(const Text& itemId, ChatVideoMessage& message) const {
  bool found = Look(videos, &ChatVideoMessage::itemId, itemId, message);
  if (found) OpenFilm(message);
  return found;
}

// The entry in the list stays without its clip, so each GetVideo asks Resources again. With the
// folder "films" and the item "wave" the path is "films/wave".
void ChatPreset::OpenFilm(ChatVideoMessage& message) const {
  if (!message.video) message.video = Resources::Load<VideoClip>(filmFolder + "/" + message.itemId);
}

void ChatPreset::OnLoaded() {
  if (net::NetworkServer::IsHeadless()) return;  // bots need only the ids
  Ref<SpriteContainer> pictures = Resources::Load<SpriteContainer>(picturesPath);
  // Without the container the entries keep just the pictures that they name themselves.
  if (!pictures) return;
  for (ChatSpriteMessage& emote : emotes)
    if (!emote.sprite) emote.sprite = pictures->FallbackGetSprite(emote.itemId);
  for (ChatVideoMessage& film : videos)
    if (!film.preview) film.preview = pictures->FallbackGetSprite(film.itemId);
}

}  // namespace game

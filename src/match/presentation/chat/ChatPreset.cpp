/*
 * Finds chat messages by id or item id and fills in what their entries leave unset: pictures for
 * emotes and films once at load, the film itself when a lookup first finds its entry.
 */
#include "match/presentation/chat/ChatPreset.h"

#include "engine/graphics/Sprite.h"
#include "engine/video/VideoClip.h"
#include "engine/world/Resources.h"
#include "foundation/core/Tools.h"
#include "net/NetworkServer.h"
#include "ui/widgets/SpriteContainer.h"

namespace game {

REGISTER(IChatMessage);
REGISTER(ChatTextMessage);
REGISTER(ChatSpriteMessage);
REGISTER(ChatVideoMessage);
REGISTER(ChatPreset);

namespace {

// Keeps its own copy of the id, so the predicate doesn't depend on the caller's variable.
auto HasId(uint16_t id) {
  return [id](const IChatMessage& message) { return message.mId == id; };
}

}  // namespace

void ChatPreset::OnLoaded() {
  if (net::NetworkServer::IsHeadless()) return;  // bots need only the ids
  Ref<SpriteContainer> pictures = Resources::Load<SpriteContainer>(picturesPath);
  if (!pictures) return;
  for (ChatSpriteMessage& emote : emotes)
    if (!emote.sprite) emote.sprite = pictures->FallbackGetSprite(emote.itemId);
  for (ChatVideoMessage& film : videos)
    if (!film.preview) film.preview = pictures->FallbackGetSprite(film.itemId);
}

const ChatTextMessage* ChatPreset::GetText(uint16_t id) const { return Tools::TryFind(texts, HasId(id)); }
const ChatSpriteMessage* ChatPreset::GetEmote(uint16_t id) const { return Tools::TryFind(emotes, HasId(id)); }
const ChatVideoMessage* ChatPreset::GetVideo(uint16_t id) { return WithFilm(Tools::TryFind(videos, HasId(id))); }

const ChatVideoMessage* ChatPreset::GetVideo(const Text& itemId) {
  return WithFilm(Tools::TryFind(videos, [&](const ChatVideoMessage& message) { return message.itemId == itemId; }));
}

// Null passes straight through, so both lookups can hand over a failed search. The loaded film is
// stored in the entry and later lookups reuse it; while the field stays null, each lookup tries
// the load again.
const ChatVideoMessage* ChatPreset::WithFilm(ChatVideoMessage* message) {
  if (message && !message->video) message->video = Resources::Load<VideoClip>(filmFolder + "/" + message->itemId);
  return message;
}

}  // namespace game

/*
 * Looks up an emote or video id in the chat preset and puts what it finds on the given widget.
 */
#include "menu/social/chat/ChatPictures.h"

#include "engine/canvas/Image.h"
#include "match/presentation/hud/chat/ChatPreset.h"
#include "ui/windows/UIVideoPlayer.h"

namespace game::ChatPictures {

void ShowEmoji(const ChatPreset& preset, uint16_t id, Image& image) {
  ChatSpriteMessage emote;
  // The lookup's result switches the image, so a reused one comes back on.
  image.SetEnabled(preset.GetEmote(id, emote));
  image.sprite = emote.sprite;
}

void ShowVideo(const ChatPreset& preset, uint16_t id, UIVideoPlayer& player) {
  ChatVideoMessage film;
  preset.GetVideo(id, film);
  player.SetClip(film.video);
  player.SetStill(film.preview);
}

}  // namespace game::ChatPictures

/*
 * Turns a player's written words and the emote or video ids of a message into what labels, images
 * and players show.
 */
#include "menu/social/chat/ChatLooks.h"

#include "engine/canvas/Image.h"
#include "engine/canvas/Label.h"
#include "engine/input/ScreenKeyboard.h"
#include "match/presentation/hud/chat/ChatPreset.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/windows/UIVideoPlayer.h"

namespace game::ChatLooks {

// Cuts before anything else, so the limit counts the text as written, and line breaks become
// spaces.
Text Plain(const Text& written) {
  return LocalizationOrder::FixOrder(Label::Harmless(written.Cut(ScreenKeyboard::kLongest).Replace("\n", " ")));
}

void ShowEmoji(const ChatPreset& preset, uint16_t id, Image& image) {
  ChatSpriteMessage emote;
  image.SetEnabled(preset.GetEmote(id, emote));
  image.sprite = emote.sprite;
}

void ShowVideo(const ChatPreset& preset, uint16_t id, UIVideoPlayer& player) {
  ChatVideoMessage film;
  preset.GetVideo(id, film);
  player.SetClip(film.video);
  player.SetStill(film.preview);
}

}  // namespace game::ChatLooks

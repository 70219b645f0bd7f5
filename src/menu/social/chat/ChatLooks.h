#pragma once

#include "engine/base/Text.h"
#include "foundation/core/Engine.h"

namespace engine {
class Image;
}

namespace game {

class ChatPreset;
class UIVideoPlayer;

// How a message looks, in a line of the chat or in a bubble. An id that the preset doesn't know shows nothing.
namespace ChatLooks {

Text Plain(const Text& written);  // no longer than a keyboard allows, and its mark-up harmless
void ShowEmoji(const ChatPreset& preset, uint16_t id, Image& image);
void ShowVideo(const ChatPreset& preset, uint16_t id, UIVideoPlayer& player);

}  // namespace ChatLooks
}  // namespace game

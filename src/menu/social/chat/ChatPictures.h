#pragma once

#include "foundation/core/Engine.h"

namespace engine {
class Image;
}

namespace game {

class ChatPreset;
class UIVideoPlayer;

// What an id stands for, in a line of the chat or in a bubble. One that the preset doesn't know shows nothing.
namespace ChatPictures {

void ShowEmoji(const ChatPreset& preset, uint16_t id, Image& image);
void ShowVideo(const ChatPreset& preset, uint16_t id, UIVideoPlayer& player);

}  // namespace ChatPictures
}  // namespace game

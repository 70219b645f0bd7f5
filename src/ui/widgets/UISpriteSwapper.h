#pragma once

#include "engine/canvas/Image.h"
#include "foundation/core/Engine.h"

namespace game {

// Changes an image's picture. Of two, the second one shows while the button beside it can't be pressed.
class UISpriteSwapper : public Component {
  DESCRIBED(UISpriteSwapper, Component)

 public:
  FIELD(swapImage, Ref<Image>);
  FIELD(sprites, List<Ref<Sprite>>);

  CALLABLE(SwapSprite, int) void SwapSprite(int idx) { swapImage->sprite = sprites[idx]; }

  void OnCreate() override;
};

}  // namespace game

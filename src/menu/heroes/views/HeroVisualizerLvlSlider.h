#pragma once

#include "engine/canvas/Image.h"
#include "engine/canvas/Slider.h"
#include "foundation/core/AutorefMono.h"

namespace game {

class InventoryHero;

// The bar of a hero's cards: green once they are enough for his next level.
class HeroVisualizerLvlSlider : public AutorefMono {
  DESCRIBED(HeroVisualizerLvlSlider, AutorefMono)

 public:
  FIELD(blueLvlBarSprite, Ref<Sprite>);
  FIELD(greenLvlBarSprite, Ref<Sprite>);
  FIELD(lvlBarImage, Ref<Image>);
  FIELD(lvlSlider, Ref<Slider>);

  void UpdateUI(const InventoryHero& hero);
};

}  // namespace game

#pragma once

#include "engine/canvas/Image.h"
#include "engine/canvas/Slider.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

class InventoryHero;

// The bar of a hero's cards: green once they are enough for his next level, golden when there is none.
class HeroVisualizerLvlSlider : public Component {
  DESCRIBED(HeroVisualizerLvlSlider, Component)

 public:
  FIELD(blueLvlBarSprite, Ref<Sprite>);
  FIELD(greenLvlBarSprite, Ref<Sprite>);
  FIELD(goldenLvlBarSprite, Ref<Sprite>);
  FIELD(lvlBarImage, Ref<Image>);
  FIELD(lvlSlider, Ref<Slider>);

  void UpdateUI(const InventoryHero& hero);
};

}  // namespace game

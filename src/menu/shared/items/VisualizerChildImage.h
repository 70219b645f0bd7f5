#pragma once

#include "engine/canvas/Image.h"
#include "menu/shared/items/IItemVisualizer.h"
#include "models/HeroStats.h"

namespace game {

// Restyles the image beside it for the item of the view above: by rarity, then class, ownership and price.
class VisualizerChildImage : public Component {
  DESCRIBED(VisualizerChildImage, Component)

 public:
  struct ImageSettings {
    DESCRIBED(ImageSettings)
    FIELD(setColor, bool) = false;
    FIELD(color, Color) = Color::White();
    FIELD(setMaterial, bool) = false;
    FIELD(material, Ref<Material>);
    FIELD(setSprite, bool) = false;
    FIELD(sprite, Ref<Sprite>);

    bool HasValue() const { return setColor || setMaterial || setSprite; }
    void ApplyTo(Image& image) const;
  };
  struct RarityImageSettings : ImageSettings {
    DESCRIBED(RarityImageSettings, ImageSettings)
    FIELD(rarity, Rarity) = Rarity::Common;
  };
  struct ItemClassSettings : ImageSettings {
    DESCRIBED(ItemClassSettings, ImageSettings)
    FIELD(itemClass, Text);  // or one item's id
  };

  FIELD(itemIsFreeInShop, ImageSettings);
  FIELD(itemIsAvailable, ImageSettings);  // the player owns it
  FIELD(itemIsUnavailable, ImageSettings);
  FIELD(settings, List<RarityImageSettings>);
  FIELD(classSettings, List<ItemClassSettings>);

  void Refresh();
  void OnCreate() override;

 private:
  bool IsFreeInShop() const;

  Ref<IItemVisualizer> itemVisualizer;
};

}  // namespace game

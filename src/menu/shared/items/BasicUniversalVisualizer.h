#pragma once

#include "engine/canvas/Image.h"
#include "engine/graphics/Photo.h"
#include "menu/shared/items/IItemVisualizer.h"
#include "menu/shared/widgets/ImageAspectRatioFitter.h"
#include "ui/localization/LocalizedText.h"
#include "ui/numbers/FormattedNumber.h"
#include "ui/widgets/SpriteContainer.h"

namespace game {

// The picture and the amount of any item. Content may leave out any part.
class BasicUniversalVisualizer : public Component, public IItemVisualizer {
  DESCRIBED(BasicUniversalVisualizer, Component)
  NEEDS_TRANSFORM(UiRect)

 public:
  FIELD(picture, Ref<Image>);
  FIELD(imageRatioFitter, Ref<ImageAspectRatioFitter>);
  FIELD(spriteContainer, Ref<SpriteContainer>);
  FIELD(countText, Ref<LocalizedTextMesh>);
  FIELD(countTextFormat, FormattedNumber);

  UiRect* RectTransform() const { return static_cast<UiRect*>(GetTransform()); }
  virtual void SetPicture(const Text& spriteId);  // absent: none
  virtual void SetPicture(const Ref<Sprite>& sprite);
  virtual void SetCount(float count);
  void PreparePicture(const Text& spriteId, Photo::Ahead when) const;  // it will be shown, here or in such a view

  void OnCreate() override;

 private:
  Text currentPictureId = "";
};

}  // namespace game

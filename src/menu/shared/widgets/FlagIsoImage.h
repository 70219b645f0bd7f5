#pragma once

#include "engine/canvas/Image.h"
#include "models/CountryCode.h"
#include "ui/widgets/SimpleSpriteContainer.h"

namespace game {

// A country's flag. Without a country there is no picture.
class FlagIsoImage : public Component {
  DESCRIBED(FlagIsoImage, Component)

 public:
  FIELD(image, Ref<Image>);
  FIELD(container, Ref<SimpleSpriteContainer>);

  void SetFlag(CountryCode code) { SetFlag(code == CountryCode::Unknown ? Text() : Text(EnumText(code))); }
  CALLABLE(SetFlag, Text) void SetFlag(const Text& isoCode);
};

}  // namespace game

#include "menu/shared/widgets/FlagIsoImage.h"

namespace game {

REGISTER(FlagIsoImage);

void FlagIsoImage::SetFlag(const Text& isoCode) {
  Guard("a flag", [&] {
    image->sprite = container->GetSprite(isoCode);
    image->SetEnabled(bool(image->sprite));  // or it would be a white plate
  });
}

}  // namespace game

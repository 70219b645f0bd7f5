/*
 * Fills the shared slideshow from the listed slides and opens it. Clear comes first because AddTo
 * appends, and each slide hands over only the graphic that its type names.
 */
#include "menu/shared/popups/UISlideshowTrigger.h"

#include "menu/shared/popups/UISlideshowPopUp.h"

namespace game {

REGISTER(SlideshowSlide);
REGISTER(UISlideshowTrigger);

void SlideshowSlide::AddTo(UISlideshowPopUp& popup) {
  if (type == GraphicType::Video) popup.AddSlide(video.Value(), title.Value(), description.Value());
  if (type == GraphicType::Sprite) popup.AddSlide(sprite, title.Value(), description.Value());
}

void UISlideshowTrigger::Invoke() {
  UISlideshowPopUp& popup = UISlideshowPopUp::Main()->Clear();
  for (SlideshowSlide& slide : slides) slide.AddTo(popup);
  popup.Open();
}

}  // namespace game

/*
 * Turns a drag that goes over another button into one press and one release of it.
 */
#include "match/presentation/hud/controls/SlideOnto.h"

#include "engine/canvas/Canvas.h"
#include "match/presentation/hud/controls/DigitalButton.h"

namespace game {

REGISTER(SlideOnto);

void SlideOnto::OnDrag(const PointerData* data) {
  const UiRect& place = *button->Get<UiRect>();
  const std::optional<Vector2> at = Canvas::PointOn(place, data->position);
  Press(at && Distance(*at, place.LocalRect().Center()) < place.Size().x / 2);  // it is round
}

void SlideOnto::Press(bool isOnIt) {
  // Drags come in streams; the exchange lets only changes through, so a repeated Press(false)
  // doesn't release twice.
  if (std::exchange(m_IsPressing, isOnIt) != isOnIt) isOnIt ? button->Press() : button->Release();
}

}  // namespace game

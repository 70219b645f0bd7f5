/*
 * Moves an image's fill by the time since the button last changed, with a delay and a duration of
 * its own for each direction.
 */
#include "match/presentation/hud/controls/DigitalButtonFillImageOnPressed.h"

#include "engine/canvas/Image.h"
#include "engine/world/Clock.h"
#include "match/presentation/hud/controls/DigitalButton.h"

namespace game {

REGISTER(DigitalButtonFillImageOnPressed);

void DigitalButtonFillImageOnPressed::OnEachFrame() {
  if (std::exchange(isPressed, button->IsPressed()) != isPressed) isPressedChangeTimestamp = Clock::Now();
  auto part = [&](float delay, float duration) {
    float time = float(Clock::Now() - isPressedChangeTimestamp) - delay;
    return duration > 0 ? Clamp01(time / duration) : 0;
  };
  float& fill = fillImage->fillAmount;
  // The maximum and minimum keep the fill from jumping when the button changes halfway. Pressed
  // again at 0.5, it stays there until the new press is 0.35 seconds old by default, and grows
  // from then on.
  fill =
      isPressed ? std::max(fill, part(fillDelay, fillDuration)) : std::min(fill, 1 - part(unFillDelay, unFillDuration));
}

}  // namespace game

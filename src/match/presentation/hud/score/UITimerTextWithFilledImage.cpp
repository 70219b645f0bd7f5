/*
 * Adds a fill to the timer's text on each tick: 3 of 12 seconds gone give 0.25, and a duration of
 * zero gives an empty image.
 */
#include "match/presentation/hud/score/UITimerTextWithFilledImage.h"

#include "engine/canvas/Image.h"
#include "engine/world/Clock.h"

namespace game {

REGISTER(UITimerTextWithFilledImage);

void UITimerTextWithFilledImage::Tick() {
  UITimerText::Tick();
  filledImage->fillAmount = duration > 0 ? Clamp01(float(Clock::Now() - startTimestamp) / duration) : 0;
}

}  // namespace game

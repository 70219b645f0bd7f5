/*
 * Adds a second graphic and a change of size to the button. The colours follow every call, while
 * the tweens start only when the base reports a real change, so repeated releases don't make it
 * shrink again.
 */
#include "match/presentation/hud/controls/DigitalButtonExtended.h"

#include "engine/world/Transform.h"

namespace game {

REGISTER(DigitalButtonExtended);

void DigitalButtonExtended::Init() {
  // The normal scale is read just once; read again during a tween, an enlarged scale would pass
  // for the normal one. By default a scale of 1 grows to 1.15.
  if (pressTween) return;
  Vector3 normal = GetTransform()->LocalScale(), large = normal + Vector3(tweenScale);
  pressTween = Tweens::Scale(GetTransform(), large, tweenDuration).Ease(Ease::OutBack);
  releaseTween = Tweens::Scale(GetTransform(), normal, tweenDuration).From(large).Ease(Ease::InQuad);
}

bool DigitalButtonExtended::Press() {
  if (secondaryGraphic) secondaryGraphic->color = secondaryPressedColor;
  bool isChanged = DigitalButton::Press();
  if (isChanged && !pressTween.IsPlaying()) pressTween.Restart();
  return isChanged;
}

bool DigitalButtonExtended::Release() {
  if (secondaryGraphic) secondaryGraphic->color = secondaryNormalColor;
  bool isChanged = DigitalButton::Release();
  if (isChanged && !releaseTween.IsPlaying()) releaseTween.Restart();
  return isChanged;
}

}  // namespace game

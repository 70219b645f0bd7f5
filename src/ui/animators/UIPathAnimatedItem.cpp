/*
 * Moves items along their waypoints and flips through pictures meanwhile. Restart builds the tween
 * once and runs it; on arrival the item first does its own ending, then tells the animator. For
 * pictures that ending only starts a countdown, which UpdateAnimation or EndAnimation, called by
 * the animator, carries through to hide the picture. The image and sprite classes differ in where
 * picture and colour go.
 */
#include "ui/animators/UIPathAnimatedItem.h"

#include "engine/canvas/Image.h"
#include "engine/graphics/SpriteRenderer.h"
#include "engine/world/Clock.h"
#include "engine/world/Object.h"
#include "engine/world/Random.h"
#include "ui/animators/UIPathAnimator.h"

namespace game {

REGISTER(UIPathAnimatedItem);
REGISTER(UIPathAnimatedPicture);
REGISTER(UIPathAnimatedImage);
REGISTER(UIPathAnimatedSprite);

void UIPathAnimatedItem::OnCreate() {
  if (!animator) animator = GetInParents<UIPathAnimator>();
}

void UIPathAnimatedItem::Restart() {
  if (!tween) {
    // Done only while there is no tween, so a finalPoint set later has no effect on an item that
    // has started before. It also overwrites the scattered end of a variant.
    if (animator && animator->finalPoint && !waypoints.IsEmpty()) waypoints.Last() = animator->finalPoint->Position();
    tween = Tweens::Path(GetTransform(), waypoints, duration, pathType)
                .Delay(delay)
                .Ease(easyType)
                .OnDone(this, &UIPathAnimatedItem::OnArrived);
  }
  tween.Restart();
}

void UIPathAnimatedItem::OnArrived() {
  OnTweenComplete();
  if (animator) animator->OnCompleatedAny();
}

void UIPathAnimatedItem::CreateVariant(float randomizationLenght, float startRandomizationLenght,
                                       float endRandomizationLenght, float durationRandomization,
                                       float delayRandomization, float randomizeZAngle, int itemCount) {
  auto scatter = [](float length) {
    Vector2 offset = Random::InCircle() * length;
    return Vector3(offset.x, offset.y, 0);
  };
  auto vary = [](float time, float range) {
    // The time moves both ways only if the range is smaller than it: 1 with 0.25 gives 0.75 to
    // 1.25, but 0 with 0.5 gives 0 to 0.5.
    return std::max(time + Random::Float(range < time ? -range : 0, range), 0.0f);
  };
  for (int i = 0; i < itemCount; ++i) {
    UIPathAnimatedItem* variant = Clone(this, GetTransform()->Parent());
    Transform& place = *variant->GetTransform();
    place.SetPosition(place.Position() + scatter(startRandomizationLenght));
    for (Vector3& point : variant->waypoints)
      point += scatter(&point == &variant->waypoints.Last() ? endRandomizationLenght : randomizationLenght);
    place.SetEulerAngles(place.EulerAngles() + Vector3(0, 0, Random::Float(-randomizeZAngle, randomizeZAngle)));
    variant->duration = vary(duration, durationRandomization);
    variant->delay = vary(delay, delayRandomization);
    if (animator) animator->items.Add(variant);
  }
}

// ---- Pictures

const List<Ref<Sprite>>& UIPathAnimatedPicture::Frames() const {
  return useCustomFrames || !animator ? frames : animator->frames;
}

void UIPathAnimatedPicture::OnCreate() {
  UIPathAnimatedItem::OnCreate();
  Tint(hiddenColor);
}

void UIPathAnimatedPicture::Restart() {
  UIPathAnimatedItem::Restart();
  StartAnimation();
}

void UIPathAnimatedPicture::StartAnimation() {
  SetFrame(startFromFrame < 0 ? Random::Int(0, Frames().Count()) : startFromFrame);
  // Drops a countdown left from the last arrival, which would hide the item on its new way.
  hideImageAfterFrames = 0;
  Tint(defaultColor);
}

void UIPathAnimatedPicture::SetFrame(int index) {
  const List<Ref<Sprite>>& pictures = Frames();
  // Past the end it begins again, which makes the pictures go round.
  if (index >= pictures.Count()) index = 0;
  if (index == currentFrame || pictures.IsEmpty()) return;
  currentFrame = index;
  currentFrameSetTime = Clock::Now();
  Show(pictures[index]);
}

void UIPathAnimatedPicture::UpdateAnimation() {
  if (hideImageAfterFrames > 0) {
    // Arrival sets 2: the first update leaves 1 and returns, the second reaches 0 and hides.
    if (--hideImageAfterFrames > 0) return;
    Tint(hiddenColor);
    return SetFrame(0);
  }
  if (animationSpeed <= 0 || Frames().IsEmpty()) return;
  // With duration 1, 10 pictures and speed 2, each stays for 0.05 seconds or a little longer.
  float frameLenght = duration / float(Frames().Count()) / animationSpeed;
  if (Clock::Now() > currentFrameSetTime + frameLenght) SetFrame(currentFrame + 1);
}

void UIPathAnimatedPicture::EndAnimation() {
  hideImageAfterFrames = std::min(hideImageAfterFrames, 1);  // there is no further update for the last one
  UpdateAnimation();
}

void UIPathAnimatedImage::Show(const Ref<Sprite>& sprite) {
  Image& image = *Get<Image>();
  image.sprite = sprite;
  // An area of 64 at 2 pixels per unit and a frameSize of 1.5 gives 48.
  if (sprite) image.GetRect()->SetSize(sprite->Area() / image.pixelsPerUnit * frameSize);
}

void UIPathAnimatedImage::Tint(Color color) { Get<Image>()->color = color; }
void UIPathAnimatedSprite::Show(const Ref<Sprite>& sprite) { Get<SpriteRenderer>()->sprite = sprite; }
void UIPathAnimatedSprite::Tint(Color color) { Get<SpriteRenderer>()->color = color; }

}  // namespace game

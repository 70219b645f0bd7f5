#include "ui/animators/UISpriteAnimator.h"

#include "engine/canvas/Image.h"
#include "engine/world/Clock.h"

namespace game {

REGISTER(SpriteFrame);
REGISTER(UISpriteAnimator);

void UISpriteAnimator::OnCreate() {
  Image& image = *Get<Image>();
  if (!image.sprite && !frames.IsEmpty()) image.sprite = frames[0].sprite;
  float height = image.sprite ? image.sprite->Area().y : 0;
  if (height > 0) frameSize = image.GetRect()->Size().y / (height / image.pixelsPerUnit);
  m_IsPlaying = playOnAwake;
}

void UISpriteAnimator::Stop() {
  m_IsPlaying = false;
  currentLoopCount = currentIndex = 0;
  currentFrameTime = 0;
}

void UISpriteAnimator::Restart() {
  Stop();
  m_IsPlaying = true;
  Show();
}

void UISpriteAnimator::OnEachFrame() {
  if (!m_IsPlaying || frames.IsEmpty()) return;
  currentFrameTime += Clock::Delta();
  if (currentFrameTime >= frames[currentIndex].duration) SetFrame(currentIndex + 1);
}

void UISpriteAnimator::SetFrame(int index) {
  if (index == currentIndex || frames.IsEmpty()) return;
  if (index < 0 || index >= frames.Count()) {
    if (++currentLoopCount >= loopsCount && loopsCount >= 1) return Stop();
    index = index < 0 ? frames.Count() - 1 : 0;
    if (index == currentIndex) return;
  }
  currentIndex = index;
  currentFrameTime = 0;
  Show();
}

void UISpriteAnimator::Show() {
  if (frames.IsEmpty()) return;
  Image& image = *Get<Image>();
  image.sprite = frames[currentIndex].sprite;
  if (image.sprite) image.GetRect()->SetSize(image.sprite->Area() / image.pixelsPerUnit * frameSize);
}

}  // namespace game

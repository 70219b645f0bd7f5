/*
 * Starts up to a given number of items, follows their arrivals and passes frames on to them. The
 * last arrival clears isPlaying, but the closing steps wait for OnEachFrame, which compares the
 * two frames before.
 */
#include "ui/animators/UIPathAnimator.h"

#include "engine/graphics/Sprite.h"
#include "engine/world/Object.h"

namespace game {

REGISTER(UIPathAnimator);

void UIPathAnimator::OnCreate() {
  if (items.IsEmpty()) items = GetAllInChildren<UIPathAnimatedItem>();
}

void UIPathAnimator::OnFirstFrame() {
  if (deactivateOnEnd && !isPlaying) GetObject()->SetActive(false);
}

void UIPathAnimator::Restart(int count, bool forceRestart) {
  if (deactivateOnEnd) GetObject()->SetActive(true);
  // A copy is walked, so items may be added to the list meanwhile.
  for (const Ref<UIPathAnimatedItem>& item : List(items)) {
    if (count <= 0) break;
    if (!item || (!forceRestart && item->IsPlaying())) continue;
    item->Restart();
    // Only started items count; empty or skipped ones don't use it up.
    --count;
  }
  Guard(Name(), [&] { OnStartListener.Raise(); });
  InvokeAll(onStartNav);
  isPlaying = true;
}

bool UIPathAnimator::IsAnyTweenPlaying() const {
  return items.Find([](const Ref<UIPathAnimatedItem>& item) { return item && item->IsPlaying(); });
}

void UIPathAnimator::OnCompleatedAny() {
  Guard(Name(), [&] { OnCompletedAnyListener.Raise(); });
  if (!IsAnyTweenPlaying()) OnCompleatedAll();
}

void UIPathAnimator::OnCompleatedAll() {
  Guard(Name(), [&] { OnCompletedAllListener.Raise(); });
  isPlaying = false;
}

void UIPathAnimator::OnEachFrame() {
  // If playing stops between frames 4 and 5, frame 5 only shifts the flags, and frame 6 ends the
  // items, invokes onEndNav and may deactivate the object.
  bool hasEnded = !lastFrameWasPlaying && beforeLastFrameWasPlaying;
  for (const Ref<UIPathAnimatedItem>& item : List(items)) {
    if (!item) continue;
    if (lastFrameWasPlaying && isPlaying) item->UpdateAnimation();
    if (hasEnded) item->EndAnimation();
  }
  beforeLastFrameWasPlaying = lastFrameWasPlaying;
  lastFrameWasPlaying = isPlaying;
  if (!hasEnded) return;
  InvokeAll(onEndNav);
  if (deactivateOnEnd) GetObject()->SetActive(false);
}

}  // namespace game

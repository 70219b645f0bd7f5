/*
 * Runs through the frames by adding up frame time and moving the texture offset of the renderer's
 * own material once the current duration is reached.
 */
#include "match/presentation/visuals/GridSheetAnimator.h"

#include "engine/world/Clock.h"

namespace game {

REGISTER(GridSheetAnimator::SheetFrame);
REGISTER(GridSheetAnimator);

void GridSheetAnimator::OnCreate() {
  rend = Get<Renderer>();
  if (playOnAwake) Play();
}

void GridSheetAnimator::OnEachFrame() {
  if (!m_IsPlaying || frames.IsEmpty()) return;
  currentFrameTime += Clock::Delta();
  // At most one step per update: Show() drops the time left over.
  if (currentFrameTime >= frames[currentIndex].duration) SetFrame(currentIndex + 1);
}

void GridSheetAnimator::Stop() {
  m_IsPlaying = false;
  currentLoopCount = currentIndex = 0;
  currentFrameTime = 0;
}

void GridSheetAnimator::Restart() {
  Stop();
  Play();
  // Stop() only resets the counters, and SetFrame(0) would now return early.
  if (!frames.IsEmpty()) Show(0);
}

// Passing either end counts a loop. With 4 frames and loopsCount 2, the first SetFrame(4) wraps to
// 0, the second stops with the last picture still showing.
void GridSheetAnimator::SetFrame(int index) {
  if (index == currentIndex || frames.IsEmpty()) return;
  if (index < 0 || index >= frames.Count()) {
    ++currentLoopCount;
    if (loopsCount >= 1 && currentLoopCount >= loopsCount) return Stop();
    index = index < 0 ? frames.Count() - 1 : 0;
  }
  if (index != currentIndex) Show(index);
}

void GridSheetAnimator::Show(int index) {
  currentIndex = index;
  currentFrameTime = 0;
  rend->OwnMaterial().SetTextureOffset(kMainTexture, frames[index].offset);
}

}  // namespace game

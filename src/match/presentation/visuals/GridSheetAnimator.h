/*
 * Holds a sheet's frames as texture offsets with durations, along with the state of playback: the
 * current frame, the time spent on it and the loops done.
 */
#pragma once

#include "engine/base/Vector2.h"
#include "engine/graphics/Renderer.h"
#include "foundation/core/Engine.h"
#include "models/Fresh.h"

namespace game {

// Shows the pictures of a sheet one after the other by moving the renderer's texture.
class GridSheetAnimator : public Component {
  DESCRIBED(GridSheetAnimator, Component)

 public:
  struct SheetFrame {
    DESCRIBED(SheetFrame)
    FIELD(offset, Vector2);
    // In the unit of Clock::Delta(); with 0 the frame gives way at the next update.
    FIELD(duration, float) = 0;
  };
  FIELD(playOnAwake, bool) = false;
  FIELD(loopsCount, int) = -1;  // below 1: endless
  FIELD(frames, List<SheetFrame>) = Fresh;

  bool IsPlaying() const { return m_IsPlaying; }
  CALLABLE(Play) void Play() { m_IsPlaying = true; }
  // Keeps frame, time and loop count, so that Play() goes on from there; Stop() sets them back to
  // zero.
  CALLABLE(Pause) void Pause() { m_IsPlaying = false; }
  CALLABLE(Stop) void Stop();
  CALLABLE(Restart) void Restart();
  CALLABLE(SetFrame, int) void SetFrame(int index);

  void OnCreate() override;
  void OnEachFrame() override;

 private:
  void Show(int index);

  Ref<Renderer> rend;
  bool m_IsPlaying = false;
  int currentLoopCount = 0, currentIndex = 0;
  float currentFrameTime = 0;
};

}  // namespace game

#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace engine {
class Image;
class Sprite;
}  // namespace engine

namespace game {

struct SpriteFrame {
  DESCRIBED(SpriteFrame)
  FIELD(duration, float) = 0.1f;
  FIELD(sprite, Ref<Sprite>);
};

// Shows one picture after the other on the image beside it. Its first size says how large they all are.
class UISpriteAnimator : public Component {
  DESCRIBED(UISpriteAnimator, Component)

 public:
  FIELD(frames, List<SpriteFrame>);
  FIELD(playOnAwake, bool) = false;
  FIELD(loopsCount, int) = -1;  // endless

  CALLABLE(Play) void Play() { m_IsPlaying = true; }
  CALLABLE(Pause) void Pause() { m_IsPlaying = false; }
  CALLABLE(Stop) void Stop();  // the next time it begins anew
  CALLABLE(Restart) void Restart();
  void SetFrame(int index);  // beyond the last or before the first, a loop has ended
  bool IsPlaying() const { return m_IsPlaying; }

  void OnCreate() override;
  void OnEachFrame() override;

 private:
  void Show();

  float frameSize = 1;
  bool m_IsPlaying = false;
  int currentLoopCount = 0;
  int currentIndex = 0;
  float currentFrameTime = 0;
};

}  // namespace game

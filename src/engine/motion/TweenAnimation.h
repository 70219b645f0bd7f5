#pragma once

#include "engine/motion/Tween.h"
#include "engine/world/Component.h"

namespace engine {

// A tween that content describes. It is built at creation, or before when somebody asks for it.
class TweenAnimation : public Component {
  DESCRIBED(TweenAnimation, Component)

 public:
  FIELD(id, Text);                // "onShow"
  FIELD(autoPlay, bool) = false;  // in its first frame
  FIELD(autoKill, bool) = false;  // after its end
  FIELD(kind, Text);              // "scale", "fade"
  FIELD(targetKind, Text);        // what of its object fades, where several things could: "canvas group"
  FIELD(from, std::optional<TweenValue>);
  FIELD(to, TweenValue);  // of punches and shakes: their strength
  FIELD(duration, float) = 1;
  FIELD(delay, float) = 0;
  FIELD(ease, Ease) = Ease::Unset;
  FIELD(loops, int) = 1;
  FIELD(loopType, LoopType) = LoopType::Restart;
  FIELD(vibrato, int) = 10;
  FIELD(elasticity, float) = 1;

  Event<> OnDone;  // outlives the tweens that are built one after the other

  bool HasTween() const { return bool(m_Tween); }
  const Tween& GetTween() const { return m_Tween; }
  CALLABLE(Rebuild) void Rebuild();

  CALLABLE(Play) void Play() { m_Tween.Play(); }
  CALLABLE(PlayForward) void PlayForward() { m_Tween.PlayForward(); }
  CALLABLE(PlayBackwards) void PlayBackwards() { m_Tween.PlayBackwards(); }
  CALLABLE(Pause) void Pause() { m_Tween.Pause(); }
  CALLABLE(TogglePause) void TogglePause() { m_Tween.TogglePause(); }
  CALLABLE(Restart) void Restart();  // builds a missing one
  CALLABLE(Rewind) void Rewind() { m_Tween.Rewind(); }
  CALLABLE(Complete) void Complete() { m_Tween.Complete(); }
  CALLABLE(Kill) void Kill() { m_Tween.Kill(); }
  bool IsPlaying() const { return m_Tween.IsPlaying(); }
  bool IsDone() const { return m_Tween.IsDone(); }

  void OnCreate() override;
  void OnFirstFrame() override;
  void OnDestroying() override { Kill(); }

 private:
  void OnEnded();

  Tween m_Tween;
};

// How a kind becomes a tween; the animation adds start, delay, ease and loops.
//   static const TweenKind s_Fade("fade", "canvas group", [](TweenAnimation& a) {
//     return Tweens::Value(a.Get<CanvasGroup>().Get(), &CanvasGroup::Alpha, &CanvasGroup::SetAlpha, a.to, a.duration);
//   });
struct TweenKind {
  using Make = Tween (*)(TweenAnimation& animation);
  TweenKind(const char* kind, const char* targetKind, Make make);
};

}  // namespace engine

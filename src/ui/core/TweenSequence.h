#pragma once

#include "engine/motion/Tween.h"
#include "engine/world/WiredEvent.h"
#include "ui/core/TweenPlayer.h"

namespace game {

struct TweenParams {
  DESCRIBED(TweenParams)
  FIELD(duration, float) = 0.2f;
  FIELD(delay, float) = 0;
  FIELD(ease, Ease) = Ease::Unset;
};

struct TweenVector : TweenParams {  // a place, Euler angles or a scale
  DESCRIBED(TweenVector, TweenParams)
  FIELD(from, Vector3);
  FIELD(to, Vector3);
};

struct TweenColor : TweenParams {
  DESCRIBED(TweenColor, TweenParams)
  FIELD(from, Color) = Color(1, 1, 1, 0);
  FIELD(to, Color) = Color::White();
};

// Steps that follow one another, perhaps with pauses between. Nothing shows before it plays.
class TweenSequenceBase : public TweenPlayer {
  DESCRIBED(TweenSequenceBase, TweenPlayer)

 public:
  FIELD(delay, float) = 0;  // before each restart, of game time
  FIELD(loops, int) = 1;    // -1: endless
  FIELD(loopType, LoopType) = LoopType::Restart;
  FIELD(ease, Ease) = Ease::Unset;  // of the whole
  FIELD(intervals, List<float>);    // pauses after the steps
  FIELD(OnStepCompletedEvent, WiredEvent);
  FIELD(OnCompletedEvent, WiredEvent);

  bool IsPlaying() const override { return sequence.IsPlaying(); }
  void Play() override;
  void Restart() override;
  void Pause() override;
  void Kill() override { sequence.Kill(); }  // for good, unless it is created anew
  CALLABLE(Stop) virtual void Stop();        // at its start
  virtual void Create();                     // anew, after its steps have changed
  const Tween& GetSequence();

  void OnDestroying() override { Kill(); }

 protected:
  void OnSequenceStepCompleted() override;
  void OnSequenceCompleted() override;
  virtual List<Tween> CreateTweens() = 0;

 private:
  void Init();
  Routine RestartLater();

  Tween sequence;
  bool inited = false;
  RoutineHandle delayedRestart;
};

template <class TStep>
class TweenSequence : public TweenSequenceBase {
  DESCRIBED(TweenSequence, TweenSequenceBase)

 public:
  const List<TStep>& Parameters() const { return parameters; }
  void SetParameters(List<TStep> value) { parameters = std::move(value); }  // hold from the next Create

 protected:
  virtual Tween CreateTween(const TStep& step) = 0;
  List<Tween> CreateTweens() override {
    List<Tween> tweens;
    for (const TStep& step : parameters)
      tweens.Add(CreateTween(step).From(step.from).Delay(step.delay).Ease(step.ease));
    return tweens;
  }

 private:
  FIELD(parameters, List<TStep>);
};
REGISTER_TEMPLATE(TweenSequence)

class PositionTweenSequence : public TweenSequence<TweenVector> {
  DESCRIBED(PositionTweenSequence, TweenSequence<TweenVector>)
  FIELD(localSpace, bool) = false;
  Tween CreateTween(const TweenVector& step) override;
};

class RotationTweenSequence : public TweenSequence<TweenVector> {
  DESCRIBED(RotationTweenSequence, TweenSequence<TweenVector>)
  FIELD(localSpace, bool) = false;
  FIELD(mode, RotateMode) = RotateMode::Shortest;
  Tween CreateTween(const TweenVector& step) override;
};

class ScaleTweenSequence : public TweenSequence<TweenVector> {
  DESCRIBED(ScaleTweenSequence, TweenSequence<TweenVector>)
  Tween CreateTween(const TweenVector& step) override;
};

// Of the renderer beside it, else of the graphic.
class ColorTweenSequence : public TweenSequence<TweenColor> {
  DESCRIBED(ColorTweenSequence, TweenSequence<TweenColor>)
  FIELD(materialIndex, int) = 0;
  FIELD(materialProperty, Text) = "";  // none: the main colour
  Tween CreateTween(const TweenColor& step) override;
};

}  // namespace game

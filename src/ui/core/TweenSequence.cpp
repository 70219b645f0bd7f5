#include "ui/core/TweenSequence.h"

#include "engine/canvas/UiTweens.h"

namespace game {

REGISTER(TweenPlayer);
REGISTER(TweenParams);
REGISTER(TweenVector);
REGISTER(TweenColor);
REGISTER(TweenSequenceBase);
REGISTER(PositionTweenSequence);
REGISTER(RotationTweenSequence);
REGISTER(ScaleTweenSequence);
REGISTER(ColorTweenSequence);

void TweenSequenceBase::Create() {
  inited = true;
  sequence.Kill();
  sequence = Tweens::Sequence(this).Loops(loops, loopType).Ease(ease);
  int i = 0;
  for (const Tween& step : CreateTweens()) {
    sequence.Append(step);
    float pause = i < intervals.Count() ? intervals[i] : 0;
    if (pause > 0.001f) sequence.Interval(pause);
    ++i;
  }
  sequence.OnLoop(this, &TweenSequenceBase::OnSequenceStepCompleted);
  sequence.OnDone(this, &TweenSequenceBase::OnSequenceCompleted);
}

void TweenSequenceBase::Init() {
  if (!inited) Create();
}

const Tween& TweenSequenceBase::GetSequence() {
  Init();
  return sequence;
}

void TweenSequenceBase::Play() {
  Init();
  sequence.Elapsed() < 0.001f ? Restart() : sequence.Play();
}

void TweenSequenceBase::Pause() {
  Init();
  sequence.Pause();
}

void TweenSequenceBase::Stop() {
  Init();
  Component::Stop(delayedRestart);
  sequence.Rewind();
}

void TweenSequenceBase::Restart() {
  Stop();
  if (delay > 0)
    delayedRestart = Start(RestartLater());
  else
    sequence.Restart();
}

Routine TweenSequenceBase::RestartLater() {
  co_await Seconds(delay);
  sequence.Restart();
}

void TweenSequenceBase::OnSequenceStepCompleted() {
  TweenPlayer::OnSequenceStepCompleted();
  OnStepCompletedEvent.RaiseGuarded();
}

void TweenSequenceBase::OnSequenceCompleted() {
  TweenPlayer::OnSequenceCompleted();
  OnCompletedEvent.RaiseGuarded();
}

Tween PositionTweenSequence::CreateTween(const TweenVector& step) {
  return (localSpace ? Tweens::LocalMove : Tweens::Move)(GetTransform(), step.to, step.duration);
}

Tween RotationTweenSequence::CreateTween(const TweenVector& step) {
  return (localSpace ? Tweens::LocalRotate : Tweens::Rotate)(GetTransform(), step.to, step.duration, mode);
}

Tween ScaleTweenSequence::CreateTween(const TweenVector& step) {
  return Tweens::Scale(GetTransform(), step.to, step.duration);
}

Tween ColorTweenSequence::CreateTween(const TweenColor& step) {
  Ref<Renderer> renderer = Get<Renderer>();
  if (!renderer) return UiTweens::Color(Get<Graphic>(), step.to, step.duration);
  PropertyId property = materialProperty.IsEmpty() ? kMainColor : PropertyId(materialProperty);
  return UiTweens::Color(&renderer->OwnMaterial(materialIndex), property, step.to, step.duration);
}

}  // namespace game

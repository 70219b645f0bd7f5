/*
 * Moves a box that behaves like jelly. OnEachFrame runs a damped spring that pulls the squash
 * towards targetHeight and is disturbed by the box's own rise and fall, while Squeeze freezes that
 * spring and sets the squash directly. Both go through SetSquashStretch, which has the subclass
 * show the shape.
 */
#include "menu/economy/rewards/studio/JellyBox.h"

#include "engine/motion/Ease.h"
#include "engine/world/Clock.h"
#include "menu/economy/rewards/studio/Studio.h"

namespace game {

REGISTER(JellyBox);

void JellyBox::SetSquashStretch(float value) {
  value = std::clamp(value, -1.0f, 1.0f);
  if (std::abs(value - squashStretch) <= 0.001f) return;
  squashStretch = value;
  ShowShape();
}

void JellyBox::Shape(SkinnedMeshRenderer& renderer) const {
  // Shape 0 stretches and shape 1 squashes, and one of them is always 0: a squash of -0.3 gives 0
  // and 30.
  renderer.SetBlendShapeWeight(0, 100 * std::max(squashStretch, 0.0f));
  renderer.SetBlendShapeWeight(1, 100 * std::max(-squashStretch, 0.0f));
}

void JellyBox::OnEachFrame() {
  Vector3 position = GetTransform()->Position();
  // Measured even while the spring is frozen, so that movement in the meantime doesn't hit it as
  // one leap afterwards.
  float rise = position.y - std::exchange(prevPosition, position).y;
  shadow->color.a = 1 - Clamp01(dropHeight.InverseLerp(GetTransform()->LocalPosition().y));
  if (Clock::Now() <= delayJellinessUntil) return;
  // A frame of 1/20 s is split into 3 steps; the minimum of 1 also avoids a division by zero.
  int steps = std::max(1, int(std::round(Clock::Delta() / kFrame)));  // a stiff spring doesn't bear long ones
  float dt = Clock::Delta() / float(steps), squash = squashStretch;
  for (int step = 0; step < steps; ++step) {
    speed += ((targetHeight - squash) * tension - dampening * speed) * dt;
    // Rising squashes and falling stretches: at the default inertia of 30, a rise of 0.1 m takes
    // 0.05 off the speed, shared among the steps.
    speed -= rise / float(steps) * movementInertiaEffect * kFrame;
    squash = std::clamp(squash + speed * dt / kFrame, -1.0f, 1.0f);
  }
  SetSquashStretch(squash);
}

void JellyBox::ResetValues() {
  SetHeight(dropHeight.max);
  // Stored after the jump to the top, which would otherwise count as a rise.
  prevPosition = GetTransform()->Position();
  speed = targetHeight = 0;
  delayJellinessUntil = 0;
  SetSquashStretch(0);
  shadow->SetEnabled(true);
}

void JellyBox::Begin(Routine routine) {
  Stop(coroutine);
  coroutine = Start(std::move(routine));
}

// The sounds are read through their pointers while the routine runs, so they must outlive it.
Routine JellyBox::Fall(const SoundIdentityReference* swish, const SoundIdentityReference* bounce) {
  for (int frame = 0; frame < 5; ++frame) co_await NextFrame();  // the first ones of a new scene are slow
  swish->Play();
  co_await Studio::Over(dropDuration, [this](float t) { SetHeight(dropHeight.Lerp(1 - t)); });
  bounce->Play();
  speed = 0;
  // With the speed cleared as well, the last stretch of the fall doesn't push the spring after
  // landing.
  prevPosition = GetTransform()->Position();
}

Routine JellyBox::Squeeze(float seconds, float from, float to, std::function<void(float)> alongside) {
  // Keeps the spring from pulling against the squash set below.
  Freeze(seconds);
  co_await Studio::Over(seconds, [&](float t) {
    if (alongside) alongside(t);
    SetSquashStretch(Lerp(from, to, Evaluate(Ease::InCirc, t)));
    Creak();
  });
}

void JellyBox::Creak() {
  // The easing makes a small strain audible early: half a squash gives 0.875, so a volume of about
  // 0.26 and a pitch of about 1.53.
  float strain = Evaluate(Ease::OutCubic, std::abs(squashStretch));
  squashSfx->SetVolume(0.3f * strain);
  squashSfx->SetPitch(1 + 0.6f * strain);
}

void JellyBox::Silence() {
  squashSfx->SetVolume(0);
  squashSfx->Stop();
}

void JellyBox::Freeze(float seconds) { delayJellinessUntil = Clock::Now() + seconds; }

void JellyBox::Vanish() {
  speed = 0;
  // Holds the spring still for 5 s; ResetValues lifts this sooner if the box is used again.
  Freeze(5);
  shadow->SetEnabled(false);
}

}  // namespace game

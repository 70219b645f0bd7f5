/*
 * Turns a flick into a planned course and plays it as a routine. Plan settles the angles and the
 * duration beforehand; Spin then runs the main turn, a second move if the stop was a near miss,
 * and the winning effects.
 */
#include "menu/economy/wheel/WheelMotion.h"

#include "engine/audio/AudioSource.h"
#include "engine/graphics/Particles.h"
#include "engine/motion/Ease.h"
#include "engine/world/Clock.h"
#include "ui/widgets/UIVibration.h"

namespace game {

REGISTER(WheelMotion);

namespace {

constexpr float kHesitation = 0.1f, kSecondMove = 0.7f, kSettling = 3.5f;  // s
constexpr float kOvershoot = 60;                                           // degrees, of which the ease takes a tenth

}  // namespace

WheelMotion::Course WheelMotion::Plan(float from, float initialVelocity, WheelStop::Aim aim,
                                      WheelStop::SecondMove move) const {
  // With the default settings, a velocity of 15 gives 15 / 3 = 5 turns, or 1800 degrees, in 15 /
  // 2.5 = 6 seconds. Landing then shifts the end by half a turn at most.
  float velocity = std::clamp(initialVelocity, -maxAngularVelocity, maxAngularVelocity);
  float end = WheelStop::Landing(from + velocity / requiredVelocityForOneRotation * 360, aim.stopRotation);
  return {from, end, WheelStop::After(end, aim, velocity, move), std::abs(velocity / velocitySlowDownPerSecond)};
}

Routine WheelMotion::Spin(Course course, Disc disc) const {
  spinSfx->Play();
  co_await Rotate(course.from, course.end, course.duration, disc);
  if (std::abs(course.finalRotation - course.end) > 0.1f) {
    co_await Seconds(kHesitation);
    co_await Rotate(course.end, course.finalRotation, kSecondMove, disc);
  }
  // Rotate's last step can fall short of its end, so the exact angle is set here.
  disc.turnTo(Repeat(course.finalRotation, 360));
  spinSfx->Stop();
  winSfx.Play();
  if (winParticles) winParticles->Play();
  UIVibration::Vibrate(HapticPreset::Success);
}

Routine WheelMotion::Rotate(float from, float to, float duration, Disc disc) const {
  double start = Clock::Now();
  for (float time = 0; time <= duration; time = float(Clock::Now() - start)) {
    float t = InverseLerp(0, duration, time), settled = InverseLerp(duration - kSettling, duration, time);
    // Only what the ease has above 1 counts: about 6 degrees past the end at most, and none when
    // time is up.
    float beyond = std::max(0.0f, Evaluate(Ease::OutBack, settled) - 1) * (to >= from ? kOvershoot : -kOvershoot);
    spinSfx->SetVolume(spinSfxVolumeOverTime.Evaluate(t));
    spinSfx->SetPitch(0.5f + 0.55f * Clamp01(disc.velocity01()));
    disc.turnTo(from + speedOverTime.Evaluate(t) * (to + beyond - from));
    if (disc.isBody)
      co_await NextStep();
    else
      co_await NextFrame();
  }
}

}  // namespace game

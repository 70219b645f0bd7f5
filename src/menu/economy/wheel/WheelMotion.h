#pragma once

#include "engine/base/Curve.h"
#include "engine/world/Routine.h"
#include "menu/economy/wheel/WheelStop.h"
#include "ui/sound/SoundIdentityReference.h"

namespace engine {
class AudioSource;
class ParticleSystem;
}  // namespace engine

namespace game {

// How a prize wheel runs out after a flick, and how that sounds.
struct WheelMotion {
  DESCRIBED(WheelMotion)

  FIELD(minAngularVelocityToSpin, float) = 5;
  FIELD(maxAngularVelocity, float) = 30;
  FIELD(requiredVelocityForOneRotation, float) = 3;
  FIELD(velocitySlowDownPerSecond, float) = 2.5f;
  FIELD(speedOverTime, Curve) = Curve::Linear(0, 0, 1, 1);  // the share of a move that is covered
  FIELD(spinSfx, Ref<AudioSource>);
  FIELD(spinSfxVolumeOverTime, Curve) = Curve::Constant(1);
  FIELD(winSfx, SoundIdentityReference);
  FIELD(winParticles, Ref<ParticleSystem>);

  struct Course {
    float from, end, finalRotation, duration;
  };
  struct Disc {
    std::function<void(float)> turnTo;
    std::function<float()> velocity01;
    bool isBody = false;  // it moves with each physics step instead of each frame
  };

  Course Plan(float from, float initialVelocity, WheelStop::Aim aim, WheelStop::SecondMove move) const;
  Routine Spin(Course course, Disc disc) const;  // it leaves the disc at the final angle, within 0 to 360

  static float ClickPitch(float velocity01) { return 0.9f + 0.2f * Clamp01(velocity01); }

 private:
  Routine Rotate(float from, float to, float duration, Disc disc) const;
};

}  // namespace game

#pragma once

#include "engine/motion/Tween.h"
#include "foundation/time/CoroutineX.h"
#include "ui/sound/SoundIdentityReference.h"

namespace engine {
class SpriteRenderer;
}

namespace game {

class NetworkPathFollower;
class PathFollowerTrack;
class PathFollowerTrackGroup;

// A sign that blinks when a vehicle sets out, and is unseen otherwise.
class VehicleDangerSignBlinker : public Component {
  DESCRIBED(VehicleDangerSignBlinker, Component)

 public:
  FIELD(renderers, List<Ref<SpriteRenderer>>);
  FIELD(startDelay, float) = 0;
  FIELD(duration, float) = 3;
  FIELD(frequency, float) = 0.1f;  // seconds from dark to bright
  FIELD(ease, Ease) = Ease::InSine;
  // For which runs; an empty list allows all.
  FIELD(targetDirectionForward, bool) = true;
  FIELD(targetDirectionReverse, bool) = true;
  FIELD(targetGroups, List<Ref<PathFollowerTrackGroup>>);
  FIELD(targetTracks, List<Ref<PathFollowerTrack>>);
  FIELD(targetFollowers, List<Ref<NetworkPathFollower>>);
  FIELD(warningSfx, SoundIdentityReference);

  float Alpha() const { return m_alpha; }
  void SetAlpha(float alpha);
  CALLABLE(StartBlinking) void StartBlinking();
  CALLABLE(StopBlinking) void StopBlinking();

  void OnCreate() override;

 private:
  void OnFollowingChanged(NetworkPathFollower* vehicle, bool following, Ref<PathFollowerTrack> track, bool isReverse);
  Routine Blink();

  CoroutineX current{this};
  float m_alpha = 0;
  Tween alphaTween;
};

}  // namespace game

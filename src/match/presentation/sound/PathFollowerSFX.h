#pragma once

#include "engine/world/Component.h"
#include "ui/sound/SoundIdentityReferenceArray.h"

namespace game {

class NetworkPathFollower;
class PathFollowerTrack;

// The noise of a vehicle while it runs.
class PathFollowerSFX : public Component {
  DESCRIBED(PathFollowerSFX, Component)

 public:
  FIELD(sounds, SoundIdentityReferenceArray);
  FIELD(followerIndex, int) = 0;  // on which part of it the sound rides

  void OnFollowingChanged(NetworkPathFollower* target, bool following, Ref<PathFollowerTrack> track, bool reverse);

  void OnCreate() override;
  void OnLateFrame() override;

 private:
  Ref<SoundSource> source;
  Ref<NetworkPathFollower> follower;
};

}  // namespace game

/*
 * Starts a sound when its vehicle begins to follow a track, stops it when that ends, and carries
 * this object along with one part of the vehicle.
 */
#include "match/presentation/sound/PathFollowerSFX.h"

#include "match/rules/arena/vehicles/NetworkPathFollower.h"
#include "net/NetworkManager.h"
#include "ui/sound/SoundManager.h"

namespace game {

REGISTER(PathFollowerSFX);

void PathFollowerSFX::OnCreate() {
  source = Get<SoundSource>();
  follower = GetInParents<NetworkPathFollower>();
  NetworkPathFollower::OnFollowingChanged->Add(this, &PathFollowerSFX::OnFollowingChanged);
  // Under the result the arena is still there, but no host who says that the vehicle has arrived.
  net::NetworkManager::OnClientDisconnected->Add(this, [this](net::Connection*) { source->Stop(); });
}

void PathFollowerSFX::OnFollowingChanged(NetworkPathFollower* target, bool following, Ref<PathFollowerTrack>, bool) {
  // The event is shared by all path followers, so the other vehicles' starts and stops must be
  // filtered out here.
  if (follower != target) return;
  if (!following) return source->Stop();
  const SoundIdentityReference* sound = sounds.Any();
  if (!sound || !SoundManager::HasInstanceCheck()) return;
  if (const SoundClip* clip = SoundManager::Inst()->clipContainer->GetClip(sound->identityId)) source->Play(*clip);
}

// followerIndex must be a valid place in followers. While the vehicle stands still, the sound's
// position is left alone.
void PathFollowerSFX::OnLateFrame() {
  if (follower && follower->IsFollowing())
    GetTransform()->SetPosition(follower->followers[followerIndex].transform->Position());
}

}  // namespace game

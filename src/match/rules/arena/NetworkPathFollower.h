#pragma once

#include "match/net/NetworkObject.h"
#include "models/Fresh.h"

namespace game {

class PathFollowerTrack;

struct PathFollowerElement {
  DESCRIBED(PathFollowerElement)
  FIELD(transform, Ref<Transform>);
};

// A vehicle or platform that runs along a route.
class NetworkPathFollower : public NetworkObject<NetworkPathFollower> {
  DESCRIBED(NetworkPathFollower, NetworkObject<NetworkPathFollower>)

 public:
  // Clients: whether it sets out or stops, the route or none, whether it runs backwards.
  static inline PerWorld<Event<NetworkPathFollower*, bool, PathFollowerTrack*, bool>> OnFollowingChanged;

  FIELD(followers, List<PathFollowerElement>) = Fresh;

  bool IsFollowing() const { return m_IsFollowing; }

 private:
  SyncVar<bool> m_IsFollowing{this};
};

}  // namespace game

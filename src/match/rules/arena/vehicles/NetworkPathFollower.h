#pragma once

#include "engine/base/Maths.h"
#include "match/net/NetworkObject.h"
#include "models/Fresh.h"

namespace game {

class PathFollowerTrack;

enum class FollowDirection { Forward, Backward, Random };
ENUM_NAMES(FollowDirection, Forward, Backward, Random)

// One of a vehicle's bodies.
struct PathFollowerElement {
  DESCRIBED(PathFollowerElement)
  FIELD(transform, Ref<Transform>);
  FIELD(deltaDistance, float) = 0;  // how far it runs ahead
  FIELD(rotationOffset, Vector3);   // degrees
};

// A vehicle that runs along a route. The host tells when it leaves and arrives; each peer moves it by the shared clock.
class NetworkPathFollower : public NetworkObject<NetworkPathFollower> {
  DESCRIBED(NetworkPathFollower, NetworkObject<NetworkPathFollower>)

 public:
  // Clients: whether it sets out or stops, the route or none, whether it runs backwards.
  static inline PerWorld<Event<NetworkPathFollower*, bool, Ref<PathFollowerTrack>, bool>> OnFollowingChanged;
  static constexpr Quaternion ReverseRotation{0, 1, 0, 0};

  FIELD(direction, FollowDirection) = FollowDirection::Forward;
  FIELD(distanceCurve, Curve) = Curve::Linear(0, 0, 1, 1);  // the share of the way for the share of the time
  FIELD(speed, SyncVar<float>){this, 15};
  FIELD(paths, List<Ref<PathFollowerTrack>>);  // that it can run on
  FIELD(followers, List<PathFollowerElement>) = Fresh;
  FIELD(enableWhenFollowing, List<Ref<Object>>);
  Ref<PathFollowerTrack> CurrentTrack;  // on the host

  const List<Ref<PathFollowerTrack>>& Paths() const { return paths; }
  bool IsFollowing() const { return m_IsFollowing; }
  void SetIsFollowing(bool value);
  void Begin(PathFollowerTrack* track);  // host

  void OnFirstFrame() override;
  void OnPhysicsStep() override;
  void OnEachFrame() override;
  void OnDestroying() override;

 private:
  struct Pose {
    Vector3 position;
    Quaternion rotation;
  };

  void OnIsFollowingSync(bool value);
  void RaiseOnFollowingChanged(bool following, uint8_t index, bool reverse);
  Ref<PathFollowerTrack> TrackAt(int index) const;
  Pose PoseOf(const PathFollowerElement& element, double elapsed) const;
  void Place(const PathFollowerElement& element, double elapsed) const;
  void Drive();
  void FollowHost();
  void LeaveTrack();

  SyncVar<uint8_t> pathIndex{this};
  SyncVar<bool> m_IsFollowing{this, &NetworkPathFollower::OnIsFollowingSync};
  SyncVar<double> startTime{this};  // network time
  SyncVar<double> endTime{this, std::numeric_limits<double>::lowest()};
  SyncVar<bool> isReverse{this};
  ClientRpc<bool, uint8_t, bool> RpcRaiseOnFollowingChangedEvent{this, "RpcRaiseOnFollowingChangedEvent",
                                                                 &NetworkPathFollower::RaiseOnFollowingChanged};
  double m_Departure = 0;   // in the host's game time
  double m_ShownStart = 0;  // on clients: the start time, evened out
};

}  // namespace game

#pragma once

#include "engine/base/Curve.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "foundation/math/RandomValue.h"

namespace engine {
class Path;
}

namespace game {

class NetworkPathFollower;
class PathFollowerTrackGroup;

// The path of its object as a route: the host sends idle vehicles along it now and then, once there are players.
class PathFollowerTrack : public Component {
  DESCRIBED(PathFollowerTrack, Component)

 public:
  FIELD(group, Ref<PathFollowerTrackGroup>);  // with one, that decides when it may
  FIELD(minDelayBetweenDepartures, float) = 10;
  FIELD(maxDelayBetweenDepartures, float) = 15;
  FIELD(overrideDistanceCurve, bool) = false;
  FIELD(distanceCurve, Curve) = Curve::Linear(0, 0, 1, 1);
  FIELD(followers, List<Ref<NetworkPathFollower>>);

  Ref<engine::Path> Path;
  List<Ref<NetworkPathFollower>> ActiveFollowers;

  bool TryDepart();
  bool TryGetIdleFollower(Ref<NetworkPathFollower>& follower) const;

  void OnCreate() override;
  void OnEachFrame() override;
  void OnDestroying() override;

 private:
  void Rest();

  double nextDepartTime = 0;  // game time
};

// Limits how many vehicles run on its tracks and those of the groups within it, and how often one leaves.
class PathFollowerTrackGroup : public Component {
  DESCRIBED(PathFollowerTrackGroup, Component)

 public:
  FIELD(parentGroup, Ref<PathFollowerTrackGroup>);
  FIELD(limitActiveFollowers, bool) = false;
  FIELD(maxActiveFollowers, int) = 0;
  FIELD(limitDepartureFrequency, bool) = false;
  FIELD(minDepartureDelay, RandomValue) = RandomValue(5, 10);

  List<Ref<PathFollowerTrack>> Tracks;
  List<Ref<PathFollowerTrackGroup>> Childs;

  int ActiveFollowers() const;
  double NextDeparture() const;  // game time; the latest of all within it
  bool CanDepart() const;
  void Depart();

  void OnCreate() override;
  void OnEachFrame() override;
  void OnDestroying() override;

 private:
  double m_NextDeparture = 0;
};

}  // namespace game

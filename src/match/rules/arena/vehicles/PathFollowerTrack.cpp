/*
 * Decides on the server when an idle vehicle sets out. A track without a group tries by itself in
 * each frame; otherwise its group asks the limits, its own and those of the groups above it, and
 * then lets one track depart. Tracks and groups add themselves to their parent's list on creation
 * and leave it when destroyed, which is why the loops here use the entries unchecked.
 */
#include "match/rules/arena/vehicles/PathFollowerTrack.h"

#include "engine/physics/Path.h"
#include "engine/world/Clock.h"
#include "foundation/math/Extensions.h"
#include "match/players/PlayerData.h"
#include "match/rules/arena/vehicles/NetworkPathFollower.h"
#include "net/NetworkServer.h"

namespace game {

REGISTER(PathFollowerTrack);
REGISTER(PathFollowerTrackGroup);

namespace {

bool IsTrafficWanted() { return net::NetworkServer::IsActive() && !PlayerData::Created->IsEmpty(); }

}  // namespace

// ---- Tracks

void PathFollowerTrack::OnCreate() {
  Path = Get<engine::Path>();
  if (group) group->Tracks.Add(this);
  // Begin turns away a route that isn't in the vehicle's own list, so the two lists must name each
  // other.
  for (const Ref<NetworkPathFollower>& follower : followers)
    if (follower && !follower->Paths().Contains(this)) Log::Error("Path should be defined in all followers");
  Rest();
}

void PathFollowerTrack::OnDestroying() {
  if (group) group->Tracks.Remove(this);
}

void PathFollowerTrack::OnEachFrame() {
  if (!group && IsTrafficWanted()) TryDepart();
}

void PathFollowerTrack::Rest() {
  nextDepartTime = Clock::Now() + Random::Float(minDelayBetweenDepartures, maxDelayBetweenDepartures);
}

bool PathFollowerTrack::TryDepart() {
  Ref<NetworkPathFollower> follower;
  if (nextDepartTime >= Clock::Now() || !TryGetIdleFollower(follower)) return false;
  follower->Begin(this);
  Rest();
  return true;
}

bool PathFollowerTrack::TryGetIdleFollower(Ref<NetworkPathFollower>& follower) const {
  // A random start that wraps round: with 3 vehicles and a start at 2, the order is 2, 0, 1. An
  // empty list falls through to false.
  const int count = followers.Count(), first = Random::Int(0, count);
  for (int i = 0; i < count; ++i) {
    follower = followers[(first + i) % count];
    if (follower && follower->IsActiveAndEnabled() && !follower->IsFollowing()) return true;
  }
  follower = nullptr;
  return false;
}

// ---- Groups

void PathFollowerTrackGroup::OnCreate() {
  if (parentGroup) parentGroup->Childs.Add(this);
}

void PathFollowerTrackGroup::OnDestroying() {
  if (parentGroup) parentGroup->Childs.Remove(this);
}

int PathFollowerTrackGroup::ActiveFollowers() const {
  int count = 0;
  for (const Ref<PathFollowerTrack>& track : Tracks) count += track->ActiveFollowers.Count();
  for (const Ref<PathFollowerTrackGroup>& child : Childs) count += child->ActiveFollowers();
  return count;
}

double PathFollowerTrackGroup::NextDeparture() const {
  double latest = m_NextDeparture;
  for (const Ref<PathFollowerTrackGroup>& child : Childs) latest = std::max(latest, child->NextDeparture());
  return latest;
}

bool PathFollowerTrackGroup::CanDepart() const {
  // Asking upwards makes every limit above count too: if the parent allows 3 and its children have
  // 2 and 1 on the way, neither child may send another.
  if (!IsTrafficWanted() || (parentGroup && !parentGroup->CanDepart())) return false;
  if (limitActiveFollowers && ActiveFollowers() >= maxActiveFollowers) return false;
  return !limitDepartureFrequency || Clock::Now() >= NextDeparture();
}

void PathFollowerTrackGroup::Depart() {
  // Find stops at the first track that does depart, so at most one vehicle leaves for each call.
  if (!Tracks.Find([](const Ref<PathFollowerTrack>& track) { return track->TryDepart(); })) return;
  // Set even if this group has no frequency limit, because a parent with one reads it through
  // NextDeparture.
  m_NextDeparture = Clock::Now() + minDepartureDelay.Refresh();
  Extensions::Shuffle(Tracks);
}

void PathFollowerTrackGroup::OnEachFrame() {
  if (CanDepart()) Depart();
}

}  // namespace game

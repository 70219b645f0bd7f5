/*
 * Moves a vehicle's elements along a route as a function of elapsed time, so that peers need only
 * a start, an end, a route and a direction. Begin sets these on the host and then switches
 * following on, which tells clients and toggles objects. From then on the host poses elements with
 * a rigid body in the physics step and the others in each frame, while clients pose all of them by
 * network time. The host ends the run when its own game time is up.
 */
#include "match/rules/arena/vehicles/NetworkPathFollower.h"

#include "engine/physics/Path.h"
#include "engine/physics/RigidBody.h"
#include "engine/world/Clock.h"
#include "engine/world/Random.h"
#include "match/net/Hook.h"
#include "match/rules/arena/vehicles/PathFollowerTrack.h"
#include "net/NetworkTime.h"

namespace game {

REGISTER(PathFollowerElement);
REGISTER(NetworkPathFollower);

using net::NetworkServer, net::NetworkTime;

// ---- Leaving and arriving

void NetworkPathFollower::Begin(PathFollowerTrack* track) {
  if (!net::HostOnly() || !paths.Contains(track)) return;
  LeaveTrack();
  pathIndex = uint8_t(paths.IndexOf(track));
  CurrentTrack = track;
  startTime = NetworkTime::Time();
  // A route of 150 units at speed 15 takes 10 s.
  endTime = startTime + track->Path->Length() / speed;
  m_Departure = Clock::Now();
  track->ActiveFollowers.Add(this);
  isReverse = direction == FollowDirection::Random ? Random::Int(0, 100) > 50 : direction == FollowDirection::Backward;
  // Needs the route, times and direction set above. It sets the pose at once, so bodies don't
  // sweep across the arena from where they were, and it happens before the objects are switched
  // on.
  for (const PathFollowerElement& element : followers) Place(element, 0);
  SetIsFollowing(true);
}

void NetworkPathFollower::SetIsFollowing(bool value) {
  if (Hook::AssignError() || value == m_IsFollowing) return;
  m_IsFollowing = value;
  // The route and direction travel with the call, so listeners don't depend on whether the synced
  // values have arrived.
  if (NetworkServer::IsActive()) RpcRaiseOnFollowingChangedEvent(value, pathIndex, isReverse);
  if (!value) LeaveTrack();
  for (const Ref<Object>& object : enableWhenFollowing)
    if (object) object->SetActive(value);
}

void NetworkPathFollower::OnIsFollowingSync(bool value) {
  Hook::Apply([&] { SetIsFollowing(value); });
}

void NetworkPathFollower::RaiseOnFollowingChanged(bool following, uint8_t index, bool reverse) {
  OnFollowingChanged->RaiseGuarded(this, following, TrackAt(index), reverse);
}

void NetworkPathFollower::LeaveTrack() {
  if (CurrentTrack) CurrentTrack->ActiveFollowers.Remove(this);
  CurrentTrack = nullptr;
}

void NetworkPathFollower::OnFirstFrame() {
  followers.RemoveIf(
      [](const PathFollowerElement& element) { return !element.transform; });  // looks, where nobody looks
}

void NetworkPathFollower::OnDestroying() {
  NetworkObject::OnDestroying();
  LeaveTrack();
}

// ---- On its way

Ref<PathFollowerTrack> NetworkPathFollower::TrackAt(int index) const {
  return index < paths.Count() ? paths[index] : nullptr;
}

// The route must exist; callers check it or have just set it. On 100 units, a quarter of the time
// with a linear curve covers 25; a deltaDistance of -5 makes it 20, and in reverse the element is
// at 80, turned by half a turn.
NetworkPathFollower::Pose NetworkPathFollower::PoseOf(const PathFollowerElement& element, double elapsed) const {
  const PathFollowerTrack& track = *TrackAt(pathIndex);
  const Curve& curve = track.overrideDistanceCurve ? track.distanceCurve : distanceCurve;
  const float share = Clamp01(curve.Evaluate(InverseLerp(0, float(endTime - startTime), float(elapsed))));
  const float length = track.Path->Length(), covered = share * length + element.deltaDistance;
  const float distance = isReverse ? length - covered : covered;
  const Quaternion heading = track.Path->Rotation(distance) * (isReverse ? ReverseRotation : Quaternion());
  return {track.Path->Point(distance), heading * Euler(element.rotationOffset)};
}

void NetworkPathFollower::Place(const PathFollowerElement& element, double elapsed) const {
  auto [position, rotation] = PoseOf(element, elapsed);
  if (element.transform) element.transform->SetPose(position, rotation);
}

// The host moves bodies step by step, so that they hit with their true speed.
void NetworkPathFollower::OnPhysicsStep() {
  if (!m_IsFollowing || !NetworkServer::IsActive() || !TrackAt(pathIndex)) return;
  for (const PathFollowerElement& element : followers)
    if (Ref<RigidBody> body = element.transform ? element.transform->Get<RigidBody>() : nullptr) {
      auto [position, rotation] = PoseOf(element, Clock::Now() - m_Departure);
      body->MoveTo(position);
      body->TurnTo(rotation);
    }
}

void NetworkPathFollower::OnEachFrame() {
  if (!m_IsFollowing || !TrackAt(pathIndex)) return;
  if (NetworkServer::IsActive()) return Drive();
  FollowHost();
  for (const PathFollowerElement& element : followers) Place(element, NetworkTime::Time() - m_ShownStart);
}

// A host that is too slow tells later and later times. Nobody sees the vehicle run back for it: at most it waits.
void NetworkPathFollower::FollowHost() {
  constexpr double kAnotherRun = 1;  // s
  constexpr float kShare = 0.25f;
  // The shift is capped at the frame's real time. If the start is told 0.2 s later and a frame
  // takes 0.02 s, the shown start moves by at most 0.02 s, so elapsed time stands still at worst.
  // Gaps over a second are jumped.
  const double off = startTime - m_ShownStart, most = Clock::RealDelta();
  m_ShownStart += std::abs(off) > kAnotherRun ? off : std::clamp(off * Clock::RealShare(kShare), -most, most);
}

// The host goes by game time. When that falls behind the shared clock, as in slow motion, the times are told anew.
void NetworkPathFollower::Drive() {
  constexpr double kUnnoticed = 0.03;
  const double elapsed = Clock::Now() - m_Departure, late = NetworkTime::Time() - startTime - elapsed;
  if (elapsed > endTime - startTime) return SetIsFollowing(false);
  // If network time has run 10 s since the start but game time only 9, late is 1. Both times move
  // by it, so the duration stays the same and clients work out 9 s as well.
  if (std::abs(late) > kUnnoticed) {
    startTime = startTime + late;
    endTime = endTime + late;
  }
  for (const PathFollowerElement& element : followers)
    if (element.transform && !element.transform->Get<RigidBody>()) Place(element, elapsed);
}

}  // namespace game

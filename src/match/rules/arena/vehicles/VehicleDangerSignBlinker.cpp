/*
 * Makes a warning sign blink for a while when a vehicle starts a run that passes the sign's
 * filters. A static event reports the runs; OnFollowingChanged sifts them, and StartBlinking
 * starts the Blink routine, which waits, plays the tween and ends in StopBlinking. The tween works
 * through Alpha and SetAlpha, so m_alpha and the sprites change together.
 */
#include "match/rules/arena/vehicles/VehicleDangerSignBlinker.h"

#include "engine/graphics/SpriteRenderer.h"
#include "match/rules/arena/vehicles/NetworkPathFollower.h"
#include "match/rules/arena/vehicles/PathFollowerTrack.h"

namespace game {

REGISTER(VehicleDangerSignBlinker);

void VehicleDangerSignBlinker::OnCreate() {
  SetAlpha(m_alpha);
  NetworkPathFollower::OnFollowingChanged->Add(this, &VehicleDangerSignBlinker::OnFollowingChanged);
  // Yoyo runs there and back, so a full blink lasts twice frequency: 0.1 gives 0.2 seconds, or 15
  // blinks in a duration of 3.
  alphaTween =
      Tweens::Value(this, &VehicleDangerSignBlinker::Alpha, &VehicleDangerSignBlinker::SetAlpha, 1.0f, frequency)
          .From(m_alpha)
          .Ease(ease)
          .Loops(-1, LoopType::Yoyo);
}

void VehicleDangerSignBlinker::SetAlpha(float alpha) {
  m_alpha = alpha;
  for (const Ref<SpriteRenderer>& renderer : renderers)
    if (renderer) renderer->color.a = alpha;
}

void VehicleDangerSignBlinker::OnFollowingChanged(NetworkPathFollower* vehicle, bool following,
                                                  Ref<PathFollowerTrack> track, bool isReverse) {
  if (!following || !(isReverse ? targetDirectionReverse : targetDirectionForward)) return;
  // A null track or group passes only where its list is empty.
  auto allows = [](const auto& targets, const auto& one) {
    return targets.IsEmpty() || (one && targets.Contains(one));
  };
  const Ref<PathFollowerTrackGroup> group = track ? track->group : nullptr;
  if (allows(targetFollowers, vehicle) && allows(targetTracks, track) && allows(targetGroups, group)) StartBlinking();
}

void VehicleDangerSignBlinker::StartBlinking() {
  // A new run restarts the delay and the full duration.
  StopBlinking();
  if (GetObject()->IsActiveInHierarchy()) current.Start(Blink());
}

void VehicleDangerSignBlinker::StopBlinking() {
  current.Stop();
  alphaTween.Rewind();
  SetAlpha(0);
}

Routine VehicleDangerSignBlinker::Blink() {
  co_await Seconds(startDelay);
  alphaTween.Play();
  if (warningSfx.identityId != 0) warningSfx.Play(GetTransform()->Position());
  co_await Seconds(duration);
  // This stops the very routine that calls it, so it has to come last.
  StopBlinking();
}

}  // namespace game

/*
 * Places two kinds of spinning markers on the ground point that a hero's or object's
 * FastShadowProjector has hit. Both work in the late frame, hide while the shadow has no ground,
 * and otherwise ease towards the hit and tilt with its normal.
 */
#include "match/presentation/markers/GroundMarkers.h"

#include "engine/graphics/Renderer.h"
#include "engine/world/Clock.h"
#include "engine/world/Object.h"
#include "match/presentation/visuals/FastShadowProjector.h"

namespace game {

REGISTER(LocalPlayerHighlightCircle);
REGISTER(FollowShadowProjector);

namespace {

Ref<FastShadowProjector> ShadowOf(const Component& marker) {
  return marker.GetTransform()->Root()->GetInChildren<FastShadowProjector>();
}

// A shadow that is switched off, as by the kill cam, no longer looks for the ground.
bool Falls(const Ref<FastShadowProjector>& shadow) { return shadow && shadow->IsEnabled() && shadow->hasHit; }

float Turned(float angle, float degreesInAFrame) {
  // Scaled by the frame time, so the speed doesn't depend on the frame rate: 2.5 gives 5 degrees
  // in a 30th of a second, 150 a second.
  return std::fmod(angle + degreesInAFrame * 60 * float(Clock::Delta()), 360.0f);
}

}  // namespace

void LocalPlayerHighlightCircle::OnFirstFrame() { projector = ShadowOf(*this); }

void LocalPlayerHighlightCircle::OnLateFrame() {
  highlightCircle->SetEnabled(Falls(projector) && projector->IsAbove(2));
  if (!highlightCircle->IsEnabled()) return;
  const RayHit& ground = projector->hit;
  // The first time, the average starts at the hit itself instead of gliding in from elsewhere.
  average = Lerp(average.value_or(ground.point), ground.point, Clock::Share(1 / 3.0f));
  rotationAngle = Turned(rotationAngle, 2.5f);
  // Lies 35% of the way from the average to the true point, which softens steps.
  highlightCircle->GetTransform()->SetPose(Lerp(*average, ground.point, 0.35f),
                                           Look(-ground.normal) * AngleAxis(rotationAngle, Vector3::Forward()));
}

void FollowShadowProjector::OnFirstFrame() {
  if (!projector) projector = ShadowOf(*this);
}

void FollowShadowProjector::OnLateFrame() {
  rend->SetEnabled(Falls(projector));
  if (!rend->IsEnabled()) return;
  const RayHit& ground = projector->hit;
  eulerRotation = Vector3::Each(Turned, eulerRotation, constantRotation);
  GetTransform()->SetPose(Lerp(GetTransform()->Position(), ground.point + offset, Clock::Share(0.5f)),
                          Look(-ground.normal) * Euler(eulerRotation));
}

}  // namespace game

/*
 * Blows heroes near a helicopter outwards and shows dust on the ground below it. The wind is
 * worked out on the server in the physics step, from one gust for all heroes and each one's
 * distance to the middle of the trigger. The dust is a separate component that looks for the
 * ground by itself and isn't tied to the wind.
 */
#include "match/rules/arena/vehicles/RooftopHelicopter.h"

#include "engine/graphics/Particles.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Constants.h"
#include "match/hero/Hero.h"
#include "match/hero/movement/HeadbuttAction.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/rig/HeroRig.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/net/Headless.h"
#include "match/net/NetworkRole.h"
#include "match/rules/Hero_VolumeTrigger.h"
#include "match/rules/arena/vehicles/PathFollowerTrack.h"
#include "match/rules/history/MatchEventsHistory.h"

namespace game {

REGISTER(RooftopHelicopter);
REGISTER(RooftopHelicopterFX);

void RooftopHelicopter::OnFirstFrame() { NetworkRole::WhenKnown({this, &RooftopHelicopter::SetUp}); }

void RooftopHelicopter::SetUp() {
  // Only the server decides: with too few finished matches it removes the helicopter, and its
  // track group if there is one.
  if (!net::NetworkServer::IsActive() || MatchEventsHistory::MatchesFinished.Value() >= minAmountOfMatches) return;
  if (trackGroup) Destroy(trackGroup->GetObject());
  Destroy(GetObject());
}

void RooftopHelicopter::OnPhysicsStep() {
  if (!net::NetworkServer::IsActive() || trigger->InsideVolume.IsEmpty()) return;
  const float time = float(Clock::Now());
  const float noise = Noise(time * windNoiseFrequency, (time + 1) * windNoiseFrequency);
  // Noise of 0.5 leaves the force as it is; with an amplitude of 0.4, noise of 0.75 gives 0.9 and
  // 0.25 gives 1.1.
  for (Hero& hero : trigger->InsideVolume) Blow(hero, 1 - (noise - 0.5f) * windNoiseAmplitude);
}

void RooftopHelicopter::Blow(Hero& hero, float gust) const {
  Vector3 away = hero.Syncher()->RenderRig->pelvis->Position() - trigger->GetCenter();
  away.y = 0;
  // 1 in the middle and 0 at the rim: 2.5 away with a radius of 10 gives 0.75. It also multiplies
  // the push below, so the wind fades to nothing at the rim whatever the lower end of windForce.
  const float nearness = 1 - InverseLerp(0, trigger->volume.cylinder.radius, Length(away));
  const float strength = windForce.Lerp(nearness) * (hero.Movement->headbutting->dive ? windForceDivingMultiplier : 1);
  BodyParts& body = *hero.Body;
  for (BodyPart* part : std::initializer_list<BodyPart*>{&body.Head, &body.LeftHand, &body.RightHand})
    if (Length(part->rigid->Velocity()) < maxWindVelocity) part->Push(Normalized(away) * (gust * nearness * strength));
}

void RooftopHelicopterFX::OnFirstFrame() {
  groundDustFX->Settings().isEmitting = false;
  EndsOnHeadless(this);
}

void RooftopHelicopterFX::OnEachFrame() {
  constexpr int kFramesBetweenLooks = 4;
  constexpr float kReach = 10, kAboveGround = 0.3f;
  // One ray in four frames is enough; in between, the dust keeps its last state and place.
  if (Clock::Frames() % kFramesBetweenLooks != 0) return;
  RayHit ground;
  const bool isLow = helicopter && engine::Physics::Ray(helicopter->GetTransform()->Position(), -Vector3::Up(), kReach,
                                                        Constants::Layers->WALKABLE_SHIFTED, &ground);
  groundDustFX->Settings().isEmitting = isLow;
  // The hit is used only when the ray found ground; otherwise the dust stays where it was and
  // stops emitting.
  if (isLow) groundDustFX->GetTransform()->SetPose(ground.point + Vector3(0, kAboveGround, 0), Look(ground.normal));
}

}  // namespace game

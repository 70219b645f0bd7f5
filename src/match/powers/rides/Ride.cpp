/*
 * Takes a hero's body out of physics so that a ride can pose it directly, and gives it back later.
 * TakeBody comes first and switches the physics parent off, PlaceBody then poses the body and
 * remembers the last spot with room to get off, and GiveBodyBack puts the hero at such a spot and
 * switches physics on again. Placing needs the rig preset, which StartUp loads for an active hero
 * only.
 */
#include "match/powers/rides/Ride.h"

#include "engine/world/Object.h"
#include "match/hero/AimDriver.h"
#include "match/hero/Hero.h"
#include "match/hero/StatusHandler.h"
#include "match/hero/movement/GrabAction.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/power/EnergyConsumer.h"
#include "match/hero/rig/HeroPhysicsScaler.h"
#include "match/hero/rig/RigPreset.h"
#include "match/net/InputState.h"
#include "match/powers/PowerTools.h"

namespace game {

REGISTER(Ride);

Routine Ride::StartUp() {
  co_await Superpower::StartUp();
  EnergyConsumer = std::make_unique<OverrideBodyEnergyConsumer>(*this);
  if (Hero()->IsActive()) rigPreset = RigPreset::Get(Hero()->HeroId());
}

bool Ride::IsWanted() const { return Hero()->Input->Super.State && EnergyConsumer->CanConsume(); }

void Ride::TakeBody(bool disableEnergyCollection) {
  game::Hero& hero = *Hero();
  hero.Status->collectEnergy = !disableEnergyCollection;
  HeroPhysicsScaler::LetGo(hero);
  for (game::Hero& other : *game::Hero::Spawned) {  // who is still reaching for it
    GrabAction& grab = *other.Movement->grabbing;
    if (grab.grabTarget && grab.grabTarget->groupId == hero.GetTransform()->Id()) grab.Reset();
  }
  hero.Body->PhysicsParent->GetObject()->SetActive(false);
  hero.Targeting->SetTarget(nullptr);
  HoldActionsOff(0.3);
  HeroPhysicsScaler::Still(*hero.Body);
  // Gives WasBodyMoved and FindExit a valid start, even if PlaceBody hasn't run yet.
  placedPosition = exitPosition = hero.Body->Pelvis.Position();
}

void Ride::PlaceBody(Vector3 pelvis, Quaternion rotation) {
  placedPosition = pelvis;
  Hero()->Body->Pelvis.trans->SetPose(pelvis, rotation);
  rigPreset->Apply(*Hero()->Body);
  // Without room above, as under a low ceiling, the previous exit is kept.
  if (Vector3 above = pelvis + Vector3(0, ExitHeight(), 0); HasRoomAt(above)) exitPosition = above;
}

void Ride::GiveBodyBack() {
  BodyParts& body = *Hero()->Body;
  // Pose, preset and stilling all come before the parent is switched on, so that physics resumes
  // from the new pose and at rest.
  body.Pelvis.trans->SetPose(FindExit(), Look(Heading()));
  rigPreset->Apply(body);
  HeroPhysicsScaler::Still(body);
  body.PhysicsParent->GetObject()->SetActive(true);
  Hero()->Status->collectEnergy = true;
}

// Something may have come there since: a gate, or a tower that was planted on it.
Vector3 Ride::FindExit() const {
  if (HasRoomAt(exitPosition)) return exitPosition;
  constexpr float kDeepestGround = 2;
  // Tries eight directions at each of four distances, 32 spots at most, the nearest first.
  for (float distance : {0.6f, 1.0f, 1.5f, 2.0f})
    for (float angle = 0; angle < 360; angle += 45) {
      const Vector3 aside = Euler(0, angle, 0) * Vector3(0, 0, distance);
      RayHit ground;
      // A spot must have room, no scenery between it and the exit, and ground at most 2 below. If
      // none qualifies, the exit itself is used although it is blocked.
      if (HasRoomAt(exitPosition + aside) && !Physics::Ray(exitPosition, aside, distance, {"Environment"}) &&
          PowerTools::FindGround(exitPosition + aside, kDeepestGround, ground))
        return exitPosition + aside;
    }
  return exitPosition;
}

// A change of its size moves it a little, too.
bool Ride::WasBodyMoved() const { return Distance(Hero()->Body->Pelvis.Position(), placedPosition) > 1; }

void Ride::HoldActionsOff(double seconds) {
  double& until = Hero()->Movement->disableUntil;
  // A short hold never cuts a longer one: if actions are off until 10.3, a hold of 0.1 at 10.1
  // leaves it at 10.3.
  until = std::max(until, Clock::Now() + seconds);
}

Vector3 Ride::Heading() const {
  Vector3 way = Hero()->Movement->control->direction;
  return Normalized(Vector3(way.x, 0, way.z));
}

// Loose things give way.
bool Ride::HasRoomAt(Vector3 pelvis) const {
  // The capsule grows with the hero: at scale 2 its axis runs from 0.5 below the pelvis to 1.3
  // above, with a radius of 0.5.
  const float scale = Hero()->Body->scale;
  Collider* found[16];
  const int count =
      Physics::OverlapCapsule(pelvis - Vector3(0, 0.25f * scale, 0), pelvis + Vector3(0, 0.65f * scale, 0),
                              0.25f * scale, {"Dynamic", "Environment", "Mover"}, found);
  // A solid blocks unless it is on the Dynamic layer and can be pushed; finding nothing counts as
  // room.
  return std::none_of(found, found + count, [](Collider* solid) {
    return solid->GetObject()->Layer() != Layers::Index("Dynamic") || !PowerTools::CanBePushed(solid->Body());
  });
}

}  // namespace game

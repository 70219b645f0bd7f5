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
  placedPosition = exitPosition = hero.Body->Pelvis.Position();
}

void Ride::PlaceBody(Vector3 pelvis, Quaternion rotation) {
  placedPosition = pelvis;
  Hero()->Body->Pelvis.trans->SetPose(pelvis, rotation);
  rigPreset->Apply(*Hero()->Body);
  if (Vector3 above = pelvis + Vector3(0, ExitHeight(), 0); HasRoomAt(above)) exitPosition = above;
}

void Ride::GiveBodyBack() {
  BodyParts& body = *Hero()->Body;
  body.Pelvis.trans->SetPose(exitPosition, Look(Heading()));
  rigPreset->Apply(body);
  HeroPhysicsScaler::Still(body);
  body.PhysicsParent->GetObject()->SetActive(true);
  Hero()->Status->collectEnergy = true;
}

// A change of its size moves it a little, too.
bool Ride::WasBodyMoved() const { return Distance(Hero()->Body->Pelvis.Position(), placedPosition) > 1; }

void Ride::HoldActionsOff(double seconds) {
  double& until = Hero()->Movement->disableUntil;
  until = std::max(until, Clock::Now() + seconds);
}

Vector3 Ride::Heading() const {
  Vector3 way = Hero()->Movement->control->direction;
  return Normalized(Vector3(way.x, 0, way.z));
}

bool Ride::HasRoomAt(Vector3 pelvis) const {
  float scale = Hero()->Body->scale;
  Collider* found[1];
  return Physics::OverlapCapsule(pelvis - Vector3(0, 0.25f * scale, 0), pelvis + Vector3(0, 0.65f * scale, 0),
                                 0.25f * scale, {"Environment", "Mover"}, found) == 0;
}

}  // namespace game

#pragma once

#include "engine/world/Layers.h"
#include "foundation/core/TrackableValue.h"
#include "match/powers/rides/Ride.h"

namespace engine {
class Collider;
struct RayHit;
}  // namespace engine

namespace game {

// A ride along the level's surface, on which nobody aims at its hero. It stops where the ground does, and at walls, and
// goes along with ground that moves.
class GroundRide : public Ride {
  DESCRIBED(GroundRide, Ride)

 public:
  TrackValueChange<bool> trackIsActive;
  bool IsActive() const { return isActive; }

  virtual float TopSpeed() const = 0;  // m/s
  bool GroundRaycast(Vector3 position, RayHit& hit, float depth = 10) const;

  void OnEachFrame() override;
  void OnDestroying() override;

 protected:
  Routine StartUp() override;
  float ExitHeight() const override;
  virtual LayerMask Besides() const { return {}; }  // layers that are ground for it alone

  // Where the hero is simulated.
  virtual void OnActiveChanged(bool active) = 0;
  virtual void Steer() = 0;  // each frame of the ride
  void Enter(bool disableEnergyCollection);
  virtual void StartFromBody();  // where that is now
  void Leave();
  bool IsStickPushed() const;
  bool ProbeAhead(float& speed, RayHit& ground);  // one frame further, gathering speed
  Vector3 ShortOfWalls(Vector3 goal) const;       // from `targetPosition`; it slides along them
  bool IsBehindWall(Vector3 point) const;         // seen from `targetPosition`
  bool IsInAir() const;
  bool IsOverPit() const;
  void FallOff();  // though its button is down
  void HeadFor(Vector3 point);
  void MoveToTarget();
  void Strike(game::Hero& victim, float attackMultiplier);

  Vector3 targetPosition;
  Quaternion targetRotation;

 private:
  void OnHeroActive();
  bool FindFooting(Vector3 way, float deepestStep, RayHit& ground) const;
  bool FindLanding(Vector3 way, RayHit& ground) const;
  bool FindOwnGround(RayHit& ground) const;
  void GoAlong();
  void StandOn();
  bool HasGroundBroken() const;

  SyncVar<bool> isActive{this};
  Ref<Transform> carrier;  // the moving ground below it
  Ref<Collider> footing;   // its solid
  double fallsUntil = 0;
  Vector3 placeOnCarrier, carriedPosition;
};

}  // namespace game

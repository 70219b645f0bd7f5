#pragma once

#include "engine/base/Matrix4.h"
#include "engine/physics/RigidBody.h"
#include "foundation/core/MonoSingleton.h"
#include "match/bots/AI_Controller.h"
#include "match/rules/VolumeTrigger.h"

namespace game {

Ref<Transform> PresenceOf(const AI_Controller& bot);

// A part of the arena, and the bots in it or not far from it.
struct AI_Segment {
  BoxVolume volume;
  Registry<AI_Controller> InsideSegment;

  void Update();
};

// The arena in cells, so that a volume looks only at bots that may be in it.
class AI_VolumeSegmentManager : public MonoSingletonCreateable<AI_VolumeSegmentManager> {
  DESCRIBED(AI_VolumeSegmentManager, MonoSingletonCreateable<AI_VolumeSegmentManager>)

 public:
  static constexpr float NodeSize = 30, NodeThickness = 10;

  const AI_Segment& Get(Vector3 position);  // made when it is missing; it has no bots before the next refresh

  void OnEachFrame() override;

 private:
  std::vector<std::unique_ptr<AI_Segment>> segments;
  double nextCheckTime = 0;  // game time
};

// Tells which bots are in a place. Volumes that reach more than 10 out of the cell of their centre do without cells.
class AI_VolumeTrigger : public VolumeTrigger<AI_Controller> {
  DESCRIBED(AI_VolumeTrigger, VolumeTrigger<AI_Controller>)

 public:
  FIELD(useSegments, bool) = true;

  void OnCreate() override;

 protected:
  void OnUpdate() override;
  const Registry<AI_Controller>& Candidates();

 private:
  void OnHeroDestroyed(Hero* hero);

  const AI_Segment* segment = nullptr;
};

// In front of something that moves: the faster it is, the farther it reaches.
class AI_VelocityVolumeTrigger : public AI_VolumeTrigger {
  DESCRIBED(AI_VelocityVolumeTrigger, AI_VolumeTrigger)

 public:
  FIELD(lookForwardTime, float) = 0.5f;   // seconds
  FIELD(scaleZMultiplier, float) = 0.2f;  // how much longer it gets for each metre that lies ahead
  FIELD(lerpVelocity, float) = 0.5f;      // 0..1: how fast a measured velocity follows; a body's own is exact
  Vector3 velocity;

  using AI_VolumeTrigger::IsInside;
  Vector3 Center() const override { return center; }
  bool IsInside(Vector3 position) const override { return volume.IsInside(volumeMatrix, position); }
  bool IsInside(Vector3 position, float radius, float thickness) const override {
    return volume.IsInside(volumeMatrix, position, radius, thickness);
  }

  void OnCreate() override;

 private:
  void OnUpdate() override;
  void Measure();

  Ref<RigidBody> rigid;
  Vector3 center, prevPosition;
  Matrix4 volumeMatrix;  // from the world
};

}  // namespace game

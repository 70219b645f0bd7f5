#pragma once

#include "engine/graphics/rig/TargetGroup.h"
#include "engine/graphics/rig/VirtualCamera.h"
#include "foundation/core/MonoSingleton.h"
#include "online/records/Volumes.h"

namespace game {

class Hero;

// Lets the match's camera follow the local player's hero and all camera targets, but never far from where one can walk.
// A moment after he has lost his hero it goes to where the next one comes.
class CameraTargetManager : public MonoSingleton<CameraTargetManager> {
  DESCRIBED(CameraTargetManager, MonoSingleton<CameraTargetManager>)
  ORDER(200)  // after the group has moved

 public:
  FIELD(heroRadius, float) = 1;
  FIELD(heroWeight, float) = 1;
  FIELD(boundingBox, BoxVolume);              // it grows over all walkable boxes of the arena
  FIELD(margin, Vector3) = Vector3(3, 2, 3);  // around them; less than 0 stops the view short of an edge
  // Where the fight is, if single walkable boxes lie off it. The view stays with it, and leaves only with the player.
  FIELD(mainBox, std::optional<BoxVolume>);

  const Ref<TargetGroup>& Group();
  Ref<Transform> Sight;  // followed instead of them all, as long as it is set

  void OnCreate() override;
  void OnFirstFrame() override;
  void OnLateFrame() override;

 private:
  void OnHeroSpawned(Hero* hero);
  void AwaitHero();
  Vector3 Inside(Vector3 centre) const;
  float FloorAt(Vector3 point) const;

  List<BoxVolume> m_Walkable;
  BoxVolume m_Arena;  // all of them, without a margin
  Ref<TargetGroup> group;
  Ref<Transform> idleTrans;  // followed while the group is elsewhere
  Ref<VirtualCamera> virtualCamera;
  double m_LastSeen = INFINITY;  // game time; that anything was in the group
};

}  // namespace game

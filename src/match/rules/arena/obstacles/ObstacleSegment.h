#pragma once

#include "match/rules/Hero_VolumeTrigger.h"

namespace game {

class NetworkObstacleSpawner;
class RigidbodyFollowPosition;
class RotateRigidbody;
class YoyoRigidbody;

// A stretch of a course whose mechanisms run only while a hero is in it.
class ObstacleSegment : public Hero_VolumeTrigger {
  DESCRIBED(ObstacleSegment, Hero_VolumeTrigger)

 public:
  FIELD(yoyoRigids, List<Ref<YoyoRigidbody>>);
  FIELD(rotateRigids, List<Ref<RotateRigidbody>>);
  FIELD(rigidFollowTarget, List<Ref<RigidbodyFollowPosition>>);
  FIELD(spawners, List<Ref<NetworkObstacleSpawner>>);

  CALLABLE(PlayAll) void PlayAll();
  CALLABLE(StopAll) void StopAll();

  void OnCreate() override;

 protected:
  void OnUpdate() override;
  void OnVolumeEnter(Hero* hero) override;
  void OnVolumeExit(Hero* hero) override;

 private:
  void SwitchOthers(bool on);  // all but the yoyos
  void StopWhenLeft();

  bool m_IsVisited = false;
};

}  // namespace game

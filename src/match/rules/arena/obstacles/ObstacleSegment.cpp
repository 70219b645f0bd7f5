/*
 * Runs a group of mechanisms from the first hero's entry until the volume is empty again. Entering
 * sets m_IsVisited and calls PlayAll; leaving and the regular update both end in StopWhenLeft,
 * which calls StopAll. OnCreate holds everything still until somebody comes.
 */
#include "match/rules/arena/obstacles/ObstacleSegment.h"

#include "match/hero/Hero.h"
#include "match/rules/arena/movers/RigidbodyFollowPosition.h"
#include "match/rules/arena/obstacles/NetworkObstacleSpawner.h"
#include "match/rules/arena/yoyo/YoyoRigidbody.h"

namespace game {

REGISTER(ObstacleSegment);

void ObstacleSegment::OnCreate() {
  Hero_VolumeTrigger::OnCreate();
  for (const Ref<YoyoRigidbody>& yoyo : yoyoRigids) yoyo->playOnStart = false;
  SwitchOthers(false);
}

void ObstacleSegment::PlayAll() {
  for (const Ref<YoyoRigidbody>& yoyo : yoyoRigids) yoyo->Play();
  SwitchOthers(true);
}

void ObstacleSegment::StopAll() {
  for (const Ref<YoyoRigidbody>& yoyo : yoyoRigids)
    if (yoyo->State() != YoYoState::Disabled) yoyo->Stop();
  SwitchOthers(false);
}

void ObstacleSegment::SwitchOthers(bool on) {
  for (const Ref<NetworkObstacleSpawner>& spawner : spawners) spawner->SetActivity(on);
  for (const Ref<RigidbodyFollowPosition>& follower : rigidFollowTarget) follower->SetEnabled(on);
  for (const Ref<RotateRigidbody>& rotator : rotateRigids) rotator->SetEnabled(on);
}

void ObstacleSegment::OnVolumeEnter(Hero* hero) {
  Hero_VolumeTrigger::OnVolumeEnter(hero);
  m_IsVisited = true;
  PlayAll();
}

void ObstacleSegment::OnVolumeExit(Hero* hero) {
  Hero_VolumeTrigger::OnVolumeExit(hero);
  StopWhenLeft();
}

void ObstacleSegment::OnUpdate() {
  StopWhenLeft();  // a hero that ends inside never leaves
  Hero_VolumeTrigger::OnUpdate();
}

void ObstacleSegment::StopWhenLeft() {
  // With two heroes inside, the first to leave changes nothing, as the volume isn't empty and the
  // flag stays set. After the second, the flag is cleared, so later updates don't call StopAll
  // again.
  if (InsideVolume.IsEmpty() && std::exchange(m_IsVisited, false)) StopAll();
}

}  // namespace game

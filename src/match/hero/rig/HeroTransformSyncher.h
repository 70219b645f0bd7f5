#pragma once

#include "foundation/core/MonoSpawnable.h"
#include "match/hero/movement/HeroState.h"
#include "match/hero/rig/HeroRig.h"
#include "match/hero/rig/YoyoScaleTween.h"

namespace game {

class Hero;
class Movement;
class NetworkTransform;

// Shows a hero on all peers. Where it is simulated its render bones follow the body, and the others get these.
class HeroTransformSyncher : public MonoSpawnable<HeroTransformSyncher> {
  DESCRIBED(HeroTransformSyncher, MonoSpawnable<HeroTransformSyncher>)

 public:
  Ref<Hero> hero;
  Ref<NetworkTransform> netTrans;
  Ref<Transform> bonesRoot;
  std::array<Ref<Transform>, HeroRig::kBoneCount> Bones;  // driven at present; in the order of HeroRig::All
  std::unique_ptr<HeroRig> RenderRig;                     // the hero's own

  FIELD(headbuttTweenPreset, YoyoScaleTweenPreset) = {1.6f, 0.05f, 0.15f, 0.3f, 0.03f};
  FIELD(punchTweenPreset, YoyoScaleTweenPreset) = {2.5f, 0.05f, 0.2f, 0.3f, 0};
  FIELD(kickTweenPreset, YoyoScaleTweenPreset) = {3, 0.05f, 0.4f, 0.3f, 0};
  YoyoScaleTween headbuttTween, leftPunchTween, rightPunchTween, leftKickTween, rightKickTween;
  YoyoScaleTween& KickTween(Side side) { return side == Side::Left ? leftKickTween : rightKickTween; }

  void SetUp(Hero* hero);
  void Drive(Transform* root, const std::array<Ref<Transform>, HeroRig::kBoneCount>& bones);  // these from now on
  void SendPose();  // host, after the body was put elsewhere: it jumps there on all peers

  float Scale() const { return m_scale; }  // of what is drawn; each peer's own
  void SetScale(float value);              // around the pelvis

  void OnFirstFrame() override;
  void OnEachFrame() override;

 private:
  void ShareBones();
  void SyncBones();
  void ProximityCheck();
  void OnActionsUpdated(Movement* movement);
  void OnPunching(bool starts);
  void OnKick(Side side);
  void OnHeadbutt(bool starts);

  float m_scale = 1;
  double nextProximityCheck = 0;  // game time
};

}  // namespace game

#pragma once

#include "foundation/core/MonoSpawnable.h"
#include "match/hero/rig/HeroRig.h"

namespace game {

class Hero;

// Shows a hero on all peers: where it is simulated, its render bones follow the body.
class HeroTransformSyncher : public MonoSpawnable<HeroTransformSyncher> {
  DESCRIBED(HeroTransformSyncher, MonoSpawnable<HeroTransformSyncher>)

 public:
  Ref<Hero> hero;
  Ref<Transform> bonesRoot;
  std::array<Ref<Transform>, HeroRig::kBoneCount> Bones;  // driven at present; in the order of HeroRig::All
  std::unique_ptr<HeroRig> RenderRig;                     // the hero's own
  float Scale() const { return m_scale; }  // 1: its usual size

  void SetUp(Hero* hero);
  void OnEachFrame() override;

 private:
  void SyncBones();

  float m_scale = 1;
};

}  // namespace game

#pragma once

#include "engine/base/Color.h"
#include "engine/base/Event.h"
#include "match/presentation/afterimages/CachedSnapshot.h"

namespace engine {
class Mesh;
class SkinnedMeshRenderer;
}  // namespace engine

namespace game {

class Hero;
class TweenPlayer;

// A copy of a hero's body: the dummy that is posed and never seen, or an afterimage, a plain mesh baked from it.
class HeroBonesSnapshot : public Component {
  DESCRIBED(HeroBonesSnapshot, Component)

 public:
  HeroBonesSnapshot();
  ~HeroBonesSnapshot() override;

  static inline PerWorld<Event<HeroBonesSnapshot*>> OnSpawned;
  Event<HeroBonesSnapshot*> OnCompleted;  // it has faded

  void Init(Hero& hero, bool useMeshRenderer);
  void Tint(const HeroBonesSnapshot& original, Color side);  // its template's colours, but for the nearly white ones
  void Apply(const CachedSnapshot& pose) { pose.ApplyTo(*rig); }
  void Apply(HeroBonesSnapshot& source);
  void Restart();
  void Stop();

 private:
  void BecomeDummy(Hero& hero);
  void BecomeAfterimage();
  void OnAnyTweenCompleted();

  List<Ref<TweenPlayer>> tweenPlayers;
  Ref<SkinnedMeshRenderer> skinnedMesh;  // these two: the dummy's
  std::unique_ptr<HeroRig> rig;
  std::unique_ptr<Mesh> baked;
};

}  // namespace game

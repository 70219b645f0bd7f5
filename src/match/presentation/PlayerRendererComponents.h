#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "match/hero/HeroComponentReferences.h"

namespace game {

class FollowHeroBone;
class Hero;

// The root of what goes along with a hero's drawn body: bars, effects, markers and afterimages.
class PlayerRendererComponents : public Component, public IHeroLook {
  DESCRIBED(PlayerRendererComponents, Component)

 public:
  void SetScale(float scale);  // of all that; the body's own is the syncher's

  // Body, hats, shadow, markers, dust, steps and afterimages, for a hero that has turned into something else. Its bars
  // stay. Beside its own power others may hide it: they say who they are, and it shows when the last has let go.
  void SetHidden(bool hidden, const Component* by = nullptr);
  bool IsHidden() const { return !hiders.empty(); }

  HeroComponentReferences FindParts(const Hero& hero) override;

  void OnCreate() override;
  void OnFirstFrame() override;

 private:
  void ApplyHidden();

  FIELD(markers, Ref<Object>);  // on the ground; only the local hero keeps them

  Ref<Hero> hero;
  List<Ref<FollowHeroBone>> followBones;
  std::vector<const Component*> hiders;  // only compared
};

}  // namespace game

#pragma once

#include "match/hero/rig/SkinElement.h"
#include "match/hero/rig/SkinTarget.h"

namespace game {

// Something that a hero wears, of one or more pieces. Every peer dresses its heroes itself.
class Skin : public Component {
  DESCRIBED(Skin, Component)

 public:
  static inline PerWorld<Event<Skin*>> OnSetUp;  // one was put on

  FIELD(id, Text);
  FIELD(destroyWhenOverriden, bool) = true;  // another one over it takes its place
  FIELD(elements, List<Ref<SkinElement>>);
  Ref<SkinTarget> Target;

  static void Spawn(SkinTarget* target, const List<Text>& skinIds);
  void SetUp(SkinTarget* target);
  void Dismantle();  // takes it off
  void Destroy();
  void SetVisibility(bool visible);
  SkinArea CoveredAreas() const;
};

}  // namespace game

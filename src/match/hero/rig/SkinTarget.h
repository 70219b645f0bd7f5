#pragma once

#include "engine/world/Component.h"
#include "engine/world/Transform.h"
#include "foundation/core/Engine.h"
#include "match/hero/rig/SkinArea.h"

namespace game {

class Skin;

// A model that wears skins.
class SkinTarget : public Component {
  DESCRIBED(SkinTarget, Component)

 public:
  FIELD(id, Text);                       // the hero's: pieces sit differently on each
  FIELD(anchors, List<Ref<Transform>>);  // the bones that pieces hang from
  List<Ref<Skin>> Applied = List<Ref<Skin>>::Empty();

  void SetUp();  // finds both, for models that are made at run time
  Ref<Transform> Get(const Text& anchorName) const;
  using Component::Get;

  void Apply(Skin* skin);  // whatever is in its way is destroyed
  void Remove(Skin* skin);
  void Destroy(SkinArea areas);
  void DestroyAll();
  void SetVisability(SkinArea areas, bool visible);
  virtual void RefreshVisability() {}  // what else is to be seen on it may cover some
  List<Text> AppliedIds() const;
  static const List<Text>& PossibleIds();
};

}  // namespace game

#pragma once

#include "engine/world/Object.h"
#include "foundation/core/Engine.h"

namespace game {

// Shows the objects of the pivot that is nearest to a target, such as the mark of the page in view.
class OnNearestChangedEnableObjects : public Component {
  DESCRIBED(OnNearestChangedEnableObjects, Component)

 public:
  struct Pair {
    DESCRIBED(Pair)
    FIELD(pivot, Ref<Transform>);
    FIELD(toEnable, List<Ref<Object>>);
  };
  FIELD(target, Ref<Transform>);
  FIELD(pivots, List<Pair>);

  void OnCreate() override { Check(); }
  void OnFirstFrame() override { Check(); }
  void OnEachFrame() override;

 private:
  void Check();

  int nearest = -1;
};

}  // namespace game

#pragma once

#include "engine/canvas/Canvas.h"
#include "support/TestWorld.h"
#include "ui/core/UICanvas.h"

namespace game {

// A canvas with elements that are still hidden, so that they can be filled before they wake.
struct ElementStage : TestWorld {
  Canvas* canvas = Add<Canvas>();

  template <class T>
  T* AddHidden(const Text& name, Below parent = {}) {
    Object* object = NewObject(name, parent.transform ? parent : Below(canvas));
    object->SetActive(false);
    return object->AddComponent<T>();
  }
  // Below the element, so that it wakes with it.
  static void Animate(AnimationList& list, Component* owner, const std::vector<float>& durations) {
    for (float duration : durations) {
      auto animation = NewObject("Motion", owner)->AddComponent<TweenAnimation>();
      animation->kind = "scale";
      animation->duration = duration;
      list.AddIfMissing(animation);
    }
  }
};

}  // namespace game

#pragma once

#include "engine/base/Map.h"
#include "engine/base/PerWorld.h"
#include "engine/base/Registry.h"
#include "engine/world/Component.h"
#include "engine/world/Transform.h"
#include "foundation/core/Engine.h"

namespace game {

// Components in order of entry, found by the id of their transform: what a ray hit, for instance.
//   static inline PerWorld<ObjectContainer<Chicken>> Container;      Container->Items.Get(hit->Id())
template <class T>
class ObjectContainer {
 public:
  Map<int, Ref<T>> Items;
  Registry<T> ItemsList;

  void Add(T* value) {  // the first one of a transform
    if (Items.Add(value->GetTransform()->Id(), value)) ItemsList.Add(value);
  }
  void Remove(T* value) {
    if (ItemsList.Remove(value)) Items.Remove(value->GetTransform()->Id());
  }
};

// A component that enters itself.
template <class T>
class MonoContainer : public Component {
 public:
  static inline PerWorld<ObjectContainer<MonoContainer>> Container;

  void OnCreate() override { Container->Add(this); }
  void OnDestroying() override { Container->Remove(this); }
};

}  // namespace game

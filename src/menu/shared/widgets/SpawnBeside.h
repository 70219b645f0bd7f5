#pragma once

#include "engine/world/Object.h"
#include "engine/world/Transform.h"
#include "foundation/core/Engine.h"

namespace game {

// A copy of a hidden model, as the last of its siblings. It is filled before it is switched on.
template <class T>
Ref<T> SpawnBeside(const Ref<T>& model, const Text& name, auto fill) {
  Ref<T> copy = CloneInactive(model, model->GetTransform()->Parent());
  copy->GetObject()->SetName(name);
  fill(*copy);
  copy->GetObject()->SetActive(true);
  return copy;
}

template <class T>
Ref<T> SpawnBeside(const Ref<T>& model, const Text& name) {
  return SpawnBeside(model, name, [](T&) {});
}

}  // namespace game

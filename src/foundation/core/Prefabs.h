#pragma once

#include "engine/world/Resources.h"
#include "foundation/core/Engine.h"

namespace game {

// The templates that the catalogue's ids stand for, as a component of their root; none for an unknown id.
struct Prefabs {
  template <class T>
  static Ref<T> GetCharacter(const Text& heroId) {
    return Resources::Load<T>("Prefabs/Characters/" + heroId);
  }
  template <class T>
  static Ref<T> GetSkin(const Text& skinId) {
    return Resources::Load<T>("Prefabs/Skins/" + skinId);
  }
  template <class T>
  static Ref<T> GetSuperpower(const Text& superId) {
    return Resources::Load<T>("Prefabs/Superpowers/" + superId);
  }
};

}  // namespace game

#pragma once

#include "engine/world/Breakdown.h"
#include "engine/world/Resources.h"
#include "foundation/core/Engine.h"

namespace game {

struct Prefabs {
  // One that is part of the game: where it is missing, the game ends as damaged.
  template <class T>
  static Ref<T> Need(const Text& path) {
    Ref<T> found = Resources::Load<T>(path);
    if (!found) Breakdown::OnDamagedGame("Resource path is not found: " + path);
    return found;
  }

  // Those that the catalogue's ids stand for, as a component of their root; none for an unknown id.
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

/*
 * Both functions look the markers up afresh, inactive ones included, and act on the whole object
 * that carries each one.
 */
#include "foundation/core/DontDestroyOnLoad.h"

namespace game {

REGISTER(DontDestroyOnLoad);

void DontDestroyOnLoad::DestroyAll() {
  for (const auto& marker : Scenes::FindAll<DontDestroyOnLoad>(WithInactive)) Destroy(marker->GetObject());
}

void DontDestroyOnLoad::RemoveAll() {
  for (const auto& marker : Scenes::FindAll<DontDestroyOnLoad>(WithInactive)) MoveToActiveScene(marker->GetObject());
}

}  // namespace game

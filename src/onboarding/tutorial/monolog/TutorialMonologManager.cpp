/*
 * Spawns the prefab that holds the speech boxes and finds a box among them by comparing ids.
 */
#include "onboarding/tutorial/monolog/TutorialMonologManager.h"

#include "foundation/core/Prefabs.h"
#include "onboarding/tutorial/monolog/TutorialMonolog.h"

namespace game {

REGISTER(TutorialMonologManager);

Ref<TutorialMonolog> TutorialMonologManager::Get(const Text& monologId) {
  TutorialMonologManager& manager = *Inst();
  manager.Init();
  for (const Ref<TutorialMonolog>& box : manager.Monologs)
    if (box->Id == monologId) return box;
  return {};
}

void TutorialMonologManager::Init() {
  if (spawned) return;
  spawned = Clone(Prefabs::Need<Object>(prefabPath), GetTransform());
  for (const Ref<TutorialMonolog>& box : spawned->GetAllInChildren<TutorialMonolog>()) Monologs.Add(box);
}

void TutorialMonologManager::Despawn() {
  // The emptied reference lets the next Get spawn the boxes anew, and the cleared list keeps it
  // from finding one of the destroyed ones.
  Destroy(std::exchange(spawned, nullptr));
  Monologs.Clear();
}

}  // namespace game

/*
 * Finds the pivot nearest to the target, looking again each fifth frame, and switches the objects
 * of all pivots when the answer changes.
 */
#include "menu/shared/scroll/OnNearestChangedEnableObjects.h"

#include "engine/world/Clock.h"
#include "engine/world/Transform.h"

namespace game {

REGISTER(OnNearestChangedEnableObjects);
REGISTER(OnNearestChangedEnableObjects::Pair);

void OnNearestChangedEnableObjects::OnEachFrame() {
  if (Clock::Frames() % 5 == 0) Check();
}

void OnNearestChangedEnableObjects::Check() {
  auto distance = [&](const Pair& pair) { return Distance(pair.pivot->Position(), target->Position()); };
  int found = int(std::ranges::min_element(pivots, {}, distance) - pivots.begin());
  // No index equals the initial -1, so the first check switches too. At equal distances the
  // earlier pivot wins.
  if (std::exchange(nearest, found) == found) return;
  for (int i = 0; i < pivots.Count(); ++i)
    for (const Ref<Object>& object : pivots[i].toEnable) object->SetActive(i == nearest);
}

}  // namespace game

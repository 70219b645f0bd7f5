/*
 * Leads the player to a spot. Coroutine turns the walking display on, asks HasArrived every frame,
 * turns the display off and, if a spawn point is given, moves it to the spot before it finishes.
 */
#include "onboarding/tutorial/tasks/TutorialTaskWalkToPoint.h"

#include "match/net/NetworkSpawnPoint.h"
#include "match/players/Players.h"
#include "onboarding/tutorial/TutorialPlayerPath.h"

namespace game {

REGISTER(TutorialTaskWalkToPoint);

Routine TutorialTaskWalkToPoint::Coroutine() {
  ShowWalking(true);
  while (!HasArrived()) co_await NextFrame();
  ShowWalking(false);
  if (spawnPointToMove) {
    Transform& marker = *spawnPointToMove->GetTransform();
    const Vector3 spot = targetPoint->Position();
    // Only x and z are taken over; the marker keeps its own height.
    marker.SetPosition({spot.x, marker.Position().y, spot.z});
  }
  Finish();
}

bool TutorialTaskWalkToPoint::HasArrived() const {
  Ref<Transform> pelvis = ShownPelvis(HeroOf(LocalRecord()));
  // Without a shown hero the task simply goes on waiting.
  if (!pelvis) return false;
  const Vector3 way = targetPoint->Position() - pelvis->Position();
  // Squares are compared, which spares the root. With a radius of 1.2, being 0.9 and 0.7 away
  // gives 1.3 against 1.44, so he has arrived.
  return way.x * way.x + way.z * way.z <= targetRadius * targetRadius;
}

void TutorialTaskWalkToPoint::ShowWalking(bool isWalking) {
  for (const Ref<Object>& object : enableWhenWalking) object->SetActive(isWalking);
  for (const Ref<Object>& object : disableWhenWalking) object->SetActive(!isWalking);
  TutorialPlayerPath::Inst()->target = isWalking ? targetPoint : nullptr;
}

}  // namespace game

/*
 * Lets the singleton finish its own teardown, then tells listeners.
 */
#include "match/rules/modes/football/BallTransform.h"

namespace game {

REGISTER(BallTransform);

void BallTransform::OnDestroying() {
  MonoSingleton::OnDestroying();
  OnDestroyed->RaiseGuarded(this);
}

}  // namespace game

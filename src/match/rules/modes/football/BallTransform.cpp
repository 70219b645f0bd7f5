#include "match/rules/modes/football/BallTransform.h"

#include "engine/world/Object.h"
#include "match/presentation/slowmotion/SlowMotionEffect.h"

namespace game {

REGISTER(BallTransform);

Ref<SlowMotionEffect> BallTransform::SlowMotion() const { return Get<SlowMotionEffect>(); }

void BallTransform::OnDestroying() {
  MonoSingleton::OnDestroying();
  OnDestroyed->RaiseGuarded(this);
}

}  // namespace game

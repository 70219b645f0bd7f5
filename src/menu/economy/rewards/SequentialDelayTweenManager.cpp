/*
 * Restarts tweens with growing delays so that they play as a cascade.
 */
#include "menu/economy/rewards/SequentialDelayTweenManager.h"

#include "engine/world/Object.h"

namespace game {

REGISTER(SequentialDelayTweenManager);

void RestartAfter(TweenAnimation& animation, float delay) {
  // The delay is set on the tween itself, so there has to be one first.
  if (!animation.HasTween()) animation.Rebuild();
  animation.GetTween().SetDelay(delay);
  animation.Restart();
}

void SequentialDelayTweenManager::Stagger(bool evenIfDone) {
  if (tweens.Count() < 2) return;
  float delay = tweens.First()->delay;
  for (const Ref<TweenAnimation>& tween : tweens) {
    if (!tween->GetObject()->IsActive()) continue;
    if (evenIfDone || !tween->IsDone()) RestartAfter(*tween, delay);
    // Finished tweens still take up a slot, inactive ones do not: with a step of 0.1, an inactive
    // second leaves the third at 0.1.
    delay += delayBetweenEachTween;
  }
}

}  // namespace game

#pragma once

#include "engine/motion/TweenAnimation.h"
#include "foundation/core/Engine.h"

namespace game {

void RestartAfter(TweenAnimation& animation, float delay);

// Starts the tweens of active objects one after the other.
class SequentialDelayTweenManager : public Component {
  DESCRIBED(SequentialDelayTweenManager, Component)

 public:
  FIELD(delayBetweenEachTween, float) = 0.1f;
  FIELD(tweens, List<Ref<TweenAnimation>>);

  CALLABLE(Play) void Play() { Stagger(false); }  // but for those that are done
  CALLABLE(Restart) void Restart() { Stagger(true); }

 private:
  void Stagger(bool evenIfDone);
};

}  // namespace game

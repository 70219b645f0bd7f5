#pragma once

#include "engine/base/Event.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

// Moves, turns or colours its object as content says. Whoever drives it need not know how.
class TweenPlayer : public Component {
  DESCRIBED(TweenPlayer, Component)

 public:
  Event<> OnCompleted;
  Event<> OnStepCompleted;  // at the end of each loop

  virtual bool IsPlaying() const = 0;
  CALLABLE(Play) virtual void Play() = 0;  // on from where it stands
  CALLABLE(Restart) virtual void Restart() = 0;
  CALLABLE(Pause) virtual void Pause() = 0;
  CALLABLE(Kill) virtual void Kill() = 0;

 protected:
  virtual void OnSequenceStepCompleted() { OnStepCompleted.Raise(); }
  virtual void OnSequenceCompleted() { OnCompleted.Raise(); }
};

}  // namespace game

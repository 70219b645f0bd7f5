#pragma once

#include "engine/base/Event.h"
#include "foundation/core/MonoSingleton.h"

namespace game {

// The kill cam. Others hold back what they show and play meanwhile.
class SuperCoolEffect : public MonoSingleton<SuperCoolEffect> {
  DESCRIBED(SuperCoolEffect, MonoSingleton<SuperCoolEffect>)

 public:
  static inline PerWorld<Event<>> OnPlay, OnStop;

  FIELD(effectDuration, float) = 1.1f;  // seconds of game time

  bool IsPlaying() const { return isPlaying; }
  void SetIsPlaying(bool value);

  static bool IsPlayingNow() { return HasInstanceCheck() && Inst()->IsPlaying(); }

 private:
  bool isPlaying = false;
};

}  // namespace game

/*
 * Runs a chosen action on a list of animations when its object starts, is switched on or is
 * switched off. Each moment has its own action, and all three share the same targets.
 */
#pragma once

#include "engine/motion/TweenAnimation.h"
#include "foundation/core/Engine.h"

namespace game {

// Drives animations as it comes and goes.
class TweenTrigger : public Component {
  DESCRIBED(TweenTrigger, Component)

 public:
  // A new action needs its name in ENUM_NAMES below and a case in DoAction, or it does nothing
  // there.
  enum class TweenAction {
    None = 0,
    Play = 10,
    RecreateAndPlay = 13,
    Pause = 20,
    Restart = 30,
    Rewind = 40,
    Kill = 50,
    Complete = 60,
    PlayBackwards = 70,
    PlayForward = 80,
    TogglePause = 90,
  };
  FIELD(targets, List<Ref<TweenAnimation>>);
  // With None at all three moments it acts only when DoAction is called.
  FIELD(onStartAction, TweenAction) = TweenAction::None;
  FIELD(onEnableAction, TweenAction) = TweenAction::None;
  FIELD(onDisableAction, TweenAction) = TweenAction::None;

  CALLABLE(DoAction, TweenAction) void DoAction(TweenAction action);

  void OnFirstFrame() override { DoAction(onStartAction); }
  void OnEnabled() override { DoAction(onEnableAction); }
  void OnDisabled() override { DoAction(onDisableAction); }
};
ENUM_NAMES(TweenTrigger::TweenAction, None, Play, RecreateAndPlay, Pause, Restart, Rewind, Kill, Complete,
           PlayBackwards, PlayForward, TogglePause)

}  // namespace game

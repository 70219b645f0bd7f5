/*
 * Declares the countdown to a win by points, run by a single routine that the deadline event
 * starts and End stops.
 */
#pragma once

#include "engine/base/Color.h"
#include "match/presentation/hud/UIModule.h"
#include "ui/sound/SoundIdentityReference.h"

namespace game {

class GameplayUI;
class LocalizedTextMesh;
class ScaleTweenSequence;

// The last seconds before a side wins by its points.
class GameplayCountdownTimerUI : public UIModule<GameplayUI> {
  DESCRIBED(GameplayCountdownTimerUI, UIModule<GameplayUI>)

 public:
  FIELD(bleepSound, SoundIdentityReference);
  FIELD(winningColor, Color) = Color::Cyan();
  FIELD(losingColor, Color) = Color::Red();

 protected:
  void OnInitialize() override;

 private:
  void OnTargetScoreCoundownChange(double timestamp);
  void End();
  Routine CountDown();

  Ref<LocalizedTextMesh> text;
  Ref<ScaleTweenSequence> scaleAnimation;
  // Keeps a changed deadline from starting a second routine.
  bool isCounting = false;
  // Kept so that End can stop a count whose deadline was withdrawn.
  RoutineHandle countdown;
};

}  // namespace game

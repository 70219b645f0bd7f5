#pragma once

#include "engine/canvas/UiRect.h"
#include "engine/world/WiredEvent.h"
#include "ui/core/Clickable.h"
#include "ui/localization/LocalizedKey.h"

namespace game {

enum class StepCallback { None, UIClick };
ENUM_NAMES(StepCallback, None, UIClick)

// A place where the spotlight waits for a tap.
struct UITutorialStep {
  DESCRIBED(UITutorialStep)
  FIELD(delay, float) = 0;       // s
  FIELD(position, Ref<UiRect>);  // without one the opening stays where it is
  FIELD(radius, float) = 100;    // the opening's whole width
  FIELD(positionOffset, Vector3);
  FIELD(callback, StepCallback) = StepCallback::None;
  FIELD(uiClickTarget, Ref<Clickable>);
  FIELD(caption, LocalizedKey);  // what the guide says about it

  Vector3 Goal() const;
  void OnStart() const {}
  void OnUpdate() const;  // a frame of the way there
  void OnFinished() const;
};

// A walk of the spotlight.
struct TutorialScenario {
  DESCRIBED(TutorialScenario)
  FIELD(id, Text);
  FIELD(delay, float) = 0;  // s
  FIELD(steps, List<UITutorialStep>);
  FIELD(onStart, WiredEvent);
  FIELD(onStepComplete, WiredEvent);
  FIELD(onFinish, WiredEvent);

  void PointAtCell(const Ref<UiRect>& cell, const Ref<Clickable>& button);       // that is its sixth step
  void PointAtPartsOfCell(const Ref<UiRect>& first, const Ref<UiRect>& second);  // in the two steps before
};

}  // namespace game

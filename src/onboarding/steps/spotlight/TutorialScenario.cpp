/*
 * Eases the spotlight's opening towards its step's place and passes the tap on when the step ends.
 * The walk in UITutorialManager calls OnUpdate each frame while it waits for a tap, and OnFinished
 * once after it. The PointAt methods give a scenario its targets, which must happen before the
 * walk reaches those steps.
 */
#include "onboarding/steps/spotlight/TutorialScenario.h"

#include "engine/graphics/Screen.h"
#include "engine/world/Clock.h"
#include "onboarding/steps/spotlight/UITutorialManager.h"

namespace game {

REGISTER(UITutorialStep);
REGISTER(TutorialScenario);

namespace {

constexpr float kEasing = 0.07f;
// Counted from zero: the cell is steps[5] and its parts are steps[3] and steps[4], so the list
// needs at least six.
constexpr int kCellStep = 5;

}  // namespace

// An opening beyond the screen's edge could not be tapped, and nothing else can.
Vector3 UITutorialStep::Goal() const {
  if (!position) return UITutorialManager::Inst()->CirclePosition();
  const Vector3 goal = position->Position() + positionOffset;
  return {std::clamp(goal.x, 0.f, Screen::Size().x), std::clamp(goal.y, 0.f, Screen::Size().y), goal.z};
}

void UITutorialStep::OnUpdate() const {
  UITutorialManager& spotlight = *UITutorialManager::Inst();
  const float share = Clock::Share(kEasing);
  // Each frame covers a share of what is left, so the opening slows down as it nears its goal.
  spotlight.SetCirclePosition(Lerp(spotlight.CirclePosition(), Goal(), share));
  spotlight.SetCircleSize(Lerp(spotlight.CircleSize(), Vector2(radius), share));
}

void UITutorialStep::OnFinished() const {
  if (callback == StepCallback::UIClick && uiClickTarget) uiClickTarget->OnSubmit(nullptr);
}

void TutorialScenario::PointAtCell(const Ref<UiRect>& cell, const Ref<Clickable>& button) {
  steps[kCellStep].position = cell;
  steps[kCellStep].uiClickTarget = button;
}

void TutorialScenario::PointAtPartsOfCell(const Ref<UiRect>& first, const Ref<UiRect>& second) {
  steps[kCellStep - 2].position = first;
  steps[kCellStep - 1].position = second;
}

}  // namespace game

#pragma once

#include "engine/world/Routine.h"
#include "foundation/core/MonoSingleton.h"
#include "onboarding/steps/spotlight/TutorialScenario.h"

namespace game {

class UIButtonBase;
class UIElementBase;

// Darkens the menu but for a round opening, which walks from element to element as the player taps into it.
class UITutorialManager : public MonoSingleton<UITutorialManager> {
  DESCRIBED(UITutorialManager, MonoSingleton<UITutorialManager>)

 public:
  FIELD(tutorialLayer, Ref<UiRect>);  // the opening
  FIELD(anywhere, Ref<UiRect>);       // part of its button that covers the screen, for steps that only explain

  Vector3 CirclePosition() const { return tutorialLayer->Position(); }
  void SetCirclePosition(Vector3 position) { tutorialLayer->SetPosition(position); }
  Vector2 CircleSize() const { return tutorialLayer->SizeDelta(); }
  void SetCircleSize(Vector2 size) { tutorialLayer->SetSizeDelta(size); }
  int CurrentStep() const { return m_CurrentStep; }
  const UITutorialStep* Step() const;  // the current one, or null
  bool IsPlaying() const;

  // False: it is refused. One that is scheduled follows those before it.
  bool Play(const Shared<TutorialScenario>& scenario, bool allowScheduling, bool allowDublicateScheduling);
  void Replace(const Shared<TutorialScenario>& scenario);  // whatever it shows
  void Stop();
  void StepForward();

  void OnCreate() override;

 private:
  Routine WalkAll();
  Routine Walk(Shared<TutorialScenario> walk);
  void ShowWithGoal(const UITutorialStep& step);

  Shared<TutorialScenario> currentScenario;
  List<Shared<TutorialScenario>> scheduledScenarios;
  Ref<UIButtonBase> circleButton;
  Ref<UIElementBase> tutorialElement;
  int m_CurrentStep = 0;
  int CurrentClickedStep = -1;
  double m_GoalSeenAt = 0;  // real time
  RoutineHandle m_Walking;
};

}  // namespace game

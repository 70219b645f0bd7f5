/*
 * Plays scenarios one after another. Play starts the routine WalkAll or queues behind it, and Walk
 * goes through the steps of one scenario. A tap reaches the walk only through CurrentClickedStep:
 * StepForward raises it to m_CurrentStep, and the walk, which polls it each frame, then moves on.
 * Stop resets all of this, the queue included.
 */
#include "onboarding/steps/spotlight/UITutorialManager.h"

#include "engine/world/Clock.h"
#include "menu/economy/offers/OfferManager.h"
#include "ui/core/UIButtonBase.h"
#include "ui/core/UIElementBase.h"
#include "ui/windows/Attention.h"

namespace game {

REGISTER(UITutorialManager);

namespace {

constexpr float kWideOpen = 2600;  // no screen is larger
constexpr double kPatience = 0.5;  // s, in which a tap's screen comes

}  // namespace

void UITutorialManager::OnCreate() {
  circleButton = tutorialLayer->GetInChildren<UIButtonBase>();
  tutorialElement = tutorialLayer->GetInChildren<UIElementBase>();
  circleButton->onClickKadraEvent.Add(this, &UITutorialManager::StepForward);
  *OfferManager::IsTutorialPlaying = [spotlight = Ref(this)] { return spotlight && spotlight->IsPlaying(); };
}

// False as well while a scenario waits for its delay with the layer hidden, or while ShowWithGoal
// hides it. Play then replaces that scenario instead of queueing behind it.
bool UITutorialManager::IsPlaying() const { return currentScenario && tutorialElement->IsVisible(); }

const UITutorialStep* UITutorialManager::Step() const {
  // After the last step the index equals the count, and listeners of onStepComplete then get null.
  bool hasOne = currentScenario && m_CurrentStep < currentScenario->steps.Count();
  return hasOne ? &currentScenario->steps[m_CurrentStep] : nullptr;
}

bool UITutorialManager::Play(const Shared<TutorialScenario>& scenario, bool allowScheduling,
                             bool allowDublicateScheduling) {
  auto isTwin = [&](const Shared<TutorialScenario>& other) { return other && other->id == scenario->id; };
  if (!allowScheduling && IsPlaying()) return false;
  // Twins share an id, whether one is being played or still queued.
  if (!allowDublicateScheduling && (isTwin(currentScenario) || scheduledScenarios.Find(isTwin))) return false;
  if (IsPlaying()) {
    scheduledScenarios.Add(scenario);
  } else {
    Component::Stop(m_Walking);  // one that still waits for its delay
    currentScenario = scenario;
    m_Walking = Start(WalkAll());
  }
  return true;
}

void UITutorialManager::Replace(const Shared<TutorialScenario>& scenario) {
  // Clears the current scenario and the queue first, so Play finds neither a twin nor anything to
  // wait for.
  Stop();
  Play(scenario, true, false);
}

void UITutorialManager::Stop() {
  Component::Stop(std::exchange(m_Walking, {}));
  m_CurrentStep = 0;
  CurrentClickedStep = -1;
  tutorialElement->Hide();
  scheduledScenarios.Clear();
  currentScenario = nullptr;
}

void UITutorialManager::StepForward() {
  // At most one ahead: further taps on the same step change nothing and cannot skip the next one.
  if (CurrentClickedStep < m_CurrentStep) ++CurrentClickedStep;
}

// ---- The walk

Routine UITutorialManager::WalkAll() {
  tutorialLayer->SetAnchoredPosition({});
  // Starts wider than the screen and shrinks onto the first step. A queued scenario goes on from
  // where the last one left the opening.
  SetCircleSize(Vector2(kWideOpen));
  for (bool isLast = false; !isLast && currentScenario;) {
    Shared<TutorialScenario> walk = currentScenario;
    co_await Walk(walk);
    isLast = scheduledScenarios.IsEmpty();
    if (isLast) {
      // Before onFinish, so that a listener may call Play: it finds a clean state, and its new
      // scenario is not wiped. This loop then ends by isLast, whatever currentScenario has become.
      Stop();
    } else {
      currentScenario = scheduledScenarios.First();
      scheduledScenarios.RemoveAt(0);
    }
    walk->onFinish.RaiseGuarded();
  }
}

// A reward or a room may take its screen, a new season its cell, and only the opening could be tapped. Whoever is asked
// something sees nothing else pointed at.
void UITutorialManager::ShowWithGoal(const UITutorialStep& step) {
  bool isThere = step.position && step.position->IsActiveAndEnabled();
  // A step that never had a position has nothing to lose. One whose element is gone or inactive
  // lets the time run: last seen at 10.0 s, the spotlight hides at 10.5 s and returns once the
  // element is active again.
  if (isThere || !step.position.WasSet()) m_GoalSeenAt = Clock::Real();
  const bool isWanted = Clock::Real() - m_GoalSeenAt < kPatience && !Attention::IsTaken(Attention::Popup);
  if (isWanted != tutorialElement->IsVisible()) isWanted ? tutorialElement->Show() : tutorialElement->Hide();
}

// Holds its own share of the scenario, because step refers into its list across waits while
// currentScenario may change.
Routine UITutorialManager::Walk(Shared<TutorialScenario> walk) {
  if (walk->delay > 0) co_await Seconds(walk->delay);
  tutorialElement->Show();
  m_CurrentStep = 0;
  CurrentClickedStep = -1;
  walk->onStart.RaiseGuarded();
  while (m_CurrentStep < walk->steps.Count()) {
    const UITutorialStep& step = walk->steps[m_CurrentStep];
    anywhere->GetObject()->SetActive(step.callback == StepCallback::None);
    if (step.delay > 0) co_await Seconds(step.delay);
    co_await NextFrame();
    step.OnStart();
    // The tap before may still be opening the screen of this step. The first step follows no tap,
    // so it gets no such grace.
    if (m_CurrentStep > 0) m_GoalSeenAt = Clock::Real();
    while (CurrentClickedStep < m_CurrentStep) {
      ShowWithGoal(step);
      step.OnUpdate();
      co_await NextFrame();
    }
    // Raised before the callbacks, so that the button pressed and the listeners already see the
    // next step as current.
    ++m_CurrentStep;
    step.OnFinished();
    walk->onStepComplete.RaiseGuarded();
  }
}

}  // namespace game

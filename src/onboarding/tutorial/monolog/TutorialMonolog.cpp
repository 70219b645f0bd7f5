/*
 * Types queued texts into a box one after another and waits for the player between them. Play
 * starts a single routine, Speak, which takes texts off the queue, hands them to Type and then
 * waits on the shared state. OnNextClicked merely changes that state, and the routine notices it
 * on a later frame. Stop is the way back to Idle, both for outsiders and at the end of a finished
 * speech.
 */
#include "onboarding/tutorial/monolog/TutorialMonolog.h"

#include "engine/canvas/Image.h"
#include "engine/world/Clock.h"
#include "ui/core/UIButton.h"
#include "ui/core/UIElementBase.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/localization/LocalizedScene.h"
#include "ui/localization/LocalizedText.h"

namespace game {

REGISTER(TutorialMonolog);

void TutorialMonolog::OnCreate() {
  LocalizedScene::Inst()->Register(monolog.Get());
  nextButton = GetInChildren<UIButton>();
  if (nextButton) nextButton->onClickKadraEvent.Add(this, &TutorialMonolog::OnNextClicked);
}

// ---- What it is to say

TutorialMonolog& TutorialMonolog::Clear() {
  monolog->SetTextValue("");
  queuedTexts.clear();
  onCompleteCallback.clear();
  return SetAvatar(nullptr).UseNextButton(true);
}

TutorialMonolog& TutorialMonolog::SetAvatar(const Ref<Sprite>& sprite) {
  avatar->GetObject()->SetActive(bool(sprite));
  avatar->sprite = sprite;
  return *this;
}

TutorialMonolog& TutorialMonolog::UseNextButton(bool use) {
  if (!nextButton) nextButton = GetInChildren<UIButton>();
  if (nextButton)
    nextButton->GetObject()->SetActive(use);
  else
    Log::Error("Next Button is Null");
  return *this;
}

TutorialMonolog& TutorialMonolog::QueueText(const Text& text) {
  queuedTexts.push_back(text);
  return *this;
}

TutorialMonolog& TutorialMonolog::AddCallback(const Callback<>& onComplete) {
  onCompleteCallback.push_back(onComplete);
  return *this;
}

// ---- The speech

void TutorialMonolog::Play() {
  // A running speech is not replaced: the caller has to Stop first, and texts queued without that
  // join the speech that runs.
  if (IsPlaying()) return;
  monolog->SetAlignment(LocalizationOrder::IsRightToLeft() ? TextAlignment::MiddleRight : TextAlignment::MiddleLeft);
  uiElement->Show();
  current = Start(Speak());
}

TutorialMonolog& TutorialMonolog::Stop() {
  state = MonologState::Idle;
  uiElement->Hide();
  queuedTexts.clear();
  ShowHints(false);
  // Complete gets here from inside the very routine that is stopped, so this comes after the rest
  // of the work.
  Component::Stop(std::exchange(current, {}));
  return *this;
}

Routine TutorialMonolog::Speak() {
  while (uiElement->State() != ElementState::Visiable) co_await NextFrame();
  while (!queuedTexts.empty()) {
    ShowHints(false);
    Text text = std::move(queuedTexts.front());
    queuedTexts.pop_front();
    co_await Type(text);
    state = MonologState::WaitingForNext;
    ShowHints(true);
    while (!queuedTexts.empty() && state == MonologState::WaitingForNext) co_await NextFrame();
  }
  state = MonologState::WaitingToFinish;
  co_await Until([this] { return state != MonologState::WaitingToFinish; });
  Complete();
}

// By the clock, so that it is as fast at any frame rate. Half a tag would be shown as text.
Routine TutorialMonolog::Type(Text text) {
  if (text.IsEmpty()) co_return;
  state = MonologState::Typing;
  const double start = Clock::Real();
  const int length = text.Contains("<") ? 0 : text.Units();
  for (int typed = 1, shown = 0; typed <= length && state != MonologState::Skipping;) {
    if (std::exchange(shown, typed) != typed) monolog->SetTextValue(text.Cut(typed));
    co_await NextFrame();
    // Example: 0.1 s at 35 characters per second gives 1 + 3 = 4 characters, however many frames
    // that took.
    typed = 1 + int((Clock::Real() - start) * typingCharactersPerSecond);
  }
  monolog->SetTextValue(text);
}

// A callback may clear the box, or begin its next speech.
void TutorialMonolog::Complete() {
  const RoutineHandle speech = current;
  // They run from a copy, since Clear would empty the list under the loop.
  Guard(Name(), [callbacks = onCompleteCallback] {
    for (const Callback<>& callback : callbacks) callback();
  });
  // A callback that has called Stop and Play has put a new handle here, and stopping now would end
  // the new speech.
  if (current == speech) Stop();
}

void TutorialMonolog::OnNextClicked() {
  if (state == MonologState::Typing) {
    state = MonologState::Skipping;
  } else if (state == MonologState::WaitingForNext) {
    // This only ends the wait in Speak.
    state = MonologState::Typing;
    onNextSFX.Invoke();
  } else if (state == MonologState::WaitingToFinish) {
    state = MonologState::Finishing;
  }
}

void TutorialMonolog::ShowHints(bool visible) {
  for (const Ref<Object>& hint : enableOnFinish) hint->SetActive(visible);
}

}  // namespace game

/*
 * Plays a list of lines in one of the guide's boxes and lasts as long as that speech does.
 * Coroutine waits for the delay and the mode's intro, gets the box and calls Speak, then follows
 * the speech by its handle. If another task takes the box, the handle stops running and this task
 * finishes.
 */
#include "onboarding/tutorial/tasks/TutorialTaskMonologText.h"

#include "engine/base/Format.h"
#include "engine/graphics/Sprite.h"
#include "engine/input/Input.h"
#include "match/presentation/hud/GameUI.h"
#include "match/presentation/hud/controls/KeyHint.h"
#include "match/presentation/hud/intro/ModeIntroUI.h"
#include "onboarding/tutorial/monolog/TutorialMonolog.h"
#include "onboarding/tutorial/monolog/TutorialMonologManager.h"
#include "ui/core/UIElement.h"

namespace game {

REGISTER(TutorialTaskMonologText);
REGISTER(TutorialTaskMonologText_1);

Routine TutorialTaskMonologText::Coroutine() {
  for (const Ref<Object>& object : disableDuringMonolog) object->SetActive(false);
  if (delay > 0.01f) co_await Seconds(delay);
  while (GameUI::Inst()->modeIntroUI->uiElement->IsVisible()) co_await NextFrame();
  monolog = TutorialMonologManager::Get(monologId);
  if (monolog)
    Speak();
  else
    Log::Error("There is no monologue box " + monologId);
  // When keys become available in the middle of a speech, it starts again from its first line, so
  // that the last one can name them.
  for (bool hadKeys = Input::HasKeys(); m_Speech.IsRunning(); co_await NextFrame())
    if (!std::exchange(hadKeys, Input::HasKeys()) && hadKeys && !keys.IsEmpty()) Speak();
  Finish();
}

void TutorialTaskMonologText::Speak() {
  std::vector<Text> lines;
  for (const LocalizedKey& key : texts) lines.push_back(key.Value());
  lines.insert(lines.end(), TextValues.begin(), TextValues.end());
  if (!lines.empty()) lines.back() = KeyHint::AppendTo(lines.back(), keys);
  monolog->Stop().Clear().SetAvatar(avatar).UseNextButton(useNextButton);
  for (const Text& line : lines) monolog->QueueText(line);
  monolog->Play();
  m_Speech = monolog->Speech();
}

void TutorialTaskMonologText::OnFinish() {
  // The handle is asked, not the box: if the box already speaks for somebody else, stopping it
  // would cut that speech off.
  if (m_Speech.IsRunning()) monolog->Stop();
  monolog = nullptr;
  // This comes before the base call, which begins the next tasks, as one of them may hide the same
  // objects again.
  for (const Ref<Object>& object : disableDuringMonolog) object->SetActive(true);
  CoroutineTutorialTask::OnFinish();
}

void TutorialTaskMonologText_1::OnFirstFrame() {
  TextValues.Add(Format(collectXToWin.Value(), "<size=100><sprite name=star></size>"));
}

}  // namespace game

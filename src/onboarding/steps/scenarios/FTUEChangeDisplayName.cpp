/*
 * Asks the player for a display name and is finished once the user data holds one. OnBegin listens
 * to that data, speaks the question, opens the name dialog after it, and starts a timer that
 * suggests a name in a field left empty. OnFinish swaps the listener, so that the dialog opens
 * again if the name becomes empty later.
 */
#include "onboarding/steps/scenarios/FTUEChangeDisplayName.h"

#include "engine/input/ScreenKeyboard.h"
#include "engine/world/Random.h"
#include "onboarding/steps/FTUEManager.h"
#include "onboarding/steps/scenarios/FirstHeroScenarios.h"
#include "onboarding/tutorial/monolog/TutorialMonolog.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "ui/windows/Attention.h"
#include "ui/windows/UIPopup.h"

namespace game {

REGISTER(FTUEChangeDisplayName);

namespace {

constexpr double kPatience = 22;  // s

DataContainer<Shared<UserDataModel>>& UserData() { return TesselManager::Inst()->User->Data; }

Ref<InputField> OpenField() {
  // The first open popup decides, even if it has no input field; then the result is null.
  for (const Ref<UIPopup>& popup : {UIPopup::Main(), UIPopup::Dark()})
    if (popup && popup->IsOpen()) return popup->inputField ? popup->inputField->Get<InputField>() : nullptr;
  return {};
}

}  // namespace

bool FTUEChangeDisplayName::IsFinished() const { return UserData().Value && !UserData().Value->displayName.IsEmpty(); }

void FTUEChangeDisplayName::OnBegin() {
  Attention::Enter(this, Attention::Prize, [this] { return TesselManager::HasInstanceCheck() && !IsFinished(); });
  Callback<> listener{this, &FTUEChangeDisplayName::OnDsiplayNameUpdated};
  UserData().RemoveListener(listener);
  UserData().AddListener(listener, false);
  if (Ref<TutorialMonolog> box = PrepareMonolog(TutorialMonolog::BOTTOM_ID))
    box->QueueText(whatIsYourName.Value())
        .AddCallback(&DespawnMonologs)
        .AddCallback([] { ChangeNameButton::ChangeNameDialog(""); })
        .Play();
  OnUpdate();
  // A repeated OnBegin starts the patience over instead of running two timers.
  StopRoutines();
  Start(SuggestName());
}

// The hero whom he has just met stays.
void FTUEChangeDisplayName::OnUpdate() { manager->tutorialScenario->CoverElements(); }

void FTUEChangeDisplayName::OnFinish() {
  UserData().RemoveListener(Callback<>(this, &FTUEChangeDisplayName::OnDsiplayNameUpdated));
  UserData().AddListener(Callback<>(this, &FTUEChangeDisplayName::AskAgainIfTakenBack), false);
  manager->tutorialScenario->ShowUI();
}

void FTUEChangeDisplayName::OnDsiplayNameUpdated() { manager->Check(); }

// The chain goes on without the backend's answer, which may be a refusal.
void FTUEChangeDisplayName::AskAgainIfTakenBack() {
  // In this listener an unfinished step means that the name is empty again. A dark popup that is
  // already open is not replaced.
  if (!UserData().Value || IsFinished() || UIPopup::Dark()->IsOpen()) return;
  ChangeNameButton::ChangeNameDialog("");
}

Routine FTUEChangeDisplayName::SuggestName() {
  co_await Seconds(kPatience);
  // A name, a closed popup or one without a field ends the loop. Otherwise it looks again each
  // frame until the field has no focus, the keyboard is hidden and the text is empty, so that his
  // typing is not disturbed.
  while (Ref<InputField> field = IsFinished() ? nullptr : OpenField()) {
    if (!field->HasFocus() && !ScreenKeyboard::IsVisible() && field->GetText().IsEmpty()) {
      field->Suggest(Format("player_{0}", Random::Int(1000, 9999)));
      break;
    }
    co_await NextFrame();
  }
}

}  // namespace game

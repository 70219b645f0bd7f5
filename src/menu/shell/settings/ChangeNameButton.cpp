/*
 * Shows the player's name on a button and runs the dialog that changes it. A click, or the
 * one-time question at home, opens the dialog; its input field then calls OnSaveName or OnClosed.
 * Both test the name by the same rules, and a name that fails on saving reopens the dialog with
 * the reason in a toast. A good name is announced by an event and posted to the backend, and the
 * label follows when the user data changes.
 */
#include "menu/shell/settings/ChangeNameButton.h"

#include "engine/world/Clock.h"
#include "menu/shell/MenuManager.h"
#include "online/GameEvents.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/data/FirstSteps.h"
#include "ui/localization/LoKeys.h"
#include "ui/localization/Localization.h"
#include "ui/localization/LocalizationEvents.h"
#include "ui/localization/LocalizedText.h"
#include "ui/localization/PlayerName.h"
#include "ui/settings/GameSettings.h"
#include "ui/windows/Attention.h"
#include "ui/windows/UIPopup.h"

namespace game {

REGISTER(ChangeNameButton);

namespace {

constexpr int kShortest = 2, kLongest = 25;

const Text& OwnName() { return TesselManager::Inst()->User->Data.Value->displayName; }

// Length comes first, then the word filter. "A" has 1 unit and is too short; three spaces have 3
// units but trim to nothing, and get the same message.
Text WhatIsWrongWith(const Text& playerName) {  // absent: nothing
  if (playerName.Units() < kShortest || playerName.Trim().IsEmpty())
    return Format(Localization::Count(ChangeNameButton::useXOrMoreCharacters.key, kShortest), kShortest);
  if (GameTools::GameSettings::BadWordFilter->ContainsProfanity(playerName))
    return ChangeNameButton::thisNameIsNotAllowed.Value();
  return {};
}

bool CanDoWithout() {  // the first steps can't
  return !OwnName().IsEmpty() || !*FirstSteps::Guide;
}

bool IsBusy() {
  return !MenuManager::IsReady->Value || FirstSteps::IsArriving() || Attention::IsTaken(Attention::ToOffer) ||
         Attention::IsTaken(Attention::Friends);
}

// Takes back what he typed, so that he can mend it rather than start again.
void AskAgain(const Text& playerName, const Text& why) {
  ChangeNameButton::ChangeNameDialog(playerName);
  UIPopup::Toast()->Clear().SetTitleValue(why).Open();
}

}  // namespace

void ChangeNameButton::OnCreate() {
  UIButton::OnCreate();
  auto& user = TesselManager::Inst()->User->Data;
  user.AddListener({this, &ChangeNameButton::UpdateButton}, true);
  LocalizationEvents::OnLanguageChanged->Add(this, [this, &user](LanguagePreset*) { UpdateButton(user.Value); });
  onClickKadraEvent.Add(this, &ChangeNameButton::OnClick);
}

void ChangeNameButton::OnEnabled() {
  UIButton::OnEnabled();
  if (!WasAsked) Start(AskOnce());
}

// A match that takes him away from it has left him no time to answer.
Routine ChangeNameButton::AskOnce() {
  constexpr double kQuiet = 1.5;  // s
  // Each busy frame starts the count anew, so the 1.5 s must be without a break: if the last busy
  // frame is at 1.2 s, the question comes at about 2.7 s.
  for (double since = Clock::Now(); Clock::Now() - since < kQuiet; co_await NextFrame())
    if (IsBusy()) since = Clock::Now();
  if (OwnName().IsEmpty()) ChangeNameDialog({});
  co_await Until([] { return !UIPopup::Dark()->IsOpen(); });
  // Set only after the dialog has closed, and also when he had a name and no dialog was opened.
  WasAsked.SetValue(true);
}

void ChangeNameButton::UpdateButton(const Shared<UserDataModel>& data) {
  if (data) nameText->SetTextValue(PlayerName::Shown(data->displayName));
}

void ChangeNameButton::OnClick() { ChangeNameDialog(OwnName()); }

void ChangeNameButton::ChangeNameDialog(const Text& currentName, const Text& popUpTitleText) {
  UIPopupWindow& popup = UIPopup::Dark()->Clear();
  const LocalizedKey& usualTitle = OwnName().IsEmpty() ? whatIsYourName : LoKeys::ChangeName;
  popup.SetTitleValue(popUpTitleText.IsAbsent() ? usualTitle.Value() : popUpTitleText)
      .AddTextValue(Localization::Translate("#possible_to_change_name_later"))
      .AddButton(LoKeys::Save, {}, ButtonStyle::Green);
  // Without a name during the guide there are no close buttons.
  if (CanDoWithout()) popup.AddCloseButtons();
  UIPopUpInputFieldBase& field = *popup.AddInputField(true);
  field.SetText(currentName);
  field.SetPlaceholderText(Localization::Translate("Enter Text"));
  // The Save button has no callback of its own; saving goes through the field, which hands over
  // the typed text.
  field.SetOnClickCallback(&OnSaveName);
  field.SetOnCloseCallback(&OnClosed);
  field.SetCharacterLimit(kLongest);
  popup.Open();
}

void ChangeNameButton::OnSaveName(const Text& playerName) {
  // An absent text means no fault, which is why the test is for absence and not for emptiness.
  if (Text fault = WhatIsWrongWith(playerName); !fault.IsAbsent()) return AskAgain(playerName, fault);
  GameEvents::OnDisplayNameChanged->RaiseGuarded();
  TesselManager::Inst()->User->PostDisplayName(playerName);
}

// The player keeps his name if the new one won't do.
void ChangeNameButton::OnClosed(const Text& playerName) {
  // With "A" typed, a player who can do without is let go and nothing is saved. One who can't is
  // sent through OnSaveName all the same, which refuses the name and opens the dialog again.
  if (!CanDoWithout() || WhatIsWrongWith(playerName).IsAbsent()) OnSaveName(playerName);
}

}  // namespace game

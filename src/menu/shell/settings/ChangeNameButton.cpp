#include "menu/shell/settings/ChangeNameButton.h"

#include "online/GameEvents.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "ui/localization/LoKeys.h"
#include "ui/localization/Localization.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/localization/LocalizedText.h"
#include "ui/settings/GameSettings.h"
#include "ui/windows/UIPopup.h"

namespace game {

REGISTER(ChangeNameButton);

namespace {

constexpr int kShortest = 2, kLongest = 25;

void AskAgain(const Text& playerName, const Text& why) {
  ChangeNameButton::ChangeNameDialog(playerName);
  UIPopup::Toast()->Clear().SetTitleValue(why).Open();
}

}  // namespace

void ChangeNameButton::OnCreate() {
  UIButton::OnCreate();
  TesselManager::Inst()->User->Data.AddListener({this, &ChangeNameButton::UpdateButton}, true);
  onClickKadraEvent.Add(this, &ChangeNameButton::OnClick);
}

void ChangeNameButton::UpdateButton(const Shared<UserDataModel>& data) {
  if (data) nameText->SetTextValue(LocalizationOrder::FixOrder(Label::Harmless(data->displayName)));
}

void ChangeNameButton::OnClick() { ChangeNameDialog(TesselManager::Inst()->User->Data.Value->displayName); }

void ChangeNameButton::ChangeNameDialog(const Text& currentName, const Text& popUpTitleText) {
  UIPopupWindow& popup = UIPopup::Dark()->Clear();
  popup.SetTitleValue(popUpTitleText.IsAbsent() ? LoKeys::ChangeName.Value() : popUpTitleText)
      .AddTextValue(Localization::Translate("#possible_to_change_name_later"))
      .AddButton(LoKeys::Save, {}, ButtonStyle::Green);
  UIPopUpInputFieldBase& field = *popup.AddInputField(true);
  field.SetText(currentName);
  field.SetPlaceholderText(Localization::Translate("Enter Text"));
  field.SetOnClickCallback(&OnSaveName);
  field.SetOnCloseCallback(&OnSaveName);
  field.SetCharacterLimit(kLongest);
  popup.Open();
}

void ChangeNameButton::OnSaveName(const Text& playerName) {
  if (playerName.Units() < kShortest) return AskAgain(playerName, Format(useXOrMoreCharacters.Value(), kShortest));
  if (GameTools::GameSettings::BadWordFilter->ContainsProfanity(playerName))
    return AskAgain(playerName, thisNameIsNotAllowed.Value());
  GameEvents::OnDisplayNameChanged->RaiseGuarded();
  TesselManager::Inst()->User->PostDisplayName(playerName);
}

}  // namespace game

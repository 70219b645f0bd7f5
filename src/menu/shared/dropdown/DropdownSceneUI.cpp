/*
 * Lists arenas and narrows them to those that take the mode selected in eventDropdown. A change of
 * mode, or a new set of options, leads to OnSelectedEventChanged, which hides the options that do
 * not fit and replaces a selection that is no longer offered. Entries and the selected line are
 * both drawn by ShowOn.
 */
#include "menu/shared/dropdown/DropdownSceneUI.h"

#include "match/rules/GameplaySettings.h"
#include "online/records/GameModeSettings.h"
#include "online/records/SceneSettings.h"
#include "ui/localization/LocalizedScene.h"

namespace game {

REGISTER(DropdownSceneEntryUI);
REGISTER(DropdownSceneUI);

void DropdownSceneEntryUI::OnCreate() {
  DropdownBaseEntryUI::OnCreate();
  LocalizedScene::Inst()->Register(text.Get());
}

void DropdownSceneEntryUI::OnValueChanged() { dropdown->ShowOn(*sceneImage, *text, Value()); }

Text DropdownSceneUI::GetTextValue(const Text& value) const {
  const LocalizedKey* key = LocalizedValue<Text>::KeyOf(localizedValues, value);
  return key ? key->Value() : value;
}

void DropdownSceneUI::ShowOn(Image& image, LocalizedText& label, const Text& value) const {
  label.SetTextValue(GetTextValue(value));
  // The sprites are asked only for scenes that the settings know, so a value such as "#any" ends
  // up as text. Of image and label exactly one is active afterwards.
  image.sprite = gameplaySettings->GetScene(value) ? sceneSprites->FallbackGetSprite(value) : Ref<Sprite>();
  image.GetObject()->SetActive(bool(image.sprite));
  label.GetObject()->SetActive(!image.sprite);
}

void DropdownSceneUI::OnFirstFrame() {
  DropdownBaseUI::OnFirstFrame();
  if (!eventDropdown) return;
  eventDropdown->OnSelectedValueChanged.Add(this, &DropdownSceneUI::OnSelectedEventChanged);
  // The first filtering is done by hand, as the handler was added only just now and the list must
  // fit the present selection.
  OnSelectedEventChanged(eventDropdown->Selected());
}

void DropdownSceneUI::SetOptions(const List<Text>& optionValues) {
  DropdownBaseUI::SetOptions(optionValues);
  // The filter works on the option objects, so it has to run again after the base has set the
  // options.
  if (eventDropdown) OnSelectedEventChanged(eventDropdown->Selected());
}

void DropdownSceneUI::OnSelectedEventChanged(const Text& eventId) {
  if (disableInteraction) {
    bool isChosen = !eventId.IsEmpty() && !eventId.StartsWith("#");
    disableInteraction->interactable = disableInteraction->blocksTouches = isChosen;
    disableInteraction->alpha = isChosen ? 1 : 0.5f;
  }
  // Without a known mode there is nothing to match arenas against: the selection falls back to the
  // first default, or an empty text, and only the "#" options stay visible.
  if (gameplaySettings->GetMode(eventId)) return OfferArenasOf(eventId);
  SetSelected(defaultOptions.IsEmpty() ? Text() : defaultOptions.First());
  for (const auto& option : Options) option->GetObject()->SetActive(option->Value().StartsWith("#"));
}

void DropdownSceneUI::OfferArenasOf(const Text& modeId) {
  for (const auto& option : Options) {
    Shared<SceneSettings> arena = gameplaySettings->GetScene(option->Value());
    option->GetObject()->SetActive(!arena || arena->Takes(modeId));
  }
  Shared<SceneSettings> selected = gameplaySettings->GetScene(Selected());
  // A selection that is no arena, or that the mode takes, is kept. Otherwise the first option left
  // active by the loop above is selected, so the loop must come first.
  if (!selected || selected->Takes(modeId)) return;
  if (auto* first = Options.Find([](const auto& option) { return option->GetObject()->IsActive(); }))
    Select((*first)->Value());
}

}  // namespace game

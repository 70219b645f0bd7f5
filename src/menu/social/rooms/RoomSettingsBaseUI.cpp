/*
 * Fills the dropdowns for a room's settings from the title's rules and reads the choices back.
 * Both searching and setting up a room build on it: ChosenMode and ChosenScene return an absent
 * text where nothing definite is chosen, which a search can leave open, while
 * GetUpdateRoomSettings fills such gaps at random. The scene is always judged against the mode, so
 * the mode has to be settled first.
 */
#include "menu/social/rooms/RoomSettingsBaseUI.h"

#include "foundation/core/Tools.h"
#include "match/rules/GameplaySettings.h"
#include "menu/shared/dropdown/DropdownIntegerUI.h"
#include "menu/shared/dropdown/DropdownSceneUI.h"
#include "menu/social/rooms/RoomScreens.h"
#include "models/TitleSettings.h"
#include "online/records/SceneSettings.h"
#include "ui/localization/LocalizationEvents.h"

namespace game {

REGISTER(RoomSettingsBaseUI);

namespace {

// Leaves a dropdown alone when it already has as many options as there are values, so the player's
// choice survives the next update. Otherwise the options are replaced and the first is selected. A
// missing dropdown is skipped.
template <class Dropdown, class Value>
void Fill(const Ref<Dropdown>& dropdown, const List<Value>& values) {
  if (!dropdown || dropdown->SpawnedCount() == values.Count()) return;
  dropdown->SetOptions(values);
  if (!dropdown->Options.IsEmpty()) dropdown->Select(dropdown->Options.First()->Value());
}

// The dropdowns for enums hold plain integers, which are cast back to the enum when read.
template <class Enum>
List<int> Numbers(const List<Enum>& values) {
  List<int> numbers;
  for (Enum value : values) numbers.Add(int(value));
  return numbers;
}

}  // namespace

void RoomSettingsBaseUI::OnFirstFrame() {
  uiElement->onShowKadraEvents.Add(this, &RoomSettingsBaseUI::OnShow);
  // The panel may already be visible by the first frame, and then the show event has come too
  // early for this listener.
  if (uiElement->IsVisible()) OnShow();
  LocalizationEvents::OnLanguageChanged->Add(
      this, [this](LanguagePreset*) { ForEachDropdown([](DropdownPanelUI& dropdown) { dropdown.RefreshUI(); }); });
}

void RoomSettingsBaseUI::UpdateDropdowns() {
  const RoomSettings& rules = RoomScreens::Rules();
  Fill(eventDropdown, rules.modes);
  Fill(sceneDropdown, AllScenes());
  Fill(heroLevelDropdown, rules.heroLevel);
  Fill(voiceChatDropdown, Numbers(rules.voiceChat));
  Fill(privacyDropdown, Numbers(rules.privacy));
}

List<Text> RoomSettingsBaseUI::ScenesOf(const Text& mode) const {
  const GameplaySettings& known = *sceneDropdown->gameplaySettings;
  List<Text> ids;
  // The list supplies the ids only; whether a scene takes the mode is asked of the record that
  // GetScene returns for the id.
  for (const Shared<SceneSettings>& shipped : known.allScenes)
    if (auto scene = known.GetScene(shipped->id); scene->Takes(mode)) ids.Add(scene->id);
  return ids;
}

List<Text> RoomSettingsBaseUI::AllScenes() const {
  const RoomSettings& rules = RoomScreens::Rules();
  List<Text> ids = rules.scenes;
  // Scenes named by the rules win. Otherwise the modes' scenes are merged without repeats: if one
  // mode takes A and B and another B and C, the result is A, B, C.
  if (!ids.IsEmpty() || !sceneDropdown) return ids;
  for (const Text& mode : rules.modes)
    for (const Text& id : ScenesOf(mode))
      if (!ids.Contains(id)) ids.Add(id);
  return ids;
}

Text RoomSettingsBaseUI::ChosenMode() const {
  bool isOpen = !eventDropdown || eventDropdown->Selected().IsEmpty() || eventDropdown->IsDefaultValueSelected();
  return isOpen ? Text() : eventDropdown->Selected();
}

Text RoomSettingsBaseUI::ChosenScene(const Text& mode) const {
  // A scene that does not take the mode counts as not chosen.
  return ScenesOf(mode).Contains(sceneDropdown->Selected()) ? sceneDropdown->Selected() : Text();
}

std::optional<tessel::UpdateRoomSettings> RoomSettingsBaseUI::GetUpdateRoomSettings() const {
  tessel::UpdateRoomSettings settings{.mode = ChosenMode()};
  // The mode is drawn before the scene is looked at, so that the scene can be checked against the
  // mode really used.
  if (settings.mode.IsAbsent()) settings.mode = Tools::RandomElement(RoomScreens::Rules().modes);
  settings.scene = ChosenScene(settings.mode);
  if (settings.scene.IsAbsent()) settings.scene = Tools::RandomElement(ScenesOf(settings.mode));
  // Still absent after the draw means that no scene takes this mode, and the caller gets no
  // settings at all.
  if (settings.scene.IsAbsent()) {
    Log::Error("No arena supports the mode " + settings.mode);
    return {};
  }
  // Settings whose dropdown is missing keep the defaults of the request.
  if (voiceChatDropdown) settings.voiceChat = VoiceChatOption(voiceChatDropdown->Selected());
  if (privacyDropdown) settings.privacy = RoomPrivacy(privacyDropdown->Selected());
  if (heroLevelDropdown) settings.heroMaxLvl = int8_t(heroLevelDropdown->Selected());
  return settings;
}

}  // namespace game

/*
 * Chooses the language to show and hands it to the texts first, then the fonts, then everyone who
 * words texts in code. SetLanguage stores a choice and shows it; ShowFirstLanguage shows the
 * stored one or a guess from the device.
 */
#include "ui/localization/LocalizationPreset.h"

#include "engine/storage/Preferences.h"
#include "engine/world/Device.h"
#include "ui/localization/LocalizationEvents.h"

namespace game {

REGISTER(LocalizationPreset);

Text LocalizationPreset::GetLanguage() {
  return Preferences::GetText(LanguageConst::PREF_KEY_LANG, LanguageConst::DEFAULT_LANG);
}

void LocalizationPreset::SetLanguage(const Text& isoCode) {
  // Stored before it is shown, so listeners that call GetLanguage get the new code.
  Preferences::SetText(LanguageConst::PREF_KEY_LANG, isoCode);
  Show(isoCode);
}

void LocalizationPreset::ShowFirstLanguage() {
  // On a device whose language no preset lists, GetLanguage falls back to "en".
  Text ofDevice = Preferences::Has(LanguageConst::PREF_KEY_LANG) ? Text() : LanguageOfDevice();
  Show(ofDevice.IsAbsent() ? GetLanguage() : ofDevice);
}

void LocalizationPreset::Show(const Text& isoCode) {
  presetManager.OnChangeLanguage(isoCode);
  fontManager.OnChangeLanguage(isoCode);
  // Raised at each call, even if neither manager had anything to change.
  LocalizationEvents::OnWordsChanged->RaiseGuarded();
}

Text LocalizationPreset::LanguageOfDevice() const {
  // If several presets list the same system language, the first one wins.
  for (const Ref<LanguagePreset>& preset : presetManager.allPresets)
    if (preset->systemLanguages.Contains(Device::Facts->language)) return preset->Iso();
  return {};
}

List<Text> LocalizationPreset::GetAllLanguages() const {
  auto codes = List<Text>::Empty();
  for (const Ref<LanguagePreset>& preset : presetManager.allPresets) codes.Add(preset->Iso());
  return codes;
}

}  // namespace game

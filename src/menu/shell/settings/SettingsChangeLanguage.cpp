/*
 * Hands the chosen code to the localization preset; the marks hear of the change by its event, and
 * also compare their code once at creation, before any change has come.
 */
#include "menu/shell/settings/SettingsChangeLanguage.h"

#include "engine/world/Object.h"
#include "ui/localization/Localization.h"
#include "ui/localization/LocalizationEvents.h"

namespace game {

REGISTER(SettingsChangeLanguage);
REGISTER(LanguageMark);

void SettingsChangeLanguage::SetLanguage(const Text& isoCode) { Localization::Preset()->SetLanguage(isoCode); }

void LanguageMark::OnCreate() {
  LocalizationEvents::OnLanguageChanged->Add(this, [this](LanguagePreset*) { Show(); });
  Show();
}

void LanguageMark::Show() { mark->SetActive(Localization::Language()->Iso() == isoCode); }

}  // namespace game

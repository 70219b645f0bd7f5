/*
 * Sets the language once the menu is ready, then stores a flag so that later starts leave it
 * alone. With the flag already set the component destroys itself before it listens.
 */
#include "menu/shell/settings/LocalLanguageObtainer.h"

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/world/Device.h"
#include "menu/shell/MenuManager.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "ui/localization/Localization.h"

namespace game {

REGISTER(LocalLanguageObtainer);

namespace {

// The first preset in list order that contains the country wins. An unknown country, or one in no
// preset, falls through to the device's language, and if that is absent to DEFAULT_LANG.
Text ChooseLanguage(CountryCode country) {
  LocalizationPreset& languages = *Localization::Preset();
  for (const Ref<LanguagePreset>& preset : languages.presetManager.allPresets)
    if (country != CountryCode::Unknown && preset->countries.Contains(country)) {
      Log::Info(Format("Language is set to {0} using CountryCode {1}", preset->Iso(), country));
      return preset->Iso();
    }
  Text ofDevice = languages.LanguageOfDevice();
  if (ofDevice.IsAbsent()) return LanguageConst::DEFAULT_LANG;
  Log::Info(Format("Language is set to {0} using the System Language {1}", ofDevice, Device::Facts->language));
  return ofDevice;
}

}  // namespace

void LocalLanguageObtainer::OnFirstFrame() {
  if (IsLocalLanguageSet) return Destroy(this);
  MenuManager::IsReady->AddListener({this, &LocalLanguageObtainer::OnMenuReady}, true);
}

void LocalLanguageObtainer::OnMenuReady(bool ready) {
  if (!ready) return;
  CountryCode country = TesselManager::Inst()->User->Account.Value->country;
  Localization::Preset()->SetLanguage(ChooseLanguage(country));
  // Stored last, after the language is set, so a start that ends before this chooses again.
  IsLocalLanguageSet.SetValue(true);
}

}  // namespace game

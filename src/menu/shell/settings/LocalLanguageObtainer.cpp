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

Text ChooseLanguage(CountryCode country, const Text& ofDevice) {
  const List<Ref<LanguagePreset>>& presets = Localization::Preset()->presetManager.allPresets;
  for (const Ref<LanguagePreset>& preset : presets)
    if (country != CountryCode::Unknown && preset->countries.Contains(country)) {
      Log::Info(Format("Language is set to {0} using CountryCode {1}", preset->Iso(), country));
      return preset->Iso();
    }
  for (const Ref<LanguagePreset>& preset : presets)
    if (preset->systemLanguages.Contains(ofDevice)) {
      Log::Info(Format("Language is set to {0} using the System Language {1}", preset->Iso(), ofDevice));
      return preset->Iso();
    }
  return LanguageConst::DEFAULT_LANG;
}

}  // namespace

void LocalLanguageObtainer::OnFirstFrame() {
  if (IsLocalLanguageSet) return Destroy(this);
  MenuManager::IsReady->AddListener({this, &LocalLanguageObtainer::OnMenuReady}, true);
}

void LocalLanguageObtainer::OnMenuReady(bool ready) {
  if (!ready) return;
  CountryCode country = TesselManager::Inst()->User->Account.Value->country;
  Localization::Preset()->SetLanguage(ChooseLanguage(country, Device::Facts->language));
  IsLocalLanguageSet.SetValue(true);
}

}  // namespace game

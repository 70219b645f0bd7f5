/*
 * Switches the current language and announces the change.
 */
#include "ui/localization/PresetManager.h"

#include "ui/localization/LocalizationEvents.h"

namespace game {

REGISTER(PresetManager);

void PresetManager::OnChangeLanguage(const Text& isoCode, bool forceChange) {
  if (m_preset && m_preset->Iso() == isoCode && !forceChange) return;
  auto found = allPresets.Find([&](const Ref<LanguagePreset>& preset) { return preset->Iso() == isoCode; });
  // An unknown code leaves the current language loaded and in use.
  if (!found) {
    Log::Info("Language is missing: " + isoCode);
    return;
  }
  // All are unloaded before one is loaded, and listeners are told last, when its texts are there.
  for (const Ref<LanguagePreset>& preset : allPresets) preset->Unload();
  m_preset = *found;
  m_preset->Load();
  LocalizationEvents::RaiseOnLanguageChanged(m_preset.Get());
}

}  // namespace game

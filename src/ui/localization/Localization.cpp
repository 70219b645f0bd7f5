/*
 * Answers requests for texts from the current language's pack. The lookups call Init first, which
 * selects the language once and loads it if need be, so callers needn't care about start-up order.
 * Translate falls back to the key, while TryGetLocalized leaves it to the caller to deal with an
 * absent text.
 */
#include "ui/localization/Localization.h"

#include "engine/world/Resources.h"

namespace game {

REGISTER(Localization);

void Localization::Init() {
  if (*isInited) return;
  LocalizationPreset* preset = Preset();
  // isInited stays false here, so a call made before the service exists does no harm to later
  // ones: the next call tries again.
  if (!preset) return;
  preset->ShowFirstLanguage();
  // A language that content names as the current one has not been selected just now.
  if (Ref<LanguagePreset> language = Language(); language && !language->IsLoaded()) language->Load();
  *isInited = true;
}

LocalizationPreset* Localization::Preset() {
  Ref<Localization> service = Inst();
  return service ? service->localization.Get() : nullptr;
}

Ref<LanguagePreset> Localization::Language() {
  LocalizationPreset* preset = Preset();
  return preset ? preset->presetManager.Preset() : nullptr;
}

FontPreset* Localization::CurrentFont() {
  LocalizationPreset* preset = Preset();
  return preset ? preset->fontManager.Preset().Get() : nullptr;
}

Text Localization::Translate(const Text& key) {
  Init();
  Ref<LanguagePreset> language = Language();
  // Find ignores isOfKeys, but the result is the key anyway, even one with "#".
  const Text* text = language ? language->Find(key) : nullptr;
  return text ? *text : key;
}

Text Localization::TryGetLocalized(const Text& key) {
  Init();
  Ref<LanguagePreset> language = Language();
  if (key.IsEmpty() || !language) return {};
  // Only logged; TextOf may still give the key itself.
  if (!language->languagePack || language->languagePack->dictionary.IsEmpty())
    Log::Error("Localization dictinary is empty");
  return language->TextOf(key);
}

bool Localization::HasLocalized(const Text& key) {
  Init();
  Ref<LanguagePreset> language = Language();
  // Asks for a real entry in the pack; a key that merely serves as its own text doesn't count.
  return !key.IsEmpty() && language && language->Find(key);
}

Text Localization::Count(const Text& key, int64_t number) {
  const int64_t tens = number % 100;  // 103 is said like 3
  // 1 and 2 must match exactly, while "few" goes by the last two digits: 110 gives 10 and so
  // "few", 111 gives 11 and no form. Without a form "KEY#" is looked up, and where the pack lacks
  // that, KEY is used.
  const char* form = number == 1 ? "one" : number == 2 ? "two" : tens >= 3 && tens <= 10 ? "few" : "";
  const Text special = key + "#" + form;
  return Translate(HasLocalized(special) ? special : key);
}

Ref<TextAsset> Localization::TextIn(const Text& folder) {
  Init();
  Ref<LanguagePreset> language = Language();
  // The file is named after the ISO code: folder "Help" in language "en" loads "Help/en".
  return language ? Resources::Load<TextAsset>(folder + "/" + language->Iso()) : nullptr;
}

void Localization::OnDestroying() {
  // The base goes first, so that HasInstance tells whether a service remains; while one does, its
  // selection stands.
  MonoSingleton::OnDestroying();
  if (!HasInstance()) *isInited = false;  // the next service selects a language anew
}

}  // namespace game

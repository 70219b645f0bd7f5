/*
 * Reads a language's texts from its resource file and looks them up by key. Load fills the pack
 * that Find and TextOf read; before that they find nothing of the file.
 */
#include "ui/localization/LanguagePreset.h"

#include "engine/world/Resources.h"

namespace game {

REGISTER(LanguagePack);
REGISTER(LanguagePreset);

void LanguagePreset::Load() {
  Guard("the language " + Iso(), [&] {
    Ref<TextAsset> file = Resources::Load<TextAsset>(resourcePath);
    if (!file) throw FileFault("There is no language pack " + resourcePath.Str());
    // Assigned only once the whole file has been parsed, so a failure before this leaves the
    // former pack.
    languagePack = FromJson<LanguagePack>(file->text);
    Resources::Unload(file);
  });
  // Needed after Unload, when a failed load would leave no pack at all.
  if (!languagePack) languagePack = LanguagePack{.code = Iso()};
}

bool LanguagePreset::IsLoaded() const {
  // An empty dictionary still counts as loaded; an absent one doesn't.
  return languagePack && !languagePack->dictionary.IsAbsent() && !languagePack->code.IsEmpty() && !Iso().IsEmpty();
}

const Text* LanguagePreset::Find(const Text& key) const {
  return languagePack ? languagePack->dictionary.Find(key) : nullptr;
}

Text LanguagePreset::TextOf(const Text& key) const {
  const Text* text = Find(key);
  // With isOfKeys, a missing "Yes" gives "Yes", but a missing "#OutOfGems" gives an absent text.
  return text ? *text : isOfKeys && !key.Contains("#") ? key : Text();
}

}  // namespace game

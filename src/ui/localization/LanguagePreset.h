#pragma once

#include "engine/world/Asset.h"
#include "models/CountryCode.h"

namespace game {

// All texts of a language, by key.
struct LanguagePack {
  DESCRIBED(LanguagePack)
  FIELD(code, Text);  // without one it doesn't count as loaded
  FIELD(dictionary, Map<Text, Text>) = Map<Text, Text>::Empty();
};

// A language of the game. Its name is its ISO code.
class LanguagePreset : public Asset {
  DESCRIBED(LanguagePreset, Asset)

 public:
  FIELD(resourcePath, Text);  // of its pack
  // Where accounts and devices begin with this language.
  FIELD(countries, List<CountryCode>);
  FIELD(systemLanguages, List<Text>);
  FIELD(decimalSign, Text) = ".";  // in numbers
  FIELD(groupSign, Text) = ",";
  FIELD(isOfKeys, bool) = false;  // a key without "#" is its own text where the pack has none

  const Text& Iso() const { return Name(); }

  void Load();  // anew each time; what can't be read leaves the former pack, or an empty one
  void Unload() { languagePack.reset(); }
  bool IsLoaded() const;
  const Text* Find(const Text& key) const;  // null when its pack has no such text
  Text TextOf(const Text& key) const;       // also the key itself where that is one; else absent

  std::optional<LanguagePack> languagePack{std::in_place};
};

}  // namespace game

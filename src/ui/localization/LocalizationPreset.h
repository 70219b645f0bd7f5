#pragma once

#include "ui/localization/FontManager.h"
#include "ui/localization/PresetManager.h"

namespace game {

struct LanguageConst {
  static constexpr const char* DEFAULT_LANG = "en";
  static constexpr const char* PREF_KEY_LANG = "language";
};

// The languages and fonts of the game, as content/Localization/Languages.json lists them.
class LocalizationPreset : public Asset {
  DESCRIBED(LocalizationPreset, Asset)

 public:
  FIELD(presetManager, PresetManager);
  FIELD(fontManager, FontManager);

  static Text GetLanguage();  // that was last asked for, whether the game has it or not
  void SetLanguage(const Text& isoCode);
  void ShowFirstLanguage();       // the chosen one; until there is one the device's, which isn't stored
  Text LanguageOfDevice() const;  // absent where the game doesn't speak it
  List<Text> GetAllLanguages() const;

 private:
  void Show(const Text& isoCode);
};

}  // namespace game

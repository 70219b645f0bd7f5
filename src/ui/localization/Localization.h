#pragma once

#include "foundation/core/MonoSingleton.h"
#include "ui/localization/LocalizationPreset.h"

namespace game {

// Finds every text that a player reads, by its key. The first who asks selects the language.
class Localization : public MonoDontDestroySingleton<Localization> {
  DESCRIBED(Localization, MonoDontDestroySingleton<Localization>)

 public:
  FIELD(localization, Ref<LocalizationPreset>);

  static Text Translate(const Text& key);        // the key itself where the language lacks it
  static Text TryGetLocalized(const Text& key);  // absent there
  static bool HasLocalized(const Text& key);
  // As the language says it of so many: its text "KEY#one", "KEY#two" or "KEY#few" where it has one, else KEY's.
  static Text Count(const Text& key, int64_t number);

  // A long text from a folder that has one for each language; none where the current one lacks it.
  static Ref<TextAsset> TextIn(const Text& folder);

  static void Init();
  static LocalizationPreset* Preset();    // null without a service
  static Ref<LanguagePreset> Language();  // the current one, if one has been selected
  static FontPreset* CurrentFont();       // likewise

  void OnDestroying() override;

 protected:
  void OnAwake() override { Init(); }

 private:
  static inline PerWorld<bool> isInited;
};

}  // namespace game

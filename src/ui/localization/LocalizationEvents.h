#pragma once

#include "engine/base/PerWorld.h"
#include "foundation/core/Engine.h"

namespace game {

class FontPreset;
class LanguagePreset;

// Raised when the registered labels already show the new texts, or bear the new font.
struct LocalizationEvents {
  static inline PerWorld<Event<LanguagePreset*>> OnLanguageChanged;  // before the font
  static inline PerWorld<Event<FontPreset*>> OnFontChanged;          // not with each language
  static inline PerWorld<Event<>> OnWordsChanged;  // after both: what code has worded is to be worded anew

  static void RaiseOnLanguageChanged(LanguagePreset* language);
  static void RaiseOnFontChanged(FontPreset* font);
};

}  // namespace game

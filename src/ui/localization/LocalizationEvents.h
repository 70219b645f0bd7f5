#pragma once

#include "engine/base/PerWorld.h"
#include "foundation/core/Engine.h"

namespace game {

class LanguagePreset;

struct LocalizationEvents {
  static inline PerWorld<Event<LanguagePreset*>> OnLanguageChanged;  // labels already show the new texts

  static void RaiseOnLanguageChanged(LanguagePreset* language);
};

}  // namespace game

#pragma once

#include "ui/localization/LanguagePreset.h"

namespace game {

// The languages that the game offers, and the current one. Only that one's texts are in memory.
struct PresetManager {
  DESCRIBED(PresetManager)

  const Ref<LanguagePreset>& Preset() const { return m_preset; }
  void OnChangeLanguage(const Text& isoCode, bool forceChange = false);

  FIELD(m_preset, Ref<LanguagePreset>);
  FIELD(allPresets, List<Ref<LanguagePreset>>);  // in the order of every search
};

}  // namespace game

/*
 * Picks the font preset for a language and announces it when it has been set anew. Materials are
 * looked up by type within a preset.
 */
#include "ui/localization/FontManager.h"

#include "engine/graphics/Material.h"
#include "engine/text/Font.h"
#include "ui/localization/LocalizationEvents.h"

namespace game {

REGISTER(FontMaterial);
REGISTER(FontPreset);
REGISTER(FontManager);

Ref<Material> FontPreset::GetFontMaterial(FontMaterialType type) const {
  // The first entry of a type wins; a type without an entry gives null.
  const FontMaterial* found = fontMaterials.Find([&](const FontMaterial& entry) { return entry.type == type; });
  return found ? found->material : nullptr;
}

void FontManager::OnChangeLanguage(const Text& isoCode, bool forceChange) {
  // A preset that serves both languages stays, and no event is raised: with "en" and "de" in one
  // preset, going from one to the other changes nothing here.
  if (m_preset && m_preset->isoCodes.Contains(isoCode) && !forceChange) return;
  auto found =
      fontReferences.Find([&](const Ref<FontPreset>& preset) { return preset && preset->isoCodes.Contains(isoCode); });
  if (!found) {
    // The former font stays in use.
    Log::Error("Font is not found " + isoCode);
    return;
  }
  m_preset = *found;
  // Raised after the preset is stored, so listeners that ask for the current font get the new one.
  LocalizationEvents::RaiseOnFontChanged(m_preset.Get());
}

}  // namespace game

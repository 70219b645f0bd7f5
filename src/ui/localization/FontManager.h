/*
 * Describes which font, materials and writing direction serve which languages. A FontManager holds
 * a list of presets and the current one among them; changing the language searches the list by ISO
 * code and may replace the current preset.
 */
#pragma once

#include "engine/world/Asset.h"
#include "foundation/core/Engine.h"

namespace engine {
class Font;
class Material;
}  // namespace engine

namespace game {

enum class FontMaterialType { Default, OutlineMin, OutlineMed, OutlineMax };
ENUM_NAMES(FontMaterialType, Default, OutlineMin, OutlineMed, OutlineMax)

struct FontMaterial {
  DESCRIBED(FontMaterial)
  FIELD(type, FontMaterialType) = FontMaterialType::Default;
  FIELD(material, Ref<Material>);
};

// How some languages are written.
class FontPreset : public Asset {
  DESCRIBED(FontPreset, Asset)

 public:
  // A preset may serve several languages; a code is matched as a whole entry.
  FIELD(isoCodes, List<Text>);
  // LocalizationOrder reads this from the current preset to decide whether numbers must be turned
  // round.
  FIELD(isRightToLeftText, bool) = false;
  FIELD(fontReference, Ref<Font>);
  FIELD(fontMaterials, List<FontMaterial>);

  // Null when no entry has this type, so callers need a fallback.
  Ref<Material> GetFontMaterial(FontMaterialType type) const;
};

struct FontManager {
  DESCRIBED(FontManager)

  const Ref<FontPreset>& Preset() const { return m_preset; }
  // With forceChange the search is made and the event raised even if the current preset already
  // serves the language.
  void OnChangeLanguage(const Text& isoCode, bool forceChange = false);

  // Null until a language has been found, unless content names one.
  FIELD(m_preset, Ref<FontPreset>);
  FIELD(fontReferences, List<Ref<FontPreset>>);  // the first that has a language serves it
};

}  // namespace game

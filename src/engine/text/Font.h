#pragma once

#include "engine/base/Map.h"
#include "engine/graphics/Sprite.h"
#include "engine/text/GlyphAtlas.h"
#include "engine/world/Asset.h"

struct FT_FaceRec_;
struct hb_font_t;

namespace engine {

// One file of letters. Measures are parts of the font's size.
class FontFace {
 public:
  static std::unique_ptr<FontFace> Open(const std::filesystem::path& file, float round);  // null when it can't be read
  ~FontFace();

  bool Has(uint32_t character) const;
  hb_font_t* Shaper() const { return m_Shaper; }
  float Unit() const { return m_Unit; }        // in which the shaper measures
  const Glyph& GlyphAt(uint32_t index) const;  // drawn at the first need; stays where it is

 private:
  FontFace() = default;
  std::shared_ptr<void> m_Library;
  FT_FaceRec_* m_Outlines = nullptr;
  hb_font_t* m_Shaper = nullptr;
  float m_Unit = 0, m_Round = 0;
  mutable std::unordered_map<uint32_t, Glyph> m_Glyphs;
};

// Letters in one look, for every script that one of its files has. Measures are parts of the font's size.
//   { "class": "Font", "files": ["NotoSans-Bold", "NotoKufiArabic-Bold"], "round": 0.03 }
class Font : public Asset {
  DESCRIBED(Font, Asset)

 public:
  FIELD(files, List<Text>);       // without ending; the first one that has a letter draws it
  FIELD(spareFiles, List<Text>);  // with their folders, which a device may lack
  FIELD(rareFiles, List<Text>);   // as the first ones, for letters that none of all those has
  FIELD(emoji, Map<Text, Text>);  // by the sprite that stands for them
  FIELD(otherEmoji, Text);        // the sprite for those that no file has either
  FIELD(round, float) = 0;        // how far the first one's corners are rounded off
  FIELD(thickness, float) = 0;    // is added to all strokes
  FIELD(spacing, float) = 0;      // between letters
  FIELD(lineHeight, float) = 1.15f;
  FIELD(capHeight, float) = 0.714f;  // by their capitals lines are centred

  static Ref<Font> Usual();  // Fonts/Default

  void OnLoaded() override;
  const FontFace* FaceFor(uint32_t character);  // the first one when none has it: it draws a box; null without files
  Ref<Sprite> EmojiFor(uint32_t character);     // none for what is a letter

 private:
  const FontFace* FaceAt(size_t place);

  std::vector<std::unique_ptr<FontFace>> m_Faces;  // opened at the first need
  bool m_HasComplained = false;
  std::unordered_map<uint32_t, Text> m_Emoji;
};

}  // namespace engine

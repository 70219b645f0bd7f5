#pragma once

#include "engine/base/Color.h"
#include "engine/base/Text.h"
#include "engine/graphics/Sprite.h"

namespace engine {

class Font;

// How a part of a text looks.
struct TextLook {
  float size = 0;              // of its font
  std::optional<Color> color;  // else the text's own
  bool isBold = false;
  int align = 0;       // 1 left, 2 centre, 4 right; 0 as the whole text
  Ref<Sprite> sprite;  // in place of a letter
};

struct TextLetter {
  uint32_t character;
  int byte;  // where it begins in the text
  int look;
};

// A text's letters with their looks, read from its mark-up:
//   <sprite name=star>  <sprite name=Heroes/h_panda>  <br>  <size=40>  <color=#FFD34D>  <b>  <align=left|center|right>
//   </size> ...
// Tags may be nested, left open or closed too often. What is no tag is text. Emoji are sprites, too, if the font says
// so.
class TextMarkup {
 public:
  static constexpr uint32_t kBreak = '\n', kSprite = 0xFFFC;

  void Read(std::string_view text, float size, bool hasTags, Font* font = nullptr);
  const std::vector<TextLetter>& Letters() const { return m_Letters; }
  const TextLook& LookOf(const TextLetter& letter) const { return m_Looks[size_t(letter.look)]; }

  // For what other players wrote: their "<" is drawn, never obeyed, also when the text is reversed or joined to others,
  // and so are signs that would turn round what follows.
  static Text Harmless(const Text& text);

  // What people wrote, in the direction in which it begins, whatever text it becomes a part of. It may have mark-up.
  static Text Written(const Text& text);
  static int InWritten(int byte) { return byte + int(kWritten.size()); }  // where a byte of it has gone
  static constexpr std::string_view kWritten = "\u2068", kWrittenEnd = "\u2069";

 private:
  bool Obey(std::string_view tag, int byte);
  void AddSprite(const Ref<Sprite>& sprite, int byte);

  std::vector<TextLook> m_Looks;
  std::vector<TextLetter> m_Letters;
  std::vector<float> m_Sizes;  // what is open, the innermost last
  std::vector<std::optional<Color>> m_Colors;
  std::vector<int> m_Aligns;
  int m_Bold = 0;
};

}  // namespace engine

/*
 * Splits a text into letters, each with the index of its look. Read takes one character at a time
 * and offers what stands between "<" and ">" to Obey, which changes the open sizes, colours,
 * aligns or boldness and adds a look made of the innermost ones. What Obey refuses is read as
 * plain letters. Breaks and sprites become letters too, so that the layout can treat them in line
 * with the rest.
 */
#include "engine/text/TextMarkup.h"

#include <utf8proc.h>

#include <charconv>

#include "engine/base/Letters.h"
#include "engine/text/Font.h"
#include "engine/world/Resources.h"

namespace engine {
namespace {

constexpr uint32_t kHarmlessLess = 0xE03C;  // of the range that Unicode leaves to everybody
constexpr std::string_view kHarmlessLessText = "\xEE\x80\xBC";
constexpr uint32_t kKeyFrame = 0x20E3;  // makes an emoji of a digit; around a letter it has no room

// The character that begins at a byte, which then is the next one's.
uint32_t Take(std::string_view text, int& byte) {
  utf8proc_int32_t character;
  auto rest = reinterpret_cast<const utf8proc_uint8_t*>(text.data()) + byte;
  utf8proc_ssize_t length = utf8proc_iterate(rest, utf8proc_ssize_t(text.size()) - byte, &character);
  // Moves on by at least one byte, also after a broken sequence, so that Read comes to an end;
  // such a byte is read as 0xFFFD.
  byte += std::max(int(length), 1);
  return length > 0 ? uint32_t(character) : 0xFFFD;
}

template <class T>
void Close(std::vector<T>& open) {
  // The lowest entry is the text's own and stays, so back() is valid however many closing tags
  // there are.
  if (open.size() > 1) open.pop_back();
}

}  // namespace

void TextMarkup::Read(std::string_view text, float size, bool hasTags, Font* font) {
  m_Letters.clear();
  m_Looks.assign(1, {.size = size});
  m_Sizes.assign(1, size);
  m_Colors.assign(1, {});
  m_Aligns.assign(1, 0);
  m_Bold = 0;
  for (int byte = 0; byte < int(text.size());) {
    int start = byte;
    uint32_t character = Take(text, byte);
    if (character == '<' && hasTags) {
      size_t end = text.find('>', size_t(byte));
      if (end != std::string_view::npos && Obey(text.substr(size_t(byte), end - size_t(byte)), start)) {
        byte = int(end) + 1;
        continue;
      }
    }
    if (character == '\r' || character == kKeyFrame) continue;
    if (IsPicture(character)) byte = LetterEnd(text, start);  // one picture, however many it is made of
    if (Ref<Sprite> emoji = font ? font->EmojiFor(character) : nullptr) {
      AddSprite(emoji, start);
      continue;
    }
    m_Letters.push_back({character == kHarmlessLess ? '<' : character, start, int(m_Looks.size()) - 1});
  }
}

// False when it is none.
bool TextMarkup::Obey(std::string_view tag, int byte) {
  // "size=40" gives the name "size" and the value "40". Without "=" the name is the whole tag and
  // the value is empty.
  size_t equals = std::min(tag.find('='), tag.size());
  std::string_view name = tag.substr(0, equals), value = tag.substr(std::min(equals + 1, tag.size()));
  if (value.size() > 1 && value.front() == '"' && value.back() == '"') value = value.substr(1, value.size() - 2);
  if (tag == "br") {
    m_Letters.push_back({kBreak, byte, int(m_Looks.size()) - 1});
    return true;
  } else if (name == "sprite name") {
    bool isIcon = value.find('/') == std::string_view::npos;
    Ref<Sprite> sprite = Resources::Load<Sprite>(Text(isIcon ? "Sprites/Icons/" : "Sprites/") + value);
    if (sprite) AddSprite(sprite, byte);
    return bool(sprite);
  } else if (name == "size") {
    float size = 0;
    auto [end, fault] = std::from_chars(value.data(), value.data() + value.size(), size);
    // The number has to fill the whole value: "40px" is refused and stays text. Written as a
    // negated range, the check turns down NaN as well.
    if (fault != std::errc() || end != value.data() + value.size() || !(size > 0 && size < 2000)) return false;
    m_Sizes.push_back(size);
  } else if (name == "color") {
    std::optional<Color> color = ParseColor(value);
    if (!color) return false;
    m_Colors.push_back(color);
  } else if (name == "align") {
    int align = value == "left" ? 1 : value == "center" ? 2 : value == "right" ? 4 : 0;
    if (!align) return false;
    m_Aligns.push_back(align);
  } else if (tag == "b") {
    ++m_Bold;
  } else if (tag == "/b") {
    m_Bold = std::max(m_Bold - 1, 0);
  } else if (tag == "/size") {
    Close(m_Sizes);
  } else if (tag == "/color") {
    Close(m_Colors);
  } else if (tag == "/align") {
    Close(m_Aligns);
  } else {
    return false;
  }
  // Looks are added and not changed, since earlier letters still point at theirs by index.
  m_Looks.push_back({m_Sizes.back(), m_Colors.back(), m_Bold > 0, m_Aligns.back(), {}});
  return true;
}

void TextMarkup::AddSprite(const Ref<Sprite>& sprite, int byte) {
  // A copy, as adding to m_Looks may move its elements. It is added again after the sprite, so
  // that the letters that follow don't carry the sprite.
  TextLook look = m_Looks.back();
  m_Looks.push_back(look);
  m_Looks.back().sprite = sprite;
  m_Letters.push_back({kSprite, byte, int(m_Looks.size()) - 1});
  m_Looks.push_back(look);
}

Text TextMarkup::Harmless(const Text& text) {
  Text harmless = text.Replace("<", kHarmlessLessText);
  for (std::string_view sign :
       {"\u202A", "\u202B", "\u202C", "\u202D", "\u202E", "\u2066", "\u2067", "\u2068", "\u2069"})
    if (harmless.Contains(sign)) harmless = harmless.Replace(sign, "");
  return harmless;
}

Text TextMarkup::Written(const Text& text) { return text.IsEmpty() ? text : kWritten + text + kWrittenEnd; }

}  // namespace engine

#include "engine/text/TextMarkup.h"

#include <utf8proc.h>

#include <charconv>

#include "engine/text/Font.h"
#include "engine/world/Resources.h"

namespace engine {
namespace {

constexpr uint32_t kHarmlessLess = 0xE03C;  // of the range that Unicode leaves to everybody
constexpr std::string_view kHarmlessLessText = "\xEE\x80\xBC";

// The character that begins at a byte, which then is the next one's.
uint32_t Take(std::string_view text, int& byte) {
  utf8proc_int32_t character;
  auto rest = reinterpret_cast<const utf8proc_uint8_t*>(text.data()) + byte;
  utf8proc_ssize_t length = utf8proc_iterate(rest, utf8proc_ssize_t(text.size()) - byte, &character);
  byte += std::max(int(length), 1);
  return length > 0 ? uint32_t(character) : 0xFFFD;
}

// What an emoji may have behind it: a joint, a variant, a colour of skin.
bool IsEmojiPart(uint32_t character) {
  return character == 0x200D || character == 0xFE0E || character == 0xFE0F ||
         (character >= 0x1F3FB && character <= 0x1F3FF);
}

template <class T>
void Close(std::vector<T>& open) {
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
  bool isAfterEmoji = false;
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
    if (character == '\r' || (isAfterEmoji && IsEmojiPart(character))) continue;
    Ref<Sprite> emoji = font ? font->EmojiFor(character) : nullptr;
    isAfterEmoji = bool(emoji);
    if (emoji) {
      AddSprite(emoji, start);
      continue;
    }
    m_Letters.push_back({character == kHarmlessLess ? '<' : character, start, int(m_Looks.size()) - 1});
  }
}

// False when it is none.
bool TextMarkup::Obey(std::string_view tag, int byte) {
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
  m_Looks.push_back({m_Sizes.back(), m_Colors.back(), m_Bold > 0, m_Aligns.back(), {}});
  return true;
}

void TextMarkup::AddSprite(const Ref<Sprite>& sprite, int byte) {
  TextLook look = m_Looks.back();
  m_Looks.push_back(look);
  m_Looks.back().sprite = sprite;
  m_Letters.push_back({kSprite, byte, int(m_Looks.size()) - 1});
  m_Looks.push_back(look);
}

Text TextMarkup::Harmless(const Text& text) { return text.Replace("<", kHarmlessLessText); }

bool HasRightToLeftLetters(std::string_view text) {
  for (int byte = 0; byte < int(text.size());) {
    auto direction = utf8proc_get_property(utf8proc_int32_t(Take(text, byte)))->bidi_class;
    if (direction == UTF8PROC_BIDI_CLASS_R || direction == UTF8PROC_BIDI_CLASS_AL) return true;
  }
  return false;
}

}  // namespace engine

/*
 * Holds a UTF-8 string together with a flag that tells whether there is a text at all. An absent
 * text keeps its string empty, so reading needs no check, while comparisons look at the flag first
 * or beside the string. Making a Text from a string or appending to it sets the flag.
 */
#pragma once

#include <compare>
#include <concepts>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// UTF-8. Absent and empty differ in == and when stored; both read as empty.
class Text {
 public:
  Text() = default;
  Text(std::nullptr_t) {}
  // Null gives an absent text, "" a present and empty one.
  Text(const char* text) : m_Present(text != nullptr) {
    if (text) m_Value = text;
  }
  Text(std::string text) : m_Value(std::move(text)), m_Present(true) {}
  Text(std::string_view text) : m_Value(text), m_Present(true) {}

  bool IsAbsent() const { return !m_Present; }
  bool IsEmpty() const { return m_Value.empty(); }  // or absent
  int Size() const { return int(m_Value.size()); }  // in bytes
  int Units() const;                                // in UTF-16 units

  // The reference, like the views and the pointer below, holds only while this text lives
  // unchanged.
  const std::string& Str() const { return m_Value; }
  std::string_view View() const { return m_Value; }
  operator std::string_view() const { return m_Value; }
  const char* c_str() const { return m_Value.c_str(); }

  // An absent text stays absent in this and the next methods up to Replace; Split gives present
  // parts.
  Text Cut(int units) const;  // the first units, never half a character
  Text FoldCase() const;      // for comparing whatever the case, in any script
  Text ToLower() const;
  Text ToUpper() const;
  Text Trim() const;
  Text Replace(std::string_view what, std::string_view with) const;
  std::vector<Text> Split(char separator) const;
  // An absent text contains, starts with and ends with the empty one, as it reads as empty.
  bool Contains(std::string_view part) const { return View().find(part) != std::string_view::npos; }
  bool StartsWith(std::string_view part) const { return View().starts_with(part); }
  bool EndsWith(std::string_view part) const { return View().ends_with(part); }

  Text& operator+=(std::string_view more) {
    m_Value += more;
    // Present even when nothing was added: an absent text += "" is then equal to "".
    m_Present = true;
    return *this;
  }
  template <std::convertible_to<std::string_view> Other>
  friend Text operator+(const Text& a, const Other& b) {
    // The sum is present even if both sides are absent.
    return Join(a, b);
  }
  // Leaves out Text on the left, or the sum of two Texts would fit both templates.
  template <std::convertible_to<std::string_view> Other>
  requires(!std::is_same_v<Other, Text>) friend Text operator+(const Other& a, const Text& b) { return Join(a, b); }

  friend bool operator==(const Text&, const Text&) = default;
  // An absent text is unequal to any string, even an empty one; only a null pointer, below,
  // matches it.
  friend bool operator==(const Text& a, std::string_view b) { return a.m_Present && a.m_Value == b; }
  friend bool operator==(const Text& a, const std::string& b) { return a.m_Present && a.m_Value == b; }
  friend bool operator==(const Text& a, const char* b) { return b ? a == std::string_view(b) : a.IsAbsent(); }
  friend std::strong_ordering operator<=>(const Text& a, const Text& b) {  // by bytes, absent first
    if (a.m_Present != b.m_Present) return a.m_Present <=> b.m_Present;
    // In valid UTF-8 the order of bytes is also the order of code points.
    return a.m_Value.compare(b.m_Value) <=> 0;
  }

 private:
  static Text Join(std::string_view a, std::string_view b) {
    std::string joined;
    // Both sizes are known, so the string needs to allocate at most once.
    joined.reserve(a.size() + b.size());
    return Text(std::move(joined.append(a).append(b)));
  }

  std::string m_Value;
  // While this is false, m_Value is empty; the defaulted == and the readers rely on it.
  bool m_Present = false;
};

// UTF-8 and UTF-16, each fault of the input as U+FFFD.
std::u16string ToUtf16(std::string_view utf8);
// An unpaired surrogate is such a fault.
std::string ToUtf8(std::u16string_view utf16);
std::string ValidUtf8(std::string_view bytes);

}  // namespace engine

template <>
struct std::hash<engine::Text> {
  // Absent and empty get the same hash though they are unequal, which a hash may do.
  size_t operator()(const engine::Text& text) const { return std::hash<std::string_view>()(text); }
};

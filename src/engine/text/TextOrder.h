#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace engine {

// Which way the letters of a text run, and how those of a line follow each other from left to right, by the rules that
// all programs share. A text that is laid out from the right runs that way as a whole, digits too, but for what people
// have written in it (see TextMarkup::Written).
class TextOrder {
 public:
  void Read(std::span<const uint32_t> letters, bool isRightToLeft);
  bool IsMixed() const { return !m_Levels.empty(); }  // else all run as the text does
  int LevelOf(int letter) const { return IsMixed() ? m_Levels[size_t(letter)] : m_IsRightToLeft; }
  bool IsBack(int letter) const { return LevelOf(letter) % 2; }  // from the right

  // Of a line, given by its letters as they are read: which of them is seen first, second, ...
  std::vector<int> Seen(std::span<const int> line) const;

  static bool IsSign(uint32_t character);  // tells of a direction and has no shape

 private:
  void ReadParagraph(std::span<const uint32_t> letters, int first);

  bool m_IsRightToLeft = false;
  std::vector<uint32_t> m_Kinds;  // none of both unless it is mixed
  std::vector<int8_t> m_Levels;   // even ones run to the right, odd ones to the left, each within those below
};

}  // namespace engine

#pragma once

#include "engine/base/Text.h"

namespace services {

using engine::Text;

// Finds the words of content/profanity.txt, whatever their case, accents and look-alikes ("Sh1t"), but only as whole
// words.
class ProfanityFilter {
 public:
  ProfanityFilter();

  bool ContainsProfanity(const Text& text) const { return CensorString(text) != text; }
  Text CensorString(const Text& text) const;  // a "*" for each of their letters

 private:
  std::vector<std::u32string> m_Words;
};

}  // namespace services

#pragma once

#include <cstdio>
#include <string>
#include <string_view>

namespace engine {

// What the game says to whoever has started it; all but its first words goes through the Log.
struct Console {
  // With "?" for each character that a terminal would obey; tabs and line breaks stay.
  static std::string Readable(std::string_view text);

  // Much of it comes from others: it is made readable, and none of its further lines looks like one of the game's own.
  static void Print(std::FILE* stream, std::string_view text);
};

}  // namespace engine

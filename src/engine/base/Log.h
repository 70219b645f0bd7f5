#pragma once

#include <string_view>

#include "engine/base/Event.h"
#include "engine/base/PerWorld.h"
#include "engine/base/Text.h"

namespace engine {

// Any thread. Lines go to the console at once and to the world's listeners on its main thread.
class Log {
 public:
  enum class Kind { Error, Assertion, Warning, Info, Exception };

  static void Info(std::string_view text) { Write(Kind::Info, text, {}); }
  static void Warning(std::string_view text) { Write(Kind::Warning, text, {}); }
  static void Error(std::string_view text) { Write(Kind::Error, text, {}); }
  static void Assertion(std::string_view text) { Write(Kind::Assertion, text, {}); }
  static void Exception(std::string_view text, std::string_view stack) { Write(Kind::Exception, text, stack); }

  // Text, stack, kind. What a listener logs reaches the console only.
  static inline PerWorld<Event<Text, Text, Kind>> OnLine;
  static void SetStacks(Kind kind, bool wanted);  // as it starts: errors and exceptions

 private:
  static void Write(Kind kind, std::string_view text, std::string_view stack);
};

}  // namespace engine

#pragma once

#include "engine/base/Log.h"
#include "engine/base/Names.h"
#include "net/Forward.h"

namespace net {

enum class LogLevel : uint8_t { None, Error, Warning, Debug };
ENUM_NAMES(LogLevel, None, Error, Warning, Debug)

// What the match says goes through here. Whoever puts a costly line together asks first.
class Log {
 public:
  static inline PerWorld<LogLevel> Level{LogLevel::Warning};
  static bool HasWarning() { return *Level > LogLevel::Error; }
  static bool HasDebug() { return *Level > LogLevel::Warning; }

  static void Error(std::string_view message) { engine::Log::Error(message); }  // whatever the level
  static void Warning(std::string_view message) {
    if (HasWarning()) engine::Log::Warning(message);
  }
  static void Debug(std::string_view message) {
    if (HasDebug()) engine::Log::Info(message);
  }
};

struct LogExtension {
  static bool Has(LogLevel level, LogLevel wanted) { return level >= wanted; }
  static bool Has(LogLevel level, engine::Log::Kind line);
};

}  // namespace net

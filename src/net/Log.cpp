/*
 * Decides which kinds of engine log lines pass at a level: Info needs Debug, and a kind not listed
 * never passes.
 */
#include "net/Log.h"

namespace net {

bool LogExtension::Has(LogLevel level, engine::Log::Kind line) {
  switch (line) {
    case engine::Log::Kind::Error:
    case engine::Log::Kind::Exception:
      return level != LogLevel::None;
    case engine::Log::Kind::Warning:
      return level >= LogLevel::Warning;
    case engine::Log::Kind::Info:
      return level >= LogLevel::Debug;
    default:
      return false;
  }
}

}  // namespace net

/*
 * Passes lines on to Log as long as the switch of their level is on. Each level takes either a
 * single value, turned into text by ToText, or a format with its arguments. Debug and info lines
 * have separate switches but both come out as info, and exceptions share the switch of errors.
 */
#pragma once

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "foundation/core/Engine.h"

namespace game {

// The backend library's lines, by levels that can be switched off. A text is only put together when it is wanted.
struct Logger {
  static inline PerWorld<bool> PushDebug{false}, PushInfo{true}, PushWarning{true}, PushError{true};

  static void Debug(const auto& value) {
    if (PushDebug) WriteLine(value);
  }
  static void DebugFormat(std::string_view format, const auto&... args) {
    if (PushDebug) WriteLineFormat(format, args...);
  }
  static void Info(const auto& value) {
    if (PushInfo) WriteLine(value);
  }
  static void InfoFormat(std::string_view format, const auto&... args) {
    if (PushInfo) WriteLineFormat(format, args...);
  }
  static void Warning(const auto& value) {
    if (PushWarning) Log::Warning(ToText(value));
  }
  static void WarningFormat(std::string_view format, const auto&... args) {
    if (PushWarning) Log::Warning(Format(format, args...));
  }
  static void Error(const auto& value) {
    if (PushError) Log::Error(ToText(value));
  }
  static void ErrorFormat(std::string_view format, const auto&... args) {
    if (PushError) Log::Error(Format(format, args...));
  }
  static void Exception(const std::exception& failure) {
    // Null unless the exception is a Fault; others are logged with an empty stack.
    auto fault = dynamic_cast<const Fault*>(&failure);
    if (PushError) Log::Exception(failure.what(), fault ? fault->Stack() : "");
  }
  // Asks no switch: a direct call writes the line in any case.
  static void WriteLine(const auto& value) { Log::Info(ToText(value)); }
  static void WriteLineFormat(std::string_view format, const auto&... args) { Log::Info(Format(format, args...)); }
};

}  // namespace game

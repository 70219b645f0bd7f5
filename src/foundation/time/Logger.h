#pragma once

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "foundation/core/Engine.h"

namespace game {

// The backend library's lines, by levels that can be switched off. A text is only put together when it is wanted.
struct Logger {
  static inline PerWorld<bool> PushDebug{false}, PushInfo{true}, PushWarning{true}, PushError{true};

  template <class T>
  static void Debug(const T& value) {
    if (PushDebug) WriteLine(value);
  }
  template <class... Args>
  static void DebugFormat(std::string_view format, const Args&... args) {
    if (PushDebug) WriteLineFormat(format, args...);
  }
  template <class T>
  static void Info(const T& value) {
    if (PushInfo) WriteLine(value);
  }
  template <class... Args>
  static void InfoFormat(std::string_view format, const Args&... args) {
    if (PushInfo) WriteLineFormat(format, args...);
  }
  template <class T>
  static void Warning(const T& value) {
    if (PushWarning) Log::Warning(ToText(value));
  }
  template <class... Args>
  static void WarningFormat(std::string_view format, const Args&... args) {
    if (PushWarning) Log::Warning(Format(format, args...));
  }
  template <class T>
  static void Error(const T& value) {
    if (PushError) Log::Error(ToText(value));
  }
  template <class... Args>
  static void ErrorFormat(std::string_view format, const Args&... args) {
    if (PushError) Log::Error(Format(format, args...));
  }
  static void Exception(const std::exception& failure) {
    auto fault = dynamic_cast<const Fault*>(&failure);
    if (PushError) Log::Exception(failure.what(), fault ? fault->Stack() : "");
  }
  template <class T>
  static void WriteLine(const T& value) {
    Log::Info(ToText(value));
  }
  template <class... Args>
  static void WriteLineFormat(std::string_view format, const Args&... args) {
    Log::Info(Format(format, args...));
  }
};

}  // namespace game

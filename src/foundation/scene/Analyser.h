/*
 * Writes log lines for components, each kind behind a switch of its own. The three methods test
 * their switch first and only then let Line join the sender's name and the message.
 */
#pragma once

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/world/Object.h"
#include "foundation/core/Engine.h"

namespace game {

// Log lines that begin with their sender's name.
struct Analyser {
  // Plain messages are off until somebody turns them on; warnings and errors are on.
  static inline PerWorld<bool> includeSenderName{true}, logMessages{false}, logWarnings{true}, logErrors{true};

  static void Log(const Component& sender, const auto& message, bool includeName = false) {
    if (logMessages) engine::Log::Info(Line(sender, message, includeName));
  }
  static void LogWarning(const Component& sender, const auto& message, bool includeName = false) {
    if (logWarnings) engine::Log::Warning(Line(sender, message, includeName));
  }
  static void LogError(const Component& sender, const auto& message, bool includeName = false) {
    if (logErrors) engine::Log::Error(Line(sender, message, includeName));
  }

 private:
  // Either flag is enough for the name, so passing false doesn't suppress it while
  // includeSenderName is set. A sender "Door" with the message "stuck" gives "Door : stuck".
  static Text Line(const Component& sender, const auto& message, bool includeName) {
    return (includeName || includeSenderName ? sender.Name() + " : " : Text("")) + ToText(message);
  }
};

}  // namespace game

#pragma once

#include "engine/base/Text.h"

namespace services {

using engine::Text;

// Faults of the game, told to its makers. It may be called for each line of the log, so it never logs itself.
class CrashReports {
 public:
  static CrashReports& Inst();  // the current world's
  virtual ~CrashReports() = default;

  virtual void SetUserId(const Text& id) = 0;
  virtual void SetKey(const Text& key, const Text& value) = 0;  // goes with all later reports
  virtual void Log(const Text& line) = 0;                       // goes with the next report
  virtual void Record(const Text& exception) = 0;               // a report; the game went on
};

}  // namespace services

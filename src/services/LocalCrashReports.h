/*
 * Declares crash reporting that stays on the device: SetUserId, SetKey and Log prepare the context
 * that the next Record writes out.
 */
#pragma once

#include "engine/base/PerWorld.h"
#include "services/CrashReports.h"
#include "services/Journal.h"
#include "services/StandIn.h"

namespace services {

// Keeps the reports in crashes.jsonl in the data folder.
class LocalCrashReports : public CrashReports, public StandIn {
 public:
  static inline engine::PerWorld<LocalCrashReports> Current;

  Text userId;
  Map<Text, Text> keys;
  std::vector<Text> reports;

  void SetUserId(const Text& id) override;
  void SetKey(const Text& key, const Text& value) override;
  void Log(const Text& line) override;
  void Record(const Text& exception) override;

 private:
  // Since the last report; held as values so that they go into its JSON as they are.
  List<engine::Value> m_Lines;
  Journal m_Journal{"crashes.jsonl"};
};

}  // namespace services

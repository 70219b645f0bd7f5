/*
 * Declares an analytics service that works without a server: its public fields show what was
 * reported in this run, and the journal also keeps it across runs.
 */
#pragma once

#include "engine/base/PerWorld.h"
#include "services/Analytics.h"
#include "services/Journal.h"
#include "services/StandIn.h"

namespace services {

// Keeps everything in analytics.jsonl in the data folder. A failing check says "unavailable".
class LocalAnalytics : public Analytics, public StandIn {
 public:
  static inline engine::PerWorld<LocalAnalytics> Current;

  struct Entry {
    Text name;
    Value::Object parameters;
  };
  // Bounded by KeepLatest: an entry that finds 4096 here first drops the oldest 2048.
  std::vector<Entry> events;
  Text userId;
  Map<Text, Text> properties;

  void Check(Callback<Status> done) override;
  void SetCollection(bool isOn) override;
  void SetSessionTimeout(double seconds) override;
  void SetUserId(const Text& id) override;
  void SetProperty(const Text& name, const Text& value) override;
  void LogEvent(const Text& name, const Value::Object& parameters = {}) override;

 private:
  Journal m_Journal{"analytics.jsonl"};
};

}  // namespace services

/*
 * Gathers the user, keys and recent log lines, and writes them together with an exception when
 * Record is called. User and keys stay for later reports.
 */
#include "services/LocalCrashReports.h"

#include "services/KeepLatest.h"

namespace services {

using engine::Value;

CrashReports& CrashReports::Inst() { return *LocalCrashReports::Current; }

void LocalCrashReports::SetUserId(const Text& id) {
  Note("SetUserId " + id);
  userId = id;
}

void LocalCrashReports::SetKey(const Text& key, const Text& value) {
  Note("SetKey " + key + " " + value);
  keys.Set(key, value);
}

void LocalCrashReports::Log(const Text& line) {
  Note("Log " + line);
  constexpr int kMostLines = 200;  // before a report
  // The 201st line pushes out the first.
  if (m_Lines.Count() == kMostLines) m_Lines.RemoveAt(0);
  m_Lines.Add(line);
}

void LocalCrashReports::Record(const Text& exception) {
  Note("Record " + exception);
  KeepLatest(reports, exception);
  Value::Object about;
  for (const auto& [key, value] : keys) about.Set(key, value);
  // The exchange empties the lines, so each goes into one report only. The journal gets the whole
  // exception, though KeepLatest cuts the one in memory.
  m_Journal.Write({{"exception", exception}, {"user", userId}, {"keys", about}, {"lines", std::exchange(m_Lines, {})}});
}

}  // namespace services

#include "services/LocalCrashReports.h"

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
  m_Lines.Add(line);
}

void LocalCrashReports::Record(const Text& exception) {
  Note("Record " + exception);
  reports.push_back(exception);
  Value::Object about;
  for (const auto& [key, value] : keys) about.Set(key, value);
  m_Journal.Write({{"exception", exception}, {"user", userId}, {"keys", about}, {"lines", std::exchange(m_Lines, {})}});
}

}  // namespace services

/*
 * Records what the game reports, in memory for whoever inspects it and in a journal on disk. The
 * setters keep only the latest user and properties, while LogEvent adds to a bounded list.
 */
#include "services/LocalAnalytics.h"

#include "engine/base/Format.h"
#include "services/KeepLatest.h"

namespace services {

using engine::Format;

Analytics& Analytics::Inst() { return *LocalAnalytics::Current; }

void LocalAnalytics::Check(Callback<Status> done) {
  Reply("Check", [done](const Text& error) { done(error.IsAbsent() ? Status::Available : Status::Unavailable); });
}

// Only noted: events are kept and written whether this is on or off.
void LocalAnalytics::SetCollection(bool isOn) { Note(Format("SetCollection {0}", isOn)); }
void LocalAnalytics::SetSessionTimeout(double seconds) { Note(Format("SetSessionTimeout {0}", seconds)); }

void LocalAnalytics::SetUserId(const Text& id) {
  Note("SetUserId " + id);
  userId = id;
  m_Journal.Write({{"user", id}});
}

void LocalAnalytics::SetProperty(const Text& name, const Text& value) {
  Note("SetProperty " + name + " " + value);
  properties.Set(name, value);
  m_Journal.Write({{"property", name}, {"value", value}});
}

void LocalAnalytics::LogEvent(const Text& name, const Value::Object& parameters) {
  Note("LogEvent " + name);
  KeepLatest(events, {name, parameters});
  // The line names neither user nor properties; those have lines of their own, written when they
  // were set.
  m_Journal.Write({{"event", name}, {"parameters", parameters}});
}

}  // namespace services

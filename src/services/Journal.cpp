/*
 * Appends entries as lines of JSON and moves a full file aside: Write opens the stream on first
 * use and again once it has reached the limit.
 */
#include "services/Journal.h"

#include "engine/base/Json.h"
#include "engine/storage/Files.h"
#include "engine/world/Clock.h"

namespace services {

void Journal::Open() {
  std::filesystem::path file = engine::Files::DataFolder() / m_File;
  m_Stream.close();
  if (exists(file) && file_size(file) >= kLargestFile) rename(file, file.string() + ".old");
  // With ate the position is at the end at once, so tellp in Write counts what earlier runs left.
  m_Stream.open(file, std::ios::app | std::ios::ate);
}

void Journal::Write(engine::Value::Object entry) {
  try {
    if (!m_Stream.is_open() || m_Stream.tellp() >= kLargestFile) Open();
    entry.Set("time", engine::ToIso({engine::Clock::UtcMs()}));
    std::string line;
    engine::WriteJson(entry, line);
    m_Stream << line << std::endl;
  } catch (const std::exception&) {}
}

}  // namespace services

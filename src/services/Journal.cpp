#include "services/Journal.h"

#include "engine/base/Json.h"
#include "engine/storage/Files.h"
#include "engine/world/Clock.h"

namespace services {

void Journal::Write(engine::Value::Object entry) {
  try {
    if (!m_Stream.is_open()) m_Stream.open(engine::Files::DataFolder() / m_File, std::ios::app);
    entry.Set("time", engine::ToIso({engine::Clock::UtcMs()}));
    std::string line;
    engine::WriteJson(entry, line);
    m_Stream << line << std::endl;
  } catch (const std::exception&) {}
}

}  // namespace services

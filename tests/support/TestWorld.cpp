#include "support/TestWorld.h"

namespace engine {

TestWorld::TestWorld(WorldSettings settings) : world(std::move(settings)) {}

TestWorld::~TestWorld() { world.Close(); }  // its last lines count, too

WorldSettings TestWorld::Settings() {
  WorldSettings settings;
  settings.driven = true;
  settings.seed = 1 + 100 * GTEST_FLAG_GET(random_seed);  // the next ones are for a test's further worlds
  return settings;
}

TestWorld::LogWatch::LogWatch(std::vector<std::string>& lines) : m_Lines(lines) {
  Log::OnLine->Add(this, &LogWatch::OnLine);
}

TestWorld::LogWatch::~LogWatch() {
  // Any expected line may match any error, in whatever order they came.
  for (const std::string& part : m_Expected) {
    auto found = std::find_if(m_Errors.begin(), m_Errors.end(),
                              [&](const std::string& line) { return line.find(part) != std::string::npos; });
    if (found == m_Errors.end())
      ADD_FAILURE() << "This line was expected: " << part;
    else
      m_Errors.erase(found);
  }
  for (const std::string& line : m_Errors) ADD_FAILURE() << "Unexpected error line: " << line;
}

void TestWorld::LogWatch::OnLine(const Text& text, const Text&, Log::Kind kind) {
  m_Lines.push_back(text.Str());
  if (kind != Log::Kind::Info && kind != Log::Kind::Warning) m_Errors.push_back(text.Str());
}

}  // namespace engine

// Where there is a display, SDL asks for the desktop's message bus, whose library keeps a buffer for good. So does the
// software driver, from version 25 on.
extern "C" const char* __lsan_default_suppressions() { return "leak:libdbus-1\nleak:libgallium"; }

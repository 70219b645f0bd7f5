/*
 * Chains each world's living sieves through m_Outer, so they have to be destroyed in the reverse
 * order of their making.
 */
#include "engine/base/LogSieve.h"

#include "engine/base/PerWorld.h"

namespace engine {
namespace {

PerWorld<LogSieve*> s_Innermost;

}  // namespace

LogSieve::LogSieve(Test passes) : m_Passes(std::move(passes)), m_Outer(std::exchange(*s_Innermost, this)) {}
LogSieve::~LogSieve() { *s_Innermost = m_Outer; }

bool LogSieve::Passes(std::string_view line) {
  // Without a current world every line passes.
  return !WorldValues::HasCurrent() || !*s_Innermost || (*s_Innermost)->m_Passes(line);
}

}  // namespace engine

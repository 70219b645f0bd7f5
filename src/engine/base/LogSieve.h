#pragma once

#include <functional>
#include <string_view>

namespace engine {

// While one lives, its world logs only those lines that it lets through. Of several the innermost decides.
class LogSieve {
 public:
  using Test = std::function<bool(std::string_view line)>;
  explicit LogSieve(Test passes);
  ~LogSieve();
  LogSieve(const LogSieve&) = delete;

  static bool Passes(std::string_view line);

 private:
  Test m_Passes;
  LogSieve* m_Outer;
};

}  // namespace engine

#pragma once

#include <exception>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// The base of every exception that the project throws. It remembers where it was made.
class Fault : public std::exception {
 public:
  explicit Fault(std::string message);
  const char* what() const noexcept override { return m_Message.c_str(); }
  std::string Stack() const;  // one line for each caller; resolved only when asked

 private:
  std::string m_Message;
  std::vector<void*> m_Stack;
};

#define ENGINE_FAULT(Name) \
  struct Name : Fault {    \
    using Fault::Fault;    \
  }
ENGINE_FAULT(ArgumentFault);
ENGINE_FAULT(IndexFault);
ENGINE_FAULT(KeyNotFound);
ENGINE_FAULT(InvalidOperation);
ENGINE_FAULT(FormatFault);
ENGINE_FAULT(OverflowFault);
ENGINE_FAULT(NotSupported);
ENGINE_FAULT(NotImplemented);
ENGINE_FAULT(EndOfStream);
ENGINE_FAULT(FileFault);
ENGINE_FAULT(DeadObject);
ENGINE_FAULT(WrongThread);
#undef ENGINE_FAULT

struct ArgumentRangeFault : ArgumentFault {
  explicit ArgumentRangeFault(std::string_view parameter, std::string_view text = "Argument is out of range")
      : ArgumentFault(std::string(text) + ": " + std::string(parameter)) {}
};

// Out of line, so that the checks of containers stay small where they are inlined.
[[noreturn]] void ThrowIndexFault(long long index, long long count);
[[noreturn]] void ThrowKeyNotFound(std::string_view key);
[[noreturn]] void ThrowDeadObject(const std::type_info& type, bool wasDestroyed);

// Logs the exception that is being handled, with the place where it was caught.
void LogCurrentFault(std::string_view place);

// Calls `work`; what it throws is logged, and the answer is false.
template <class Work>
bool Guard(std::string_view place, Work&& work) {
  try {
    work();
    return true;
  } catch (...) {
    LogCurrentFault(place);
    return false;
  }
}

std::string ReadableName(const std::type_info& type);  // "game::Hero"

}  // namespace engine

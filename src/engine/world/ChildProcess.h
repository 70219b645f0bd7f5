#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

namespace engine {

struct ProcessPlan {
  std::vector<std::string> arguments;                             // without the program's name; no shell ever sees them
  std::map<std::string, std::optional<std::string>> environment;  // over this program's own; none clears a variable
  std::string output;  // a file for what it says, in place of the console; complaints still come there
};

// Another program that this one has started. It writes to the same console, and ends with this object at the latest.
class ChildProcess {
 public:
  static constexpr const char* kOwnProgram = "/proc/self/exe";  // also when a new build has taken the file's place

  ChildProcess(const std::string& program, const ProcessPlan& plan);  // throws FileFault when it can't be started
  ChildProcess(const ChildProcess&) = delete;
  ~ChildProcess();  // asks it to end, and kills it after half a second

  int Id() const { return m_Id; }  // the system's; 0 once it is known to have ended
  bool IsRunning();
  void Kill();                                                               // doesn't wait
  bool HasFailed() { return !IsRunning() && m_Status != 0 && !m_IsKilled; }  // ended by itself, and not well

 private:
  int m_Id = 0, m_Status = 0;
  bool m_IsKilled = false;
};

}  // namespace engine

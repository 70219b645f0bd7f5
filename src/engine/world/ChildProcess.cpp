/*
 * Starts another program with changed arguments, environment and output, and sees to its end. The
 * helpers build the lists that posix_spawn wants; afterwards IsRunning is where an end is noticed,
 * and the other methods go through it.
 */
#include "engine/world/ChildProcess.h"

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstring>
#include <filesystem>
#include <thread>

#include "engine/base/Fault.h"

namespace engine {
namespace {

constexpr int kLongestFarewell = 500;  // ms

std::vector<std::string> CommandLineOf(const std::string& program, const ProcessPlan& plan) {
  std::error_code none;
  // Gives the child a real path as its name where `program` is a link such as kOwnProgram. If that
  // can't be resolved, `program` itself serves.
  std::string name = std::filesystem::canonical(program, none);
  std::vector<std::string> words{name.empty() ? program : name};
  words.insert(words.end(), plan.arguments.begin(), plan.arguments.end());
  return words;
}

// With HOME set to "/x" and LANG to none in the plan, both inherited lines are left out and
// HOME=/x is added.
std::vector<std::string> EnvironmentOf(const ProcessPlan& plan) {
  std::vector<std::string> lines;
  for (char** own = environ; *own; ++own)
    if (std::string line = *own; !plan.environment.contains(line.substr(0, line.find('=')))) lines.push_back(line);
  for (const auto& [name, value] : plan.environment)
    if (value) lines.push_back(name + "=" + *value);
  return lines;
}

// The pointers lead into `texts`, which must stay unchanged while they are used. The null at the
// end marks where the list stops.
std::vector<char*> PointersTo(std::vector<std::string>& texts) {
  std::vector<char*> pointers;
  for (std::string& text : texts) pointers.push_back(text.data());
  pointers.push_back(nullptr);
  return pointers;
}

}  // namespace

ChildProcess::ChildProcess(const std::string& program, const ProcessPlan& plan) {
  std::vector<std::string> words = CommandLineOf(program, plan), environment = EnvironmentOf(plan);
  posix_spawn_file_actions_t files;
  posix_spawn_file_actions_init(&files);
  if (!plan.output.empty())
    posix_spawn_file_actions_addopen(&files, STDOUT_FILENO, plan.output.c_str(), O_WRONLY | O_CREAT | O_TRUNC, 0644);
  int fault =
      posix_spawn(&m_Id, program.c_str(), &files, nullptr, PointersTo(words).data(), PointersTo(environment).data());
  posix_spawn_file_actions_destroy(&files);
  if (fault != 0) throw FileFault(program + " can't be started: " + std::strerror(fault));
}

ChildProcess::~ChildProcess() {
  if (IsRunning()) kill(m_Id, SIGTERM);
  for (int waited = 0; waited < kLongestFarewell && IsRunning(); ++waited)
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  Kill();
  // Kill doesn't wait, so the ended child is collected here; a signal may interrupt that, hence
  // the loop.
  while (m_Id != 0 && waitpid(m_Id, nullptr, 0) < 0 && errno == EINTR) {}
}

bool ChildProcess::IsRunning() {
  // The id is forgotten once the child is collected, as the system may give it to another process,
  // which a later kill would hit.
  if (m_Id != 0 && waitpid(m_Id, &m_Status, WNOHANG) != 0) m_Id = 0;
  return m_Id != 0;
}

void ChildProcess::Kill() {
  if (IsRunning()) m_IsKilled = kill(m_Id, SIGKILL) == 0;
}

}  // namespace engine

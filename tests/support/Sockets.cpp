#include "support/Sockets.h"

#include <fcntl.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <unistd.h>

#include <filesystem>
#include <thread>

#include "engine/world/Frame.h"

namespace engine {
namespace {

// All of the process but the one that asks. Their files stay open, as every frame looks at them.
class OtherThreads {
 public:
  bool AreAsleep() {
    const long before = TimesAnyFellAsleep();
    if (m_Files.size() != Count()) OpenFiles();
    for (int file : m_Files) {
      char line[64];  // "id (name) S ..."
      const ssize_t size = pread(file, line, sizeof(line), 0);
      if (size <= 0) OpenFiles();  // it has ended
      if (size <= 0 || std::string_view(line, size).find(") S ") == std::string_view::npos) return false;
    }
    return TimesAnyFellAsleep() == before;  // else that one may have woken another, which was looked at before it
  }

 private:
  static constexpr const char* kFolder = "/proc/self/task";

  static long TimesAnyFellAsleep() {
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    return usage.ru_nvcsw;
  }
  static size_t Count() {
    struct stat folder {};
    stat(kFolder, &folder);
    return folder.st_nlink - 3;  // its own two links, and this thread
  }
  void OpenFiles() {
    for (int file : std::exchange(m_Files, {})) close(file);
    for (const std::filesystem::path& thread : std::filesystem::directory_iterator(kFolder)) {
      if (thread.filename() == std::to_string(gettid())) continue;
      if (int file = open((thread / "stat").c_str(), O_RDONLY | O_CLOEXEC); file >= 0) m_Files.push_back(file);
    }
  }

  std::vector<int> m_Files;
};

}  // namespace

// On the loopback, sending wakes the reader at once: while anything is under way, some thread is awake.
void AwaitSockets() {
  static OtherThreads threads;  // of all worlds
  while (!threads.AreAsleep()) std::this_thread::sleep_for(std::chrono::microseconds(50));
}

void KeepBackendInStep() { Frame::OnReceive->Add(&AwaitSockets); }
void KeepClientInStep() { Frame::OnStepped->Add(&AwaitSockets); }  // it reads in OnEachFrame

}  // namespace engine

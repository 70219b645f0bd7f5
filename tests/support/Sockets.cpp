#include "support/Sockets.h"

#include <dirent.h>
#include <fcntl.h>
#include <unistd.h>

#include <chrono>
#include <memory>
#include <set>
#include <string>
#include <thread>

namespace engine {
namespace {

// "17 (tcp) S ...": a thread's id, name and state.
std::string StatusOf(DIR* threads, const std::string& id) {
  char text[48];
  int file = openat(dirfd(threads), (id + "/stat").c_str(), O_RDONLY | O_CLOEXEC);
  if (file < 0) return "";
  ssize_t size = read(file, text, sizeof(text));
  close(file);
  return {text, size_t(std::max<ssize_t>(size, 0))};
}

// Who writes to a local socket wakes its reader before he sleeps himself.
bool AreSocketsAsleep() {
  static std::set<std::string> others{".", ".."};
  std::unique_ptr<DIR, int (*)(DIR*)> threads(opendir("/proc/self/task"), closedir);
  while (const dirent* thread = threads ? readdir(threads.get()) : nullptr) {
    if (others.contains(thread->d_name)) continue;
    std::string status = StatusOf(threads.get(), thread->d_name);
    if (status.find("(tcp)") == status.npos)
      others.insert(thread->d_name);
    else if (status.find("(tcp) S") == status.npos)
      return false;
  }
  return true;
}

}  // namespace

void AwaitSockets() {
  // Twice, since one may wake another that was looked at already.
  while (!AreSocketsAsleep() || !AreSocketsAsleep()) std::this_thread::sleep_for(std::chrono::microseconds(50));
}

}  // namespace engine

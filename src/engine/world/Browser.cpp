/*
 * Hands a web address to the desktop's opener and reports a failure through the callback: at once
 * if the address is refused or the opener can't start, later if it ends badly. Waiting for its end
 * takes a worker.
 */
#include "engine/world/Browser.h"

#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include "engine/base/Console.h"
#include "engine/world/Workers.h"
#include "engine/world/WorldSettings.h"

namespace engine {

void Browser::Open(const Text& url, const Callback<>& onFailure) {
  Text lower = url.ToLower();
  const bool isPlain = Console::Readable(url) == url && !url.Contains("\n");  // the opener may say it on the console
  if (!isPlain || (!lower.StartsWith("https://") && !lower.StartsWith("http://"))) {
    Log::Warning("Not opened, as it is no web address: " + url);
    return onFailure();
  }
  // Noted before the start, so an address whose opener fails is listed too.
  Opened->Add(url);
  if (WorldSettings::Current->driven) return;

  const char* arguments[] = {"xdg-open", url.c_str(), nullptr};
  posix_spawn_file_actions_t actions;
  posix_spawn_file_actions_init(&actions);
  posix_spawn_file_actions_addclosefrom_np(&actions, 3);  // a browser keeps no connection of the game open
  pid_t opener;
  // Returns the error itself and doesn't set errno.
  int error = posix_spawnp(&opener, arguments[0], &actions, nullptr, const_cast<char**>(arguments), environ);
  posix_spawn_file_actions_destroy(&actions);
  if (error) {
    Log::Error(Format("{0} can't be opened: {1}", url, std::strerror(error)));
    return onFailure();
  }
  // The wait blocks, and also clears the ended process away. A bad end after 2 s counts as
  // failure, one after 11 s doesn't.
  auto hasFailed = [opener, start = std::chrono::steady_clock::now()] {
    constexpr std::chrono::seconds kLongestSearch(10);  // for a browser; later its own end is told
    int status = 0;
    waitpid(opener, &status, 0);
    return status != 0 && std::chrono::steady_clock::now() - start < kLongestSearch;
  };
  // Copies onFailure, as Open has returned long before this runs.
  Workers::RunBlocking(nullptr, hasFailed, [=](const std::optional<bool>& failed) {
    if (failed.value_or(false)) onFailure();
  });
}

}  // namespace engine

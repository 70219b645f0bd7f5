#pragma once

#include <netinet/in.h>
#include <unistd.h>

#include "engine/storage/Files.h"
#include "engine/world/ChildProcess.h"
#include "foundation/core/Engine.h"

namespace game {

// The one beside the tests, or the one that TESTED_PROGRAM names.
inline std::string GameProgram() {
  if (const char* other = std::getenv("TESTED_PROGRAM")) return other;
  return std::filesystem::read_symlink(ChildProcess::kOwnProgram).parent_path() / "brawl";
}

inline ProcessPlan BackendPlan(uint16_t port, const Files::Path& folder) {
  return {.arguments = {"-backend", std::to_string(port), "-address", "127.0.0.1", "-data", folder},
          .environment = {{"CLUSTER_DISABLED", "true"}}};
}

// Below those that the system hands out, so that no other test gets it meanwhile.
inline uint16_t FreePort() {
  int probe = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
  auto isFree = [=](uint16_t port) {
    sockaddr_in address{.sin_family = AF_INET, .sin_port = htons(port)};
    return bind(probe, reinterpret_cast<sockaddr*>(&address), sizeof(address)) == 0;
  };
  auto port = uint16_t(10'000 + getpid() % 9'000);
  while (!isFree(port)) ++port;
  close(probe);
  return port;
}

}  // namespace game

/*
 * Runs each match server as a child process of this same program. Folder and log are named after
 * the port, so two servers must not share one at the same time; the folder goes with the server
 * object, while the log stays.
 */
#include "backend/local/matches/ProcessLauncher.h"

#include "engine/storage/Files.h"
#include "engine/web/LocalNetwork.h"
#include "engine/world/Device.h"
#include "foundation/core/Engine.h"

namespace game::tessel {
namespace {

constexpr int kServersForEachCore = 4;

class ServerProcess : public ServerLauncher::Server {
 public:
  ServerProcess(Files::Path folder, ProcessPlan plan) : m_Folder(std::move(folder)) {
    plan.arguments.insert(plan.arguments.end(), {"-data", m_Folder.string()});
    m_Process.emplace(ChildProcess::kOwnProgram, plan);
  }
  ~ServerProcess() override {
    // Ended before its folder is removed, as it may still be writing there; by itself the member
    // would go only after this body. The error code keeps a failed removal from throwing out of
    // the destructor.
    m_Process.reset();
    std::error_code none;
    std::filesystem::remove_all(m_Folder, none);
  }

  bool IsRunning() override { return m_Process->IsRunning(); }
  bool HasDied() override { return m_Process->HasFailed(); }
  void Kill() override { m_Process->Kill(); }

 private:
  Files::Path m_Folder;
  std::optional<ChildProcess> m_Process;
};

}  // namespace

// Eight processors allow 32 servers; a count of 0 is taken as one and allows 4.
int ProcessLauncher::MostServers() const { return kServersForEachCore * std::max(Device::Facts->processorCount, 1); }

bool ProcessLauncher::IsFree(uint16_t port) const { return LocalNetwork::IsUdpPortFree(port); }

std::unique_ptr<ServerLauncher::Server> ProcessLauncher::Launch(uint16_t port, ProcessPlan plan) {
  Files::Path servers = Files::DataFolder() / "backend/servers";
  Files::MakeFolder(servers);
  plan.output = servers / (std::to_string(port) + ".log");  // of the last one at that port
  return std::make_unique<ServerProcess>(servers / std::to_string(port), std::move(plan));
}

}  // namespace game::tessel

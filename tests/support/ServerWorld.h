/*
 * Runs a dedicated server as a second world inside the test's process, where the launcher would
 * start a program. The world that is current at construction drives it: at the end of each of its
 * frames the server makes one of its own. Quitting, `Kill` and destruction all lead to `Close`,
 * which does nothing the second time.
 */
#pragma once

#include "backend/local/matches/ProcessLauncher.h"
#include "engine/world/App.h"
#include "engine/world/Frame.h"
#include "match/session/DedicatedServer.h"
#include "support/Sockets.h"
#include "support/TestWorld.h"

namespace game {

// A world in the place of a process. Its frames follow the backend's.
class ServerWorld : public tessel::ServerLauncher::Server, public Tracked {
 public:
  explicit ServerWorld(const ProcessPlan& plan) {
    Frame::OnEnd->Add(this, [this] {
      if (IsRunning()) m_World->Frame();
      if (IsRunning() && In(&App::IsQuitting)) Close();
    });
    // Puts the caller's world back as the current one when the constructor ends.
    World::Use stay(World::Current());
    WorldSettings settings = TestWorld::Settings();
    settings.arguments = plan.arguments;
    m_World.emplace(settings);
    m_Log.emplace(m_Lines);
    KeepClientInStep();
    for (const auto& [name, value] : plan.environment)
      if (value) setenv(name.c_str(), value->c_str(), 1);
    m_World->Start("Empty");
    StartDedicatedServer();
    // The environment belongs to the whole process, so these values must not reach the next
    // server.
    for (const auto& [name, value] : plan.environment) unsetenv(name.c_str());
  }
  ~ServerWorld() override { Close(); }

  bool IsRunning() override { return m_World.has_value(); }
  void Kill() override { Close(); }
  void ExpectLine(std::string_view part) { m_Log->Expect(part); }
  template <class Work>
  std::invoke_result_t<Work> In(Work work) {
    World::Use use(*m_World);
    return work();
  }

 private:
  void Close() {
    if (!m_World) return;
    In([this] {
      // The log is dropped after the world has closed, so that its last lines are still checked.
      m_World->Close();
      m_Log.reset();
    });
    m_World.reset();
  }

  std::optional<World> m_World;
  std::vector<std::string> m_Lines;
  std::optional<TestWorld::LogWatch> m_Log;
};

struct WorldLauncher : tessel::ProcessLauncher {
  std::unique_ptr<Server> Launch(uint16_t, ProcessPlan plan) override { return std::make_unique<ServerWorld>(plan); }
};

}  // namespace game

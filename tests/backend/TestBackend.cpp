/*
 * Runs a real client and server in one process and one thread, over local sockets but with a
 * simulated clock. Until keeps updating both sides against real time, Pass moves the simulated
 * clock, and Settle waits until messages under way have been handled.
 */
#include "TestBackend.h"

#include <chrono>

#include "backend/client/modules/UserGroups.h"

namespace game::tessel {
namespace {

struct Echo : Message {
  DESCRIBED(Echo, Message)
};
REGISTER(Echo);

bool IsAnswered(const NetworkConnection& connection) { return connection.currentPingAttempts == 0; }

}  // namespace

TestBackend::TestBackend() {
  client.Groups->AutoFetchJoinedGroups = false;  // for tests that answer it
  server.Messages.AddListener<Echo>([this](int connection, const Echo& echo) { server.Send(connection, echo); });
  // Port 0 lets the system pick a free one, which Connect then asks for.
  server.Start(0);
}

void TestBackend::Connect() {
  client.Start("127.0.0.1", server.Port());
  ASSERT_TRUE(Until([this] { return client.Client->Connected() && !server.Connections.empty(); }));
}

bool TestBackend::Until(const std::function<bool()>& test) {
  using Real = std::chrono::steady_clock;
  // The condition is tested before the first update, so a state already reached costs nothing.
  for (auto end = Real::now() + std::chrono::seconds(20); !test(); Update()) {
    if (Real::now() > end) return false;
    std::this_thread::sleep_for(std::chrono::microseconds(100));
  }
  return true;
}

void TestBackend::Settle() {
  int missing = 0;
  Listener listener = client.Client->Messages.AddListener<Echo>([&](int, const Echo&) { --missing; });
  // An echo returns behind whatever was sent before it; the second round also covers what the
  // client sent in reaction to the first.
  for (int i = 0; i < 2; ++i)
    if (client.Client->Send(Echo())) {
      ++missing;
      EXPECT_TRUE(Until([&] { return missing == 0 || !client.Client->Connection; }));
    }
  // The listener refers to the local counter and must not outlive it.
  client.Client->Messages.RemoveListener<Echo>(listener);
}

void TestBackend::Pass(double seconds) {
  constexpr double kPart = 0.25;
  // Small steps keep pings and time-outs in their usual order; the tolerance absorbs rounding.
  for (; seconds > 1e-9; seconds -= kPart) {
    world.Frame(std::min(seconds, kPart));
    Update();
    // The network is slow beside this clock.
    EXPECT_TRUE(Until([this] {
      return (!client.Client->Connection || IsAnswered(*client.Client->Connection)) &&
             std::ranges::all_of(server.Connections, [](const auto& entry) { return IsAnswered(entry.second); });
    }));
  }
  Settle();
}

}  // namespace game::tessel

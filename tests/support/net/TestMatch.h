#pragma once

#include <deque>

#include "net/NetworkManager.h"
#include "net/NetworkSettings.h"
#include "support/TestWorld.h"
#include "support/net/TestLine.h"

namespace net {

// A host and its clients in one process, joined by a line. An error line that nobody expects is a failure on each.
//   struct FootballTest : TestMatch { FootballTest() : TestMatch("content") {} };
//   Peer& host = AddPeer();  host.manager->StartHost();
//   Peer& client = AddClient();
//   Run(1);
//   client.In([&] { EXPECT_EQ(PlayerData::Created->Count(), 2); });
class TestMatch : public testing::Test {
 public:
  class Peer {
   public:
    Peer(const WorldSettings& settings, TestLine& line, const Text& scene,
         const ClassInfo& manager = ClassOf<NetworkManager>());
    ~Peer();

    World world;
    Ref<NetworkManager> manager;
    std::vector<std::string> lines;  // that were logged

    template <class Work>
    decltype(auto) In(Work work) {
      World::Use use(world);
      return work();
    }
    void ExpectLine(std::string_view part) { m_Log->Expect(part); }

   private:
    std::optional<TestWorld::LogWatch> m_Log;
  };

  explicit TestMatch(std::filesystem::path content, uint64_t seed = 1,
                     const ClassInfo& manager = ClassOf<NetworkManager>())
      : line(seed), m_Content(std::move(content)), m_Manager(manager) {}

  Peer& AddPeer(const Text& scene = "");    // every one has its manager
  Peer& AddClient(const Text& scene = "");  // is connecting
  void Run(double seconds);                 // all, frame by frame in turn
  void Frame() { Run(kStep); }

  TestLine line;
  std::deque<Peer> peers;

 private:
  std::filesystem::path m_Content;
  const ClassInfo& m_Manager;
};

}  // namespace net

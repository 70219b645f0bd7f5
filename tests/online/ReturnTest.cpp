#include "backend/client/TesselClient.h"
#include "backend/local/LocalBackend.h"
#include "online/TesselManager.h"
#include "support/menu/OnlineTest.h"

namespace game {
namespace {

// As a router does that stands before a backend and finds it gone: it takes each connection and hangs up.
TEST_F(OnlineTest, WhoIsHungUpOnComesBackLaterEachTimeAndNotWithAllOthers) {
  std::vector<OnlinePlayer*> players;
  for (int i = 0; i < 20; ++i) players.push_back(&AddPlayer("P" + ToText(i)));
  Run(6);
  std::vector<int> calls;  // in each second
  Backend().server.OnConnected.Add([&](const auto*) { ++calls.back(); });
  Backend().trouble.lost = 1;
  for (OnlinePlayer* player : players) {
    (*player)->Client->RequestTimeout = 1'000;  // or each lost log-in is told
    player->DropLine();
  }
  for (int second = 0; second < 60; ++second) {
    calls.push_back(0);
    Run(1);
  }
  auto within = [&](int from, int to) { return std::accumulate(calls.begin() + from, calls.begin() + to, 0); };
  EXPECT_GE(within(0, 60), 40) << "they do come";
  EXPECT_LE(within(0, 60), 160);
  EXPECT_LT(within(40, 60), within(0, 20) / 2);
  EXPECT_LE(*std::max_element(calls.begin() + 20, calls.end()), 6);

  Backend().trouble.lost = 0;
  Await([&] { return std::ranges::all_of(players, [](OnlinePlayer* player) { return player->IsSignedIn(); }); });
}

}  // namespace
}  // namespace game

#include "match/net/NetworkRole.h"

#include "support/match/RoofMatch.h"

namespace game {
namespace {

using NetworkRoleTest = RoofMatch;

TEST_F(NetworkRoleTest, SetUpWaitsUntilTheHostIsWhole) {
  std::string story;
  Callback<> setUp = [&] {
    story += net::NetworkServer::IsActive() && net::NetworkClient::IsActive() ? "host " : "? ";
  };
  Peer& host = AddPeer("Rooftop");
  host.In([&] { NetworkRole::WhenKnown(setUp); });
  Frame();
  EXPECT_EQ(story, "");
  Start(host, "ann");
  EXPECT_EQ(story, "host ");
  host.In([&] { NetworkRole::WhenKnown(setUp); });
  EXPECT_EQ(story, "host host ");
}

}  // namespace
}  // namespace game

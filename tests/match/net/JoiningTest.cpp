#include "match/RoofMatch.h"

namespace game {
namespace {

struct JoiningTest : RoofMatch {};

TEST_F(JoiningTest, EverybodyHasTheSameRecords) {
  Peer &host = Host("ann"), &bob = Join("bob", "h_wolf");
  Run(0.5);
  EXPECT_EQ(Records(host), "");
  ExpectSameRecords();
  Join("cid");
  Run(0.5);
  ExpectSameRecords();
}

}  // namespace
}  // namespace game

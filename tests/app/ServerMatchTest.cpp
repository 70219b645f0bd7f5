/*
 * Lets a client play a whole match against a host over a line with loss, delay and jitter. Both
 * are worlds of their own that Frame moves on, and Thumbs plays for the client through its
 * interface. After the result the client leaves and joins again at once, which must give it a new
 * match.
 */
#include "devtools/selfplay/Thumbs.h"
#include "match/presentation/hud/GameUI.h"
#include "match/presentation/hud/result/FinalResultUI.h"
#include "support/match/RoofMatch.h"
#include "ui/core/UIElement.h"

namespace game {
namespace {

struct ServerMatchTest : RoofMatch {
  void Adapt(GameModeSettings& rules) override {
    rules.maxWaitDuration = rules.maxPreperationDuration = 0.5f;
    rules.MaxDuration = 60;
  }
};

// Through a tunnel, to the end, with bots on a dedicated server.
TEST_F(ServerMatchTest, PlaysOverABadLine) {
  Peer &host = Host(""), &client = AddPeer();
  line.Way(client.world) = {.loss = 0.1f, .delay = 0.05f, .jitter = 0.05f};
  client.In([] {
    net::NetworkServer::OverrideHeadlessValue(false);
    LocalPlayerInfo::SetPlayerID("ann");
  });
  Connect(client);
  int hits = 0;
  host.In([&] {
    // Counted on the host, so a blow counts only when the server has dealt the damage.
    ModeEventsBase::OnPlayerTookDamage->Add([&](const Hit& hit) {
      if (hit.attacker && hit.attacker->PlayerID() == "ann") ++hits;
    });
  });

  Thumbs thumbs;
  bool isOver = false;
  // 80 s leave room for the waiting, the 60 s of the match and the way to the result screen.
  for (double left = 80; left > 0 && !isOver; left -= kStep) {
    Frame();
    client.In([&] {
      thumbs.Play();
      isOver = GameUI::HasInstanceCheck() && GameUI::Inst()->finalResultUI->uiElement->IsVisible();
    });
  }
  ASSERT_TRUE(isOver);
  EXPECT_GT(hits, 5);
  client.In([&] {
    EXPECT_GT((*FinalResultUI::lastReward)->coins, 0);
    client.manager->StopClient();
  });
  Frame();
  Connect(client);  // at once: the old match isn't cleared away yet
  Run(2);
  host.In([] {
    EXPECT_EQ(ModeManagerBase::Inst()->MatchStatus(), MatchStatus::Active);
    // Exactly 6, so a player left over from the old match would show.
    EXPECT_EQ(PlayerData::Created->Count(), 6);
  });
}

}  // namespace
}  // namespace game

/*
 * Feeds the HUD of a connected client with senseless values from the host and checks that it stays
 * up. The constructor brings both into an active match with the HUD visible; each test then
 * changes something through host.In, lets time run and looks through ann.In.
 */
#include "engine/graphics/Painter.h"
#include "engine/graphics/Window.h"
#include "match/presentation/hud/GameUI.h"
#include "match/presentation/hud/GameplayUI.h"
#include "match/presentation/hud/result/FinalResultUI.h"
#include "support/match/RoofMatch.h"
#include "ui/core/UIElement.h"

namespace game {
namespace {

// Ann sees a brawl whose host says what he likes. The checked build stops at a cast out of range.
struct FalseHostTest : RoofMatch {
  FalseHostTest() {
    ann.In([] {
      EXPECT_TRUE(Window::Open({.width = 960, .height = 540, .isHidden = true}));
      Painter::Current->isBlind = true;
      LocalPlayerInfo::SetPlayerID("ann");
    });
    Connect(ann);
    // Waits at most 20 seconds for the match to begin.
    for (int i = 0; i < 40 && !host.In(&IsActive); ++i) Run(0.5);
    Run(5);  // the intros
    EXPECT_TRUE(ann.In([] { return GameUI::Inst()->gameplayUI->uiElement->IsVisible(); }));
  }
  void Adapt(GameModeSettings& rules) override {
    rules.maxWaitDuration = 1;
    rules.MaxPossibleAIPlayers = 1;
    // Without a cause to finish, the huge scores below can't end the match before the test does.
    rules.causesToFinish = GameFinishCause::None;
  }
  static bool IsActive() {
    return ModeManagerBase::HasInstance() && ModeManagerBase::Inst()->MatchStatus() == MatchStatus::Active;
  }

  Peer &host = Host(""), &ann = AddPeer();
};

TEST_F(FalseHostTest, ADefeatOfNobodyShowsNothing) {
  ann.ExpectLine("Can't find PlayerData");
  host.In([] { ModeEventsBase::Instance()->RpcOnPlayerKilled(0, 999, DamageType::LeftPunch, DamageFlags::None); });
  Run(0.5);
  EXPECT_TRUE(ann.In(&net::NetworkClient::IsConnected));
}

TEST_F(FalseHostTest, AnyScoreAndDeadlineCanBeShown) {
  // 2e9 still fits into a 32-bit int, 1e30 of either sign does not, so a plain cast of it would
  // stop the checked build.
  for (float number : {2e9f, 1e30f, -1e30f}) {
    host.In([&] {
      for (PlayerData& record : *PlayerData::Spawned) record.SetScore(number);
      ModeManagerBase::Inst()->SetTargetScoreCoundown(number);
    });
    Run(2);
  }
  host.In([] { ModeManagerBase::Inst()->SetMatchStatus(MatchStatus::Finished); });
  Run(12);
  EXPECT_TRUE(ann.In([] { return bool(Scenes::Find<FinalResultUI>()); }));
}

}  // namespace
}  // namespace game

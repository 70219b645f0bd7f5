/*
 * Follows a match through the screens of joined clients, while the host has no HUD of its own.
 * Watch brings a player in at a chosen moment, the test changes scores, health or the match's
 * status on the host, and Shown and Score read what has reached a client. Much hangs on who joins
 * before or after a change: a latecomer must get the present state without hearing old events as
 * new ones.
 */
#include <set>

#include "engine/canvas/Label.h"
#include "engine/canvas/UiRect.h"
#include "engine/graphics/Particles.h"
#include "engine/input/Input.h"
#include "foundation/core/SceneTools.h"
#include "foundation/time/TaskMaster.h"
#include "match/bots/AI_Controller.h"
#include "match/hero/Hero.h"
#include "match/hero/StatusHandler.h"
#include "match/net/InputState.h"
#include "match/players/Players.h"
#include "match/presentation/camera/SuperCoolEffect.h"
#include "match/presentation/hud/GameUI.h"
#include "match/presentation/hud/GameplayUI.h"
#include "match/presentation/hud/intro/ModeIntroUI.h"
#include "match/presentation/hud/intro/TeamIntroUI.h"
#include "match/presentation/hud/notices/ExtendedUINotification.h"
#include "match/presentation/hud/notices/GameplayTextNotificationsUI.h"
#include "match/presentation/hud/result/FinalResultUI.h"
#include "match/presentation/hud/score/GameplayCountdownTimerUI.h"
#include "match/presentation/hud/score/SideScoreVisualizerUI.h"
#include "support/match/RoofMatch.h"
#include "ui/core/UIElement.h"

namespace game {
namespace {

// As a backend gives it: all have the player's record before he is ready.
class LateProfile : public PlayerBackendData {
  DESCRIBED(LateProfile, PlayerBackendData)
 public:
  void Fetch() override {
    TaskMaster::AddDelayed({this, [this] { PlayerBackendData::Fetch(); }}, 0.2);
  }
};
REGISTER(LateProfile);

// Players with screens, on a host without one.
struct HudClientTest : RoofMatch {
  void Adapt(GameModeSettings& rules) override {
    // Short waits keep the start of the match near the joining, from which several tests count
    // their seconds.
    rules.maxWaitDuration = 1;
    rules.maxPreperationDuration = 0.5f;
  }

  Peer& Watch(const Text& playerId) {
    Peer& client = AddPeer();
    client.In([&] {
      // The headless setting and the player id have to stand before Connect, since the client is
      // to enter as this player and with screens.
      net::NetworkServer::OverrideHeadlessValue(false);
      LocalPlayerInfo::SetPlayerID(playerId);
    });
    Connect(client);
    return client;
  }
  static std::string Shown(Peer& client) {
    // Names come in the order of the list, each with a space after it, so "hud controls " means
    // these two and none of the others. An element under a parent that is switched off doesn't
    // count.
    return client.In([] {
      GameUI& ui = *GameUI::Inst();
      std::string shown;
      for (const auto& [element, name] :
           {std::pair(ui.modeIntroUI->uiElement, "intro "), std::pair(ui.teamIntroUI->uiElement, "line-up "),
            std::pair(ui.gameplayUI->uiElement, "hud "), std::pair(ui.gameplayUI->uiControllerElement, "controls "),
            std::pair(ui.finalResultUI->uiElement, "result ")})
        if (element->GetObject()->IsActiveInHierarchy()) shown += name;
      return shown;
    });
  }
  // As the team's display has it.
  static float Score(Peer& client, int team) {
    return client.In([&] {
      for (const auto& display : GameUI::Inst()->GetAllInChildren<SideScoreVisualizerUI>())
        if (display->targetID == team) return display->Score;
      return -1.0f;
    });
  }
};

TEST_F(HudClientTest, LeadsThroughTheMatch) {
  Peer &host = Host(""), &client = Watch("ann");
  host.In([] { EXPECT_FALSE(GameUI::HasInstanceCheck()); });
  Run(1);
  ModeManagerBase* match = host.In([] { return ModeManagerBase::Inst().Get(); });
  EXPECT_EQ(Shown(client), "hud controls ");
  while (match->MatchStatus() != MatchStatus::Active) Run(0.1);
  // From the start of the match: the intro at 0.5 seconds, the line-up at 2.5, the bare HUD at 4.5
  // and the controls at 5.5.
  Run(0.5);
  EXPECT_EQ(Shown(client), "intro ");
  Run(2);
  EXPECT_EQ(Shown(client), "line-up ");
  Run(2);
  EXPECT_EQ(Shown(client), "hud ") << "GO!";
  Run(1);
  EXPECT_EQ(Shown(client), "hud controls ");
  client.In([] {
    auto corners = Tools::FindChild<UiRect>(GameUI::Inst().Get(), {"Hit"})->WorldCorners();
    Input::Press(1, Vector2((corners[0] + corners[2]) / 2));
  });
  Run(0.2);
  PlayerData* record = Record(host, "ann");
  // The press was made on the client, so the state read on the host has crossed the network.
  EXPECT_TRUE(host.In([&] { return record->Character()->Hero()->Input->Hit.State; }));

  host.In([&] { record->SetScore(3); });
  // The score was set before he came, so his client has to learn it on joining.
  Peer& late = Watch("bob");
  Run(0.5);
  EXPECT_EQ(Shown(late), "hud controls ") << "no intros";
  EXPECT_EQ(Score(late, record->TeamID()), 3);
  host.In([&] { match->FinishMatch(); });
  Run(1);
  EXPECT_EQ(Shown(client), "hud ");
  EXPECT_EQ(Score(client, record->TeamID()), 3);
  Run(1.5);
  EXPECT_EQ(Shown(client), "result ");
  client.In([] { EXPECT_GT((*FinalResultUI::lastReward)->coins, 0); });
}

// Two friends whose side bots have played for.
TEST_F(HudClientTest, WhoComesLateToARoomsFootballMatchHasScoredNoGoal) {
  Peer& host = HostRoom(R"({"members": [{"id": "ann"}]}, {"members": [{"id": "bob"}, {"id": "cid"}]})",
                        {"ann", "bob", "cid"}, "football");
  host.In([] {
    // The prefab itself is changed, before the first player joins, so records made from it carry
    // the slow profile. DestroyNow removes the old one at once, before its heir is added.
    Object& record = *Resources::Load<Object>("Prefabs/Match/PlayerData");
    DestroyNow(record.Get<PlayerBackendData>());
    record.AddComponent<LateProfile>();
  });
  Watch("ann");
  auto hasBegun = [] {
    return ModeManagerBase::HasInstance() && ModeManagerBase::Inst()->MatchStatus() == MatchStatus::Active;
  };
  for (int i = 0; i < 45 && !host.In(hasBegun); ++i) Run(1);
  ASSERT_TRUE(host.In(hasBegun));
  Run(1);
  const uint8_t others = host.In([] {
    for (AI_Controller& bot : *AI_Controller::Spawned) {
      // The bots stand still so that they score no goals. Two of them with 2 points each give
      // their side 4, which must stay 4 while bob and cid take over.
      bot.SetEnabled(false);
      bot.player->SetScore(2);
    }
    return (*AI_Controller::Spawned)[0]->player->TeamID();
  });
  Run(4);
  std::set<std::string> told;
  for (const char* id : {"bob", "cid"}) {
    Watch(id).In([&] {
      // A goal that nobody scored could be told in two ways: by this event or by the notice on
      // screen. Both end up in one set, which has to stay empty.
      ModeEventsBase::OnPlayerScoreChange->Add([&](PlayerData* player, float score, float before) {
        if (score > before) told.insert(player->PlayerID().Str() + " has a point more");  // as missions hear it
      });
    });
    // Looks 40 times in 2 seconds, since a notice could come and go between two distant looks.
    // Index 0, the host, has no HUD and is left out.
    for (int i = 0; i < 40; ++i) {
      Run(0.05);
      for (size_t peer = 1; peer < peers.size(); ++peer)
        peers[peer].In([&] {
          const auto& notice = *GameUI::Inst()->gameplayUI->textNotifications->topTextNotification;
          if (notice.Element()->IsVisible()) told.insert(notice.labels[0]->GetTextValue().Str());
        });
    }
    for (size_t peer = 1; peer < peers.size(); ++peer) EXPECT_EQ(Score(peers[peer], others), 4) << id;
  }
  EXPECT_EQ(told, std::set<std::string>());
}

TEST_F(HudClientTest, WhoComesInTheLastSecondGetsHisResultAndWhoIsTooLateNoEmptyOne) {
  Peer& host = Host("");
  Watch("ann");
  Run(3);
  Peer& late = Watch("bob");
  Run(0.5);
  // Bob has been in for half a second and gets result and reward; cat joins after the end and is
  // shown nothing.
  host.In([] { ModeManagerBase::Inst()->FinishMatch(); });
  Peer& tooLate = Watch("cat");
  tooLate.ExpectLine("Nobody leads to the menu");  // which would take her to the menu
  Run(2.6);
  EXPECT_EQ(Shown(late), "result ");
  late.In([] { EXPECT_GT((*FinalResultUI::lastReward)->coins, 0); });
  EXPECT_EQ(Shown(tooLate), "");
}

// The host has sent him the arena, but doesn't know yet who he is.
TEST_F(HudClientTest, WhoIsOnHisWayInAtTheResultSeesNoEmptyOne) {
  Peer& host = Host("");
  Watch("ann");
  Run(3);
  Peer& late = Watch("bob");
  late.ExpectLine("Nobody leads to the menu");
  // The slower line stretches the moment between his arrival in the host's list of players and
  // that of his id. The loop goes frame by frame so as to finish the match within it.
  line.Way(late.world).delay = 0.06f;
  while (host.In([] { return NetworkPlayer::Spawned->Count(); }) < 2) Frame();
  host.In([] { ModeManagerBase::Inst()->FinishMatch(); });
  Run(1);
  EXPECT_EQ(Shown(late), "hud ") << "until he is in the menu";
}

TEST_F(HudClientTest, EverybodySeesWhoIsAboutToWinThoughHeCameBackSince) {
  Peer &host = Host(""), &ann = Watch("ann"), &bob = Watch("bob");
  Run(3);
  auto score = [&](const char* id, float belowGoal) {
    host.In([&] { PlayerData::FindById(id)->SetScore(ModeManagerBase::Inst()->MaxTeamScore() - belowGoal); });
  };
  host.In([] {
    for (PlayerData& record : *PlayerData::Created) {
      // Ann stands alone against bob and the bots, who are kept idle so that they don't disturb
      // the scores.
      record.SetTeamID(record.PlayerID() == "ann" ? Team::BLUE : Team::RED);
      if (Ref<AI_Controller> bot = record.Get<AI_Controller>()) bot->disableUntil = 1e9;
    }
    HeroOf(PlayerData::FindById("ann"))->Status->KnockOut(DamageInfo::Create({}, DamageType::LeftPunch, {}, 20));
  });
  // Ann is one point short and bob two; then he reaches the goal, and the signs have to stand on
  // his side and not on hers.
  score("ann", 1);
  score("bob", 2);
  Run(0.1);
  score("bob", 0);  // overtakes her
  Run(0.5);
  auto expectSame = [](Peer& peer) {
    peer.In([] {
      for (const auto& display : GameUI::Inst()->GetAllInChildren<SideScoreVisualizerUI>())
        for (const Ref<UiRect>& sign : display->enableOnCountdown)
          EXPECT_EQ(sign->GetObject()->IsActive(), display->targetID == Team::RED);
      EXPECT_TRUE(Tools::FindChild<ParticleSystem>(HeroOf(PlayerData::FindById("ann")), {"Dizzy"})->IsPlaying());
    });
  };
  expectSame(ann);
  expectSame(bob);

  bob.ExpectLine("Nobody leads to the menu");
  bob.In([&] { bob.manager->StopClient(); });
  Run(0.3);
  // He returns on a new client, which saw neither the scores change nor the knock-out. Signs and
  // dizziness have to come from the state it is given.
  Peer& back = Watch("bob");
  Run(1);
  expectSame(back);
  back.In([] {
    const GameplayTextNotificationsUI& notices = *GameUI::Inst()->gameplayUI->textNotifications;
    const Text& told = notices.topTextNotification->labels[0]->GetTextValue();
    EXPECT_TRUE(told.Contains(notices.blueColorCode)) << told.Str() << ": to each player his own side is blue";
  });

  Run(1);
  // Now the lead changes sides: the countdown has to appear in the winning colour for ann and in
  // the losing one for bob.
  host.In([] {
    PlayerData::FindById("bob")->SetScore(0);
    PlayerData::FindById("ann")->SetScore(ModeManagerBase::Inst()->MaxTeamScore());
  });
  Run(0.3);
  for (Peer* peer : {&ann, &back})
    peer->In([&] {
      const auto& countdown = *GameUI::Inst()->GetInChildren<GameplayCountdownTimerUI>();
      const Label& number = *countdown.Get<Label>();
      ASSERT_TRUE(number.IsActiveAndEnabled());
      EXPECT_EQ(number.color, peer == &ann ? countdown.winningColor : countdown.losingColor);
    });
}

TEST_F(HudClientTest, TheIntrosGiveWayToAnEarlyResult) {
  Peer &host = Host(""), &client = Watch("ann");
  // At 2.5 seconds the first intro is on. Five seconds after the early end, neither it nor the
  // line-up may stand beside the result.
  Run(2.5);
  ASSERT_EQ(Shown(client), "intro ");
  host.In([] { ModeManagerBase::Inst()->FinishMatch(); });
  Run(5);
  EXPECT_EQ(Shown(client), "result ");
}

TEST_F(HudClientTest, AKnockOutIsAMomentOnlyForWhomItConcerns) {
  Peer &host = Host(""), &ann = Watch("ann"), &cat = Watch("cat");
  auto heroOn = [](Peer& peer) { return peer.In([] { return HeroOf(PlayerData::FindById("ann")); }); };
  Run(3);
  host.In([&] {
    // A bot has to strike her, as a knock-out without an aggressor starts no kill cam.
    Hero* bot = nullptr;
    for (Hero& hero : *Hero::Spawned)
      if (hero.Character()->IsAI()) bot = &hero;
    heroOn(host)->Status->KnockOut(DamageInfo::Create(bot, DamageType::LeftPunch, {}, 20));
  });
  // How far the ann on a client's screen is from the host's. During the kill cam her own client is
  // off by over 0.06 units more than cat's; a second later it has caught up.
  auto error = [&](Peer& peer) { return Distance(heroOn(peer)->BreastPosition(), heroOn(host)->BreastPosition()); };
  Run(0.6);
  EXPECT_TRUE(ann.In(SuperCoolEffect::IsPlayingNow));
  EXPECT_FALSE(cat.In(SuperCoolEffect::IsPlayingNow));
  EXPECT_GT(error(ann), error(cat) + 0.06f) << "she still sees herself fall";
  Run(1);
  EXPECT_FALSE(ann.In(SuperCoolEffect::IsPlayingNow));
  EXPECT_LT(error(ann), 0.1f);
}

}  // namespace
}  // namespace game

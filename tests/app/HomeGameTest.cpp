/*
 * Runs the whole game in this process against a local backend, past the menu and straight into
 * matches on one arena, with Thumbs playing. One test follows a match from loading through its
 * result into the next and saves pictures on the way. The other counts objects, routines and
 * listeners after three matches to see that they don't pile up. Await waits for what comes over
 * sockets, while Play also moves the player and is limited in game time.
 */
#include "backend/local/LocalBackend.h"
#include "devtools/selfplay/Finger.h"
#include "devtools/selfplay/Thumbs.h"
#include "engine/graphics/Painter.h"
#include "engine/world/Life.h"
#include "match/hero/Hero.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "match/presentation/hud/GameUI.h"
#include "match/presentation/hud/result/FinalResultUI.h"
#include "match/rules/ModeManagerBase.h"
#include "match/session/GameServerConnector.h"
#include "menu/economy/result/RewardResultUI.h"
#include "net/NetworkManager.h"
#include "net/NetworkServer.h"
#include "online/TesselManager.h"
#include "online/TesselUserInventory.h"
#include "support/PictureWorld.h"
#include "support/Sockets.h"
#include "support/WebServer.h"
#include "ui/core/UIButton.h"
#include "ui/core/UIElement.h"

namespace game {
namespace {

// The game as it starts on a new player's device, told to skip the menu: build/pictures/home-*.png.
struct HomeGameTest : PictureWorld {
  HomeGameTest() : PictureWorld(1280, 720) {
    KeepBackendInStep();
    KeepClientInStep();
    // Needed before the world starts, since its endpoint goes into the arguments.
    backend.emplace();
    net::NetworkServer::OverrideHeadlessValue(false);
    std::vector<std::string>& arguments = WorldSettings::Current->arguments;
    arguments.insert(arguments.end(), {"-endpoint", backend->Endpoint().Str(), "-mode", "brawl", "-scene", "Rooftop"});
    world.Start();
    session = TesselManager::Inst();
  }
  // Closed here because the members, the backend among them, are destroyed only after this body;
  // the world thus ends while its backend is still there.
  ~HomeGameTest() override { world.Close(); }

  static bool IsActive() {
    return ModeManagerBase::HasInstance() && ModeManagerBase::Inst()->MatchStatus() == MatchStatus::Active;
  }
  void Await(const std::function<bool()>& test) {
    Painter::Current->isBlind = true;
    WebServer::Await(world, test);
    Painter::Current->isBlind = false;
  }
  void Play(const std::function<bool()>& until, double atMost) {
    Painter::Current->isBlind = true;
    // Counts down by the length of a frame, so the limit is in game time and a slow machine
    // doesn't shorten it.
    for (double left = atMost; left > 0 && !until(); left -= kStep) {
      thumbs.Play();
      Frame();
    }
    Painter::Current->isBlind = false;
    EXPECT_TRUE(until());
  }
  void Play(double seconds) {
    double end = Clock::Now() + seconds;
    // The extra second keeps rounding in the steps from reaching the limit before the clock
    // reaches the end.
    Play([=] { return Clock::Now() >= end; }, seconds + 1);
  }
  void Show(const char* name) {
    // One frame with the painter seeing again, so that the picture shows the present state.
    Frame();
    Save(std::string("home-") + name);
  }

  std::optional<tessel::LocalBackend> backend;
  Ref<TesselManager> session;
  Thumbs thumbs;
};

TEST_F(HomeGameTest, PlaysMatchAfterMatch) {
  Frame();
  Show("0-loading");
  Await(IsActive);
  EXPECT_EQ(PlayerData::Created->Count(), 6);
  Run(7.5);
  Show("1-start");
  Ref<Transform> emotes = GameUI::Inst()->GetTransform()->FindChild("Fight/Hud/Chat/Panel/Emotes");
  EXPECT_EQ(emotes->ChildCount(), 1 + 3) << "their template, and those that a new player owns";
  ModeManagerBase& match = *ModeManagerBase::Inst();
  // Shortened so that the result comes within the 60 seconds that are allowed for it below.
  match.MatchMaxDuration = 50;
  Play(4);
  Show("2-fight");
  Play(
      [] {
        for (NetworkCharacter& hero : *NetworkCharacter::Spawned)
          if (hero.HealthState() == HealthState::Unconscious) return true;
        return false;
      },
      30);
  Play(0.7);
  Show("3-knock-out");
  // Noted before the end of the match, so that the reward shows as a rise.
  int coins = session->Inventory->Coins.Value;
  Ref<UIElement> result = GameUI::Inst()->finalResultUI->uiElement;
  Play([&] { return result->IsVisible(); }, 60);
  Run(2);
  Show("4-result");
  Await([&] { return session->Inventory->Coins.Value > coins; });

  Run(2);
  EXPECT_FALSE(net::NetworkServer::IsActive());
  Finger::Tap(*GameUI::Inst()->finalResultUI->continueButton);
  Run(1);
  Finger::Tap(*Scenes::FindAll<RewardResultUI>().First()->exitButton);
  // The old result turns false once it is destroyed, so the active match is the next one.
  Await([&] { return IsActive() && !result; });
}

// Objects, routines and listeners after each match.
TEST_F(HomeGameTest, LeavesNothingBehind) {
  std::array<int, 6> first{};
  for (int round = 0; round < 3; ++round) {
    Await(IsActive);
    ASSERT_EQ(Scenes::ActiveName(), "Rooftop");  // another arena would have other counts
    ModeManagerBase::Inst()->MatchMaxDuration = 12;
    Ref<UIElement> result = GameUI::Inst()->finalResultUI->uiElement;
    Play([&] { return result->IsVisible(); }, 20);
    GameServerConnector::Inst()->Disconnect();
    // Gives what the disconnection sets off time to finish before the count.
    Run(5);
    std::array now{Scenes::FindAll<Component>(WithInactive).Count(),
                   Life::Current->routines.Count(),
                   ModeEventsBase::OnMatchStatusChange->Count(),
                   ModeEventsBase::OnPlayerTookDamage->Count(),
                   Hero::OnSpawned->Count(),
                   net::NetworkManager::OnClientDisconnected->Count()};
    // The first match is the measure for the later ones, so a slow growth shows, too: 10 listeners
    // and then 11 fail already in the second round.
    if (round == 0) first = now;
    for (size_t i = 0; i < now.size(); ++i) EXPECT_LE(now[i], first[i]) << i;  // some wait only in the first match
    GameServerConnector::Inst()->ExitToMenu();
    Await([&] { return !result; });
  }
}

}  // namespace
}  // namespace game

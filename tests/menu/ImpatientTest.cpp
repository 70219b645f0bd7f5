/*
 * Taps random buttons in the menu while the backend answers late, then lets things settle and
 * compares the client with the backend. `TapAnything` picks among the buttons a finger can reach,
 * `Pass` moves time on with a fresh random delay for each frame, and `CalmDown` ends the delays
 * and waits for a quiet menu. After each bout the screen, the search, the ticket and the purse
 * have to agree.
 */
#include <random>

#include "backend/client/modules/Matchmaker.h"
#include "backend/local/economy/Belongings.h"
#include "devtools/selfplay/Finger.h"
#include "devtools/selfplay/Walker.h"
#include "match/session/GameServerConnector.h"
#include "menu/shell/MenuManager.h"
#include "menu/social/rooms/Host.h"
#include "online/Errands.h"
#include "online/MatchSearch.h"
#include "online/TesselUserInventory.h"
#include "online/ping/PingRegionManager.h"
#include "ui/core/UIButtonBase.h"

namespace game {
namespace {

// Robin taps whatever he sees, and never waits for an answer, which takes up to two seconds.
struct ImpatientTest : Host, testing::WithParamInterface<int> {
  // The test parameter is the seed, here 0 or 1, and both the taps and the delays are drawn from
  // this one generator.
  std::mt19937 lot{unsigned(GetParam())};
  std::string story;
  bool isCalm = true;

  void SetUp() override {
    Host::SetUp();
    ClaimRoadUpTo(135);
    Backend().Transact("savings", [&] {
      UserInventoryModel& purse = *Backend().users.Find(IdOf(me))->inventory;
      for (auto [id, amount] : {std::pair("CO", 50'000), {"GE", 5'000}, {"KE", 200}, {"card_bulldog", 500}})
        tessel::Belongings::Give(purse, {id, amount});
      return true;
    });
    StopBackend();  // the next log-in brings them
    StartBackend();
    Await([] { return Errands::IsSignedIn() && PingRegionManager::Inst()->IsReady(); });
    Run(2);
  }

  double Between(double from, double to) { return std::uniform_real_distribution<>(from, to)(lot); }
  static bool IsInMenu() { return MenuManager::HasInstanceCheck() && MenuManager::IsReady->Value; }
  // Builds the path from the root down by recursion, so a button Buy under Shop under Home gives
  // "Home/Shop/Buy".
  static Text PathOf(const Transform& place) {
    return place.Parent() ? PathOf(*place.Parent()) + "/" + place.Name() : place.Name();
  }
  void Pass(double seconds) {
    for (double end = Clock::Real() + seconds; Clock::Real() < end; Frame())
      Backend().trouble.delay = isCalm ? 0 : Between(0.3, 2);
  }

  void TapAnything() {
    List<Ref<UIButtonBase>> buttons;
    for (const Ref<UIButtonBase>& button : Scenes::FindAll<UIButtonBase>()) {
      const Text path = PathOf(*button->GetTransform());
      auto isIn = [&](const char* place) { return path.Contains(place); };
      const bool leadsOut = std::ranges::any_of(std::array{"Settings", "Support", "Community"}, isIn);
      if (!leadsOut && Finger::Reaches(button)) buttons.Add(button);
    }
    if (buttons.IsEmpty()) return;
    const Ref<UIButtonBase>& button = buttons[int(lot() % unsigned(buttons.Count()))];
    // Noted before the tap, so that the story includes a tap that itself causes the failure.
    story += PathOf(*button->GetTransform()).Str() + "\n";
    Finger::Tap(*button);
  }
  void CalmDown() {
    isCalm = true;
    // Eight quiet glances in a row, 0.25 s apart, make 2 s of peace; an interruption starts the
    // count again. It gives up after 300 glances, about 75 s.
    for (int glance = 0, quiet = 0; glance < 300 && quiet < 8; ++glance, Pass(0.25)) {
      quiet = IsInMenu() && !Walker::AnswerInterruption() ? quiet + 1 : 0;
      // Outside the menu he asks to leave at glances 19, 39 and so on, every 5 s, which leaves
      // time for the previous request to work.
      if (!MenuManager::HasInstanceCheck() && glance % 20 == 19) GameServerConnector::Inst()->ExitToMenu();
    }
  }
};

TEST_P(ImpatientTest, EndsWhereHeIsWithWhatHeHas) {
  constexpr int kBouts = 5, kTaps = 14;
  for (int bout = 0; bout < kBouts && !HasFailure(); ++bout) {
    MenuManager::Inst()->navigationManager.ShowMainMenu();
    story = "";
    isCalm = false;
    for (int tap = 0; tap < kTaps && IsInMenu(); ++tap) {
      TapAnything();
      Pass(Between(0.1, 0.9));
    }
    // Longer than the longest delay of 2 s and still before the calm, so that late answers arrive
    // under the same conditions as the taps.
    Pass(2.5);
    CalmDown();

    SCOPED_TRACE(story);
    // Compared as equals, so both directions count: a Search screen without a search fails, and so
    // does a search going on behind another screen.
    EXPECT_EQ(CurrentScreen() == "Search", Session().Search->IsAwaitingMatch());
    EXPECT_EQ(bool(Session().Client->Matchmaker->Ticket()), Session().Search->IsAwaitingMatch());
    EXPECT_FALSE(MenuManager::Inst()->navigationManager.IsProcessing());
    const auto& purse = Backend().users.Find(IdOf(me))->inventory->currency;
    EXPECT_EQ(Session().Inventory->Coins.Value, purse.Get("CO"));
    EXPECT_EQ(Session().Inventory->Gems.Value, purse.Get("GE"));
  }
}

INSTANTIATE_TEST_SUITE_P(, ImpatientTest, testing::Range(0, 2));

}  // namespace
}  // namespace game

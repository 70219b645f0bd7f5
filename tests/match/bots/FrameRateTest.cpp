/*
 * Checks that bots fight alike and that button presses get through whatever the frame rate. Brawl
 * plays a bot match in its constructor, at a fixed rate, and counts dives and deaths of carriers
 * through events. The tap test drives the host's frames itself and presses a key for times both
 * shorter and longer than a frame.
 */
#include "BotMatch.h"
#include "engine/input/Input.h"
#include "engine/world/Frame.h"

namespace game {
namespace {

constexpr double kRates[] = {60, 50, 30, 12};

// Six medium bots, on a host with so many frames a second.
struct Brawl : BotMatch {
  int dives = 0, fallsOfCarriers = 0;

  Brawl(double rate, uint64_t seed, double seconds) {
    // Added to the time asked for, so 20 s at 12 frames make 28 * 12 = 336 frames.
    constexpr double kIntros = 8;
    Begin(seed);
    host->In([&] {
      ModeEventsBase::OnPlayerKilled->Add([this](const Hit& hit) {
        // Looks at the victim's attack state at the moment of death. Each victim needs an
        // AI_Controller, which holds as only bots play.
        fallsOfCarriers +=
            hit.victim->GetObject()->Get<AI_Controller>()->Attack->State() == AI_Attack::AttackState::Kill;
      });
      engine::Frame::OnEnd->Add([this] {
        for (Hero& hero : *Hero::Spawned) dives += hero.Input->Dive.WentDown();
      });
    });
    for (int i = 0; i < (kIntros + seconds) * rate; ++i) host->world.Frame(1 / rate);
  }
  void TestBody() override {}
};

TEST(FrameRateTest, BotsHitAndDiveOnTheSlowestDevice) {
  Brawl brawl(12, 1, 20);
  EXPECT_GT(brawl.Sum(&BotMatch::Deeds::hits), 20);
  EXPECT_GT(brawl.dives, 0);
}

// Takes minutes: build/test/match_tests --gtest_also_run_disabled_tests --gtest_filter=*SameFightAtEveryRate
TEST(FrameRateTest, DISABLED_SameFightAtEveryRate) {
  constexpr int kMatches = 6;
  // 6 matches of 100 s are 10 minutes at each rate, by which the sums are divided.
  constexpr double kSeconds = 100, kMinutes = kMatches * kSeconds / 60;
  std::vector<double> hitsAMinute;
  for (double rate : kRates) {
    double hits = 0, dives = 0, died = 0, falls = 0;
    for (uint64_t seed = 1; seed <= kMatches; ++seed) {
      Brawl brawl(rate, seed, kSeconds);
      hits += brawl.Sum(&BotMatch::Deeds::hits), dives += brawl.dives;
      died += brawl.Sum(&BotMatch::Deeds::died), falls += brawl.fallsOfCarriers;
    }
    printf("%2g frames: %.0f hits and %.0f dives a minute; %g died, %g of them as carriers\n", rate, hits / kMinutes,
           dives / kMinutes, died, falls);
    EXPECT_GT(dives, 0) << rate;
    hitsAMinute.push_back(hits / kMinutes);
  }
  // The rate with the fewest hits must reach more than 80% of the one with the most.
  EXPECT_GT(std::ranges::min(hitsAMinute), 0.8 * std::ranges::max(hitsAMinute));
}

struct TapRateTest : RoofMatch, testing::WithParamInterface<double> {};
INSTANTIATE_TEST_SUITE_P(Rates, TapRateTest, testing::ValuesIn(kRates));

TEST_P(TapRateTest, NoTapIsLost) {
  Peer& host = Host("ann");
  Run(0.5);
  int seen = 0;
  host.In([&] {
    NetworkCharacter* character = SpawnHero("ann");
    character->SetControllerEnabled(true);
    const DigitalState& button = character->Hero()->Input->Dive;
    engine::Frame::OnEnd->Add([&] { seen += button.WentDown(); });
  });
  Run(0.5);
  double late = 0;
  // Carries over what the last frame ran too long. At 12 frames a second, a wait of 0.03 s from
  // zero runs one frame of 0.083 s and leaves -0.053, which shortens the next wait; so the taps
  // keep their pace on average.
  auto wait = [&](double seconds) {
    for (late += seconds; late > 0; late -= 1 / GetParam()) host.world.Frame(1 / GetParam());
  };
  for (int tap = 0; tap < 40; ++tap) {  // five a second
    // Held for 0 to 0.12 s in turn. With 0 no frame runs between press and release, so the tap
    // must be seen although the key is up again.
    double held = tap % 5 * 0.03;
    host.In([] { Input::PressKey(Key('l')); });
    wait(held);
    host.In([] { Input::ReleaseKey(Key('l')); });
    wait(0.2 - held);
  }
  wait(0.5);
  // Exactly 40: none lost and none counted twice.
  EXPECT_EQ(seen, 40);
}

}  // namespace
}  // namespace game

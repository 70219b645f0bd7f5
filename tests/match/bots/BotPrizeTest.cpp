/*
 * Plays bot matches in the crown and chicken modes and checks that the prizes change hands. Kick
 * begins a match and hooks listeners to the mode's events, which fill a tally per team;
 * PlayAndCount then runs the match and, with chickens, compares scores and pens as it goes. The
 * tests read the tallies afterwards, so Kick has to come first.
 */
#include "BotMatch.h"
#include "match/rules/modes/chicken/ChickenArenaBase.h"
#include "match/rules/modes/chicken/ChickenModeEvents.h"
#include "match/rules/modes/chicken/ChickenObject.h"
#include "match/rules/modes/crown/CrownModeEvents.h"

namespace game {
namespace {

// Bots after the crown or the chickens, and what each team takes.
struct PrizeMatch : BotMatch {
  // The array is indexed directly by team id, as is the array of thefts in PlaySeason.
  struct Takings {
    int taken = 0, stolen = 0;  // the second: from the other team
    bool hasStray = false;      // a chicken came in by itself, and counts only from the next one on
  } teams[3];
  int strays = 0;

  void TestBody() override {}

  void Kick(const Text& modeId, uint64_t seed, Difficulty blue, Difficulty red) {
    mode = modeId;
    Begin(seed, blue, red);
    host->In([&] {
      CrownModeEvents::OnCrownOwnerChanged->Add([this](Ref<PlayerData> owner, Ref<PlayerData> former, CrownObject*) {
        if (!owner) return;
        ++teams[owner->TeamID()].taken;
        // Adds 1 only if a former owner was on the other team. A crown picked up from nobody, or
        // passed on within a team, counts as taken but not as stolen.
        teams[owner->TeamID()].stolen += former && former->TeamID() != owner->TeamID();
      });
      ChickenModeEvents::OnChickenEnteredBase->Add(
          [this](Ref<PlayerData> by, Ref<ChickenObject>, Ref<ChickenArenaBase> pen) {
            teams[pen->ownerId].taken += pen->IsOwnedBy(by.Get());
            // Set anew by each arrival: a stray sets it, the next chicken that is carried in
            // clears it.
            teams[pen->ownerId].hasStray = !by;
            strays += !by;
          });
      ChickenModeEvents::OnChickenLeftBase->Add(
          [this](Ref<PlayerData> by, Ref<ChickenObject>, Ref<ChickenArenaBase> pen) {
            teams[pen->ownerId].hasStray = false;
            // A theft counts for the thief's team once the chicken leaves the pen, whether or not
            // it gets home.
            if (by && !pen->IsOwnedBy(by.Get())) ++teams[by->TeamID()].stolen;
          });
    });
  }

  void PlayAndCount(double seconds) {
    for (double left = seconds; left > 0 && IsActive(); left -= 0.2) {
      Play(0.19);
      // Asks again whether the match is on, since Play may just have ended it.
      if (mode == "chicken" && IsActive()) host->In([&] { ExpectScoresToBePenned(); });
    }
    for (const auto& [id, own] : deeds)
      EXPECT_LT(own.stuck, 3) << id.Str() << " near " << own.place.x << " " << own.place.z;
  }

  void ExpectScoresToBePenned() {
    for (uint8_t team : {Team::BLUE, Team::RED}) {
      int penned = 0;
      for (ChickenObject& chicken : *ChickenObject::Spawned) penned += chicken.OwnerId() == team;
      // The score has to equal the number of chickens the team owns at this moment, but for a
      // small tolerance.
      if (!teams[team].hasStray) EXPECT_NEAR(Teams::GetTeam(team)->GetTotalScore(), penned, 0.011f);
    }
  }
};

struct BotCrownTest : PrizeMatch {};
TEST_F(BotCrownTest, TheyTakeItAndKnockItOff) {
  Kick("crown", 1, Difficulty::Hard, Difficulty::Hard);
  PlayAndCount(40);
  EXPECT_GT(Sum(&Deeds::score), 15);
  EXPECT_GT(teams[Team::BLUE].taken + teams[Team::RED].taken, 1);
}

struct BotChickenTest : PrizeMatch {};
TEST_F(BotChickenTest, TheyBringThemHomeAndStealThem) {
  Kick("chicken", 1, Difficulty::Hard, Difficulty::Hard);
  PlayAndCount(40);
  EXPECT_GT(teams[Team::BLUE].taken + teams[Team::RED].taken, 2);
  EXPECT_GT(teams[Team::BLUE].stolen + teams[Team::RED].stolen, 0);
}

// Takes minutes: build/test/match_tests --gtest_also_run_disabled_tests --gtest_filter=*PrizeSeason*
void PlaySeason(const Text& mode) {
  using enum Difficulty;
  constexpr Difficulty kPairs[][2] = {{Medium, Medium}, {Hard, Hard}, {Hard, Medium}, {Easy, Medium}, {Medium, Hard}};
  int stolen[3] = {};
  for (int seed = 1; seed <= 20; ++seed) {
    PrizeMatch game;
    // Seed 1 plays Hard against Hard, seed 5 Medium against Medium; twenty seeds play each pair
    // four times.
    const auto [blue, red] = kPairs[seed % 5];
    game.duration = 150;
    game.Kick(mode, seed, blue, red);
    // Longer than the duration of 150, so the match has to end by itself within this time.
    game.PlayAndCount(170);
    EXPECT_FALSE(game.IsActive()) << seed;
    printf("%2d: %3.0f s, %.0f died, %d strays", seed, game.host->In([] { return Clock::Now(); }),
           game.Sum(&BotMatch::Deeds::died), game.strays);
    for (uint8_t team : {Team::BLUE, Team::RED}) {
      printf("; %s %.0f, took %d, stole %d", EnumText(team == Team::BLUE ? blue : red).data(), game.Score(team),
             game.teams[team].taken, game.teams[team].stolen);
      stolen[team] += game.teams[team].stolen;
    }
    printf("\n");
    fflush(stdout);
  }
  // The smaller of the two sums, so both teams must have stolen more than 10 over the season.
  EXPECT_GT(std::min(stolen[Team::BLUE], stolen[Team::RED]), 10);
}
TEST(PrizeSeasonTest, DISABLED_Crown) { PlaySeason("crown"); }
TEST(PrizeSeasonTest, DISABLED_Chicken) { PlaySeason("chicken"); }

}  // namespace
}  // namespace game

// Whether the heroes are a match for each other.
#include <random>

#include "engine/world/Random.h"
#include "match/arenas/Arenas.h"
#include "match/bots/BotMatch.h"
#include "match/rules/MatchResult.h"
#include "models/GD.h"

namespace game {
namespace {

// Six bots of one level and difficulty. The first three heroes play together.
struct LineUp {
  std::vector<Text> heroes;
  Text mode, arena;
  int level = 0;
  Difficulty difficulty = Difficulty::Medium;
};

struct HeroMatch : BotMatch {
  void TestBody() override {}
  void Adapt(GameModeSettings& rules) override { rules.MaxPossibleAIPlayers = 6; }

  std::map<Text, int> uses;  // of his power, by hero

  // A bot's id is that of his hero.
  void PlayOut(const LineUp& lineUp, uint64_t seed) {
    host = &Start(AddPeer(lineUp.arena), "");
    host->In([&] {
      Random::Restart(seed);
      SceneData::Inst()->selectedGameMode = lineUp.mode;
      GameplayManager::Inst()->StartDefaultMode();
      for (int place = 0; const Text& hero : lineUp.heroes)
        GameplayManager::Inst()->SpawnAIData(hero, place++ < 3 ? "first" : "second", hero, lineUp.level, 0);
      for (AI_Controller& bot : *AI_Controller::Spawned) bot.SetFixedDifficulty(lineUp.difficulty);
      CountUses();
    });
    Run(0.3);
    ASSERT_TRUE(IsActive());
    Play(200);
    ASSERT_FALSE(IsActive());
  }

  double WinsOf(const Text& hero) {  // a draw is half a win
    const int winner = host->In([] { return GameplayUtility::GetWinnerID(*ModeManagerBase::Inst()); });
    return winner == 0 ? 0.5 : winner == deeds[hero].team;
  }

 private:
  void CountUses() {
    constexpr double kPause = 0.8;  // seconds between payments for two uses
    ModeEventsBase::OnEnergyChanged->Add([this](NetworkCharacter* character, uint8_t, int delta) {
      if (delta >= 0 || !character->HasData() || character->Data()->IsIgnored()) return;
      const Text& hero = character->Data()->PlayerID();
      uses[hero] += Clock::Now() - std::exchange(m_LastPayment[hero], Clock::Now()) > kPause;
    });
  }

  std::map<Text, double> m_LastPayment;
};

// The parameter is the seed.
struct HeroSeasonTest : testing::TestWithParam<int> {
  static constexpr int kMatchesEach = 120;

  struct Tally {
    int matches = 0, uses = 0;
    double wins = 0;
  };
  std::map<Text, Tally> tallies;
  std::mt19937 dice{unsigned(GetParam())};

  template <class T>
  T OneOf(const std::vector<T>& choices) {
    return choices[dice() % choices.size()];
  }

  // Of those who have played least. Mostly brawls, where strength tells most.
  LineUp Draw() {
    using enum Difficulty;
    LineUp lineUp{{GD::IDs::HERO_IDS.begin(), GD::IDs::HERO_IDS.end()}};
    std::ranges::shuffle(lineUp.heroes, dice);
    std::ranges::sort(lineUp.heroes, {}, [&](const Text& hero) { return tallies[hero].matches; });
    lineUp.heroes.resize(6);
    std::ranges::shuffle(lineUp.heroes, dice);
    lineUp.mode = dice() % 4 ? "brawl" : OneOf<Text>({"crown", "chicken", "football"});
    lineUp.arena = OneOf(Arenas(lineUp.mode));
    lineUp.level = OneOf<int>({0, 3, 6, 9});
    lineUp.difficulty = OneOf<Difficulty>({Medium, Hard});
    return lineUp;
  }

  void Play(const LineUp& lineUp) {
    HeroMatch game;
    ASSERT_NO_FATAL_FAILURE(game.PlayOut(lineUp, dice()));
    printf("%s in %s, level %d:", lineUp.mode.Str().c_str(), lineUp.arena.Str().c_str(), lineUp.level);
    for (const Text& hero : lineUp.heroes) {
      Tally& tally = tallies[hero];
      ++tally.matches;
      tally.wins += game.WinsOf(hero);
      tally.uses += game.uses[hero];
      printf(" %s %g %d", hero.Str().c_str(), game.deeds[hero].score, game.uses[hero]);
    }
    printf("; the first three won %g\n", game.WinsOf(lineUp.heroes[0]));
    fflush(stdout);
  }
};
INSTANTIATE_TEST_SUITE_P(Seeds, HeroSeasonTest, testing::Range(0, 4));

// Takes half an hour: build/play/match_tests --gtest_also_run_disabled_tests --gtest_filter=*HeroSeason*/0
// Chance alone moves a hero's share by 0.05 in one season: add several up before you change his numbers.
TEST_P(HeroSeasonTest, DISABLED_NobodyWinsMoreThanTwoOfThree) {
  for (int matches = 0; matches < GD::IDs::HERO_IDS.Count() * kMatchesEach / 6; matches += 2) {
    LineUp lineUp = Draw();
    Play(lineUp);
    std::ranges::rotate(lineUp.heroes, lineUp.heroes.begin() + 3);  // they change sides
    Play(lineUp);
  }
  for (const auto& [hero, tally] : tallies) {
    printf("%-14s won %4.1f of %d matches, %.2f, and used his power %d times\n", hero.Str().c_str(), tally.wins,
           tally.matches, tally.wins / tally.matches, tally.uses);
    EXPECT_LE(tally.wins * 3, tally.matches * 2) << hero.Str();
  }
}

}  // namespace
}  // namespace game

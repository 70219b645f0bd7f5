/*
 * Checks that a friend who joins a running match takes over a place instead of adding one. A match
 * is begun and played on for a while, then `Join` brings friends in, and the assertions run inside
 * `host->In`, against the host's own records, teams and heroes. Two closer tests follow what the
 * replaced player leaves behind: a crown in one, the progress along a track in the other.
 */
#include "match/bots/BotMatch.h"
#include "match/rules/MatchResult.h"
#include "match/rules/modes/crown/CrownObject.h"
#include "match/rules/modes/race/PlayerProgress.h"

namespace game {
namespace {

// Friends who join while six bots play, whatever these hold or do just then.
struct PlacesTest : BotMatch {
  // The totals must stay at 6 records and 3 BLUE players after each of the five joins, so a join
  // that only added a record would fail at once with 7.
  void PlayWithFriends(const Text& modeId, const Text& where) {
    mode = modeId, arena = where;
    Begin(1);
    Play(12);
    for (const char* id : {"ann", "bob", "cid", "dan", "eve"}) {
      Join(id);
      Play(1.5);
      ExpectSameRecords();
      host->In([&] {
        EXPECT_EQ(PlayerData::Created->Count(), 6) << id;
        EXPECT_EQ(Teams::GetTeam(Team::BLUE)->Players.Count(), 3) << id;
        EXPECT_TRUE(PlayerData::FindById(id)->HasCharacter()) << id;
        for (Hero& hero : *Hero::Spawned)
          EXPECT_TRUE(hero.Character()->Data()) << hero.HeroId().Str() << " plays for nobody";
      });
      Play(4);
    }
  }
};

TEST_F(PlacesTest, InABrawl) { PlayWithFriends("brawl", "Rooftop"); }
TEST_F(PlacesTest, InAChickenChase) { PlayWithFriends("chicken", "Rooftop"); }
TEST_F(PlacesTest, InAFootballMatch) { PlayWithFriends("football", "SoccerYard"); }
TEST_F(PlacesTest, ForTheCrown) { PlayWithFriends("crown", "Rooftop"); }
TEST_F(PlacesTest, InARace) { PlayWithFriends("race", "RaceLevel1"); }

TEST_F(PlacesTest, TheCrownStaysWhereItsWearerWas) {
  mode = "crown";
  Begin(1);
  Ref<CrownObject> crown;
  Ref<PlayerData> wearer;
  for (int i = 0; i < 60 && !wearer; ++i) {
    Play(0.5);
    host->In([&] {
      crown = CrownObject::Spawned->First();
      wearer = crown ? PlayerData::Find(crown->OwnerId()) : nullptr;
    });
  }
  ASSERT_TRUE(wearer);
  host->In([&] {
    // The wearer gets 1 point and the others 5, which makes his the record that is expected to
    // give way to ann.
    for (PlayerData& record : *PlayerData::Created) record.SetScore(&record == wearer.Get() ? 1 : 5);
  });
  Join("ann");
  for (int i = 0; i < 50 && wearer; ++i) Frame();
  EXPECT_FALSE(wearer);
  Run(0.1);
  EXPECT_TRUE(crown) << "it doesn't go with him";
}

// On the track, where the last of the bots has come to.
TEST_F(PlacesTest, WhoJoinsARaceRunsOn) {
  mode = "race", arena = "RaceLevel1";
  Begin(1);
  Play(30);
  const float last = host->In([] { return PlayerProgress::List->Last().progress; });
  Join("ann");
  Play(1);
  host->In([&] {
    const PlayerProgress* own = PlayerProgress::Get(PlayerData::FindById("ann"));
    ASSERT_TRUE(own);
    EXPECT_NEAR(own->progress, last, 0.1f);
    // Keeps the comparison above from passing near the start: with `last` at 0.08, a newcomer set
    // down at 0 would be within 0.1 of it.
    EXPECT_GT(own->progress, 0.15f);
  });
}

}  // namespace
}  // namespace game

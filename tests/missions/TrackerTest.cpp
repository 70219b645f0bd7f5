#include "match/RoofMatch.h"
#include "match/rules/MatchResult.h"
#include "match/rules/modes/football/FootballModeEvents.h"
#include "missions/MissionManager.h"
#include "online/GameEvents.h"

namespace game {
namespace {

struct TrackerTest : RoofMatch {
  using Deed = std::function<void()>;

  // Of a new mission with the number 1, after a match in which this happened and that Ann has won.
  static int ProgressAfter(const char* key, const Deed& deed) {
    auto mission = Shared<tessel::Mission>::Make();
    mission->tracker = key;
    mission->target = 100;
    mission->parameters.Set("number", "1");
    mission->id = Random::Int(0, INT32_MAX);
    MissionContainer& daily = *MissionManager::Inst()->Containers["daily_missions"];
    daily.collection->missions = {mission};
    daily.RaiseOnUpdated();
    deed();
    MatchResultMessage result;
    result.gameplayType = GameplayType::Solo;
    result.winnerId = PlayerData::FindById("ann")->NetId();
    GameEvents::OnMatchResultReceived->Raise(&result);
    return mission->progress;
  }
};

TEST_F(TrackerTest, EachCountsItsOwnDeedAlone) {
  Peer& host = Host("ann");
  Join("bob");
  Run(0.5);
  host.In([] {
    NewObject("Missions")->AddComponent<MissionManager>();
    using enum DamageType;
    using Events = ModeEventsBase;
    Ref<PlayerData> ann = PlayerData::FindById("ann"), bob = PlayerData::FindById("bob");
    auto fell = [&](auto& event, Ref<PlayerData> by, DamageType type = LeftPunch) -> Deed {
      return [=, &event] { event->Raise(by, by == ann ? bob : ann, type, DamageFlags::None); };
    };
    auto hit = [&](auto& event, Ref<PlayerData> by, DamageFlags flags = DamageFlags::None) -> Deed {
      return [=, &event] { event->Raise(by, by == ann ? bob : ann, 1, LeftPunch, flags); };
    };
    auto save = [](Ref<PlayerData> by) -> Deed {
      return [=] { FootballModeEvents::OnFootbalEvent->Raise(FootballEventType::GoalInterception, by.Get()); };
    };
    auto &out = Events::OnPlayerKnockedOut, &dead = Events::OnPlayerKilled;
    auto &dealt = Events::OnLocalPlayerTookDamage, &hurt = Events::OnPlayerTookDamage;
    const struct {
      std::vector<const char*> keys;
      Deed counts, mustNot;
    } rows[] = {
        {{"deal_x_damage", "deal_n_damage_in_one_match"}, hit(dealt, ann), hit(hurt, bob)},
        {{"deal_crit_damage_x_times", "deal_crit_damage_n_times_in_one_match"},
         hit(dealt, ann, DamageFlags::Critical),
         hit(dealt, ann)},
        {{"kill_x_opponents", "kill_n_opponents_in_one_match", "win_without_dying"}, fell(dead, ann), fell(dead, bob)},
        {{"knock_out_x_opponents", "knock_out_n_opponents_in_one_match", "win_without_getting_ko"},
         fell(out, ann),
         fell(out, bob)},
        {{"knock_out_x_opponents_using_ability", "knock_out_n_opponents_in_match_using_ability"},
         fell(out, ann, ThrownObject),
         fell(out, ann)},
        {{"win_without_ko_someone"}, fell(out, bob), fell(out, ann)},
        {{"win_without_killing"}, fell(dead, bob), fell(dead, ann)},
        {{"win_without_dealing_damage"}, hit(hurt, bob), hit(hurt, ann)},
        {{"win_without_taking_damage"}, hit(hurt, ann), hit(hurt, bob)},
        {{"save_x_goals", "save_n_goals_in_one_match"}, save(ann), save(bob)},
    };
    for (const auto& row : rows)
      for (const char* key : row.keys) {
        EXPECT_EQ(ProgressAfter(key, row.counts), 1) << key;
        EXPECT_EQ(ProgressAfter(key, row.mustNot), 0) << key;
      }
  });
}

}  // namespace
}  // namespace game

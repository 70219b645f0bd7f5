/*
 * Checks mission trackers against pairs of deeds, one that must bring the mission exactly one step
 * and one that must bring none. kRows joins tracker keys to their two deeds, and Play gives the
 * deeds their vocabulary, often by raising a match's events directly. TrackerTest starts a real
 * match in one mode, stills the bots and sends the rows of that mode through ProgressAfter. These
 * rows share the one match, so the traces of a deed can reach the next.
 */
#include "backend/client/modules/Group.h"
#include "backend/protocol/Economy.h"
#include "match/bots/AI_Controller.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "match/rules/MatchResult.h"
#include "match/rules/ModeManagerBase.h"
#include "match/rules/modes/brawl/BrawlModeManager.h"
#include "match/rules/modes/brawl/BrawlPointObject.h"
#include "match/rules/modes/chicken/ChickenArenaBase.h"
#include "match/rules/modes/chicken/ChickenModeEvents.h"
#include "match/rules/modes/chicken/ChickenObject.h"
#include "match/rules/modes/crown/CrownModeEvents.h"
#include "match/rules/modes/crown/CrownObject.h"
#include "match/rules/modes/football/FootballModeEvents.h"
#include "match/session/MatchHost.h"
#include "missions/MissionManager.h"
#include "missions/trackers/MissionTrackTable.h"
#include "models/ShopStorefront.h"
#include "online/GameEvents.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/social/TesselTeams.h"
#include "support/menu/MenuTest.h"

namespace game {
namespace {

using enum DamageType;
using Events = ModeEventsBase;
using Player = Ref<PlayerData>;

// A match that the player is about to win, and a mission with the number 1.
struct Play {
  MenuTest& test;
  Player own, mate, foe, otherFoe;
  Shared<tessel::Mission> mission;
  MatchResultMessage result;

  // Whoever is not the player strikes the player, so Kill(p.foe) is his own death and Kill(p.own)
  // the death of foe.
  Player VictimOf(Player by) const { return by == own ? foe : own; }
  void KnockOut(Player by, DamageType type = LeftPunch) { Events::OnPlayerKnockedOut->Raise({by, VictimOf(by), type}); }
  void Kill(Player by) { Events::OnPlayerKilled->Raise({by, VictimOf(by), LeftPunch}); }
  // The damage is 1, so that a single blow is a single step for deal_x_damage.
  // throw_object_at_two_opponents has to name its victims, as two hits on the same one must not
  // count.
  void Hurt(Player by, Player victim = {}, DamageType type = LeftPunch, DamageFlags flags = DamageFlags::None) {
    if (!victim) victim = VictimOf(by);
    Events::OnPlayerTookDamage->Raise({by, victim, type, flags, 1});
    if (by == own) Events::OnLocalPlayerTookDamage->Raise({by, victim, type, flags, 1});
  }
  void Heal(uint16_t to) { Events::OnHealthChanged->Raise(own->Character().Get(), to, 1); }
  void Revive(Player by) { Events::OnTeammateRevived->Raise(HeroOf(by), HeroOf(by == own ? mate : own)); }
  void Score(Player by) { Events::OnPlayerScoreChange->Raise(by.Get(), 1, 0); }
  // Both figures of each event are equal, 0 and 0, then 2 and 2, so a score is reported without a
  // point being made. Trackers must not take this for a goal: score_the_last_point still holds for
  // own when it follows his point.
  void TakeBotsPlace(Player newcomer) {
    for (float score : {0, 2}) Events::OnPlayerScoreChange->Raise(newcomer.Get(), score, score);
  }
  // A death before the mode begins does not spoil win_without_dying, as it lies outside the match.
  // A kill before it still counts for kill_x_opponents, unless the mode was Practice.
  void Begin(GameplayMode mode) { Events::OnGameplayModeChanged->Raise(mode); }  // after what has no result
  void Lose() { result.winnerId = foe->TeamID(); }
  void Team(List<Text> members) {
    (TesselManager::Inst()->Teams->Current = Shared<tessel::Group>::Make("team", members.First(), nullptr))
        ->SetMembers(members);
  }
  // Price and storeId tell the purchases apart: price 0 is the free daily item, and -1 belongs to
  // none of the daily offers. The response lives on this stack, so listeners may use the pointer
  // only during Raise.
  void Buy(const char* item, float price, int storeId = -1) {
    tessel::PurchaseItemResponse response;
    response.claimedItems = {Shared<TheoreticalItem>::Make(item, 1)};
    response.latestPurchases = {Shared<PurchaseRecord>::Make(PurchaseRecord{.storeId = storeId, .price = price})};
    GameEvents::OnItemPurchased->Raise(&response);
  }

  static Hero* HeroOf(Player player) { return player->Character()->Hero().Get(); }
  static const HeroRig& Rig(Player player) { return *HeroOf(player)->Syncher()->RenderRig; }
  void LayStarAt(Player player) {
    // At the pelvis the star lies within the hero's body, so he need not move to pick it up.
    Vector3 place = Rig(player).pelvis->Position();
    BrawlPointObject* star = Clone(Scenes::FindAll<BrawlModeManager>().First()->pointPrefab);
    net::NetworkServer::Spawn(star->GetObject());
    star->Activate(place, place);
  }

  static ChickenObject& Chicken() { return *ChickenObject::Spawned->begin(); }
  // A chicken counts as stolen when it leaves a foe's base and enters the player's own; out of a
  // base and back into the same one is no theft.
  void Carry(Player from, Player to) {
    ChickenModeEvents::OnChickenLeftBase->Raise(own, &Chicken(), ChickenArenaBase::FindByOwner(from->TeamID()));
    ChickenModeEvents::OnChickenEnteredBase->Raise(own, &Chicken(), ChickenArenaBase::FindByOwner(to->TeamID()));
  }
  void HurtBesideChicken(float distance) {
    // All chickens are moved, so that none stays near the hand from an earlier deed. At 0.5 above
    // foe's left hand a chicken counts as carried, at 1.5 it does not.
    for (ChickenObject& chicken : *ChickenObject::Spawned)
      chicken.GetTransform()->SetPosition(Rig(foe).leftHand->Position() + Vector3(0, distance, 0));
    Hurt(own);
  }

  // Holding is counted in whole seconds for each spell: 1.2 s and then 0.9 s come to one step,
  // whereas their sum of 2.1 s would give two.
  void Crown(Player wearer) {
    CrownObject& crown = *CrownObject::Spawned->begin();
    crown.SetOwner(HeroOf(wearer));
  }

  // The short run after the pause shows whether a tracker takes the gap for time with the crown:
  // 60 paused seconds must bring no step.
  void Minimise(double seconds) {  // his window
    test.world.SetPaused(true);
    test.Run(seconds);
    test.world.SetPaused(false);
    test.Run(0.1);
  }

  void Ball(FootballEventType type, Player by) { FootballModeEvents::OnFootbalEvent->Raise(type, by); }
  void Pass(Player to) {
    Ball(FootballEventType::Shoot, own);
    FootballModeEvents::OnBallOwnerChanged->Raise(nullptr, to);
  }
  void ScoreFromBeside(Player other) {
    // The half is told from where own's breast is at the moment of scoring, so he is set beside
    // mate for his own half and beside foe for the other. He goes back afterwards, or later rows
    // would start from the wrong place.
    Transform& breast = *Rig(own).breast;
    Vector3 home = breast.Position();
    breast.SetPosition(Rig(other).breast->Position());
    Score(own);
    breast.SetPosition(home);
  }
  void KeepGoal(Player keeper) {
    FootballModeEvents::OnGoalkeeperChanged->Raise(own->TeamID(), nullptr, keeper);
    // 1.2 s hold one whole second, hence one step.
    test.Run(1.2);
  }
};

struct Row {
  std::string_view mode;
  std::vector<std::string_view> keys;
  void (*counts)(Play&);  // as one step
  void (*mustNot)(Play&);
};

// clang-format off
#define DO(...) [](Play& p) { __VA_ARGS__; }
// DO makes a captureless lambda, which converts to Row's function pointer, and its variadic form
// lets a deed contain commas. An empty DO() leaves just the won match, enough for win_x_matches.
// Points are net: a score of 3 and then 1 is one step. play_x_minutes lets the match clock reach
// 31 s, which counts as one minute; its empty counterpart must run well before that, so rows that
// take time do not belong ahead of it.
const Row kRows[] = {
    {"brawl", {"add_x_friends"}, DO(GameEvents::OnFriendAdded->Raise("A")), DO(GameEvents::OnFriendIdRequestSent->Raise("A"))},
    {"brawl", {"invite_x_friends"}, DO(GameEvents::OnFriendJoinedUsingDeepLink->Raise("A")), DO(GameEvents::OnFriendAdded->Raise("A"))},
    {"brawl", {"upgrade_hero"}, DO(GameEvents::OnHeroUpgraded->Raise("h_panda", 1)),
     DO(p.mission->heroes = {"h_alien"}, GameEvents::OnHeroUpgraded->Raise("h_panda", 1))},
    {"brawl", {"claim_leaderboard_reward"}, DO(GameEvents::OnLeaderboardRewardClaimed->Raise("global:daily", 1, 0)), DO()},
    {"brawl", {"open_x_chests"}, DO(List<Shared<TheoreticalItem>> items; GameEvents::OnChestOpened->Raise("c_wooden", &items)),
     DO(p.Buy("c_wooden", 5))},
    {"brawl", {"support_message"}, DO(GameEvents::OnSupportMessageSent->Raise("", "", "Hello")), DO(GameEvents::OnTeamMessageSent->Raise())},
    {"brawl", {"send_team_message"}, DO(p.Team({"A", "B"}), GameEvents::OnTeamMessageSent->Raise()),
     DO(p.Team({"A"}), GameEvents::OnTeamMessageSent->Raise())},
    {"brawl", {"purchase_anything"}, DO(p.Buy("CO", 5)), DO()},
    {"brawl", {"claim_free_daily_item"}, DO(p.Buy("CO", 0)), DO(p.Buy("CO", 5))},
    {"brawl", {"purchase_chests"}, DO(p.Buy("c_wooden", 5)), DO(p.Buy("CO", 5))},
    {"brawl", {"purchase_daily_items"}, DO(p.Buy("CO", 5, p.test.Session().User->ShopStorefront.Value->dailyItems->item[0]->storeId)),
     DO(p.Buy("CO", 5))},

    {"brawl", {"deal_x_damage", "deal_n_damage_in_one_match", "win_without_taking_damage"}, DO(p.Hurt(p.own)), DO(p.Hurt(p.foe))},
    {"brawl", {"win_without_dealing_damage"}, DO(p.Hurt(p.foe)), DO(p.Hurt(p.own))},
    {"brawl", {"deal_crit_damage_x_times", "deal_crit_damage_n_times_in_one_match"},
     DO(p.Hurt(p.own, p.foe, LeftPunch, DamageFlags::Critical)), DO(p.Hurt(p.own))},
    {"brawl", {"throw_object_at_two_opponents"}, DO(p.Hurt(p.own, p.foe, ThrownObject), p.Hurt(p.own, p.otherFoe, ThrownObject)),
     DO(p.Hurt(p.own, p.foe, ThrownObject), p.Hurt(p.own, p.foe, ThrownObject))},
    {"brawl", {"heal_x_hitpoints", "heal_n_hitpoints_in_match"}, DO(p.Heal(50)), DO(p.Heal(1))},
    {"brawl", {"kill_x_opponents", "kill_n_opponents_in_one_match", "win_without_dying"}, DO(p.Kill(p.own)), DO(p.Kill(p.foe))},
    {"brawl", {"win_without_dying"}, DO(p.Kill(p.foe), p.Begin(GameplayMode::Brawl)),
     DO(p.Begin(GameplayMode::Brawl), p.Kill(p.foe))},
    {"brawl", {"kill_x_opponents"}, DO(p.Kill(p.own), p.Begin(GameplayMode::Brawl)),
     DO(p.Begin(GameplayMode::Practice), p.Kill(p.own), p.Begin(GameplayMode::Brawl))},
    {"brawl", {"win_without_killing"}, DO(p.Kill(p.foe)), DO(p.Kill(p.own))},
    {"brawl", {"knock_out_x_opponents", "knock_out_n_opponents_in_one_match", "win_without_getting_ko"},
     DO(p.KnockOut(p.own)), DO(p.KnockOut(p.foe))},
    {"brawl", {"win_without_ko_someone"}, DO(p.KnockOut(p.foe)), DO(p.KnockOut(p.own))},
    {"brawl", {"knock_out_x_opponents_using_ability", "knock_out_n_opponents_in_match_using_ability"},
     DO(p.KnockOut(p.own, ThrownObject)), DO(p.KnockOut(p.own))},
    {"brawl", {"revive_x_teammates", "revive_n_teammates_in_one_match"}, DO(p.Revive(p.own)), DO(p.Revive(p.mate))},
    {"brawl", {"use_gameplay_emotes_x_times"}, DO(GameEvents::OnPlayerUsedGameplayEmote->Raise()),
     DO(p.mission->modes = {"crown"}, GameEvents::OnPlayerUsedGameplayEmote->Raise())},
    {"brawl", {"pick_up_x_stars", "pick_up_n_stars_in_one_match"}, DO(p.LayStarAt(p.own)), DO(p.LayStarAt(p.foe))},

    {"brawl", {"score_x_points", "score_n_points_in_one_match", "win_with_more_than_n_score"},
     DO(p.own->SetScore(3), p.own->SetScore(1)), DO(p.mate->SetScore(1))},
    {"brawl", {"win_without_scoring"}, DO(p.mate->SetScore(1)), DO(p.own->SetScore(1))},
    {"brawl", {"win_with_opponents_having_zero_score"}, DO(p.mate->SetScore(1)), DO(p.foe->SetScore(1))},
    {"brawl", {"make_comeback_while_losing_n_points"}, DO(p.foe->SetScore(1), p.own->SetScore(2)),
     DO(p.own->SetScore(2), p.foe->SetScore(1))},
    {"brawl", {"score_the_last_point"}, DO(p.Score(p.foe), p.Score(p.own), p.TakeBotsPlace(p.mate)), DO(p.Score(p.own), p.Score(p.mate))},
    {"brawl", {"play_x_matches"}, DO(p.Lose()), DO(p.mission->heroes = {"h_alien"})},
    {"brawl", {"play_x_matches_in_team"}, DO(p.Team({"A", "B"})), DO(p.Team({"A"}))},
    {"brawl", {"play_x_matches_wearing_skin"}, DO(p.own->skins.Add("s_top_hat")), DO()},
    {"brawl", {"mvp_in_x_matches"}, DO(p.result.mvpBonus.playerId = p.own->PlayerID()), DO(p.result.mvpBonus.playerId = p.mate->PlayerID())},
    {"brawl", {"win_x_matches"}, DO(), DO(p.Lose())},
    {"brawl", {"win_in_less_than_n_seconds"}, DO(p.mission->parameters.Set("number", "600")), DO()},
    {"brawl", {"play_x_minutes"}, DO(p.test.Run(31 - Clock::SinceSceneLoaded())), DO()},

    {"chicken", {"steal_x_chickens", "steal_n_chickens_in_one_match"}, DO(p.Carry(p.foe, p.own)), DO(p.Carry(p.own, p.own))},
    {"chicken", {"stun_x_opponents_carrying_chicken", "stun_n_opponents_carrying_chicken_in_one_match"},
     DO(p.HurtBesideChicken(0.5f)), DO(p.HurtBesideChicken(1.5f))},

    {"crown", {"hold_the_crown_for_x_seconds", "hold_the_crown_for_n_seconds_in_one_match"},
     DO(p.Crown(p.mate), p.Crown(p.own), p.test.Run(1.2), p.Crown(p.foe), p.Crown(p.own), p.test.Run(0.9)),
     DO(p.Crown(p.mate), p.test.Run(1.2), p.Crown(p.own), p.Minimise(60), p.Crown(p.foe))},
    {"crown", {"steal_the_crown_x_times", "steal_the_crown_n_times_in_one_match"},
     DO(p.Crown(p.foe), p.Crown(p.own)), DO(p.Crown(p.mate), p.Crown(p.own))},
    {"crown", {"knock_out_x_opponents_while_holding_crown", "knock_out_n_opponents_while_holding_crown_in_one_match"},
     DO(p.Crown(p.own), p.KnockOut(p.own)), DO(p.Crown(p.mate), p.KnockOut(p.own))},
    {"crown", {"deal_x_damage_while_holding_crown", "deal_n_damage_while_holding_crown_in_match"},
     DO(p.Crown(p.own), p.Hurt(p.own)), DO(p.Crown(p.mate), p.Hurt(p.own))},

    {"football", {"score_x_goals_from_your_half_of_the_field", "score_n_goals_from_your_half_of_the_field_in_one_match"},
     DO(p.ScoreFromBeside(p.mate)), DO(p.ScoreFromBeside(p.foe))},
    {"football", {"score_x_crossbar_goals", "score_n_crossbar_goals_in_one_match"},
     DO(FootballModeEvents::OnBallHitCrossbar->Raise(nullptr, nullptr), p.Score(p.own)), DO(p.Score(p.own))},
    {"football", {"stay_as_goalkeeper_x_seconds", "stay_as_goalkeeper_n_seconds_in_one_match"}, DO(p.KeepGoal(p.own)), DO(p.KeepGoal(p.mate))},
    {"football", {"save_x_goals", "save_n_goals_in_one_match"},
     DO(p.Ball(FootballEventType::GoalInterception, p.own)), DO(p.Ball(FootballEventType::GoalInterception, p.mate))},
    {"football", {"pass_the_ball_x_times", "pass_the_ball_n_times_in_one_match"}, DO(p.Pass(p.mate)), DO(p.Pass(p.foe))},
    {"football", {"assist_x_goals", "assist_n_goals_in_one_match"}, DO(p.Pass(p.mate), p.TakeBotsPlace(p.foe), p.Score(p.mate)),
     DO(p.Pass(p.mate), p.Score(p.foe))},
};
#undef DO
// clang-format on

struct TrackerTest : MenuTest, testing::WithParamInterface<std::string_view> {
  void SetUp() override {
    Enter();
    Await([] { return !Day().collection->missions.IsEmpty(); });
    ClaimRoadUpTo(50);
    // The deeds about places and distances depend on the arena, so a fixed one is asked for.
    MatchHost::Inst()->preferredArenas = {"Rooftop"};
    MatchHost::Inst()->StartMatch(GetParam());
    Await(
        [] { return ModeManagerBase::HasInstance() && ModeManagerBase::Inst()->MatchStatus() == MatchStatus::Active; });
    // Bots that fought or scored would raise the same events as the deeds and spoil the counts.
    for (AI_Controller& bot : *AI_Controller::Spawned) bot.SetEnabled(false);
    Run(7);  // the introductions
  }
  static MissionContainer& Day() { return *MissionManager::Inst()->Containers[MissionContainer::DAILY_MISSIONS]; }

  // Returns the progress that one deed brings to a fresh mission, match result included. The order
  // matters: scores are cleared before the mission exists, so the clearing is not counted, and the
  // result is raised after the deed, which may still turn the win into a defeat or name the MVP.
  int ProgressAfter(std::string_view key, void (*deed)(Play&)) {
    Play play{*this, PlayerData::FindById(LocalPlayerInfo::PlayerID())};
    for (PlayerData& record : *PlayerData::Created) {
      record.SetScore(0);
      // Each further foe pushes the previous one into otherFoe: of A and B, foe becomes B and
      // otherFoe A. With a single opponent otherFoe stays null.
      if (record.TeamID() != play.own->TeamID())
        play.otherFoe = std::exchange(play.foe, &record);
      else if (&record != play.own.Get())
        play.mate = &record;
    }
    play.result.winnerId = play.own->TeamID();
    // A new id keeps the mission from being taken for the one before. The target of 100 is far
    // above the one step expected, so a surplus step is not hidden by the mission being finished.
    play.mission = Shared<tessel::Mission>::Make(tessel::Mission{.id = ++m_Missions, .tracker = key, .target = 100});
    // The threshold for the keys with an n, low enough for one deed to reach it.
    // win_in_less_than_n_seconds sets 600 in its deed, since the match has already lasted longer
    // than a second.
    play.mission->parameters.Set("number", "1");
    Day().collection->missions = {play.mission};
    // The list was replaced directly, so the change has to be announced for the trackers to follow
    // the new mission.
    Day().RaiseOnUpdated();
    deed(play);
    GameEvents::OnMatchResultReceived->Raise(&play.result);
    // A team left standing would turn the next deed into a match played in a team.
    Session().Teams->Current = nullptr;
    return play.mission->progress;
  }
  int m_Missions = 0;
};

TEST_P(TrackerTest, EachCountsItsOwnDeedAlone) {
  for (const Row& row : kRows) {
    if (row.mode != GetParam()) continue;
    for (std::string_view key : row.keys) {
      // The deed without effect goes first, because some deeds leave traces: the top hat for
      // play_x_matches_wearing_skin is not taken off again, and play_x_minutes lets the clock run
      // on.
      EXPECT_EQ(ProgressAfter(key, row.mustNot), 0) << key;
      EXPECT_EQ(ProgressAfter(key, row.counts), 1) << key;
    }
  }
}
// A suite for each mode, so that its match is started once and serves all rows of the mode.
INSTANTIATE_TEST_SUITE_P(Brawl, TrackerTest, testing::Values("brawl"));
INSTANTIATE_TEST_SUITE_P(Chicken, TrackerTest, testing::Values("chicken"));
INSTANTIATE_TEST_SUITE_P(Crown, TrackerTest, testing::Values("crown"));
INSTANTIATE_TEST_SUITE_P(Football, TrackerTest, testing::Values("football"));

// Needs no match, as it compares keys only; it fails for a tracker that is added to the factories
// without a row in kRows.
TEST(TrackerTableTest, NoKeyIsWithoutItsRow) {
  for (const MissionTrackTable::Row& tracker : MissionTrackTable::Factories)
    EXPECT_TRUE(std::ranges::any_of(kRows, [&](const Row& row) { return std::ranges::count(row.keys, tracker.key); }))
        << tracker.key;
}

}  // namespace
}  // namespace game

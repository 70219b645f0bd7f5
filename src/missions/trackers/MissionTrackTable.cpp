/*
 * Turns the tracker key of a mission into a live tracker object. A constant table pairs each key
 * with a stateless factory, one per tracker class, and Create walks it until a key matches. The
 * factory then builds the tracker and initialises it with the key and the mission, so callers get
 * back one that is ready for use. An unknown key ends in an error line and an empty result.
 */
#include "missions/trackers/MissionTrackTable.h"

#include "engine/base/Log.h"
#include "missions/MissionExtensions.h"
#include "missions/trackers/FightTrackers.h"
#include "missions/trackers/MenuTrackers.h"
#include "missions/trackers/ModeTrackers.h"
#include "missions/trackers/ResultTrackers.h"

namespace game {
namespace {

// Carries no data, so one constant instance per tracker class can serve every mission, and Create
// can be const.
template <class T>
struct MissionTrackerFactory : IMissionTrackerFactory {
  // Makes a new tracker on each call; two missions with the same key therefore never share
  // progress through this factory.
  Shared<ITrackMission> Create(const Text& type, const Shared<tessel::Mission>& mission) const override {
    // The cast comes before the shared_ptr takes ownership, so the object is later deleted as an
    // ITrackMission. That is sound only while ITrackMission has a virtual destructor.
    Shared<ITrackMission> tracker(std::shared_ptr<ITrackMission>(static_cast<ITrackMission*>(new T)));
    // Init comes after construction has ended, so virtual calls made from it reach the overrides
    // of T; from a base constructor they would not. The tracker is already owned here, so an
    // exception would still free it.
    tracker->Init(type, mission);
    return tracker;
  }
};
// One constant object per T with static storage. The rows keep references to these objects, so
// they have to live as long as the table does; a temporary factory would leave a row dangling.
template <class T>
constexpr MissionTrackerFactory<T> kOf{};

// A new tracker needs a row here, or Create can't find it. Keys have to be unique, because the
// first match wins and a later duplicate would never be reached. With unique keys the order of the
// rows has no effect on the result. For example, "open_x_chests" leads to kOf<TrackOpenXChests>,
// whose Create makes a TrackOpenXChests.
constexpr MissionTrackTable::Row kRows[] = {
    {"add_x_friends", kOf<TrackAddXFriends>},
    {"invite_x_friends", kOf<TrackInviteXFriends>},
    {"pick_up_x_stars", kOf<TrackPickUpXStars>},
    {"pick_up_n_stars_in_one_match", kOf<TrackPickUpNStarsInOneMatch>},
    {"steal_x_chickens", kOf<TrackStealXChickens>},
    {"steal_n_chickens_in_one_match", kOf<TrackStealNChickensInOneMatch>},
    {"stun_x_opponents_carrying_chicken", kOf<TrackStunXOpponentsCarryingChicken>},
    {"stun_n_opponents_carrying_chicken_in_one_match", kOf<TrackStunNOpponentsCarryingChickenInOneMatch>},
    {"deal_x_damage", kOf<TrackDealXDamage>},
    {"deal_n_damage_in_one_match", kOf<TrackDealNDamageInOneMatch>},
    {"deal_crit_damage_x_times", kOf<TrackDealCritDamageXTimes>},
    {"deal_crit_damage_n_times_in_one_match", kOf<TrackDealCritDamageNTimesInOneMatch>},
    {"heal_x_hitpoints", kOf<TrackHealXHitpoints>},
    {"heal_n_hitpoints_in_match", kOf<TrackHealNHitpointsInMatch>},
    {"kill_x_opponents", kOf<TrackKillXOpponents>},
    {"kill_n_opponents_in_one_match", kOf<TrackKillNOpponentsInOneMatch>},
    {"knock_out_x_opponents", kOf<TrackKnockOutXOpponents>},
    {"knock_out_n_opponents_in_one_match", kOf<TrackKnockOutNOpponentsInOneMatch>},
    {"knock_out_x_opponents_using_ability", kOf<TrackKnockOutXOpponentsUsingAbility>},
    {"knock_out_n_opponents_in_match_using_ability", kOf<TrackKnockOutNOpponentsInMatchUsingAbility>},
    {"revive_x_teammates", kOf<TrackReviveXTeammates>},
    {"revive_n_teammates_in_one_match", kOf<TrackReviveNTeammatesInOneMatch>},
    {"throw_object_at_two_opponents", kOf<TrackThrowObjectAtTwoOpponents>},
    {"hold_the_crown_for_x_seconds", kOf<TrackHoldTheCrownForXSeconds>},
    {"hold_the_crown_for_n_seconds_in_one_match", kOf<TrackHoldTheCrownForNSecondsInOneMatch>},
    {"steal_the_crown_x_times", kOf<TrackStealTheCrownXTimes>},
    {"steal_the_crown_n_times_in_one_match", kOf<TrackStealTheCrownNTimesInOneMatch>},
    {"knock_out_x_opponents_while_holding_crown", kOf<TrackKnockOutXOpponentsWhileHoldingCrown>},
    {"knock_out_n_opponents_while_holding_crown_in_one_match", kOf<TrackKnockOutNOpponentsWhileHoldingCrownInOneMatch>},
    {"deal_x_damage_while_holding_crown", kOf<TrackDealXDamageWhileHoldingCrown>},
    {"deal_n_damage_while_holding_crown_in_match", kOf<TrackDealNDamageWhileHoldingCrownInMatch>},
    {"upgrade_hero", kOf<TrackUpgradeHero>},
    {"claim_leaderboard_reward", kOf<TrackClaimLeaderboardReward>},
    {"open_x_chests", kOf<TrackOpenXChests>},
    {"score_x_goals_from_your_half_of_the_field", kOf<TrackScoreXGoalsFromYourHalfOfTheField>},
    {"score_n_goals_from_your_half_of_the_field_in_one_match", kOf<TrackScoreNGoalsFromYourHalfOfTheFieldInOneMatch>},
    {"score_x_crossbar_goals", kOf<TrackScoreXCrossbarGoals>},
    {"score_n_crossbar_goals_in_one_match", kOf<TrackScoreNCrossbarGoalsInOneMatch>},
    {"stay_as_goalkeeper_x_seconds", kOf<TrackStayAsGoalkeeperXSeconds>},
    {"stay_as_goalkeeper_n_seconds_in_one_match", kOf<TrackStayAsGoalkeeperNSecondsInOneMatch>},
    {"save_x_goals", kOf<TrackSaveXGoals>},
    {"save_n_goals_in_one_match", kOf<TrackSaveNGoalsInOneMatch>},
    {"pass_the_ball_x_times", kOf<TrackPassTheBallXTimes>},
    {"pass_the_ball_n_times_in_one_match", kOf<TrackPassTheBallNTimesInOneMatch>},
    {"assist_x_goals", kOf<TrackAssistXGoals>},
    {"assist_n_goals_in_one_match", kOf<TrackAssistNGoalsInOneMatch>},
    {"use_gameplay_emotes_x_times", kOf<TrackUseGameplayEmotesXTimes>},
    {"score_x_points", kOf<TrackScoreXPoints>},
    {"score_n_points_in_one_match", kOf<TrackScoreNPointsInOneMatch>},
    {"score_the_last_point", kOf<TrackScoreTheLastPoint>},
    {"support_message", kOf<TrackSupportMessage>},
    {"send_team_message", kOf<TrackSendTeamMessage>},
    {"play_x_matches", kOf<TrackPlayXMatches>},
    {"play_x_matches_in_team", kOf<TrackPlayXMatchesInTeam>},
    {"play_x_matches_wearing_skin", kOf<TrackPlayXMatchesWearingSkin>},
    {"mvp_in_x_matches", kOf<TrackMVPInXMatches>},
    {"play_x_minutes", kOf<TrackPlayXMinutes>},
    {"claim_free_daily_item", kOf<TrackClaimFreeDailyItem>},
    {"purchase_anything", kOf<TrackPurchaseAnything>},
    {"purchase_chests", kOf<TrackPurchaseChests>},
    {"purchase_daily_items", kOf<TrackPurchaseDailyItems>},
    {"win_x_matches", kOf<TrackWinXMatches>},
    {"win_without_getting_ko", kOf<TrackWinWithoutGettingKO>},
    {"win_without_ko_someone", kOf<TrackWinWithoutKOSomeone>},
    {"win_without_dying", kOf<TrackWinWithoutDying>},
    {"win_without_killing", kOf<TrackWinWithoutKilling>},
    {"win_without_scoring", kOf<TrackWinWithoutScoring>},
    {"win_without_dealing_damage", kOf<TrackWinWithoutDealingDamage>},
    {"win_without_taking_damage", kOf<TrackWinWithoutTakingDamage>},
    {"win_in_less_than_n_seconds", kOf<TrackWinInLessThanNSeconds>},
    {"win_with_more_than_n_score", kOf<TrackWinWithMoreThanNScore>},
    {"win_with_opponents_having_zero_score", kOf<TrackWinWithOpponentsHavingZeroScore>},
    {"make_comeback_while_losing_n_points", kOf<TrackMakeComebackWhileLosingNPoints>},
};

}  // namespace

// Only a view of kRows, with no copy made. Both are constant-initialised, so the table can already
// be read while other static objects are being constructed.
const std::span<const MissionTrackTable::Row> MissionTrackTable::Factories = kRows;

// The mission must not be null, since it is dereferenced before the lookup starts.
Shared<ITrackMission> MissionTrackTable::Create(const Text& tracker, const Shared<tessel::Mission>& mission) {
  // A finished mission is reported but not refused: the lookup goes on and a tracker is still
  // made.
  if (MissionExtensions::IsFinished(*mission)) Log::Error("Mission is Finished " + mission->tracker);
  // A linear search is enough for a table of this size. The comparison is with the whole key, so
  // "steal_x_chickens" can't be taken for "steal_n_chickens_in_one_match".
  for (const Row& row : Factories)
    if (tracker == row.key) return row.factory.Create(tracker, mission);
  Log::Error("Mission Tracker Factory of type (" + tracker + ") is not defined");
  // Callers have to check for this empty pointer, because a key without a row is not treated as
  // fatal.
  return {};
}

}  // namespace game

/*
 * Listens to the events of the single game modes and turns those that qualify into progress. Each
 * OnInit runs its base's first and then subscribes a handler; the handler filters by player, team,
 * mode or distance. What passes raises current or, for the timed trackers, starts and stops a
 * stopwatch. Where a step consists of two events, the first leaves a time or an object in a field
 * and the second is tested against it within a window of seconds.
 */
#include "missions/trackers/ModeTrackers.h"

#include "engine/base/Log.h"
#include "engine/world/Clock.h"
#include "match/hero/Hero.h"
#include "match/hero/rig/HeroRig.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "match/players/Teams.h"
#include "match/rules/ModeManagerBase.h"
#include "match/rules/modes/brawl/BrawlModeEvents.h"
#include "match/rules/modes/brawl/BrawlPointObject.h"
#include "match/rules/modes/chicken/ChickenArenaBase.h"
#include "match/rules/modes/chicken/ChickenModeEvents.h"
#include "match/rules/modes/chicken/ChickenObject.h"
#include "match/rules/modes/crown/CrownModeEvents.h"
#include "match/rules/modes/crown/CrownObject.h"
#include "match/rules/modes/football/FootballModeEvents.h"
#include "match/rules/modes/football/Goalpost.h"
#include "online/records/GameModeSettings.h"

namespace game {
namespace {

// False when there is no mode manager, so handlers may ask this at any time.
bool IsPlaying(GameplayMode mode) {
  return ModeManagerBase::HasInstance() && ModeManagerBase::Inst()->Settings()->mode == mode;
}

// The pointer is borrowed from the hero and is used only within the handler that asked. The
// callers take null as a place they can't measure and count nothing.
const HeroRig* RigOf(const Ref<PlayerData>& player) {  // null while he has no hero
  return player && player->HasCharacter() ? player->Character()->Hero()->Syncher()->RenderRig.get() : nullptr;
}

// Squared to save the root, so limits have to be squared as well before they are compared with it.
float SqrDistance(const Ref<Transform>& bone, Vector3 place) { return LengthSquared(bone->Position() - place); }

bool HoldsCrown(const Ref<PlayerData>& player) {
  return IsPlaying(GameplayMode::Crown) && CrownObject::IsWornBy(player);
}

// Leaves out the local player himself, who is on the same team; otherwise collecting his own pass
// or scoring himself would count as a teammate's deed.
bool IsTeammate(const PlayerData& player) {
  return !player.IsControlledLocally() && player.TeamID() == Teams::LocalTeam();
}

}  // namespace

// ---- Brawl

void TrackPickUpXStars::OnInit() {
  TrackMatchProgress::OnInit();
  BrawlModeEvents::OnPointActivityChanged->Add(this, &TrackPickUpXStars::OnPointActivityChanged);
}

void TrackPickUpXStars::OnPointActivityChanged(BrawlPointObject* point) {
  constexpr float kReach = 1.5f;
  const HeroRig* rig = RigOf(LocalRecord());
  // The event names no player, so nearness is what links the star to the hero. The limit is 1.5
  // squared, 2.25: a pelvis 1.2 away gives 1.44 and counts, one 1.6 away gives 2.56 and doesn't.
  if (rig && SqrDistance(rig->pelvis, point->WorldPosition()) <= kReach * kReach) ++current;
}

// ---- Chickens

void TrackStealXChickens::OnInit() {
  TrackMatchProgress::OnInit();
  ChickenModeEvents::OnChickenLeftBase->Add(this, &TrackStealXChickens::OnChickenLeftBase);
  ChickenModeEvents::OnChickenEnteredBase->Add(this, &TrackStealXChickens::OnChickenEnteredBase);
}

void TrackStealXChickens::OnChickenLeftBase(Player player, const Ref<ChickenObject>& chicken,
                                            const Ref<ChickenArenaBase>& pen) {
  // A chicken taken out of one's own pen is no theft and leaves an earlier theft on record.
  if (!IsLocal(player) || !pen || pen->ownerId == player->TeamID()) return;
  // Holds one theft at a time: taking a second chicken before the first is home forgets the first.
  lastStolenChicken = chicken;
  lastStealTimestamp = ModeManagerBase::PlayTime();
}

void TrackStealXChickens::OnChickenEnteredBase(Player player, const Ref<ChickenObject>& chicken,
                                               const Ref<ChickenArenaBase>& pen) {
  constexpr double kWindow = 20;
  if (!IsLocal(player) || !pen || pen->ownerId != player->TeamID()) return;
  // The null test matters, since lastStolenChicken is null too when no theft is open and the two
  // would compare equal. A chicken stolen at 100 counts if it is home at 115, but no longer at
  // 120.
  if (!chicken || chicken != lastStolenChicken || ModeManagerBase::PlayTime() - lastStealTimestamp >= kWindow) return;
  ++current;
  // Closes the theft, so the same chicken can't count again by leaving the pen and coming back.
  lastStolenChicken = nullptr;
}

void TrackStunXOpponentsCarryingChicken::OnInit() {
  TrackMatchProgress::OnInit();
  ModeEventsBase::OnLocalPlayerTookDamage->Add(this, &TrackStunXOpponentsCarryingChicken::OnLocalPlayerTookDamage);
}

void TrackStunXOpponentsCarryingChicken::OnLocalPlayerTookDamage(const Hit& hit) {
  const HeroRig* rig = RigOf(hit.victim);
  if (!rig) return;
  // Carrying is inferred from distance: a chicken less than 1 from the victim's left hand is taken
  // as carried. The return after the first match keeps one hit from counting twice when several
  // chickens are close.
  for (ChickenObject& chicken : *ChickenObject::Spawned)
    if (SqrDistance(rig->leftHand, chicken.GetTransform()->Position()) < 1) {
      ++current;
      return;
    }
}

// ---- The crown

void TrackHoldTheCrownForXSeconds::OnInit() {
  TrackMatchProgressXSeconds::OnInit();
  CrownModeEvents::OnCrownOwnerChanged->Add(this, &TrackHoldTheCrownForXSeconds::OnCrownOwnerChanged);
}

// Any change that gives the crown to someone else stops the watch, whether or not it was running.
void TrackHoldTheCrownForXSeconds::OnCrownOwnerChanged(Player owner, Player previous, CrownObject* crown) {
  if (IsLocal(owner))
    StartStopwatch();
  else
    StopStopwatch(true);
}

void TrackStealTheCrownXTimes::OnInit() {
  TrackMatchProgress::OnInit();
  CrownModeEvents::OnCrownOwnerChanged->Add(this, &TrackStealTheCrownXTimes::OnCrownOwnerChanged);
}

void TrackStealTheCrownXTimes::OnCrownOwnerChanged(Player owner, Player previous, CrownObject* crown) {
  constexpr double kWindow = 5;  // game time
  // A crown without a previous owner, or one passed on within the team, is not stolen.
  if (!IsLocal(owner) || !previous || previous->TeamID() == owner->TeamID()) return;
  // Measured on Clock, unlike the other windows here, which use PlayTime. The limit is included:
  // lost at 40 and taken at 45 still counts.
  if (Clock::Now() - crown->prevOwnerLostTime <= kWindow) ++current;
}

void TrackKnockOutXOpponentsWhileHoldingCrown::OnInit() {
  TrackMatchProgress::OnInit();
  ModeEventsBase::OnPlayerKnockedOut->Add(this, &TrackKnockOutXOpponentsWhileHoldingCrown::OnPlayerKnockedOut);
}

void TrackKnockOutXOpponentsWhileHoldingCrown::OnPlayerKnockedOut(const Hit& hit) {
  if (IsLocal(hit.attacker) && HoldsCrown(hit.attacker)) ++current;
}

void TrackDealXDamageWhileHoldingCrown::OnInit() {
  TrackMatchProgress::OnInit();
  ModeEventsBase::OnLocalPlayerTookDamage->Add(this, &TrackDealXDamageWhileHoldingCrown::OnLocalPlayerTookDamage);
}

void TrackDealXDamageWhileHoldingCrown::OnLocalPlayerTookDamage(const Hit& hit) {
  // Grows by the damage rather than by one, so hits of 30 and 45 add 75.
  if (HoldsCrown(hit.attacker)) current += hit.amount;
}

// ---- Football

void TrackScoreXGoalsFromYourHalfOfTheField::OnInit() {
  TrackMatchProgress::OnInit();
  ModeEventsBase::OnPlayerScoreChange->Add(this, &TrackScoreXGoalsFromYourHalfOfTheField::OnPlayerScoreChange);
}

void TrackScoreXGoalsFromYourHalfOfTheField::OnPlayerScoreChange(PlayerData* player, float score, float oldScore) {
  if (!IsPlaying(GameplayMode::Football) || ModeManagerBase::Inst()->MatchStatus() != MatchStatus::Active) return;
  // Drops scores at or near zero, as after a reset, and changes that bring no gain.
  if (!IsLocal(player) || score < 0.01f || score <= oldScore) return;
  Ref<Goalpost> own = Goalpost::Find(player->TeamID()), other = Goalpost::FindOpposer(player->TeamID());
  if (!own || !other) return Log::Error("Unable to find goalposts");
  const HeroRig* rig = RigOf(player);
  // The half is judged by the nearer goalpost, not by a line on the field. At 10 from his own and
  // 30 from the other, 100 is below 900 and the goal counts; at equal distance it doesn't.
  if (rig && SqrDistance(rig->breast, own->GetTransform()->Position()) <
                 SqrDistance(rig->breast, other->GetTransform()->Position()))
    ++current;
}

void TrackScoreXCrossbarGoals::OnInit() {
  TrackMatchProgress::OnInit();
  // Takes whatever arguments the event has, as only the moment of the hit matters. It doesn't ask
  // who hit the bar.
  FootballModeEvents::OnBallHitCrossbar->Add(
      this, [this](const auto&...) { lastCrossbarHitTime = ModeManagerBase::PlayTime(); });
  ModeEventsBase::OnPlayerScoreChange->Add(this, &TrackScoreXCrossbarGoals::OnPlayerScoreChange);
}

void TrackScoreXCrossbarGoals::OnPlayerScoreChange(PlayerData* player, float score, float oldScore) {
  constexpr double kWindow = 1;
  if (!IsPlaying(GameplayMode::Football) || !IsLocal(player) || score <= oldScore) return;
  // A hit at 60 followed by the player's goal at 60.8 counts; a goal at 61 comes too late.
  if (ModeManagerBase::PlayTime() - lastCrossbarHitTime < kWindow) ++current;
}

void TrackStayAsGoalkeeperXSeconds::OnInit() {
  TrackMatchProgressXSeconds::OnInit();
  FootballModeEvents::OnGoalkeeperChanged->Add(this, &TrackStayAsGoalkeeperXSeconds::OnGoalkeeperChanged);
}

void TrackStayAsGoalkeeperXSeconds::OnGoalkeeperChanged(int teamId, Player previous, Player keeper) {
  Ref<PlayerData> own = LocalRecord();
  // A change of keeper on the other team must not stop the watch.
  if (!own || own->TeamID() != teamId) return;
  if (keeper == own)
    StartStopwatch();
  else
    StopStopwatch(true);
}

void TrackSaveXGoals::OnInit() {
  TrackMatchProgress::OnInit();
  FootballModeEvents::OnFootbalEvent->Add(this, &TrackSaveXGoals::OnFootbalEvent);
}

void TrackSaveXGoals::OnFootbalEvent(FootballEventType type, Player player) {
  if (type == FootballEventType::GoalInterception && IsLocal(player)) ++current;
}

void TrackAfterShot::OnInit() {
  TrackMatchProgress::OnInit();
  FootballModeEvents::OnFootbalEvent->Add(this, &TrackAfterShot::OnFootbalEvent);
}

void TrackAfterShot::OnFootbalEvent(FootballEventType type, Player player) {
  bool isShot = type == FootballEventType::Shoot || type == FootballEventType::Strike;
  if (isShot && IsLocal(player)) lastShootTimestamp = ModeManagerBase::PlayTime();
}

// Ends the pending shot whether or not it counted, so one shot yields at most one step. With a
// window of 4, a shot at 30 that a teammate receives at 33 counts; a second teammate who gets the
// ball at 33.5 brings nothing more.
void TrackAfterShot::SettleShot(bool counts, double withinSeconds) {
  if (counts && ModeManagerBase::PlayTime() - lastShootTimestamp < withinSeconds) ++current;
  lastShootTimestamp = kLongAgo;
}

void TrackPassTheBallXTimes::OnInit() {
  TrackAfterShot::OnInit();
  FootballModeEvents::OnBallOwnerChanged->Add(this, &TrackPassTheBallXTimes::OnBallOwnerChanged);
}

void TrackPassTheBallXTimes::OnBallOwnerChanged(Player previous, Player owner) {
  constexpr double kWindow = 4;
  // A ball with no owner leaves the shot pending, since it may still be on its way. An opponent or
  // the player himself getting it ends the shot without a step.
  if (owner) SettleShot(IsTeammate(*owner), kWindow);
}

void TrackAssistXGoals::OnInit() {
  TrackAfterShot::OnInit();
  ModeEventsBase::OnPlayerScoreChange->Add(this, &TrackAssistXGoals::OnPlayerScoreChange);
}

void TrackAssistXGoals::OnPlayerScoreChange(PlayerData* player, float score, float oldScore) {
  constexpr double kWindow = 10;
  if (HasWonNothing(score, oldScore)) return;
  // A goal by an opponent or by the player himself also uses up the shot, so a teammate's later
  // goal can't be credited to it.
  SettleShot(IsPlaying(GameplayMode::Football) && score > oldScore && IsTeammate(*player), kWindow);
}

}  // namespace game

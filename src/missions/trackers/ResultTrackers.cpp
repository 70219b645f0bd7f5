/*
 * Decides, when a match result arrives, whether the match advances its mission. Simple trackers
 * test the result and the local player's record on the spot. Others gather evidence during play,
 * such as the last scorer, the largest deficit or a forbidden deed, and read it when the result
 * comes. The "without" family starts each match as valid, lets its handlers spoil that, and passes
 * a result on to TrackWinXMatches only if nothing did.
 */
#include "missions/trackers/ResultTrackers.h"

#include "engine/world/Clock.h"
#include "foundation/math/MathX.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/PlayerData.h"
#include "match/players/Teams.h"
#include "match/rules/MatchResult.h"
#include "match/rules/ModeManagerBase.h"
#include "match/session/GameServerConnector.h"
#include "online/records/GameModeSettings.h"

namespace game {
namespace {

// True only if the local player has a record. Callers rely on this and use LocalRecord() without a
// check once HasWon has passed, so the order of their conditions matters.
bool HasWon(const MatchResultMessage* result) {
  Ref<PlayerData> record = TrackPlayMatches::LocalRecord();
  return record && GameplayUtility::IsWinner(*result, *record);
}

// How far the player is behind the best single score: with 3 against a best of 7 it gives 4.
float DeficitAlone(const PlayerData& own) {
  float best = 0;
  for (PlayerData& record : *PlayerData::Created) best = std::max(best, record.Score());
  return best - own.Score();
}

float DeficitOfTeam(uint8_t teamId) {
  float best = 0;
  // Without a team, or with no leading team to compare with, there is no deficit. The call also
  // fills best, which the next line needs.
  if (teamId == Team::UNSET || !Teams::GetHighestScoredTeam(best)) return 0;
  return best - Teams::GetTeam(teamId)->GetTotalScore();
}

}  // namespace

// ---- Playing

void TrackPlayXMatches::OnMatchResultReceived(const MatchResultMessage* result) { AdvanceIf(true); }

void TrackPlayXMatchesInTeam::OnMatchResultReceived(const MatchResultMessage* result) { AdvanceIf(TeamSize() > 1); }

void TrackPlayXMatchesWearingSkin::OnMatchResultReceived(const MatchResultMessage* result) {
  Ref<PlayerData> record = LocalRecord();
  AdvanceIf(record && record->skins.Count() > 0);
}

void TrackMVPInXMatches::OnMatchResultReceived(const MatchResultMessage* result) {
  Ref<PlayerData> record = LocalRecord();
  // The result names the best player by id, so the record is needed for the comparison.
  AdvanceIf(record && record->PlayerID() == result->mvpBonus.playerId);
}

void TrackPlayXMinutes::OnMatchResultReceived(const MatchResultMessage* result) {
  // Counts from the loading of the scene and rounds to whole minutes: 200 seconds are 3.33 and
  // give 3, while 100 are 1.67 and give 2.
  if (MayProgress()) Advance(MathX::RoundToInt(float(Clock::SinceSceneLoaded()) / 60));
}

void TrackScoreTheLastPoint::OnInit() {
  TrackPlayMatches::OnInit();
  ModeEventsBase::OnPlayerScoreChange->Add(this, &TrackScoreTheLastPoint::OnPlayerScoreChange);
}

void TrackScoreTheLastPoint::OnPlayerScoreChange(PlayerData* player, float score, float oldScore) {
  // A falling score doesn't change who scored last. Any later point by someone else takes the flag
  // away from the local player.
  if (score >= oldScore && !HasWonNothing(score, oldScore)) localPlayerScoredTheLastPoint = IsLocal(player);
}

void TrackScoreTheLastPoint::OnMatchResultReceived(const MatchResultMessage* result) {
  AdvanceIf(localPlayerScoredTheLastPoint);
}

// ---- Winning

void TrackWinXMatches::OnMatchResultReceived(const MatchResultMessage* result) { AdvanceIf(HasWon(result)); }

void TrackWinInLessThanNSeconds::OnMatchResultReceived(const MatchResultMessage* result) {
  int most = 0;
  // Without a readable number in the mission nothing advances. The limit is included, so 90
  // seconds meet a limit of 90.
  if (MayProgress() && HasWon(result) && TryGetNumber(most) && float(Clock::SinceSceneLoaded()) <= float(most))
    Advance();
}

void TrackWinWithMoreThanNScore::OnMatchResultReceived(const MatchResultMessage* result) {
  int least = 0;
  // A score equal to the number is enough.
  if (MayProgress() && HasWon(result) && TryGetNumber(least) && LocalRecord()->Score() >= float(least)) Advance();
}

void TrackWinWithOpponentsHavingZeroScore::OnMatchResultReceived(const MatchResultMessage* result) {
  if (!HasWon(result)) return;
  uint8_t ownTeam = LocalRecord()->TeamID();
  // One opponent with a score above zero rules the win out; teammates' scores are not looked at.
  for (PlayerData& record : *PlayerData::Spawned)
    if (record.TeamID() != ownTeam && record.Score() > 0) return;
  AdvanceIf(true);
}

void TrackMakeComebackWhileLosingNPoints::OnInit() {
  TrackPlayMatches::OnInit();
  ModeEventsBase::OnPlayerScoreChange->Add(this, &TrackMakeComebackWhileLosingNPoints::OnPlayerScoreChange);
}

void TrackMakeComebackWhileLosingNPoints::OnPlayerScoreChange(PlayerData* player, float score, float oldScore) {
  Ref<PlayerData> own = LocalRecord();
  if (!own || !ModeManagerBase::HasInstance()) return;
  bool isSolo = ModeManagerBase::Inst()->Settings()->gameplayType == GameplayType::Solo;
  // Runs after every change of score, whoever made it, and keeps the worst moment. Deficits of 1,
  // 3 and 2 leave 3, which meets a mission that asks for 3 but not one that asks for 4.
  disadvantageScore = std::max(disadvantageScore, isSolo ? DeficitAlone(*own) : DeficitOfTeam(own->TeamID()));
}

void TrackMakeComebackWhileLosingNPoints::OnMatchResultReceived(const MatchResultMessage* result) {
  int least = 0;
  if (!MayProgress() || !HasWon(result) || !TryGetNumber(least) || disadvantageScore < float(least)) return;
  disadvantageScore = 0;
  Advance();
}

// ---- Winning without something

void TrackWinWithoutScoring::OnMatchResultReceived(const MatchResultMessage* result) {
  // HasWon comes first, since it vouches for the record read after it.
  AdvanceIf(HasWon(result) && LocalRecord()->Score() < 1);
}

// Practice and matches that he leaves have no result. One to which he comes back goes on.
void TrackWinXMatchesWithout::OnInit() {
  TrackWinXMatches::OnInit();
  ModeEventsBase::OnGameplayModeChanged->Add(this, [this](GameplayMode) {
    // A return to a match in progress must keep what was already spoiled there; any other change
    // of mode starts anew.
    if (!GameServerConnector::HasInstanceCheck() || !GameServerConnector::Inst()->IsBack()) isValid = true;
  });
}

void TrackWinXMatchesWithout::OnMatchResultReceived(const MatchResultMessage* result) {
  // Reads the verdict and sets it back to true in one step, so a spoiled match can't spoil the
  // next one.
  if (std::exchange(isValid, true)) TrackWinXMatches::OnMatchResultReceived(result);
}

void TrackWinWithoutGettingKO::OnInit() {
  TrackWinXMatchesWithout::OnInit();
  ModeEventsBase::OnPlayerKnockedOut->Add(this, &TrackWinWithoutGettingKO::OnPlayerKnockedOut);
}

void TrackWinWithoutGettingKO::OnPlayerKnockedOut(const Hit& hit) {
  // Only marks the match; the verdict falls when the result arrives.
  if (IsLocal(hit.victim)) isValid = false;
}

void TrackWinWithoutKOSomeone::OnPlayerKnockedOut(const Hit& hit) {
  // Looks at the attacker, where the tracker above looks at the victim of the same kind of hit.
  if (IsLocal(hit.attacker)) isValid = false;
}

void TrackWinWithoutDying::OnInit() {
  TrackWinXMatchesWithout::OnInit();
  ModeEventsBase::OnPlayerKilled->Add(this, &TrackWinWithoutDying::OnPlayerKilled);
}

void TrackWinWithoutDying::OnPlayerKilled(const Hit& hit) {
  if (IsLocal(hit.victim)) isValid = false;
}

void TrackWinWithoutKilling::OnPlayerKilled(const Hit& hit) {
  if (IsLocal(hit.attacker)) isValid = false;
}

void TrackWinWithoutDealingDamage::OnInit() {
  TrackWinXMatchesWithout::OnInit();
  ModeEventsBase::OnPlayerTookDamage->Add(this, &TrackWinWithoutDealingDamage::OnPlayerTookDamage);
}

void TrackWinWithoutDealingDamage::OnPlayerTookDamage(const Hit& hit) {
  // Any hit credited to the local player spoils the match, whatever its amount.
  if (IsLocal(hit.attacker)) isValid = false;
}

void TrackWinWithoutTakingDamage::OnPlayerTookDamage(const Hit& hit) {
  if (IsLocal(hit.victim)) isValid = false;
}

}  // namespace game

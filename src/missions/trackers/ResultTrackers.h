/*
 * Counts whole matches that were played or won under some condition. The base class subscribes
 * each tracker to the match result, and the result handler declared here decides whether that
 * match counts. Trackers that need more than the result override OnInit and keep a field between
 * the events of a match and its result. Those for winning without something share one flag in
 * TrackWinXMatchesWithout and come in pairs, where the second class inherits the subscription of
 * the first and replaces only its handler.
 */
#pragma once

#include "missions/trackers/TrackPlayMatches.h"

// The trackers that judge a match as a whole.
namespace game {

// ---- Playing

class TrackPlayXMatches : public TrackPlayMatches {
  // Private, yet still reached: TrackPlayMatches subscribes its own virtual method, and the call
  // is dispatched to this one.
  void OnMatchResultReceived(const MatchResultMessage* result) override;
};

class TrackPlayXMatchesInTeam : public LeadsTo<MissionWays::Screen::Team, TrackPlayMatches> {
  void OnMatchResultReceived(const MatchResultMessage* result) override;
};

class TrackPlayXMatchesWearingSkin : public LeadsTo<MissionWays::Screen::Skins, TrackPlayMatches> {
  void OnMatchResultReceived(const MatchResultMessage* result) override;
};

class TrackMVPInXMatches : public TrackPlayMatches {
  void OnMatchResultReceived(const MatchResultMessage* result) override;
};

// From the loading of the arena on, rounded for each match.
class TrackPlayXMinutes : public TrackPlayMatches {
  void OnMatchResultReceived(const MatchResultMessage* result) override;
};

class TrackScoreTheLastPoint : public TrackPlayMatches {
  void OnInit() override;
  // It overrides nothing in the base, so the base's OnInit doesn't subscribe it.
  void OnPlayerScoreChange(PlayerData* player, float score, float oldScore);
  void OnMatchResultReceived(const MatchResultMessage* result) override;

  // A field, because score changes and the result arrive in separate calls.
  bool localPlayerScoredTheLastPoint = false;
};

// ---- Winning

class TrackWinXMatches : public TrackPlayMatches {
 protected:
  // Protected, since TrackWinXMatchesWithout derives from this class and couldn't call a private
  // one from its own override.
  void OnMatchResultReceived(const MatchResultMessage* result) override;
};

class TrackWinInLessThanNSeconds : public TrackPlayMatches {
  void OnMatchResultReceived(const MatchResultMessage* result) override;
};

// Or with just as many.
class TrackWinWithMoreThanNScore : public TrackPlayMatches {
  void OnMatchResultReceived(const MatchResultMessage* result) override;
};

class TrackWinWithOpponentsHavingZeroScore : public TrackPlayMatches {
  void OnMatchResultReceived(const MatchResultMessage* result) override;
};

class TrackMakeComebackWhileLosingNPoints : public TrackPlayMatches {
  void OnInit() override;
  void OnPlayerScoreChange(PlayerData* player, float score, float oldScore);
  void OnMatchResultReceived(const MatchResultMessage* result) override;

  float disadvantageScore = 0;  // the largest since the last comeback, over all matches
};

// ---- Winning without something

class TrackWinWithoutScoring : public TrackPlayMatches {
  void OnMatchResultReceived(const MatchResultMessage* result) override;
};

class TrackWinXMatchesWithout : public TrackWinXMatches {
 protected:
  void OnInit() override;
  void OnMatchResultReceived(const MatchResultMessage* result) override;

  bool isValid = true;  // it hasn't happened in this match
};

class TrackWinWithoutGettingKO : public TrackWinXMatchesWithout {
  void OnInit() override;
  virtual void OnPlayerKnockedOut(const Hit& hit);
};

class TrackWinWithoutKOSomeone : public TrackWinWithoutGettingKO {
  // OnInit is inherited, so this handler has to keep the signature of the one it replaces.
  void OnPlayerKnockedOut(const Hit& hit) override;
};

class TrackWinWithoutDying : public TrackWinXMatchesWithout {
  void OnInit() override;
  virtual void OnPlayerKilled(const Hit& hit);
};

class TrackWinWithoutKilling : public TrackWinWithoutDying {
  void OnPlayerKilled(const Hit& hit) override;
};

class TrackWinWithoutDealingDamage : public TrackWinXMatchesWithout {
  void OnInit() override;
  virtual void OnPlayerTookDamage(const Hit& hit);
};

class TrackWinWithoutTakingDamage : public TrackWinWithoutDealingDamage {
  void OnPlayerTookDamage(const Hit& hit) override;
};

}  // namespace game

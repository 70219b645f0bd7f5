/*
 * Declares the trackers of damage, healing, kills, knockouts, revivals, scores, throws and emotes.
 * The counting rule for a deed is written once, and the variant for a single match wraps that
 * class in InOneMatch with an empty body. Handlers are virtual, so a derived tracker can change
 * what counts without subscribing anew. The last two derive from TrackMission directly and not
 * from TrackMatchProgress.
 */
#pragma once

#include "missions/trackers/TrackPlayMatches.h"

// The trackers that count what happens in any mode.
namespace game {

class NetworkCharacter;

class TrackDealXDamage : public TrackMatchProgress {
  void OnInit() override;
  virtual void OnLocalPlayerTookDamage(const Hit& hit);
};
class TrackDealNDamageInOneMatch : public InOneMatch<TrackDealXDamage> {};

// OnInit is inherited, and the override takes the place of adding up damage, so a critical hit
// isn't counted both ways.
class TrackDealCritDamageXTimes : public TrackDealXDamage {
  void OnLocalPlayerTookDamage(const Hit& hit) override;
};
class TrackDealCritDamageNTimesInOneMatch : public InOneMatch<TrackDealCritDamageXTimes> {};

class TrackHealXHitpoints : public TrackMatchProgress {
  void OnInit() override;
  virtual void OnHealthChanged(NetworkCharacter* character, uint16_t health, int delta);
};
class TrackHealNHitpointsInMatch : public InOneMatch<TrackHealXHitpoints> {};

class TrackKillXOpponents : public TrackMatchProgress {
  void OnInit() override;
  virtual void OnPlayerKilled(const Hit& hit);
};
class TrackKillNOpponentsInOneMatch : public InOneMatch<TrackKillXOpponents> {};

// Protected, because the tracker for abilities calls this handler by name. The other classes keep
// theirs private, which still lets a derived class override them.
class TrackKnockOutXOpponents : public TrackMatchProgress {
 protected:
  void OnInit() override;
  virtual void OnPlayerKnockedOut(const Hit& hit);
};
class TrackKnockOutNOpponentsInOneMatch : public InOneMatch<TrackKnockOutXOpponents> {};

class TrackKnockOutXOpponentsUsingAbility : public TrackKnockOutXOpponents {
  void OnPlayerKnockedOut(const Hit& hit) override;
};
class TrackKnockOutNOpponentsInMatchUsingAbility : public InOneMatch<TrackKnockOutXOpponentsUsingAbility> {};

class TrackReviveXTeammates : public TrackMatchProgress {
  void OnInit() override;
  virtual void OnTeammateRevived(Hero* reviver, Hero* revived);
};
class TrackReviveNTeammatesInOneMatch : public InOneMatch<TrackReviveXTeammates> {};

// The score with which the match ends.
class TrackScoreXPoints : public TrackMatchProgress {
  // No event is subscribed here, as the score is read only once, from the player's record.
  void OnMatchResultReceived(const MatchResultMessage* result) override;
};
class TrackScoreNPointsInOneMatch : public InOneMatch<TrackScoreXPoints> {};

// ---- These need no result

class TrackThrowObjectAtTwoOpponents : public TrackMission {
  void OnInit() override;
  virtual void OnPlayerTookDamage(const Hit& hit);

  // This value together with a victim id of 0 means that no throw is waiting for its second
  // victim.
  double lastThrowTimestamp = kLongAgo;
  uint32_t lastVictimNetId = 0;
};

class TrackUseGameplayEmotesXTimes : public TrackMission {
  void OnInit() override;
  bool MayProgress() const override;
  virtual void OnPlayerUsedGameplayEmote();
};

}  // namespace game

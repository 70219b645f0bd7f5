/*
 * Declares the trackers for star, chicken, crown and football play. Each class picks its events in
 * OnInit and judges them in a handler, while the counting or timing comes from TrackMatchProgress
 * or TrackMatchProgressXSeconds. The variants for a single match are empty classes made by passing
 * the matching tracker to InOneMatch, so a rule about what counts is written once, in the tracker
 * passed in. Times kept between two events start at kLongAgo, which stands for no event yet.
 */
#pragma once

#include "missions/trackers/TrackPlayMatches.h"

// The trackers that count what happens in one mode.
namespace game {

class BrawlPointObject;
class ChickenArenaBase;
class ChickenObject;
class CrownObject;
// The underlying type has to be the same as in the full definition, or the two declarations
// conflict.
enum class FootballEventType : uint8_t;

// ---- Brawl

// Each that comes or goes beside the hero.
class TrackPickUpXStars : public TrackMatchProgress {
  void OnInit() override;
  void OnPointActivityChanged(BrawlPointObject* point);
};
class TrackPickUpNStarsInOneMatch : public InOneMatch<TrackPickUpXStars> {};

// ---- Chickens

// From another team's pen to one's own.
class TrackStealXChickens : public TrackMatchProgress {
  void OnInit() override;
  void OnChickenLeftBase(Player player, const Ref<ChickenObject>& chicken, const Ref<ChickenArenaBase>& pen);
  void OnChickenEnteredBase(Player player, const Ref<ChickenObject>& chicken, const Ref<ChickenArenaBase>& pen);

  // The last chicken taken from another team's pen. It is cleared once it has counted, and null
  // means that no theft is open.
  Ref<ChickenObject> lastStolenChicken;
  // Read only together with lastStolenChicken, so it needs no reset when that is cleared.
  double lastStealTimestamp = kLongAgo;
};
class TrackStealNChickensInOneMatch : public InOneMatch<TrackStealXChickens> {};

// Works from the victim of a hit: his left hand has to be close to a spawned chicken.
class TrackStunXOpponentsCarryingChicken : public TrackMatchProgress {
  void OnInit() override;
  void OnLocalPlayerTookDamage(const Hit& hit);
};
class TrackStunNOpponentsCarryingChickenInOneMatch : public InOneMatch<TrackStunXOpponentsCarryingChicken> {};

// ---- The crown

class TrackHoldTheCrownForXSeconds : public TrackMatchProgressXSeconds {
  void OnInit() override;
  // Compares only the new owner with the local player; the previous one plays no part.
  void OnCrownOwnerChanged(Player owner, Player previous, CrownObject* crown);
};
class TrackHoldTheCrownForNSecondsInOneMatch : public InOneMatch<TrackHoldTheCrownForXSeconds> {};

// Soon after an opponent has lost it.
class TrackStealTheCrownXTimes : public TrackMatchProgress {
  void OnInit() override;
  void OnCrownOwnerChanged(Player owner, Player previous, CrownObject* crown);
};
class TrackStealTheCrownNTimesInOneMatch : public InOneMatch<TrackStealTheCrownXTimes> {};

class TrackKnockOutXOpponentsWhileHoldingCrown : public TrackMatchProgress {
  void OnInit() override;
  // Subscribed through a member pointer, which still dispatches virtually, so a subclass can
  // change the test without subscribing again.
  virtual void OnPlayerKnockedOut(const Hit& hit);
};
class TrackKnockOutNOpponentsWhileHoldingCrownInOneMatch : public InOneMatch<TrackKnockOutXOpponentsWhileHoldingCrown> {
};

class TrackDealXDamageWhileHoldingCrown : public TrackMatchProgress {
  void OnInit() override;
  virtual void OnLocalPlayerTookDamage(const Hit& hit);
};
class TrackDealNDamageWhileHoldingCrownInMatch : public InOneMatch<TrackDealXDamageWhileHoldingCrown> {};

// ---- Football

// By where the scorer stands when the ball goes in.
class TrackScoreXGoalsFromYourHalfOfTheField : public TrackMatchProgress {
  void OnInit() override;
  void OnPlayerScoreChange(PlayerData* player, float score, float oldScore);
};
class TrackScoreNGoalsFromYourHalfOfTheFieldInOneMatch : public InOneMatch<TrackScoreXGoalsFromYourHalfOfTheField> {};

class TrackScoreXCrossbarGoals : public TrackMatchProgress {
  void OnInit() override;
  void OnPlayerScoreChange(PlayerData* player, float score, float oldScore);

  // Set by any hit on the crossbar and compared with the time of the player's next gain in score.
  double lastCrossbarHitTime = kLongAgo;
};
class TrackScoreNCrossbarGoalsInOneMatch : public InOneMatch<TrackScoreXCrossbarGoals> {};

class TrackStayAsGoalkeeperXSeconds : public TrackMatchProgressXSeconds {
  void OnInit() override;
  void OnGoalkeeperChanged(int teamId, Player previous, Player keeper);
};
class TrackStayAsGoalkeeperNSecondsInOneMatch : public InOneMatch<TrackStayAsGoalkeeperXSeconds> {};

class TrackSaveXGoals : public TrackMatchProgress {
  void OnInit() override;
  void OnFootbalEvent(FootballEventType type, Player player);
};
class TrackSaveNGoalsInOneMatch : public InOneMatch<TrackSaveXGoals> {};

// Counts what follows the player's own shot or strike.
class TrackAfterShot : public TrackMatchProgress {
 protected:
  // Protected rather than private, because the subclasses call it from their own OnInit. One that
  // left it out would never learn of a shot.
  void OnInit() override;
  void OnFootbalEvent(FootballEventType type, Player player);
  // Subclasses call this when an event decides the fate of the shot, passing whether it was the
  // right outcome and how many seconds it may have taken.
  void SettleShot(bool counts, double withinSeconds);

  // Only the newest shot is remembered. It returns to kLongAgo once settled.
  double lastShootTimestamp = kLongAgo;
};

class TrackPassTheBallXTimes : public TrackAfterShot {
  void OnInit() override;
  void OnBallOwnerChanged(Player previous, Player owner);
};
class TrackPassTheBallNTimesInOneMatch : public InOneMatch<TrackPassTheBallXTimes> {};

class TrackAssistXGoals : public TrackAfterShot {
  void OnInit() override;
  void OnPlayerScoreChange(PlayerData* player, float score, float oldScore);
};
class TrackAssistNGoalsInOneMatch : public InOneMatch<TrackAssistXGoals> {};

}  // namespace game

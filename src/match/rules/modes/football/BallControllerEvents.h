#pragma once

#include "match/net/sync/CircularBuffer.h"
#include "match/rules/modes/football/FootballModeEvents.h"

namespace game {

inline constexpr auto kAnyShot =
    FootballEventType(uint8_t(FootballEventType::Shoot) | uint8_t(FootballEventType::Strike));

// Something that was done with the ball. Players go by their controller ids; 0 is nobody.
struct IFootballEventRecord {
  virtual ~IFootballEventRecord() = default;
  virtual FootballEventType Type() const = 0;
  virtual uint8_t ActorId() const = 0;
  double TimeElapsed() const;

  double Timestamp = 0;  // game time
};

template <FootballEventType kType>
struct FootballDeed : IFootballEventRecord {
  explicit FootballDeed(uint8_t controllerId) : controllerId(controllerId) {}
  FootballEventType Type() const override { return kType; }
  uint8_t ActorId() const override { return controllerId; }

  uint8_t controllerId;
};
using FootballShootEvent = FootballDeed<FootballEventType::Shoot>;
using FootballStrikeEvent = FootballDeed<FootballEventType::Strike>;
using FootballGoalInterceptionEvent = FootballDeed<FootballEventType::GoalInterception>;

struct FootballGoalEvent : FootballDeed<FootballEventType::Goal> {
  FootballGoalEvent(uint8_t scorer, uint8_t assist) : FootballDeed(scorer), assistControllerId(assist) {}

  uint8_t assistControllerId;
};

struct FootballPassEvent : IFootballEventRecord {
  FootballPassEvent(uint8_t from, uint8_t to) : fromControllerId(from), toControllerId(to) {}
  FootballEventType Type() const override { return FootballEventType::Pass; }
  uint8_t ActorId() const override { return fromControllerId; }

  uint8_t fromControllerId, toControllerId;
};

// What has happened to the ball lately: from this the host knows who scored, and what was a save.
class BallControllerEvents {
 public:
  static inline PerWorld<Event<BallController*, const IFootballEventRecord*>> OnEvent;

  explicit BallControllerEvents(BallController& controller) : controller(controller) {}

  template <class Record>
  void Add(const Record& record) {
    Append(std::make_shared<Record>(record));
  }
  // The newest of these types, if it is no older than so many seconds; else null.
  const IFootballEventRecord* GetLastEvent(FootballEventType mask, double maxElapsed) const;

 private:
  void Append(std::shared_ptr<IFootballEventRecord> record);

  BallController& controller;
  CircularBuffer<std::shared_ptr<IFootballEventRecord>> History{50};
};

}  // namespace game

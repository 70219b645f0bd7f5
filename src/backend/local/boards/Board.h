#pragma once

#include "backend/local/Rules.h"
#include "foundation/time/Time.h"

namespace game::tessel {

// A board at one of its versions, which follow each other from 1970 on.
struct Board {
  Text type, name;
  int version;

  // 0: the running version; -1: the one before.
  Board(Text boardType, Text boardName, int wanted = 0)
      : type(std::move(boardType)),
        name(std::move(boardName)),
        version(wanted > 0 ? wanted : int(Time::UtcNow() / Duration() + wanted)) {}

  bool IsDaily() const { return type == GD::Leaderboards::TYPE_GLOBAL_DAILY; }
  bool IsWeekly() const { return type == GD::Leaderboards::TYPE_GLOBAL_MVP; }
  bool IsLocal() const { return type == GD::Leaderboards::TYPE_LOCAL; }
  bool IsMain() const { return name == "main"; }
  // Trophies of a day and titles of a week add up; the others tell what a player has.
  bool AddsUp() const { return IsDaily() || IsWeekly(); }
  bool Exists() const;  // the game has such a board

  int64_t EndsUtc() const { return (int64_t(version) + 1) * Duration(); }
  Text Key() const { return type + "/" + name; }
  int Period() const { return AddsUp() ? version : 0; }

 private:
  int64_t Duration() const { return IsWeekly() ? 7 * kDay : kDay; }
};

}  // namespace game::tessel

/*
 * Defines the choices and flags from which the rules of a match are put together, each with a list
 * of its names. The values are written out, and there are two kinds: flags that can be joined in a
 * mask, and plain choices of which one holds at a time. GameModeSettings uses most of them as
 * fields.
 */
#pragma once

#include "engine/base/Names.h"
#include "foundation/core/Flags.h"

namespace game {

// The names, in lower case, are the ids of the modes. Practice stands apart at 99, and HostedModes
// leaves it out.
enum class GameplayMode : uint8_t { Brawl = 0, Chicken = 1, Crown = 2, Race = 3, Football = 4, Practice = 99 };
ENUM_NAMES(GameplayMode, Brawl, Chicken, Crown, Race, Football, Practice)

enum class GameplayType : uint8_t { Team = 0, Solo = 1 };
ENUM_NAMES(GameplayType, Team, Solo)

// Flags from here on, as far as their values are powers of two: masks of them are tested with IsFlagSet.
enum class MatchStatus : uint8_t {
  // No bit at all, so it stands for an empty mask and cannot be found in one by testing bits. The
  // flags begin at 2; bit 1 is not used.
  None = 0,
  Idle = 2,
  WaitingForPlayers = 4,
  Preparation = 8,
  Active = 16,
  Finished = 32,
};
ENUM_NAMES(MatchStatus, None, Idle, WaitingForPlayers, Preparation, Active, Finished)

enum class GameFinishCause : uint8_t { None = 0, MaxDuration = 2, PlayerReachedMaxScore = 4, TeamReachedMaxScore = 16 };
// The values above skip 8, so a mask of all three causes is 2 + 4 + 16 = 22.
ENUM_NAMES(GameFinishCause, None, MaxDuration, PlayerReachedMaxScore, TeamReachedMaxScore)

enum class TargetScoreOptions : uint8_t {
  // The two options do not exclude each other: 6 holds both.
  None = 0,
  MultiplyByTeamMemberCount = 2,
  CountdownWhenTargetScoreIsReached = 4,
};
ENUM_NAMES(TargetScoreOptions, None, MultiplyByTeamMemberCount, CountdownWhenTargetScoreIsReached)

enum class GameplayNotification : int {
  // An empty mask announces nothing; 6 would stand for both PlayerKnockOut and PlayerKilled.
  None = 0,
  PlayerKnockOut = 2,
  PlayerKilled = 4,
  CrownTaken = 8,
  ChickenDelivered = 16,
  FootballScored = 32,
  FootballSave = 64,
};
ENUM_NAMES(GameplayNotification, None, PlayerKnockOut, PlayerKilled, CrownTaken, ChickenDelivered, FootballScored,
           FootballSave)

enum class GameplayTextNotification : int { None = 0, TimerSecondsLeft = 2, LeadingTeamChanged = 4 };
ENUM_NAMES(GameplayTextNotification, None, TimerSecondsLeft, LeadingTeamChanged)

constexpr MatchStatus operator|(MatchStatus a, MatchStatus b) { return MatchStatus(int(a) | int(b)); }

// Plain choices from here on, not to be joined: in HUDScoreStyle, for one, Number and CornerSlider
// (1 and 2) would make 3, which is Slider.
enum class InvalidMatchAction : int { KillServer = 0, SpawnAIsAndStartTheMatch = 1 };
ENUM_NAMES(InvalidMatchAction, KillServer, SpawnAIsAndStartTheMatch)

enum class HeroStatusAction : uint8_t { KnockOut = 0, Kill = 1, None = 2 };
// None is 2 here, not 0, so a zeroed value means KnockOut.
ENUM_NAMES(HeroStatusAction, KnockOut, Kill, None)

enum class HUDScoreStyle : int { None = 0, Number = 1, CornerSlider = 2, Slider = 3 };
ENUM_NAMES(HUDScoreStyle, None, Number, CornerSlider, Slider)

enum class DisplayTimerSettings : int { Hide = 0, Always = 1, OnlyAfterSecondsLeftNotification = 2 };
ENUM_NAMES(DisplayTimerSettings, Hide, Always, OnlyAfterSecondsLeftNotification)

enum class RewardType : uint8_t { Coins = 0, Gems = 1, Keys = 2, Trophies = 3 };
ENUM_NAMES(RewardType, Coins, Gems, Keys, Trophies)

enum class RewardGrade : uint8_t { Loser = 0, Winner = 1, Draw = 2 };
ENUM_NAMES(RewardGrade, Loser, Winner, Draw)

enum class MatchServerAction : uint8_t { KickOutPlayers = 0 };
ENUM_NAMES(MatchServerAction, KickOutPlayers)

enum class PickMethod : int { None = -1, First = 10, Random = 20 };
// None is -1 and the others are 10 and 20, so a zeroed value is none of these.
ENUM_NAMES(PickMethod, None, First, Random)

}  // namespace game

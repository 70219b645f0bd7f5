/*
 * Describes how a match of one mode is played: who can take part, when characters may spawn and
 * act, what ends it and what it pays. It is nearly all data with defaults; the few methods derive
 * the mode's id and its player limits. Which of the player counts apply depends on gameplayType,
 * so code that needs a limit should ask the methods and not read the fields. HostedModes reads a
 * list of these from the title data.
 */
#pragma once

#include "foundation/math/RandomDrop.h"
#include "models/Fresh.h"
#include "models/HeroStats.h"
#include "models/MinMax.h"
#include "online/records/MatchTypes.h"
#include "online/records/SlowMotionSettings.h"
#include "ui/localization/LocalizedKey.h"

namespace game {

struct GameplayReward {
  DESCRIBED(GameplayReward)
  FIELD(type, RewardType) = RewardType::Coins;
  FIELD(amount, int) = 0;
};

// Rewards by outcome. Each outcome has a list, so one can pay several types at once, such as coins
// and trophies.
struct GameplayRewardCollection {
  DESCRIBED(GameplayRewardCollection)
  FIELD(useTrophyMultipliers, bool) = true;
  FIELD(winnerReward, List<GameplayReward>) = Fresh;
  FIELD(loserReward, List<GameplayReward>) = Fresh;
  FIELD(drawReward, List<GameplayReward>) = Fresh;
  FIELD(mvpBonus, List<GameplayReward>) = Fresh;
};

// The rules of one mode. Times are in seconds.
struct GameModeSettings {
  // One step of a table by trophies: a range of values with the trophy count up to which it holds.
  struct TrophyValueRange {
    DESCRIBED(TrophyValueRange)
    FIELD(trophies, int) = 0;  // up to here
    FIELD(value, MinMaxFloat);

    // Has to be spelled out, since the constructor below suppresses the implicit one; the default
    // tables further down use that other one.
    TrophyValueRange() = default;
    TrophyValueRange(int upToTrophies, float min, float max) : trophies(upToTrophies), value{min, max} {}
  };

  // Rarities and weights are paired by position. The weights add up to 100, so Common has 50 of
  // 100 and Legendary 10.
  struct RandomRarityDrop : RandomDrop<Rarity> {
    DESCRIBED(RandomRarityDrop, RandomDrop<Rarity>)
    RandomRarityDrop()
        : RandomDrop({Rarity::Common, Rarity::Rare, Rarity::Epic, Rarity::Legendary}, {50, 25, 15, 10}) {}
  };

  // Adds a switch to the common slow motion settings, so that each occasion can be turned off by
  // itself.
  struct GameplaySlowMotionSettings : SlowMotionSettings {
    DESCRIBED(GameplaySlowMotionSettings, SlowMotionSettings)
    FIELD(enabled, bool) = true;
  };

  // The bits 4, 8 and 16, together 28. Idle and Finished are left out.
  static constexpr MatchStatus kUntilFinished =
      MatchStatus::WaitingForPlayers | MatchStatus::Preparation | MatchStatus::Active;

  DESCRIBED(GameModeSettings)
  FIELD(mode, GameplayMode) = GameplayMode::Brawl;
  FIELD(modeName, LocalizedKey);
  FIELD(tagline, LocalizedKey);
  FIELD(disableLocalGame, bool) = false;
  FIELD(maxWaitDuration, double) = -1;  // none above 0: it waits on
  // Matters only with a maxWaitDuration above 0, which the default is not.
  FIELD(maxWaitTimeElapsedAction, InvalidMatchAction) = InvalidMatchAction::KillServer;
  FIELD(maxPreperationDuration, float) = 30;
  FIELD(initialPlayerScore, float) = 0;
  // Solo takes the two counts of players below, anything else the counts of teams and of players
  // in each.
  FIELD(gameplayType, GameplayType) = GameplayType::Team;
  FIELD(damagableTeammates, bool) = false;
  FIELD(minRequiredTeams, int) = 2;
  FIELD(maxPossibleTeams, int) = 2;
  FIELD(minRequiredPlayersPerTeam, int) = 1;
  FIELD(maxPossiblePlayersPerTeam, int) = 3;
  FIELD(minRequiredPlayers, int) = 2;  // these two where everybody is for himself
  FIELD(maxPossiblePlayers, int) = 6;
  // Beside the default of 6 players at most, this leaves one place for a person.
  FIELD(MaxPossibleAIPlayers, int) = 5;
  // A single step up to 99999 trophies, so one range serves everybody up to there; more steps
  // would tell players apart.
  FIELD(targetDifficultyCoefficients, List<TrophyValueRange>) = {{99999, 0.9f, 1.3f}};
  FIELD(targetWinRates, List<TrophyValueRange>) = {{99999, 1, 1.2f}};
  FIELD(onHitpointsLost, HeroStatusAction) = HeroStatusAction::KnockOut;
  // This mask and the next two start out equal but are separate, so a mode can, for example, stop
  // respawning while characters can still be controlled.
  FIELD(whenCharactersCanBeControlled, MatchStatus) = kUntilFinished;
  FIELD(whenToSpawnCharacters, MatchStatus) = kUntilFinished;
  FIELD(whenToRespawnCharacters, MatchStatus) = kUntilFinished;
  FIELD(respawnDelay, float) = 15;
  FIELD(persistantCharacterEnergy, bool) = true;
  // One drop table for each rarity of the player. All four start with the same weights until the
  // data set them apart.
  FIELD(aiRarityForCommonPlayer, RandomRarityDrop);
  FIELD(aiRarityForRarePlayer, RandomRarityDrop);
  FIELD(aiRarityForEpicPlayer, RandomRarityDrop);
  FIELD(aiRarityForLegendaryPlayer, RandomRarityDrop);
  FIELD(selfRevivePerTap, float) = 0.02f;
  FIELD(selfReviveDuration, float) = 10;
  FIELD(reviveTeammatesFreaquency, float) = 0.15f;
  FIELD(reviveTeammatesDuration, float) = 2;
  // A mask, so causes can be combined: 6 holds MaxDuration (2) and PlayerReachedMaxScore (4).
  FIELD(causesToFinish, GameFinishCause) = GameFinishCause::MaxDuration;
  FIELD(targetScoreOptions, TargetScoreOptions) = TargetScoreOptions::None;
  FIELD(MaxDuration, double) = 300;
  FIELD(MaxPlayerScore, float) = 10;
  FIELD(MaxTeamScore, float) = 10;
  FIELD(TargetScoreCountdown, float) = 12;
  FIELD(rewards, GameplayRewardCollection);
  FIELD(friendlyRewards, GameplayRewardCollection);  // in custom rooms
  FIELD(showNotifications, GameplayNotification) = GameplayNotification::None;
  FIELD(showTextNotifications, GameplayTextNotification) = GameplayTextNotification::None;
  FIELD(hudScoreStyle, HUDScoreStyle) = HUDScoreStyle::CornerSlider;
  FIELD(displayTimer, DisplayTimerSettings) = DisplayTimerSettings::OnlyAfterSecondsLeftNotification;
  FIELD(dsiplayHealthDamagePop, bool) = true;
  FIELD(notifyOnSecondsLeft, int) = 30;
  FIELD(minIntervalBetweenChatMessage, float) = 1.5f;
  FIELD(modeIntroDuration, float) = 2.5f;
  FIELD(teamIntroDuration, float) = 3;
  // Each occasion from here on has settings of its own, so changing one leaves the others as they
  // are.
  FIELD(slowMoTookDamage, GameplaySlowMotionSettings);
  FIELD(slowMoTookPowerDamage, GameplaySlowMotionSettings);
  FIELD(slowMoDamageReceived, GameplaySlowMotionSettings);
  FIELD(slowMoKnockedOut, GameplaySlowMotionSettings);
  FIELD(slowMoKnockedSomeoneOutLocalPlayer, GameplaySlowMotionSettings);
  FIELD(slowMoKnockedSomeoneOutRemotePlayer, GameplaySlowMotionSettings);
  FIELD(slowMoKillLocalPlayer, GameplaySlowMotionSettings);
  FIELD(slowMoKillRemotePlayer, GameplaySlowMotionSettings);
  FIELD(slowMoDie, GameplaySlowMotionSettings);

  Text Id() const { return ModeId(mode); }
  // By default a team match needs 2 teams of 1, which makes 2 players, the same as the solo
  // default.
  int MinRequiredPlayers() const {
    return gameplayType == GameplayType::Solo ? minRequiredPlayers : minRequiredTeams * minRequiredPlayersPerTeam;
  }
  // By default 2 teams of 3 make 6, again the same as for solo. A mode that changes the team
  // counts need not touch the solo ones, which are not read then.
  int MaxPossiblePlayers() const {
    return gameplayType == GameplayType::Solo ? maxPossiblePlayers : maxPossibleTeams * maxPossiblePlayersPerTeam;
  }

  // Built from the enumerator's name, so renaming one changes the id by which HostedModes matches
  // scenes to modes.
  static Text ModeId(GameplayMode mode) { return Text(EnumText(mode)).ToLower(); }  // "brawl"
};

}  // namespace game

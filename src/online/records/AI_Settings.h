#pragma once

#include "foundation/math/RandomValue.h"
#include "models/Fresh.h"
#include "models/MinMax.h"
#include "online/records/MatchTypes.h"

namespace game {

enum class Difficulty : int { Easy = 0, Medium = 1, Hard = 2 };
ENUM_NAMES(Difficulty, Easy, Medium, Hard)

// How a bot plays. Times are in seconds, chances in percent where they are whole numbers, else 0..1.
struct AI_Settings {
  DESCRIBED(AI_Settings)
  FIELD(difficulty, Difficulty) = Difficulty::Easy;
  FIELD(agentTypeId, int) = 1;
  FIELD(agentSpeed, float) = 3.5f;
  FIELD(agentAcceleration, float) = 50;
  FIELD(attackFrequency, RandomValue) = {0.05f, 0.15f};  // from one press to the next
  FIELD(attackChaseMaxTime, RandomValue) = {15, 30};
  FIELD(relocateTimeLimit, float) = 25;  // to reach an object and carry it
  FIELD(relocateLiftUpRetries, int) = 3;
  FIELD(lowHealthPercentage, float) = 0.3f;  // it may run away from here on
  FIELD(runWhenLowOnHealthChance, float) = 0.3f;
  FIELD(highHealthPercentage, float) = 0.8f;  // and comes back
  FIELD(slefReviveSpeed, float) = 0.7f;       // how long each tap is held
  FIELD(reviveTeammateChance, int) = 70;
  FIELD(pickAgressorAsAttackTargetChance, int) = 70;
  FIELD(pickPlayerAsAttackTargetChance, int) = 40;
  FIELD(randomActionChance, int) = 10;
  FIELD(rubberBandingDistance, float) = 30;
  FIELD(rubberBandingTeleportDistance, float) = 60;
  FIELD(emoteDelay, RandomValue) = {40, 180};
  FIELD(positiveActionEmoteChance, int) = 35;
};

struct AI_DifficultySettingsBucket {
  DESCRIBED(AI_DifficultySettingsBucket)
  FIELD(settings, List<Shared<AI_Settings>>) = Fresh;  // one for each difficulty
};

struct AILevelRange {
  DESCRIBED(AILevelRange)
  FIELD(trophies, int) = 0;  // for players with fewer
  FIELD(level, MinMaxInt);
};

struct AI_ModeSettings {
  DESCRIBED(AI_ModeSettings)
  FIELD(Mode, GameplayMode) = GameplayMode::Brawl;
  FIELD(defaultBucketIndex, int) = 0;
  FIELD(difficultyBuckets, List<AI_DifficultySettingsBucket>) = Fresh;  // easiest first
  FIELD(levelSettings, List<AILevelRange>) = Fresh;

  explicit AI_ModeSettings(GameplayMode mode = GameplayMode::Brawl) : Mode(mode) {}

  static Shared<AI_ModeSettings> Find(const List<Shared<AI_ModeSettings>>& all, GameplayMode mode) {
    auto found = all.Find([&](const Shared<AI_ModeSettings>& settings) { return settings && settings->Mode == mode; });
    return found ? *found : nullptr;
  }
};

}  // namespace game

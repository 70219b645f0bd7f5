#pragma once

#include "foundation/math/RandomDrop.h"
#include "models/Fresh.h"
#include "models/TheoreticalItem.h"

namespace game {

namespace tessel {
struct Mission;
}

// The pattern of a mission: what it counts, and for which heroes and modes.
struct MissionGenerator {
  // Of the candidates, or those that the player has unlocked or not.
  enum class SelectionFilter {
    None,
    All,
    AllUnlocked,
    AllLocked,
    Random,
    RandomUnlocked,
    RandomLocked,
    First,
    FirstUnlocked,
    FirstLocked,
  };

  DESCRIBED(MissionGenerator)
  FIELD(dropWeight, float) = 1;
  FIELD(disableReroll, bool) = false;
  FIELD(tracker, Text);
  FIELD(targetValue, int) = 2;
  FIELD(selectHero, SelectionFilter) = SelectionFilter::None;
  FIELD(heroes, List<Text>) = Fresh;  // empty: all there are, as with modes
  FIELD(selectMode, SelectionFilter) = SelectionFilter::None;
  FIELD(modes, List<Text>) = Fresh;
  FIELD(sprite, Text);
  FIELD(video, Text);
  FIELD(descriptionKey, Text);
  FIELD(parameters, Map<Text, Text>) = Fresh;
  FIELD(rewards, List<Shared<TheoreticalItem>>) = Fresh;

  bool TryGenerate(Shared<tessel::Mission>& mission) const;  // not when a filter leaves no hero or no mode

  static bool IsHeroUnlocked(const Text& heroId);
  static bool IsModeUnlocked(const Text& modeId);  // none is, before the player's data have come
};
ENUM_NAMES(MissionGenerator::SelectionFilter, None, All, AllUnlocked, AllLocked, Random, RandomUnlocked, RandomLocked,
           First, FirstUnlocked, FirstLocked)

// What the missions of a day or a week are drawn from.
struct MissionBucket {
  DESCRIBED(MissionBucket)
  FIELD(resetPeriod, int) = 1440;  // minutes
  FIELD(dropCount, RandomIntDrop) = {{5}, {100}};
  FIELD(impossibleDropCount, RandomIntDrop) = {{0, 1, 2}, {25, 50, 25}};
  FIELD(generators, List<Shared<MissionGenerator>>) = Fresh;
  FIELD(impossibleGenerators, List<Shared<MissionGenerator>>) = Fresh;  // need what the player has yet to unlock

  List<Shared<tessel::Mission>> Generate() const;  // each generator once at most; the impossible ones last
  static Shared<tessel::Mission> GenerateSingle(const List<Shared<MissionGenerator>>& generators);  // or absent
};

}  // namespace game

#pragma once

#include "engine/world/Object.h"
#include "models/MinMax.h"

namespace game {

enum class MatchObjective : int {
  EnemiesDominate = -2,
  EnemiesPlayBetter = -1,
  EqualPlay = 0,
  TeammatesPlayBetter = 1,
  TeammatesDominate = 2,
  BothTeamsPlayIntense = 21,
  BothTeamsPlayRelaxed = 26
};
ENUM_NAMES(MatchObjective, EnemiesDominate, EnemiesPlayBetter, EqualPlay, TeammatesPlayBetter, TeammatesDominate,
           BothTeamsPlayIntense, BothTeamsPlayRelaxed)

// By how much a bot's own side should lead. Below that it plays hard, above it easy.
struct MatchObjectiveInfo {
  DESCRIBED(MatchObjectiveInfo)
  FIELD(objective, MatchObjective) = MatchObjective::EqualPlay;
  FIELD(teammateScoreDelta, MinMaxFloat);
  FIELD(enemyScoreDelta, MinMaxFloat);
};

struct MatchTimelineObjective {
  DESCRIBED(MatchTimelineObjective)
  FIELD(objective, MatchObjective) = MatchObjective::EqualPlay;
  FIELD(time, float) = 0;  // when it ends, as the match's progress from 0 to 1
};

// The course that a match should take.
struct MatchScenario {
  DESCRIBED(MatchScenario)
  FIELD(timeline, List<MatchTimelineObjective>) = {{.time = 0}, {.time = 1}};
  int Index = 0;

  bool IncrementObjective(float progress);  // whether another one is in force now
};

// The scenarios to choose from, by how they should end for the player.
class MatchScenarioProvider : public Component {
  DESCRIBED(MatchScenarioProvider, Component)

 public:
  FIELD(objectiveInfos, List<MatchObjectiveInfo>) = {
      {MatchObjective::EnemiesDominate},     {MatchObjective::EnemiesPlayBetter},
      {MatchObjective::EqualPlay},           {MatchObjective::TeammatesPlayBetter},
      {MatchObjective::TeammatesDominate},   {MatchObjective::BothTeamsPlayIntense},
      {MatchObjective::BothTeamsPlayRelaxed}};
  FIELD(lose, List<Shared<MatchScenario>>);
  FIELD(equalPlay, List<Shared<MatchScenario>>);
  FIELD(win, List<Shared<MatchScenario>>);
};

}  // namespace game

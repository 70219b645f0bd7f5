#pragma once

#include "foundation/core/MonoSingleton.h"
#include "match/bots/directors/MatchScenarioProvider.h"
#include "online/records/MatchTypes.h"

namespace game {

class ModeManagerBase;
class Team;

// Steers a match against bots: picks a scenario by how often the player has won lately, and makes each bot easy, medium
// or hard so that the scores follow it. On the host only.
class MatchScenarioManager : public MonoSingleton<MatchScenarioManager> {
  DESCRIBED(MatchScenarioManager, MonoSingleton<MatchScenarioManager>)

 public:
  FIELD(scenarioProvider, Ref<MatchScenarioProvider>);  // for modes whose template has none of its own

  const MatchScenarioProvider& Provider() const;
  MinMaxFloat TargetWinRate() const { return m_TargetWinRate; }
  float WinRate() const { return m_WinRate; }
  const Shared<MatchScenario>& Scenario() const { return scenario; }
  void SetScenario(const Shared<MatchScenario>& value);
  const MatchObjectiveInfo& Objective() const { return m_Objective; }

  void PickMatchScenario();
  void UpdateScenarioObjective(bool onlyIfChanged);
  void UpdateAIDifficulty();

  void OnCreate() override;
  void OnEachFrame() override;

 private:
  void OnGameplayModeChanged(GameplayMode mode);
  void OnMatchStatusChange(MatchStatus status, MatchStatus previous);
  void OnTeamScoreChange(Team* team, float score, float previous);
  const List<Shared<MatchScenario>>& DueScenarios();
  bool IsMatchActive() const;
  float Progress() const;

  Ref<ModeManagerBase> m_Match;  // that it steers
  MinMaxFloat m_TargetWinRate;
  float m_WinRate = 1;
  Shared<MatchScenario> scenario;
  MatchObjectiveInfo m_Objective;
  double m_NextFollowUp = 0;  // game time
};

}  // namespace game

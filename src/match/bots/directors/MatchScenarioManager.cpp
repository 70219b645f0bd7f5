/*
 * Bends the course of a match by setting the difficulty of its bots. A mode change binds the
 * manager to the match and, once the win history is ready, draws a scenario from the provider by
 * how the player's win rate lies to the target band. While the match is active, its progress moves
 * the scenario along its timeline every 3 seconds; the entry in force names an objective, and that
 * gives the score leads wanted for teammates and enemies. Each bot's actual lead is then compared
 * with the wanted one. A score change repeats just this last step.
 */
#include "match/bots/directors/MatchScenarioManager.h"

#include "engine/world/Clock.h"
#include "engine/world/Random.h"
#include "foundation/core/Flags.h"
#include "foundation/core/Tools.h"
#include "match/bots/AI_Controller.h"
#include "match/bots/directors/TargetBand.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/NetworkPlayer.h"
#include "match/players/PlayerData.h"
#include "match/players/Teams.h"
#include "match/rules/ModeManagerBase.h"
#include "match/rules/history/MatchEventsHistory.h"
#include "online/data/FirstSteps.h"

namespace game {

REGISTER(MatchScenarioManager);

using net::NetworkServer;

namespace {

constexpr int kMatchesLookedAt = 15;
constexpr double kFollowUpInterval = 3;  // 180 frames at 60 a second

// A limit of 0 gives 0, so a match without one makes no progress by that measure. 45 of 180 gives
// 0.25, and anything past the limit stays at 1.
float ShareOf(double value, double most) { return most == 0 ? 0 : float(std::clamp(value / most, 0.0, 1.0)); }

// With 2 to 5 wanted, a lead of 1 gives Hard and one of 6 Easy; 2 and 5 themselves are still
// Medium.
Difficulty DifficultyFor(float lead, const MinMaxFloat& wanted) {
  return lead < wanted.min ? Difficulty::Hard : lead > wanted.max ? Difficulty::Easy : Difficulty::Medium;
}

// Each bot's lead is its own score less that of the local player. Where there is no local player,
// the bots are measured against 0.
void SteerAgainstPlayer(const MatchObjectiveInfo& objective) {
  Ref<PlayerData> local = NetworkPlayer::HasLocal() ? (*NetworkPlayer::Local)->Data() : nullptr;
  float score = local ? local->Score() : 0;
  for (AI_Controller& bot : *AI_Controller::Spawned)
    if (bot.player) bot.SetDifficulty(DifficultyFor(bot.player->Score() - score, objective.enemyScoreDelta));
}

// One difference serves both sides with its sign turned: at 7 to 4 for blue, the blue bots lead by
// 3 and the others by -3. Both teams must exist, which UpdateAIDifficulty checks before the call.
void SteerTeams(const MatchObjectiveInfo& objective) {
  float blueLead = Teams::GetTeam(Team::BLUE)->GetTotalScore() - Teams::GetTeam(Team::RED)->GetTotalScore();
  uint8_t localTeam = Teams::LocalTeam();
  for (AI_Controller& bot : *AI_Controller::Spawned) {
    if (!bot.player) continue;
    uint8_t team = bot.player->TeamID();
    // Without a local team nobody is a teammate, and all bots follow the enemy range.
    bool isTeammate = localTeam != Team::UNSET && team == localTeam;
    bot.SetDifficulty(DifficultyFor(team == Team::BLUE ? blueLead : -blueLead,
                                    isTeammate ? objective.teammateScoreDelta : objective.enemyScoreDelta));
  }
}

}  // namespace

void MatchScenarioManager::OnCreate() {
  ModeEventsBase::OnGameplayModeChanged->Add(this, &MatchScenarioManager::OnGameplayModeChanged);
  ModeEventsBase::OnMatchStatusChange->Add(this, &MatchScenarioManager::OnMatchStatusChange);
  ModeEventsBase::OnTeamScoreChange->Add(this, &MatchScenarioManager::OnTeamScoreChange);
  // The history may become ready before or after the mode is set. If before, PickMatchScenario
  // does nothing for want of a match, and OnGameplayModeChanged picks instead.
  MatchEventsHistory::OnReady->Add(this, &MatchScenarioManager::PickMatchScenario);
}

void MatchScenarioManager::OnGameplayModeChanged(GameplayMode) {
  if (!NetworkServer::IsActive()) return Destroy(Ref<Component>(this));
  m_Match = ModeManagerBase::Inst();
  m_TargetWinRate = TargetBand::Default(m_Match->Settings()->targetWinRates);
  // Cleared so that SetScenario takes even the same scenario as a new one and starts it from the
  // beginning; it ignores a value equal to the current one.
  scenario = nullptr;
  m_Objective = {};
  // A headless server need not wait for the history, since DueScenarios does not read it there.
  if (NetworkServer::IsHeadless() || (MatchEventsHistory::HasInstanceCheck() && *MatchEventsHistory::IsReady))
    PickMatchScenario();
}

bool MatchScenarioManager::IsMatchActive() const { return m_Match && m_Match->MatchStatus() == MatchStatus::Active; }

// A provider on the match's own object goes before the shared one, which must be set for modes
// that have none.
const MatchScenarioProvider& MatchScenarioManager::Provider() const {
  Ref<MatchScenarioProvider> own = m_Match ? m_Match->Get<MatchScenarioProvider>() : nullptr;
  return own ? *own : *scenarioProvider;
}

// ---- Which scenario

void MatchScenarioManager::PickMatchScenario() {
  if (m_Match) SetScenario(Tools::RandomElement(DueScenarios()));
}

// With a target of 0.4 to 0.6, a win rate of 0.3 gives the winning scenarios and 0.7 the losing
// ones. In between chance decides: about 30% win, 30% lose and 40% equal play. Players still in
// their first steps get the winning ones whatever their rate, and m_WinRate then keeps its former
// value.
const List<Shared<MatchScenario>>& MatchScenarioManager::DueScenarios() {
  const MatchScenarioProvider& all = Provider();
  if (NetworkServer::IsHeadless()) return all.equalPlay;
  if (FirstSteps::Index != FirstSteps::FTUE_FINISHED_INDEX) return all.win;
  m_WinRate = MatchEventsHistory::GetWinRate(kMatchesLookedAt, m_Match->GameplayMode());
  if (m_WinRate < m_TargetWinRate.min) return all.win;
  if (m_WinRate > m_TargetWinRate.max) return all.lose;
  float draw = Random::Float(0, 1);
  return draw > 0.7f ? all.win : draw < 0.3f ? all.lose : all.equalPlay;
}

// Setting the current scenario again changes nothing, so its place in the timeline is kept. Null
// is stored too, and stops the steering by timeline until another one is set.
void MatchScenarioManager::SetScenario(const Shared<MatchScenario>& value) {
  if (std::exchange(scenario, value) == value || !scenario) return;
  // The object is shared with the provider's list, so Index may still stand where an earlier match
  // left it.
  scenario->Index = 0;
  if (IsMatchActive()) UpdateScenarioObjective(false);
}

void MatchScenarioManager::OnMatchStatusChange(MatchStatus status, MatchStatus) {
  if (status != MatchStatus::Active || !m_Match) return;
  // The band can be fitted only when people are in the match. If that changes it, the scenario was
  // drawn by the wrong band and is drawn again.
  if (TargetBand::FitToPlayers(m_TargetWinRate, m_Match->Settings()->targetWinRates) && *MatchEventsHistory::IsReady)
    PickMatchScenario();
  // Puts the current entry in force without asking for a change, as IncrementObjective reports
  // none while the index stays the same.
  UpdateScenarioObjective(false);
}

// ---- Following it

void MatchScenarioManager::OnEachFrame() {
  if (Clock::Now() < m_NextFollowUp || !IsMatchActive()) return;
  m_NextFollowUp = Clock::Now() + kFollowUpInterval;
  UpdateScenarioObjective(true);
}

// Only the difficulties are worked out anew here; a score that also moves the timeline on takes
// effect at the next follow-up.
void MatchScenarioManager::OnTeamScoreChange(Team*, float, float) { UpdateAIDifficulty(); }

// By the clock or by the leader's score, whichever is nearer to ending the match.
float MatchScenarioManager::Progress() const {
  // With half the time gone and a team at 8 of 10 points, the result is 0.8. Scores count only if
  // reaching the maximum is among the causes that finish this match.
  float progress = IsMatchActive() ? ShareOf(m_Match->ElapsedSinceStatusChange(), m_Match->MatchMaxDuration) : 0;
  GameFinishCause causes = m_Match->Settings()->causesToFinish;
  if (IsFlagSet(causes, GameFinishCause::PlayerReachedMaxScore))
    for (PlayerData& record : *PlayerData::Created)
      progress = std::max(progress, ShareOf(record.Score(), m_Match->MaxPlayerScore()));
  if (IsFlagSet(causes, GameFinishCause::TeamReachedMaxScore))
    for (const auto& team : *Teams::Dict)
      progress = std::max(progress, ShareOf(team.value->GetTotalScore(), m_Match->MaxTeamScore()));
  return progress;
}

void MatchScenarioManager::UpdateScenarioObjective(bool onlyIfChanged) {
  if (!m_Match || !scenario || scenario->timeline.IsEmpty()) return;
  // IncrementObjective also moves Index, so it has to run before the entry is read below.
  if (onlyIfChanged && !scenario->IncrementObjective(Progress())) return;
  MatchObjective due = scenario->timeline[scenario->Index].objective;
  auto* info = Provider().objectiveInfos.Find([&](const auto& entry) { return entry.objective == due; });
  // An objective without an entry in the provider leaves the former one in force.
  if (!info) return;
  m_Objective = *info;
  UpdateAIDifficulty();
}

void MatchScenarioManager::UpdateAIDifficulty() {
  if (!m_Match || AI_Controller::Spawned->Count() == 0) return;
  // Solo modes compare single scores; the others need both teams, which may not be there yet
  // before the match is active.
  if (m_Match->Settings()->gameplayType == GameplayType::Solo)
    SteerAgainstPlayer(m_Objective);
  else if (Teams::Dict->Count() >= 2)
    SteerTeams(m_Objective);
  else if (IsMatchActive())  // before that they are still filling up
    Log::Error("Teams.Dict not initialized yet.");
}

}  // namespace game

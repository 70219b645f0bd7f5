/*
 * Keeps the results of the local player's team matches, along with counters of matches started,
 * finished, won and lost. A change of gameplay mode fetches the stored list and, except for
 * practice, counts a start; a match result adds an entry and is saved at once. GetWinRate reads
 * the static list and needs no instance.
 */
#include "match/rules/history/MatchEventsHistory.h"

#include <ranges>

#include "engine/storage/Preferences.h"
#include "engine/world/App.h"
#include "foundation/prefs/PlayerPrefsExtension.h"
#include "match/net/Headless.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/PlayerData.h"
#include "match/rules/MatchResult.h"
#include "match/rules/ModeManagerBase.h"
#include "match/rules/history/History.h"
#include "online/GameEvents.h"

namespace game {

REGISTER(MatchEventsHistory);
REGISTER(MatchEventsHistory::FinishedTeamMatchEvent);

namespace {

const LoadHook s_Forget = AfterFirstScene(
    [] { PlayerPrefsExtension::OnAfterDeletePrefs->Add([] { MatchEventsHistory::FinishedTeamMatches->Forget(); }); });

void CountUp(const PersistentInt& counter) { counter.SetValue(counter + 1); }

}  // namespace

void MatchEventsHistory::OnCreate() {
  ModeEventsBase::OnGameplayModeChanged->Add(this, &MatchEventsHistory::OnGameplayModeChanged);
  GameEvents::OnMatchResultReceived->Add(this, &MatchEventsHistory::OnMatchResultReceived);
}

void MatchEventsHistory::OnFirstFrame() { EndsOnHeadless(this); }

void MatchEventsHistory::OnGameplayModeChanged(GameplayMode mode) {
  if (net::NetworkServer::IsHeadless()) return;
  Load();
  if (mode != GameplayMode::Practice) CountUp(MatchesStarted);
}

void MatchEventsHistory::Load() { FinishedTeamMatches->Fetch(&OnLoaded); }

void MatchEventsHistory::OnLoaded() {
  if (!std::exchange(*IsReady, true)) OnReady->RaiseGuarded();
}

void MatchEventsHistory::OnMatchResultReceived(const MatchResultMessage* message) {
  Ref<PlayerData> local = GameplayUtility::FindLocalRecord(*message);
  // The entry's mode is read from the mode manager, so without one nothing is recorded.
  if (message->gameplayType != GameplayType::Team || !local || !ModeManagerBase::HasInstance()) return;
  // A draw is settled first, so winnerId is compared only for matches that are none.
  MatchResult result = message->IsDraw()                      ? MatchResult::Draw
                       : message->winnerId == local->TeamID() ? MatchResult::Won
                                                              : MatchResult::Lost;
  CountUp(MatchesFinished);
  // Draws raise MatchesFinished alone, so won and lost need not add up to it.
  if (result != MatchResult::Draw) CountUp(result == MatchResult::Won ? MatchesWon : MatchesLost);
  History::Append(FinishedTeamMatches->Value,
                  {.result = result, .mode = ModeManagerBase::Inst()->GameplayMode(), .sceneId = Scenes::ActiveName()},
                  MAX_TEAM_EVENTS_HISTORY);
  // Many players put the game away on the result screen.
  FinishedTeamMatches->Store();
  // The counters are not part of the history file, so storing that does not cover them.
  Preferences::Save();
}

float MatchEventsHistory::GetWinRate(int eventCount, std::optional<GameplayMode> mode) {
  // Matches in other modes use up none of the window. With eventCount 5 and 3 wins, a draw and a
  // loss, the draw goes to both sides: 4 to 2 gives 2.
  History::Rate rate(eventCount);
  for (const FinishedTeamMatchEvent& match : FinishedTeamMatches->Value | std::views::reverse)
    if (!rate.IsFull() && (!mode || match.mode == mode))
      rate.Count(match.result != MatchResult::Lost, match.result != MatchResult::Won);
  return rate.Value();
}

}  // namespace game

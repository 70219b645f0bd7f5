/*
 * Gathers counts and play time during matches and turns them into mission progress when a result
 * arrives. Events raise the count, the result handler applies it, and a change of gameplay mode
 * takes back what was counted in practice.
 */
#include "missions/trackers/TrackPlayMatches.h"

#include "match/players/ModeEventsBase.h"
#include "match/players/PlayerData.h"
#include "match/rules/ModeManagerBase.h"
#include "online/GameEvents.h"

namespace game {

void TrackPlayMatches::OnInit() {
  // The method is virtual, so each subclass receives the result in its own override.
  GameEvents::OnMatchResultReceived->Add(this, &TrackPlayMatches::OnMatchResultReceived);
}

bool TrackPlayMatches::IsLocal(Player player) { return player && player->IsControlledLocally(); }

Ref<PlayerData> TrackPlayMatches::LocalRecord() {
  for (PlayerData& record : *PlayerData::Spawned)
    if (record.IsControlledLocally()) return &record;
  return {};
}

bool TrackPlayMatches::HasWonNothing(float score, float oldScore) {
  const Ref<ModeManagerBase> match = ModeManagerBase::Inst();
  return score == oldScore && match && match->MatchStatus() == MatchStatus::Active;
}

void TrackMatchProgress::OnInit() {
  TrackPlayMatches::OnInit();
  ModeEventsBase::OnGameplayModeChanged->Add(this, &TrackMatchProgress::OnGameplayModeChanged);
}

void TrackMatchProgress::OnGameplayModeChanged(GameplayMode mode) {
  // Entering practice with 4 saves 4; if practice raises it to 9, leaving puts 4 back. The
  // exchange returns the old flag while storing the new one.
  if (std::exchange(m_IsPractising, mode == GameplayMode::Practice)) current = m_CountBefore;
  m_CountBefore = current;
}

void TrackMatchProgress::OnMatchResultReceived(const MatchResultMessage*) {
  if (!MayProgress()) return;
  bool isInTotal = Algorithm() == SumAlgorithm::InTotal;
  // In one match, a count of 5 against a number of 5 is enough, and earns a single step.
  if (int least = 0; !isInTotal && (!TryGetNumber(least, ParameterKey()) || current < least)) return;
  Advance(isInTotal ? current : 1);
  current = 0;
}

void TrackMatchProgressXSeconds::OnMatchResultReceived(const MatchResultMessage* result) {
  // Stopped first, so that a stretch still running is part of the count applied next.
  StopStopwatch(true);
  TrackMatchProgress::OnMatchResultReceived(result);
}

void TrackMatchProgressXSeconds::StartStopwatch() {
  if (IsRunning()) return;
  startTimestamp = ModeManagerBase::PlayTime();
  m_Match = ModeManagerBase::Inst();
}

int TrackMatchProgressXSeconds::StopStopwatch(bool addValue) {
  // The fraction is dropped for each stretch: 3.9 seconds count as 3.
  int seconds = IsRunning() ? int(ModeManagerBase::PlayTime() - startTimestamp) : 0;
  startTimestamp = -1;
  if (addValue) current += seconds;
  return seconds;
}

}  // namespace game

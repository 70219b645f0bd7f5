#include "match/rules/modes/race/RaceModeManager.h"

#include "foundation/core/Tools.h"
#include "foundation/time/EveryFrames.h"
#include "match/players/PlayerBackendData.h"
#include "match/players/PlayerData.h"
#include "match/rules/Absentees.h"
#include "match/rules/modes/race/PathProgressTracker.h"
#include "match/rules/modes/race/PlayerProgress.h"
#include "match/rules/modes/race/RaceCheckpoint.h"
#include "match/rules/modes/race/RaceModeEvents.h"
#include "match/rules/modes/race/RespawnCheckpoint.h"

namespace game {

REGISTER(RaceModeManager);

namespace {

// Up to there a runner comes back before the finish, and has still to cross it.
float FurthestBeforeFinish() {
  float furthest = 1;
  for (RespawnCheckpoint& checkpoint : *RespawnCheckpoint::Spawned)
    if (Ref<RaceCheckpoint> line = checkpoint.GetInParents<RaceCheckpoint>(); line && line->isFinalCheckpoint)
      furthest = std::min(furthest, checkpoint.progressPoint);
  return furthest;
}

}  // namespace

void RaceModeManager::OnCreate() {
  ModeManagerBase::OnCreate();
  if (!net::NetworkServer::IsActive()) return;
  RaceModeEvents::OnPlayerReachedCheckpoint->Add(this, &RaceModeManager::OnPlayerReachedCheckpoint);
  PlayerProgress::OnListUpdated->Add(this, &RaceModeManager::OnPlayerProgressUpdated);
}

bool RaceModeManager::HasFinished(const PlayerData& runner) const { return m_Finishers.Contains(runner.NetId()); }

bool RaceModeManager::CameInBefore(const PlayerData& runner, const PlayerData& other) const {
  auto place = [this](const PlayerData& one) { return unsigned(m_Finishers.Get().IndexOf(one.NetId())); };
  return place(runner) < place(other);  // who is still on his way, at -1, counts as the last
}

void RaceModeManager::OnPlayerReachedCheckpoint(Ref<PlayerData> player, Ref<RaceCheckpoint> checkpoint, int) {
  if (!checkpoint || !checkpoint->isFinalCheckpoint || !PlayerProgress::Get(player)) return;
  m_Finishers.Add(player->NetId());
  PathProgressTracker::Inst()->MeasureAll();  // these may be the others' last places
  if (!IsAnybodyAwaited()) FinishMatch();
}

bool RaceModeManager::IsAnybodyAwaited() const {
  return Tools::Exists(*PlayerData::Created, [this](const PlayerData& runner) {
    return !runner.Backend()->IsAI() && !HasFinished(runner) &&
           (runner.Connected() || Absent().Includes(runner.PlayerID()));
  });
}

// Whom the finishers wait for may leave.
void RaceModeManager::OnActive() {
  ModeManagerBase::OnActive();
  auto isIn = [this](const PlayerData& runner) { return !runner.Backend()->IsAI() && HasFinished(runner); };
  if (MatchStatus() != game::MatchStatus::Active || !EveryFrames(20)) return;
  if (Tools::Exists(*PlayerData::Created, isIn) && !IsAnybodyAwaited()) FinishMatch();
}

// From the last place to the first. Whoever joins late is behind all who have finished.
void RaceModeManager::OnPlayerProgressUpdated() {
  const List<PlayerProgress>& order = *PlayerProgress::List;
  int behind = 0;
  for (int i = order.Count(); i-- > 0;)
    if (PlayerData& player = *order[i].player; !HasFinished(player)) player.SetScore(float(scoreMultiplier * behind++));
  for (int i = m_Finishers.Count(); i-- > 0;)
    if (Ref<PlayerData> player = PlayerData::Find(m_Finishers[i])) player->SetScore(float(scoreMultiplier * ++behind));
}

// The newcomer runs on from where the former player was, but finishes by himself.
void RaceModeManager::HandOver(PlayerData& former, PlayerData& newcomer) {
  const PlayerProgress* reached = PlayerProgress::Get(&former);
  if (PlayerProgress* entry = PlayerProgress::Get(&newcomer); entry && reached)
    entry->progress = std::min(reached->progress, FurthestBeforeFinish());
  ModeManagerBase::HandOver(former, newcomer);
}

std::pair<Vector3, Quaternion> RaceModeManager::GetSpawnpoint(PlayerData* record) {
  RespawnCheckpoint* furthest = nullptr;
  if (const PlayerProgress* entry = PlayerProgress::Get(record))
    for (RespawnCheckpoint& checkpoint : *RespawnCheckpoint::Spawned)
      if (checkpoint.progressPoint < entry->progress) furthest = &checkpoint;
  return furthest ? furthest->GetSpawnPoint() : ModeManagerBase::GetSpawnpoint(record);
}

}  // namespace game

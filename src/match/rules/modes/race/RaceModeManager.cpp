#include "match/rules/modes/race/RaceModeManager.h"

#include "foundation/core/Tools.h"
#include "match/players/PlayerBackendData.h"
#include "match/players/PlayerData.h"
#include "match/rules/modes/race/PathProgressTracker.h"
#include "match/rules/modes/race/PlayerProgress.h"
#include "match/rules/modes/race/RaceCheckpoint.h"
#include "match/rules/modes/race/RaceModeEvents.h"
#include "match/rules/modes/race/RespawnCheckpoint.h"

namespace game {

REGISTER(RaceModeManager);

void RaceModeManager::OnCreate() {
  ModeManagerBase::OnCreate();
  if (!net::NetworkServer::IsActive()) return;
  RaceModeEvents::OnPlayerReachedCheckpoint->Add(this, &RaceModeManager::OnPlayerReachedCheckpoint);
  PlayerProgress::OnListUpdated->Add(this, &RaceModeManager::OnPlayerProgressUpdated);
}

void RaceModeManager::OnPlayerReachedCheckpoint(Ref<PlayerData> player, Ref<RaceCheckpoint> checkpoint, int) {
  if (!checkpoint || !checkpoint->isFinalCheckpoint || !PlayerProgress::Get(player)) return;
  // As they cross the line: who came in before may have been struck back since.
  auto wasBefore = [&](const PlayerProgress& other) {
    return other.player != player && checkpoint->HasPassed(*other.player);
  };
  const List<PlayerProgress>& all = *PlayerProgress::List;
  player->SetScore(float(scoreMultiplier * (all.Count() - int(std::ranges::count_if(all, wasBefore)))));
  PathProgressTracker::Inst()->MeasureAll();  // these may be the others' last places
  auto isAwaited = [&](const PlayerData& other) { return !other.Backend()->IsAI() && !checkpoint->HasPassed(other); };
  if (!Tools::Exists(*PlayerData::Created, isAwaited)) FinishMatch();
}

void RaceModeManager::OnPlayerProgressUpdated() {
  Ref<RaceCheckpoint> finish = RaceCheckpoint::FindFinal();
  const List<PlayerProgress>& order = *PlayerProgress::List;
  for (int i = order.Count(), behind = 0; i-- > 0;)
    if (PlayerData& player = *order[i].player; !finish->HasPassed(player))
      player.SetScore(float(scoreMultiplier * behind++));
}

std::pair<Vector3, Quaternion> RaceModeManager::GetSpawnpoint(PlayerData* record) {
  RespawnCheckpoint* furthest = nullptr;
  if (const PlayerProgress* entry = PlayerProgress::Get(record))
    for (RespawnCheckpoint& checkpoint : *RespawnCheckpoint::Spawned)
      if (checkpoint.progressPoint < entry->progress) furthest = &checkpoint;
  return furthest ? furthest->GetSpawnPoint() : ModeManagerBase::GetSpawnpoint(record);
}

}  // namespace game

#include "match/rules/modes/race/PathProgressTracker.h"

#include "engine/world/Clock.h"
#include "foundation/core/Tools.h"
#include "match/hero/Hero.h"
#include "match/players/IStandIn.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "match/rules/ModeManagerBase.h"
#include "match/rules/arena/paths/PathBase.h"
#include "match/rules/modes/race/PlayerProgress.h"
#include "match/rules/modes/race/RaceModeManager.h"
#include "net/NetworkClient.h"

namespace game {

REGISTER(PathProgressTracker);

namespace {

// By its component: a client hears of a record before it knows that it is ignored. Without an entry a clone gets no
// place, no reward and no finishing score.
bool IsClone(const PlayerData& player) { return bool(player.GetInChildren<IStandIn>()); }

// All beyond the path's end are equally far. Whoever comes late hasn't seen them get there.
void Sort(List<PlayerProgress>& entries) {
  auto* race = dynamic_cast<RaceModeManager*>(ModeManagerBase::Inst().Get());
  for (PlayerProgress& entry : entries) {
    auto isBehind = [&](const PlayerProgress& other) {
      if (other.progress != entry.progress) return other.progress < entry.progress;
      return race && race->CameInBefore(*entry.player, *other.player);
    };
    std::rotate(std::find_if(entries.begin(), &entry, isBehind), &entry, &entry + 1);
  }
}

}  // namespace

const Ref<PathBase>& PathProgressTracker::Path() {
  if (!m_path) m_path = Get<PathBase>();
  return m_path;
}

float PathProgressTracker::CalculateProgress(Vector3 worldPosition) {
  return Tools::Round(Path()->GetClosestDistance(worldPosition) / Path()->Length(), 5);
}

void PathProgressTracker::OnFirstFrame() {
  PlayerProgress::List->Clear();
  for (PlayerData& player : *PlayerData::Created) OnPlayerSpawned(&player);
  PlayerData::OnSpawned->Add(this, &PathProgressTracker::OnPlayerSpawned);
  PlayerData::OnDestroyed->Add(this, &PathProgressTracker::OnPlayerDestroyed);
}

void PathProgressTracker::OnDestroying() {
  MonoSingleton::OnDestroying();
  PlayerProgress::List->Clear();
}

void PathProgressTracker::OnPlayerSpawned(PlayerData* player) {
  if (!IsClone(*player)) PlayerProgress::List->Add({player});
}

void PathProgressTracker::OnPlayerDestroyed(PlayerData* player) {
  PlayerProgress::List->RemoveIf([&](const PlayerProgress& entry) { return entry.player == player; });
}

void PathProgressTracker::OnEachFrame() {
  if (nextUpdate > Clock::Now()) return;
  nextUpdate = Clock::Now() + (net::NetworkClient::IsActive() ? clientUpdateInterval : serverUpdateInterval);
  Ref<ModeManagerBase> match = ModeManagerBase::Inst();
  if (match && match->MatchStatus() == MatchStatus::Active) MeasureAll();
}

void PathProgressTracker::MeasureAll() {
  for (PlayerData& player : *PlayerData::Created) Measure(player);
  Sort(*PlayerProgress::List);
  PlayerProgress::OnListUpdated->RaiseGuarded();
}

void PathProgressTracker::Measure(PlayerData& player) {
  Ref<NetworkCharacter> character = player.Character();
  if (!character || character->IsEnding()) return;  // the progress may have been set for his next hero
  if (PlayerProgress* entry = PlayerProgress::Get(&player))
    entry->progress = CalculateProgress(character->Hero()->LiveBreastPosition());
  else
    Log::Error("Player Progress entry is not found");
}

}  // namespace game

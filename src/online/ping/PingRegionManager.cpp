/*
 * Decides which regions need measuring, runs their pings and publishes the averages. UpdatePing is
 * the way in, from changed settings or the main menu: it passes over regions that are in progress
 * or have a fresh result, and starts the rest together. Each ping comes back through OnCompleted,
 * which stores its result and has PingUpdated rewrite the statuses. Results and Processing, both
 * keyed by region, are the shared state, and downloads are paused when measuring starts.
 */
#include "online/ping/PingRegionManager.h"

#include <map>
#include <ranges>

#include "backend/protocol/Statuses.h"
#include "engine/world/Clock.h"
#include "foundation/download/DownloadManager.h"
#include "online/TesselManager.h"
#include "online/data/Title.h"
#include "online/ping/PingBase.h"
#include "online/social/TesselRooms.h"
#include "online/social/TesselTeams.h"

namespace game {

REGISTER(PingRegionManager);

void PingRegionManager::OnAwake() {
  Title::Settings->Ping.AddListener({this, &PingRegionManager::UpdatePing}, true);
  Scenes::OnLoaded->Add(this, &PingRegionManager::OnSceneLoaded);
}

void PingRegionManager::OnDestroying() {
  MonoSingleton::OnDestroying();
  // The pause belongs to the download manager, so it would outlast this object if pings were still
  // running.
  if (!Processing.IsEmpty()) DownloadManager::SetIsPaused(false);
}

void PingRegionManager::OnSceneLoaded(const Text& name) {
  // Each return to the menu measures again those regions whose results have grown too old.
  if (name == "MainMenu") UpdatePing(Title::Settings->Ping.Value);
}

void PingRegionManager::UpdatePing(const List<Shared<PingSetting>>& settings) {
  if (settings.IsEmpty()) return OnPingUpdated.RaiseGuarded();
  List<Shared<PingBase>> due;
  // The limit counts entries before any is passed over, so absent and known ones use up places
  // too.
  for (const Shared<PingSetting>& setting : settings | std::views::take(kMostRegions)) {
    // TakeKnownResult may also put a stored result into Results, which PingUpdated then publishes.
    if (!setting || Processing.Contains(setting->region) || TakeKnownResult(*setting)) continue;
    Shared<PingBase> ping = PingBase::For(this, setting);
    if (!ping) continue;
    ping->skipSamples = skipFirstSampleCount;
    ping->OnCompleted.Add(this, &PingRegionManager::OnCompleted);
    // Entered at once, so a second setting for the same region in this list is passed over.
    Processing.Set(setting->region, due.Add(ping));
  }
  if (due.IsEmpty()) return PingUpdated();
  // Comes before the first start, because a ping that ends at once lifts the pause in OnCompleted.
  DownloadManager::SetIsPaused(true);
  for (const Shared<PingBase>& ping : due) ping->Start();  // only now: one may end at once
}

bool PingRegionManager::MayProbe() {
  // A window begins with the first call at least 60 seconds after the last one began; within it
  // the 200th probe passes and the 201st is refused.
  if (Clock::Real() - m_MinuteStart >= 60) {
    m_MinuteStart = Clock::Real();
    m_Probes = 0;
  }
  return ++m_Probes <= kMostProbes;
}

// A slow one of an earlier run may have been bad luck, and one from the future was measured by a wrong clock.
bool PingRegionManager::TakeKnownResult(const PingSetting& setting) {
  constexpr int kSlow = 200;  // ms
  auto isFresh = [&](const Shared<PingResult>& result) {
    // An absent result gets -1 and so is never fresh. With a period of 10 minutes, 9 is fresh and
    // 10 is not.
    const int64_t minutes = result ? result->MinutesElapsedSince() : -1;
    return minutes >= 0 && minutes < setting.periodicityInMinutes;
  };
  // A result in memory is good enough even if slow; only a stored one must also average below
  // kSlow.
  if (isFresh(Results.Get(setting.region))) return true;
  Shared<PingResult> stored = PingResult::TryLoad(setting);
  if (!isFresh(stored) || stored->TimesAverage() >= kSlow) return false;
  Results.Set(setting.region, stored);
  return true;
}

void PingRegionManager::OnCompleted(const Shared<PingResult>& result) {
  DownloadManager::SetIsPaused(false);
  // Removed before PingUpdated runs, so that the last region to finish finds Processing empty and
  // raises the event.
  if (Processing.Remove(result->Region)) result->Save();
  Results.Set(result->Region, result);
  PingUpdated();
}

void PingRegionManager::PingUpdated() {
  // Sorts by average and keeps ties: averages of 40, 40 and 90 get the proximities 0, 1 and 2.
  std::multimap<int, Text> nearestFirst;
  for (const auto& [region, result] : Results) nearestFirst.emplace(result->TimesAverage(), region);
  TesselManager& session = *TesselManager::Inst();
  for (int proximity = 0; const auto& [ping, region] : nearestFirst) {
    Text key = region + "-ping";
    session.Teams->MyStatus->SetMatchmakerArg(key, ping).SetMatchmakerArg(key + "-proximity", proximity++);
    session.Rooms->MyStatus->SetPingValue(key, ping);
  }
  session.Teams->PublishMyStatus();
  session.Rooms->PublishMyStatus();
  if (Processing.IsEmpty()) OnPingUpdated.RaiseGuarded();
}

}  // namespace game

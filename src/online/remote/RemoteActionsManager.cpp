/*
 * Takes commands from the remote settings, keeps them sorted by due time and runs those that are
 * ready. Schedule turns text into commands and inserts them into Scheduled; OnEachFrame walks that
 * list and passes each to RunIfReady. What running commands leave in ScheduleOnNextFrame is added
 * after the walk, so it runs in a later frame at the earliest. Limits on waiting commands and on
 * runs per second bound chains that feed themselves.
 */
#include "online/remote/RemoteActionsManager.h"

#include "engine/world/Clock.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/remote/RemoteAction.h"

namespace game {

REGISTER(RemoteActionsMenu);
REGISTER(RemoteActionsManager);

namespace {

// Commands may repeat, and bring others: each frame, and without end.
constexpr int kMostWaiting = 200, kMostRuns = 20;  // a second

}  // namespace

void RemoteActionsManager::OnCreate() {
  TesselManager::Inst()->User->RemoteSettings.AddListener({this, &RemoteActionsManager::OnRemoteSettingsUpdated}, true);
}

void RemoteActionsManager::OnRemoteSettingsUpdated(const Shared<RemoteSettings>& remoteSettings) {
  if (!remoteSettings) return;
  // Takes the actions out of the settings object, so that hearing of the same object again doesn't
  // schedule them twice.
  if (!remoteSettings->actions.IsAbsent()) Schedule(std::exchange(remoteSettings->actions, nullptr));
  if (isRecording || !gameplayRecorderPrefab || !Extensions::Get(remoteSettings, "record_gameplay", false)) return;
  Clone(gameplayRecorderPrefab, Below(GetTransform()))->SetName(gameplayRecorderPrefab->Name());
  isRecording = true;
}

void RemoteActionsManager::Schedule(const List<Text>& actionsJson) {
  if (actionsJson.IsAbsent()) return Log::Error("actionsJson is null");
  for (const Text& json : actionsJson) Schedule(json);
}

void RemoteActionsManager::Schedule(const Text& jsonAction) {
  if (jsonAction.IsEmpty()) return Log::Error("Action is null");
  // Guarded one by one, so a text that can't be read doesn't stop the rest of a list. An unknown
  // kind gives a null command, which the next overload logs.
  Guard("a remote action", [&] { Schedule(FromJson<RemoteActionJsonConverter>(jsonAction).command); });
}

// Of those that are due at the same time, the first to come is the first to run.
void RemoteActionsManager::Schedule(const Shared<RemoteAction>& action) {
  if (!action) return Log::Error("Action is null, can't schedule");
  List<Shared<RemoteAction>>& scheduled = Inst()->Scheduled;
  if (scheduled.Count() >= kMostWaiting) {
    // The flag is never reset, so the warning comes once for each manager.
    if (!std::exchange(Inst()->m_IsOverrun, true)) Log::Warning("Too many remote actions wait: others are dropped.");
    return;
  }
  // The list runs from the latest to the earliest. Adding 30 to 50, 30, 10 finds one later and
  // inserts at 1, before the old 30; as the walk starts at the end, the old 30 still runs first.
  auto later = std::ranges::count_if(scheduled, [&](const auto& other) { return other->utc > action->utc; });
  scheduled.Insert(int(later), action);
}

void RemoteActionsManager::Schedule(const List<Shared<RemoteAction>>& actions) {
  for (const Shared<RemoteAction>& action : actions) Schedule(action);
}

// Also works during the frame's walk: RunIfReady runs only what it still finds in Scheduled.
void RemoteActionsManager::Unschedule(const Shared<RemoteAction>& action) { Inst()->Scheduled.Remove(action); }

void RemoteActionsManager::OnEachFrame() {
  if (Clock::Real() - m_SecondStart >= 1) {
    m_SecondStart = Clock::Real();
    m_Runs = 0;
  }
  // Walks a copy, because commands that run may change Scheduled.
  List<Shared<RemoteAction>> waiting = Scheduled;
  // One that isn't ready doesn't hold up those after it. At the limit of runs the rest stay in the
  // list for the next second.
  for (int i = waiting.Count() - 1; i >= 0 && m_Runs < kMostRuns; --i) RunIfReady(waiting[i]);
  Schedule(std::exchange(ScheduleOnNextFrame, {}));
}

// One that fails is gone like any other.
void RemoteActionsManager::RunIfReady(const Shared<RemoteAction>& action) {
  bool isReady = false;
  bool isSound = Guard("a remote action", [&] { isReady = action->ReadyForExecution(); });
  if (isSound && !isReady) return;
  // Removed before it runs, since a repeating command changes its utc, which would break the order
  // of the list. Only runs that return true count towards the limit.
  if (Scheduled.Remove(action) && isReady) Guard("a remote action", [&] { m_Runs += action->Execute(); });
}

}  // namespace game

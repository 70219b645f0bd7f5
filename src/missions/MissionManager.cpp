/*
 * Keeps the mission containers in step with the cloud save and turns progress into saves, events
 * and tracker upkeep. Retrieve asks for the saved bytes, and OnLoaded decides for each container
 * whether the local state, the answer or a newly generated set wins. Progress reported by a
 * tracker merely schedules a save; OnEachFrame later calls SaveModified, which saves directly or,
 * once another session was seen, loads first. Trackers follow the collections: an update gives
 * them new records, creates missing ones and drops those with nothing left to count.
 */
#include "missions/MissionManager.h"

#include "backend/client/messaging/NetworkClient.h"
#include "backend/client/modules/Authentication.h"
#include "backend/client/modules/CloudSave.h"
#include "backend/client/modules/UserData.h"
#include "backend/protocol/PushMessages.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/world/Clock.h"
#include "engine/world/Object.h"
#include "foundation/core/Tools.h"
#include "missions/MissionExtensions.h"
#include "missions/trackers/MissionTrackTable.h"
#include "online/Errands.h"
#include "online/GameEvents.h"
#include "online/Session.h"
#include "online/TesselError.h"
#include "online/TesselManager.h"
#include "online/TesselPresence.h"
#include "online/data/Title.h"
#include "telemetry/analytics/FirebaseManager.h"

namespace game {

REGISTER(MissionManager);

using MissionExtensions::IsFinished;

namespace {

constexpr double kSaveDelay = 40, kSaveDelayWhenFinished = 5;  // seconds

using Session::Backend;

}  // namespace

MissionManager::MissionManager() {
  for (const char* key : MissionContainer::ALL_KEYS) Containers.Set(key, Shared<MissionContainer>::Make(key));
}

void MissionManager::OnAwake() {
  MissionContainer::OnCollectionUpdated->Add(this, &MissionManager::OnCollectionUpdated);
  for (auto& [key, container] : Containers) container->SetUp(this);
  *FirebaseManager::CountMissions = [manager = Ref(this)](const Text& key) {
    // The callback may outlive this object, so it checks the reference first and answers 0 without
    // it or for an unknown key.
    return manager && manager->Containers.Contains(key) ? manager->Containers[key]->collection->missions.Count() : 0;
  };
  if (!TesselManager::HasInstanceCheck()) return;
  Backend().Auth->OnLoggedOut.Add(this, &MissionManager::OnLoggedOut);
  Backend().Client->Messages.AddListener<tessel::MultipleSessionsDetectedMessage>(
      this, [this](int, const auto&) { m_IsShared = true; });
  TesselManager::Inst()->Presence->OnTakenUp.Add(this, &MissionManager::Refresh);
  Title::Missions->AddListener({this, &MissionManager::OnBucketsUpdated}, true);
  TesselManager::Inst()->IsReady.AddListener({this, &MissionManager::OnTesselReady}, true);
}

void MissionManager::OnEachFrame() {
  m_Dropped.Clear();
  // The time starts at 0, so the first frame with a later clock already looks for unsaved changes.
  if (Clock::Now() > nextSaveTime) SaveModified();
}

void MissionManager::OnDestroying() {
  MonoSingleton::OnDestroying();
  SetActive(false);
}

List<Text> MissionManager::OrAllKeys(const List<Text>& saveKeys) const {
  return saveKeys.IsEmpty() ? List<Text>(std::begin(MissionContainer::ALL_KEYS), std::end(MissionContainer::ALL_KEYS))
                            : saveKeys;
}

Shared<MissionContainer> MissionManager::FindContainer(int missionId) const {
  for (const auto& [key, container] : Containers)
    if (container->Find(missionId)) return container;
  return {};
}

// ---- Loading

void MissionManager::OnTesselReady(bool ready) {
  // If the buckets arrive after this, OnBucketsUpdated starts the load instead.
  if (ready && !Title::Missions->Value.IsEmpty()) Retrieve();
}

void MissionManager::OnBucketsUpdated(const Map<Text, Shared<MissionBucket>>& buckets) {
  if (!buckets.IsEmpty() && Backend().Auth->IsLoggedIn()) Retrieve();  // a log-in under way brings them
}

void MissionManager::Retrieve(const List<Text>& saveKeys) {
  m_IsRefreshing = true;
  Map<Text, Bytes> whenAsked;
  // Takes a snapshot of all containers, whatever keys were asked for, because OnLoaded walks them
  // all and compares against it to see what changed while the request was under way.
  for (const auto& [key, container] : Containers) whenAsked.Set(key, container->Serialize());
  auto onAnswer = [this, whenAsked](const tessel::LoadCloudSaveResponse& answer) { OnLoaded(answer.data, whenAsked); };
  // m_IsRefreshing stays set through a failure, so SaveModified and the queued work keep waiting
  // until a retry gets its answer.
  auto onError = [=, this](const tessel::ErrorResponse&) {
    Errands::WhenSignedIn({this, [=, this] { Retrieve(saveKeys); }}, Errands::kPause);
  };
  Backend().CloudSave->Load({.keys = OrAllKeys(saveKeys)}, {this, onAnswer}, {this, onError});
}

// Asks for the time first: a clock that was set over midnight has others drawn too early, and they would stay.
void MissionManager::Reload() {
  m_IsRefreshing = true;
  auto ask = [this] {
    auto onError = [this, hush = TesselManager::Inst()->Error->Unasked()](const tessel::ErrorResponse& error) {
      hush(error);
      // The load goes ahead even when the time could not be had.
      Retrieve();
    };
    Backend().Data->GetCombined.Execute({.parameters = Shared<tessel::CombinedDataParams>::Make()},
                                        {this, [this](const auto&) { Retrieve(); }}, {this, onError});
  };
  Errands::WhenSignedIn({this, ask});
}

void MissionManager::Refresh() {
  if (m_IsShared) Reload();
}

void MissionManager::WhenRefreshed(Callback<> work) {
  if (!m_IsRefreshing) return work();
  m_WhenRefreshed.push_back(std::move(work));
}

// Each log-in loads anew, also after an outage: what is newer here than the answer stays. Once another device has saved
// its own only the progress does, since missions may have been claimed and swapped there, even while this one slept;
// and so it is with those that were drawn here since, or whose time is up.
void MissionManager::OnLoaded(const Map<Text, Bytes>& saved, const Map<Text, Bytes>& whenAsked) {
  auto hasChanged = [&](const auto& entry) { return entry.value->Serialize() != whenAsked[entry.key]; };
  auto isCurrent = [](const auto& entry) { return !entry.value->IsDrawnUnasked() && !entry.value->IsOver(); };
  auto isFromHere = [&](const auto& entry) { return entry.value->HasSaved(saved.Get(entry.key)); };
  // Say progress goes from 2 to 3 during the request, and the answer holds another device's save.
  // The container has changed and is not from here, so everything is asked for again. The new
  // snapshot already holds the 3; unless more happens meanwhile, hasChanged is then false and
  // Deserialize takes the answer.
  auto isOvertaken = [&](const auto& entry) { return isCurrent(entry) && hasChanged(entry) && !isFromHere(entry); };
  if (std::ranges::any_of(Containers, isOvertaken)) return Retrieve();
  List<Text> newer;
  for (auto& entry : Containers) {
    auto& [key, container] = entry;
    // Local state wins only if it passes all three tests: still valid, not overtaken by another
    // device, and changed since the request or not yet sent. Failing one of them, the saved bytes
    // are loaded, if there are some.
    if (isCurrent(entry) && isFromHere(entry) && (hasChanged(entry) || container->IsModified())) {
      newer.Add(key);
    } else if (Bytes bytes = saved.Get(key); !bytes.IsEmpty()) {
      container->Deserialize(bytes);
      // What comes out of Deserialize can differ from what the account holds; it is then sent back
      // right away.
      if (container->IsModified()) Save({key});
    } else {
      container->Generate();
    }
  }
  if (!newer.IsEmpty()) Save(newer);
  // Cleared before the queued work runs, so that work which calls WhenRefreshed again is done at
  // once. The list is emptied first as well, so a callback that starts another load can queue more
  // without disturbing this loop.
  m_IsRefreshing = false;
  for (const Callback<>& work : std::exchange(m_WhenRefreshed, {})) Tools::SafeInvoke(work);
}

// ---- Saving

void MissionManager::Save(const List<Text>& saveKeys) {
  List<Text> keys = OrAllKeys(saveKeys);
  // The loops below dereference Containers[key], so unknown keys have to go first.
  keys.RemoveIf([this](const Text& key) { return !Containers.Contains(key); });
  if (keys.IsEmpty()) return Log::Error("Save Data length == 0");
  if (!Errands::IsSignedIn()) return OnSaveFailed(keys);
  tessel::CloudSaveRequest request;
  for (const Text& key : keys) {
    // The version is noted when it is sent, not when it is answered, so a change made in between
    // still counts as modified. OnSaveFailed takes the note back.
    request.data.Set(key, Containers[key]->NoteSaved());
    m_Saving.Add(key);
  }
  auto onAnswer = [this, keys](const tessel::Response&) {
    for (const Text& key : keys) m_Saving.Remove(key);
  };
  auto onError = [=, this](const tessel::ErrorResponse& error) {
    onAnswer(error);
    OnSaveFailed(keys);
  };
  Backend().CloudSave->Save(std::move(request), {this, onAnswer}, {this, onError});
}

// The next log-in comes before their time-out, and must not bring back what they replaced.
void MissionManager::OnLoggedOut() {
  if (!m_Saving.IsEmpty()) OnSaveFailed(m_Saving);
}

void MissionManager::SaveModified() {
  // Reset before anything else, or the check would run again on every frame; the next SaveWithin
  // sets a new time.
  nextSaveTime = kNever;
  if (m_IsRefreshing) return;  // the answer saves what is still newer here
  List<Text> keys;
  for (const auto& [key, container] : Containers)
    if (container->IsModified()) keys.Add(key);
  // With a second session on the account a direct save could overwrite what was done there.
  // Loading first lets OnLoaded compare both sides and save what is newer here.
  if (!keys.IsEmpty()) m_IsShared ? Retrieve() : Save(keys);
}

void MissionManager::OnSaveFailed(const List<Text>& saveKeys) {
  for (const Text& key : saveKeys) Containers[key]->savedVersion.SetAbsent();
  SaveWithin(kSaveDelay);
}

// The time can only move closer. With 30 seconds left, a finished mission cuts the wait to 5,
// while an ordinary step asks for 40 and leaves the 30 as they are.
void MissionManager::SaveWithin(double seconds) { nextSaveTime = std::min(nextSaveTime, Clock::Now() + seconds); }

// ---- Trackers

void MissionManager::OnMissionProgressChanged(Shared<tessel::Mission> mission) {
  bool isFinished = IsFinished(*mission);
  // A finished mission loses its tracker before the update is raised, so OnCollectionUpdated
  // neither finds the old one nor creates another.
  DropIdleTrackers();
  Shared<MissionContainer> container = FindContainer(mission->id);
  if (container) container->RaiseOnUpdated();
  SaveWithin(isFinished ? kSaveDelayWhenFinished : kSaveDelay);
  if (debug)
    Log::Info(Format("Mission progress changed: {0} {1}/{2}", mission->tracker, mission->progress, mission->target));
  // A mission that has meanwhile left its container raises no event, though the save is still
  // scheduled.
  if (container && isFinished) GameEvents::OnMissionFinished->RaiseGuarded(container->SaveKey, mission->tracker);
}

// A reload brings new records for the same missions; finished ones too, if another device was quicker.
void MissionManager::OnCollectionUpdated(const Shared<tessel::MissionCollection>& collection) {
  for (const Shared<tessel::Mission>& mission : collection->missions) {
    // An existing tracker gets the new record even if that is finished; DropIdleTrackers below
    // then removes it. A new one is made only for an unfinished mission while active, and when
    // Create returns none the mission goes without.
    if (Shared<ITrackMission> tracker = FindTracker(mission->id))
      tracker->UpdateMission(mission);
    else if (active && !IsFinished(*mission) && (tracker = MissionTrackTable::Create(mission->tracker, mission)))
      Trackers.Add(tracker);
  }
  DropIdleTrackers();
}

void MissionManager::DropIdleTrackers() {
  // Runs backwards so that RemoveAt does not shift the entries still to be visited.
  for (int i = Trackers.Count() - 1; i >= 0; --i) {
    const tessel::Mission& mission = *Trackers[i]->Mission();
    if (active && !IsFinished(mission) && FindContainer(mission.id)) continue;
    m_Dropped.Add(Trackers[i])->Destroy();
    Trackers.RemoveAt(i);
  }
}

Shared<ITrackMission> MissionManager::FindTracker(int missionId) const {
  for (const Shared<ITrackMission>& tracker : Trackers)
    if (tracker->Mission()->id == missionId) return tracker;
  return {};
}

void MissionManager::SetActive(bool value) {
  if (std::exchange(active, value) != value) OnActiveChanged();
}

void MissionManager::OnActiveChanged() {
  if (!active) return DropIdleTrackers();
  // Each raised update reaches OnCollectionUpdated, which creates the trackers that were dropped
  // while inactive.
  for (auto& [key, container] : Containers) container->RaiseOnUpdated();
}

}  // namespace game

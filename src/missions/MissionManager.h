#pragma once

#include "foundation/core/MonoSingleton.h"
#include "missions/MissionContainer.h"

namespace game {

class ITrackMission;
struct MissionBucket;

// Keeps the player's missions over all scenes: loads and saves them, and has a tracker for each unfinished one.
class MissionManager : public MonoDontDestroySingleton<MissionManager> {
  DESCRIBED(MissionManager, MonoDontDestroySingleton<MissionManager>)

 public:
  MissionManager();

  FIELD(debug, bool) = false;  // logs each step

  Map<Text, Shared<MissionContainer>> Containers;  // daily, weekly; without missions until the backend has answered
  List<Shared<ITrackMission>> Trackers;

  bool Active() const { return active; }  // without it nothing counts
  void SetActive(bool value);

  // No keys: all of them.
  void Save(const List<Text>& saveKeys = {});
  void Retrieve(const List<Text>& saveKeys = {});
  void SaveModified();
  void Reload();                        // as soon as he is signed in
  void Refresh();                       // while the account is in use elsewhere, too: asks for what was done there
  void WhenRefreshed(Callback<> work);  // at once, unless that is under way

  Shared<MissionContainer> FindContainer(int missionId) const;
  Shared<ITrackMission> FindTracker(int missionId) const;
  void OnMissionProgressChanged(Shared<tessel::Mission> mission);

  void OnEachFrame() override;
  void OnDestroying() override;

 protected:
  void OnAwake() override;

 private:
  static constexpr double kNever = std::numeric_limits<double>::max();

  void OnTesselReady(bool ready);
  void OnBucketsUpdated(const Map<Text, Shared<MissionBucket>>& buckets);
  void OnCollectionUpdated(const Shared<tessel::MissionCollection>& collection);
  void OnActiveChanged();
  void OnLoaded(const Map<Text, Bytes>& saved, const Map<Text, Bytes>& whenAsked);
  void OnLoggedOut();
  void OnSaveFailed(const List<Text>& saveKeys);
  void SaveWithin(double seconds);
  void DropIdleTrackers();
  List<Text> OrAllKeys(const List<Text>& saveKeys) const;

  bool active = true;
  double nextSaveTime = 0;  // game time
  List<Text> m_Saving;      // a key for each save that waits for its answer
  bool m_IsShared = false;  // another device has signed in to the account
  bool m_IsRefreshing = false;
  std::vector<Callback<>> m_WhenRefreshed;
  List<Shared<ITrackMission>> m_Dropped;  // until the next frame: one of them may be reporting its last step
};

}  // namespace game

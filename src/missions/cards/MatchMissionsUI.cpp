/*
 * Compares the missions as they stood before a match with how they stand after it, and shows a row
 * for each one that gained. Capture has to run first: it builds the row pool and stores copies
 * under the container keys. UpdateMissionsUI then measures the live missions against those copies,
 * sorts the gains and fills the rows.
 */
#include "missions/cards/MatchMissionsUI.h"

#include "missions/MissionExtensions.h"
#include "missions/MissionManager.h"

namespace game {

REGISTER(MatchMissionsUI);

void MatchMissionsUI::Capture() {
  missionVisualizerPool.emplace(missionTemplate);
  missionTemplate->GetObject()->SetActive(false);
  if (!MissionManager::HasInstanceCheck()) return;
  for (const auto& [key, container] : MissionManager::Inst()->Containers) {
    tessel::MissionCollection copy = *container->collection;
    // Copying the collection alone would still share the mission records; progress in the match
    // would then change the copy too, and no gain would ever be found.
    for (Shared<tessel::Mission>& mission : copy.missions) mission = Shared<tessel::Mission>::Make(*mission);
    InitialMissionContainers.Set(key, std::move(copy));
  }
}

Shared<tessel::Mission> MatchMissionsUI::FindInitial(const Text& saveKey, int missionId) const {
  if (const tessel::MissionCollection* initial = InitialMissionContainers.Find(saveKey))
    for (const Shared<tessel::Mission>& mission : initial->missions)
      if (mission->id == missionId) return mission;
  return {};
}

void MatchMissionsUI::UpdateMissionsUI() {
  if (!MissionManager::HasInstanceCheck()) return;
  std::vector<std::pair<Shared<tessel::Mission>, int>> gains;
  for (const auto& [key, container] : MissionManager::Inst()->Containers) {
    if (InitialMissionContainers.Get(key).nextResetUTC != container->collection->nextResetUTC)
      continue;  // they came only after the match began
    for (const Shared<tessel::Mission>& mission : container->collection->missions) {
      Shared<tessel::Mission> initial = FindInitial(key, mission->id);
      if (!initial)
        Log::Error("Unable to find the initially captured mission " + mission->tracker);
      else if (initial->progress < mission->progress)
        gains.emplace_back(mission, mission->progress - initial->progress);
    }
  }
  // The nearest to completion come first: 4 of 5 (0.8) stands above 6 of 10 (0.6), whatever the
  // match added.
  std::ranges::sort(gains, std::greater(),
                    [](const auto& gain) { return MissionExtensions::ProgressNormalized(*gain.first); });
  missionsRect->GetObject()->SetActive(!gains.empty());
  missionVisualizerPool->ReturnAll();
  for (const auto& [mission, gain] : gains) {
    MissionProgressVisualizer& row = *missionVisualizerPool->Pop();
    // Reused rows can sit anywhere among their siblings, so each goes to the end in turn to match
    // the sorted order.
    row.GetTransform()->MoveToLast();
    row.Visualize(mission, gain);
  }
}

}  // namespace game

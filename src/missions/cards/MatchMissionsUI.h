#pragma once

#include "engine/canvas/ScrollView.h"
#include "missions/cards/MissionVisualizer.h"

namespace game {

// The missions that a match has brought on, for the screen after it.
class MatchMissionsUI : public Component {
  DESCRIBED(MatchMissionsUI, Component)

 public:
  FIELD(missionsRect, Ref<ScrollView>);
  FIELD(missionTemplate, Ref<MissionProgressVisualizer>);

  void Capture();  // before the match
  void UpdateMissionsUI();

 private:
  Shared<tessel::Mission> FindInitial(const Text& saveKey, int missionId) const;

  std::optional<TemplatePoolExtended<MissionProgressVisualizer>> missionVisualizerPool;
  Map<Text, tessel::MissionCollection> InitialMissionContainers;  // copies
};

}  // namespace game

/*
 * Turns the mode and scene settings in the title data into the list of modes that can be hosted,
 * joining the two by mode id. Nothing here catches a fault in the JSON, so it reaches the caller.
 */
#include "online/records/HostedModes.h"

#include "engine/base/Json.h"
#include "models/GD.h"
#include "online/records/GameModeSettings.h"
#include "online/records/SceneSettings.h"

namespace game {

std::vector<tessel::HostedMode> HostedModes(const Map<Text, Text>& titleData) {
  auto scenes = FromJson<List<SceneSettings>>(titleData.Get(GD::TitleDataKey::SCENE_SETTINGS));
  std::vector<tessel::HostedMode> modes;
  for (const auto& rules : FromJson<List<GameModeSettings>>(titleData.Get(GD::TitleDataKey::MODE_SETTINGS))) {
    bool isTeam = rules.gameplayType == GameplayType::Team;
    // Without teams everybody shares one side: by default 1 side of 6, against 2 sides of 3.
    tessel::HostedMode mode{.id = rules.Id(),
                            .sides = isTeam ? rules.maxPossibleTeams : 1,
                            .sideSize = isTeam ? rules.maxPossiblePlayersPerTeam : rules.maxPossiblePlayers};
    for (const SceneSettings& scene : scenes)
      if (scene.Takes(mode.id)) mode.scenes.Add(scene.id);
    // Checked last, as the scenes have to be gathered first.
    if (rules.mode != GameplayMode::Practice && !mode.scenes.IsEmpty()) modes.push_back(std::move(mode));
  }
  return modes;
}

}  // namespace game

/*
 * Finds arenas and modes by id in two places, first in the live title settings, then in what was
 * shipped. OnLoaded has to fill allScenes before GetScene can fall back on it. Lookups read the
 * title settings anew, so they keep no earlier answer.
 */
#include "match/rules/GameplaySettings.h"

#include "match/rules/GameMode.h"
#include "match/rules/GameplayManager.h"
#include "models/ShippedData.h"
#include "online/data/Title.h"
#include "online/records/GameModeSettings.h"
#include "online/records/SceneSettings.h"

namespace game {

REGISTER(GameplaySettings);

void GameplaySettings::OnLoaded() {
  allScenes = FromJson<List<Shared<SceneSettings>>>(ShippedData::TitleData(GD::TitleDataKey::SCENE_SETTINGS));
}

Shared<SceneSettings> GameplaySettings::GetScene(const Text& id) const {
  // Serves both lists and skips null entries in them.
  auto isWanted = [&](const Shared<SceneSettings>& scene) { return scene && scene->id == id; };
  const Shared<SceneSettings>* found = Title::Settings->Scene.Value.Find(isWanted);
  if (!found) found = allScenes.Find(isWanted);
  return found ? *found : nullptr;
}

Shared<GameModeSettings> GameplaySettings::GetMode(const Text& id) const {
  for (const Shared<GameModeSettings>& mode : Title::Settings->GameMode.Value)
    if (mode && mode->Id() == id) return mode;
  for (const Ref<GameMode>& mode : allModes)
    if (mode && mode->Settings()->Id() == id) return mode->Settings();
  return {};
}

}  // namespace game

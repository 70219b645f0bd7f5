#pragma once

#include "engine/world/Asset.h"
#include "foundation/core/Engine.h"
#include "models/Fresh.h"

namespace game {

class GameMode;
class GameplayManager;
struct GameModeSettings;
struct SceneSettings;

// All modes and arenas.
class GameplaySettings : public Asset {
  DESCRIBED(GameplaySettings, Asset)

 public:
  FIELD(gameplayPrefab, Ref<GameplayManager>);
  FIELD(allModes, List<Ref<GameMode>>) = Fresh;
  List<Shared<SceneSettings>> allScenes;  // as shipped

  // The backend's before the shipped one; absent for an unknown id.
  Shared<SceneSettings> GetScene(const Text& id) const;
  Shared<GameModeSettings> GetMode(const Text& id) const;

  void OnLoaded() override;
};

}  // namespace game

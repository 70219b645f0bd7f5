#pragma once

#include "foundation/core/MonoSingleton.h"
#include "models/Fresh.h"

namespace game {

class GameMode;
class GameplaySettings;
class NetworkObjectSpawnerBase;
struct SceneSettings;

// Ties an arena to its configuration, and makes the match's manager when a server starts in it.
class SceneData : public MonoSingleton<SceneData> {
  DESCRIBED(SceneData, MonoSingleton<SceneData>)

 public:
  Text Id() const { return GetObject()->SceneName(); }
  Shared<SceneSettings> Settings() const;
  const Ref<game::GameplaySettings>& GameplaySettings() const { return gameplaySettings; }
  Ref<GameMode> Mode() const;  // the running one; none without a mode manager
  const List<Ref<GameMode>>& AllAllowedModes();
  Ref<GameMode> GetStartMode();

  Text selectedGameMode;  // a mode's id; set by whoever starts a local match

  FIELD(gameplaySettings, Ref<game::GameplaySettings>);
  FIELD(chickenSpawner, Ref<NetworkObjectSpawnerBase>);
  FIELD(chickenFoodSpawner, Ref<NetworkObjectSpawnerBase>);
  FIELD(crownSpawner, Ref<NetworkObjectSpawnerBase>);

  void OnCreate() override;

 private:
  void OnServerStarted();
  void OnServerStopped();

  List<Ref<GameMode>> m_AllAllowedModes = Fresh;
  mutable Ref<GameMode> m_Mode;
  mutable Shared<SceneSettings> m_CachedSettings;
};

}  // namespace game

#pragma once

#include "engine/world/Asset.h"
#include "foundation/core/MonoSingleton.h"

namespace game {

class GameMode;
class GameplaySettings;
class NetworkObjectSpawnerBase;
struct SceneSettings;

// Ties an arena to its configuration, and makes the match's manager when a server starts in it.
class SceneData : public MonoSingleton<SceneData> {
  DESCRIBED(SceneData, MonoSingleton<SceneData>)

 public:
  Text Id() const;  // the scene's name
  Shared<SceneSettings> Settings() const;
  Ref<game::GameplaySettings> GameplaySettings() const { return gameplaySettings; }
  Ref<GameMode> Mode() const;  // the running one; none without a mode manager
  const List<Ref<GameMode>>& AllAllowedModes();
  Ref<GameMode> GetStartMode();

  Text selectedGameMode;  // a mode's id; set by whoever starts a local match

  FIELD(gameplaySettings, Ref<game::GameplaySettings>);
  FIELD(chickenSpawner, Ref<NetworkObjectSpawnerBase>);
  FIELD(chickenFoodSpawner, Ref<NetworkObjectSpawnerBase>);
  FIELD(crownSpawner, Ref<NetworkObjectSpawnerBase>);

  void OnCreate() override;
  void OnDestroying() override;

 private:
  void OnServerStarted();
  void OnServerStopped();

  List<Ref<GameMode>> m_AllAllowedModes = List<Ref<GameMode>>::Empty();
  mutable Ref<GameMode> m_Mode;
  mutable Shared<SceneSettings> m_CachedSettings;
};

}  // namespace game

#pragma once

#include "foundation/core/MonoSingleton.h"

namespace net {
class Connection;
}

namespace game {

class GameNetworkManager;
class GameplaySettings;
struct SceneSettings;

// The way into a match and out of it.
class GameServerConnector : public AutorefSingleton<GameServerConnector> {
  DESCRIBED(GameServerConnector, MonoSingleton<GameServerConnector>)

 public:
  FIELD(gameplaySettings, Ref<GameplaySettings>);
  FIELD(networkManagerPrefab, Ref<GameNetworkManager>);
  List<Text> localGamePreferedSceneIds;  // for the next local match only

  void StartLocalMatch(const Text& modeId);  // hosted here, against bots
  void StartServer(const Text& modeId);      // hosted here for others, match after match
  void Host(const Text& modeId);             // in the present scene
  void Connect(const Text& endpoint);        // "host:port" of a match server
  void Disconnect();
  CALLABLE(ExitToMenu) void ExitToMenu();

  void OnCreate() override;

 private:
  Shared<SceneSettings> PickScene(const Text& modeId) const;
  bool LoadArena(const Text& modeId, const Callback<>& then);
  Ref<GameNetworkManager> PrepareHost(const Text& modeId);
  void Join(const Text& endpoint);
  void OnSceneLoading(const Text& sceneName);
  void OnClientDisconnected(net::Connection*);
};

}  // namespace game

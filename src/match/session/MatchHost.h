#pragma once

#include "engine/world/Routine.h"
#include "foundation/core/MonoSingleton.h"

namespace game {

class GameNetworkManager;
class GameplaySettings;
struct SceneSettings;

// Matches on this device, against bots or for others.
class MatchHost : public MonoSingleton<MatchHost> {
  DESCRIBED(MatchHost, MonoSingleton<MatchHost>)

 public:
  FIELD(gameplaySettings, Ref<GameplaySettings>);
  FIELD(networkManagerPrefab, Ref<GameNetworkManager>);  // also for whoever joins a match elsewhere
  List<Text> preferredArenas;                            // for the next match only

  bool HasArena(const Text& modeId) const;
  void StartMatch(const Text& modeId);   // against bots
  void StartServer(const Text& modeId);  // for others, match after match
  void Host(const Text& modeId);         // in the present scene

  void CallBots(const Callback<>& onRefusal);  // of a selected mode, once the player's ticket is cancelled
  static double SecondsUntilBots();            // for who doesn't find others in time

  void OnCreate() override;

 private:
  Shared<SceneSettings> PickArena(const Text& modeId) const;
  bool LoadArena(const Text& modeId, const Callback<>& then);
  Ref<GameNetworkManager> Prepare(const Text& modeId);
  Text PickMode() const;
  Routine StartAtLeisure(Text modeId);
};

}  // namespace game

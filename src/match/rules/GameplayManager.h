#pragma once

#include "match/net/NetworkObject.h"

namespace game {

class GameMode;
class NetworkPlayer;

// Runs matches on a host: starts and ends their mode, and takes the players in. The first one outlives its scene.
class GameplayManager : public NetworkBehaviour {
  DESCRIBED(GameplayManager, NetworkBehaviour)

 public:
  static Ref<GameplayManager> Inst();  // an error line when there is none
  static bool HasInstanceCheck();
  static bool HasInstance() { return bool(*s_Instance); }  // without a search

  // Host.
  void StartDefaultMode();
  void StartMode(const Text& id);  // of those that the scene allows; another one only ends what runs
  void SetMode(const Ref<GameMode>& mode);
  void TerminateGameMode();
  void SpawnPlayerData(NetworkPlayer* player, const Text& ticketId, const Text& heroId, const List<Text>& skinIds,
                       const List<Text>& ragdollActionIds);  // or takes up the record that he left
  void KillServer();                                         // the match is over and everybody goes; the server stays

  void OnCreate() override;

 private:
  static inline PerWorld<Ref<GameplayManager>> s_Instance;
};

}  // namespace game

#pragma once

#include "match/net/NetworkObject.h"
#include "match/players/IMatch.h"
#include "online/records/MatchTypes.h"
#include "services/Fleet.h"

namespace game {

class GameMode;
class NetworkPlayer;
class PlayerData;
struct ServerSettings;

// Runs matches on a host: starts and ends their mode, and takes the players in. The first one outlives its scene.
class GameplayManager : public NetworkBehaviour, public IMatch {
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
  void SwitchScene(const Text& sceneName);  // with all clients
  void SpawnPlayerData(NetworkPlayer* player, const Text& ticketId, const Text& heroId, const List<Text>& skinIds,
                       const List<Text>& ragdollActionIds) override;  // or takes up the record that he left; after the
                                                                      // end only to hear the result that he has missed
  // A bot's; or the one that has the id already. It gets ready, and so may start the match, before clients know it.
  Ref<PlayerData> SpawnAIData(const Text& playerId, const Text& ticketId, const Text& heroId, int fakeLvl,
                              int fakeTrophies, const Callback<PlayerData*>& initialize = {});
  static Text FreePlayerId();  // for a bot
  void EndMatch();             // it is over and everybody goes
  void KillServer();           // likewise, and a dedicated server loads its arena anew for the next one
  bool EndFinishedMatch() override;
  bool IsAwaited(const Text& playerId) const override;
  bool IsDeserted() const override;
  bool MatchFinishedAction();  // once its heroes are gone, again and again

  Shared<GameModeSettings> ModeSettings() const override;

  void OnCreate() override;
  void OnFirstFrame() override;

 private:
  void OnMatchStatusChange(MatchStatus status, MatchStatus previous);
  void OnServerSettings(const Shared<ServerSettings>& settings);
  void OnAllocationChanged(services::Fleet::State state, services::Fleet::State previous);
  void OnSceneLoaded(const Text& sceneName);

  static inline PerWorld<Ref<GameplayManager>> s_Instance;
  std::optional<Text> m_ReloadedMode;  // the arena's selected one, while that is being loaded anew
};

}  // namespace game

#include "match/rules/GameplayManager.h"

#include "engine/world/Scenes.h"
#include "foundation/core/Tools.h"
#include "match/net/NetworkCharacter.h"
#include "match/net/NetworkPlayer.h"
#include "match/rules/GameMode.h"
#include "match/rules/GameModeSettings.h"
#include "match/rules/ModeManagerBase.h"
#include "match/rules/PlayerData.h"
#include "match/rules/SceneData.h"

namespace game {

REGISTER(GameplayManager);

using net::HostOnly;

bool GameplayManager::HasInstanceCheck() {
  if (!*s_Instance) *s_Instance = Scenes::Find<GameplayManager>();
  return HasInstance();
}

Ref<GameplayManager> GameplayManager::Inst() {
  if (!HasInstanceCheck()) net::Log::Error("GameplayManager Instance is not found!");
  return *s_Instance;
}

void GameplayManager::OnCreate() {
  if (HasInstanceCheck() && *s_Instance != this) return net::NetworkServer::Destroy(GetObject());
  KeepAcrossScenes(GetObject());
}

void GameplayManager::StartDefaultMode() {
  if (!HostOnly() || ModeManagerBase::HasInstance()) return;
  if (Ref<GameMode> mode = SceneData::Inst()->GetStartMode()) StartMode(mode->Settings()->Id());
}

void GameplayManager::StartMode(const Text& id) {
  if (!HostOnly()) return;
  auto mode = SceneData::Inst()->AllAllowedModes().Find([&](const auto& mode) { return mode->Settings()->Id() == id; });
  if (!mode) Log::Error("GameplayManager does't support GameMode : " + id);
  SetMode(mode ? *mode : nullptr);
}

void GameplayManager::SetMode(const Ref<GameMode>& mode) {
  if (!HostOnly()) return;
  TerminateGameMode();
  if (mode) net::NetworkServer::Spawn(Clone(mode->modeManagerPrefab)->GetObject());
}

void GameplayManager::TerminateGameMode() {
  if (HostOnly() && ModeManagerBase::HasInstance()) ModeManagerBase::Inst()->Terminate();
}

void GameplayManager::SpawnPlayerData(NetworkPlayer* player, const Text& ticketId, const Text& heroId,
                                      const List<Text>& skinIds, const List<Text>& ragdollActionIds) {
  if (!HostOnly()) return;
  StartDefaultMode();
  Ref<PlayerData> record = PlayerData::FindById(player->PlayerID(), true);
  if (!record) {
    Ref<GameMode> mode = SceneData::Inst()->Mode();
    if (!mode) return Log::Error("Without a mode nobody can join: " + player->PlayerID());
    record = Clone(mode->playerDataPrefab);
    record->SetTicketID(ticketId.IsAbsent() ? "" : ticketId);
    record->SetHeroId(heroId);
    record->SetPlayerID(player->PlayerID());
    for (const Text& skin : skinIds) record->skins.Add(skin);
    for (const Text& action : ragdollActionIds) record->ragdollActions.Add(action);
    record->GetObject()->SetName(player->PlayerID());
    record->Initialize();
    net::NetworkServer::Spawn(record->GetObject());
  }
  record->SetConnected(true);
}

void GameplayManager::KillServer() {
  if (!HostOnly()) return;
  TerminateGameMode();
  NetworkCharacter::Spawned->ForEachFromLast([](NetworkCharacter& character) { character.NetworkDestroy(); });
  PlayerData::Spawned->ForEachFromLast([](PlayerData& record) {
    if (Ref<NetworkPlayer> player = record.NetPlayer())
      player->ServerKickOut();
    else
      record.NetworkDestroy();
  });
}

}  // namespace game

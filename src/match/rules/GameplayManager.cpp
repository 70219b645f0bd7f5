/*
 * Carries a host from one match to the next. An allocation picks mode and arena and switches the
 * scene; a joining player starts the mode if none runs, and gets a record or takes up his old one.
 * When a match is over or deserted, KillServer clears it away and, on a dedicated server, reloads
 * the arena. The manager outlives that reload and carries the selected mode across it in
 * m_ReloadedMode.
 */
#include "match/rules/GameplayManager.h"

#include "engine/base/Format.h"
#include "engine/world/Clock.h"
#include "engine/world/Scenes.h"
#include "foundation/core/Tools.h"
#include "match/net/ClusterManager.h"
#include "match/players/AI_BackendData.h"
#include "match/players/AI_SpawnSettings.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/NetworkPlayer.h"
#include "match/players/PlayerData.h"
#include "match/rules/Absentees.h"
#include "match/rules/GameMode.h"
#include "match/rules/GameplaySettings.h"
#include "match/rules/ModeManagerBase.h"
#include "match/rules/SceneData.h"
#include "models/RoomModel.h"
#include "net/NetworkClient.h"
#include "net/NetworkManager.h"
#include "online/data/ServerSettings.h"
#include "online/data/Title.h"
#include "online/records/GameModeSettings.h"
#include "online/records/SceneSettings.h"

namespace game {

REGISTER(GameplayManager);

using net::HostOnly;

namespace {

constexpr double kAfterResult = 40;  // s, in which who has lost his line at the end may come back

// Of the match for which the fleet has chosen this server; empty elsewhere.
Text AssignedMode() {
  Ref<ClusterManager> fleet = ClusterManager::Inst();
  if (!fleet) return {};
  Shared<RoomModel> room = fleet->AssignedRoom.Value();
  // The room's mode goes first, and the fleet's own assignment is used only when the room is
  // absent or names none.
  return room && !room->mode.IsEmpty() ? room->mode : fleet->AssignedMode.Value();
}

}  // namespace

bool GameplayManager::HasInstanceCheck() {
  // Searches the scene only while nothing is remembered, and keeps what it finds for later calls.
  if (!*s_Instance) *s_Instance = Scenes::Find<GameplayManager>();
  return HasInstance();
}

Ref<GameplayManager> GameplayManager::Inst() {
  if (!HasInstanceCheck()) net::Log::Error("GameplayManager Instance is not found!");
  return *s_Instance;
}

void GameplayManager::OnCreate() {
  // A second manager, such as one in a newly loaded scene, removes itself here before it
  // subscribes to anything, so events aren't handled twice.
  if (HasInstanceCheck() && *s_Instance != this) return net::NetworkServer::Destroy(GetObject());
  *IMatch::Current = this;
  KeepAcrossScenes(GetObject());
  ModeEventsBase::OnMatchStatusChange->Add(this, &GameplayManager::OnMatchStatusChange);
  Scenes::OnLoaded->Add(this, &GameplayManager::OnSceneLoaded);
}

Shared<GameModeSettings> GameplayManager::ModeSettings() const {
  Ref<ModeManagerBase> match = ModeManagerBase::Inst();
  return match ? match->Settings() : nullptr;
}

void GameplayManager::OnFirstFrame() {
  Title::Settings->Server.AddListener({this, &GameplayManager::OnServerSettings}, true);
  if (!net::NetworkServer::IsActive()) return;
  net::NetworkManager::OnStopServerEvent->Add(this, &GameplayManager::TerminateGameMode);
  if (Ref<ClusterManager> fleet = ClusterManager::Inst())
    fleet->AllocationState.OnUpdated.Add(this, &GameplayManager::OnAllocationChanged);
}

void GameplayManager::OnServerSettings(const Shared<ServerSettings>& settings) {
  if (settings) *net::Log::Level = settings->logLevel;
}

void GameplayManager::OnMatchStatusChange(MatchStatus status, MatchStatus previous) {
  if (!net::NetworkServer::IsActive() || status != MatchStatus::Idle) return;
  // Only a match that falls back to Idle before it has begun ends the server here; coming from
  // another status is ignored.
  if (previous != MatchStatus::WaitingForPlayers && previous != MatchStatus::Preparation) return;
  Log::Info("All players have dissconnected during wait / preperation stage, killing the server");
  KillServer();
}

// ---- Modes and arenas

void GameplayManager::StartDefaultMode() {
  // A running mode is left alone, which lets SpawnPlayerData call this for each player who joins.
  if (!HostOnly() || ModeManagerBase::HasInstance()) return;
  if (Text assigned = AssignedMode(); !assigned.IsEmpty()) return StartMode(assigned);
  if (Ref<GameMode> mode = SceneData::Inst()->GetStartMode()) StartMode(mode->Settings()->Id());
}

void GameplayManager::StartMode(const Text& id) {
  if (!HostOnly()) return;
  auto mode = SceneData::Inst()->AllAllowedModes().Find([&](const auto& mode) { return mode->Settings()->Id() == id; });
  if (!mode) Log::Error("GameplayManager does't support GameMode : " + id);
  // An unknown id passes null, so SetMode still ends the running mode but spawns no new one.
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

void GameplayManager::SwitchScene(const Text& sceneName) {
  if (!HostOnly()) return;
  // The mode ends while its scene is still there, before the change begins.
  TerminateGameMode();
  (*net::NetworkManager::Singleton)->ServerChangeScene(sceneName);
  Log::Info(Format("Switched scene {0} {1}", sceneName, Tools::NumberText(Clock::Now(), 2)));
}

void GameplayManager::OnAllocationChanged(AllocationState state, AllocationState) {
  if (state != AllocationState::Allocated) return;
  // An active match only brings a warning; the scene is switched all the same, which ends it.
  if (Ref<ModeManagerBase> match = ModeManagerBase::Inst(); match && match->MatchStatus() == MatchStatus::Active)
    Log::Warning("Game Server just got Allocated but Match Status is already : " +
                 Text(EnumText(match->MatchStatus())));

  const GameplaySettings& all = *SceneData::Inst()->GameplaySettings();
  Text mode = AssignedMode();
  if (mode.IsEmpty()) {
    mode = Tools::RandomElement(all.allModes)->Settings()->Id();
    Log::Warning("The mode is not assigned during allocation, setting a random one");
  }
  auto scenes = List<Text>::Empty();
  // Gathers the arenas that take the mode, since both the wanted scene and a random one must suit
  // it.
  for (const Shared<SceneSettings>& scene : all.allScenes)
    if (scene->Takes(mode)) scenes.Add(scene->id);
  const ClusterManager& fleet = *ClusterManager::Inst();
  Shared<RoomModel> room = fleet.AssignedRoom.Value();
  Text wanted = room && !room->scene.IsEmpty() ? room->scene : fleet.AssignedScene.Value();
  // A wanted scene that doesn't take the mode is passed over: if only A and B take it and C is
  // wanted, the choice falls on A or B.
  SwitchScene(scenes.Contains(wanted) ? wanted : Tools::RandomElement(scenes));
}

// ---- Participants

void GameplayManager::SpawnPlayerData(NetworkPlayer* player, const Text& ticketId, const Text& heroId,
                                      const List<Text>& skinIds, const List<Text>& ragdollActionIds) {
  if (!HostOnly()) return;
  if (Ref<ModeManagerBase> match = ModeManagerBase::Inst(); match && match->MatchStatus() == MatchStatus::Finished) {
    // Succeeds only for someone who is still awaited; his old record is then marked as connected
    // and no new one is made.
    if (match->Absent().HandResultTo(*player)) return PlayerData::FindById(player->PlayerID())->SetConnected(true);
    Log::Info("The match is over for " + player->PlayerID());  // he would see nothing, and hold up the next one
    return player->ServerKickOut(net::EndReason::Ended);
  }
  StartDefaultMode();
  Ref<PlayerData> record = PlayerData::FindById(player->PlayerID(), true);
  if (!record) {
    Ref<GameMode> mode = SceneData::Inst()->Mode();
    if (!mode) return Log::Error("Without a mode nobody can join: " + player->PlayerID());
    ModeManagerBase& match = *ModeManagerBase::Inst();
    // Tested before the clone, so a player who is turned away leaves no record behind.
    if (match.IsFull()) return player->ServerKickOut(net::EndReason::Full);
    record = Clone(mode->playerDataPrefab);
    record->SetTicketID(ticketId.IsAbsent() ? "" : ticketId);
    match.GivePlaceTo(*record, player->PlayerID());
    record->SetHeroId(heroId);
    record->SetPlayerID(player->PlayerID());
    for (const Text& skin : skinIds) record->skins.Add(skin);
    for (const Text& action : ragdollActionIds) record->ragdollActions.Add(action);
    record->GetObject()->SetName(player->PlayerID());
    record->Initialize();
    net::NetworkServer::Spawn(record->GetObject());
  }
  // Reached by new and returning players alike. For a returning one the hero, skins and actions
  // passed in go unused, as his record has them already.
  record->SetConnected(true);
}

Ref<PlayerData> GameplayManager::SpawnAIData(const Text& playerId, const Text& ticketId, const Text& heroId,
                                             int fakeLvl, int fakeTrophies, const Callback<PlayerData*>& initialize) {
  if (!HostOnly()) return {};
  Ref<PlayerData> record = PlayerData::FindById(playerId, true);
  if (!record) {
    Ref<GameMode> mode = SceneData::Inst()->Mode();
    if (!mode || !mode->aiDataPrefab) return {};
    record = Clone(mode->aiDataPrefab);
    // The profile is optional; without it the made-up level and trophies are dropped.
    if (Ref<AI_BackendData> profile = record->GetObject()->Get<AI_BackendData>()) {
      profile->FakeHeroLvl = fakeLvl;
      profile->FakeHeroTrophies = fakeTrophies;
    }
    record->SetTicketID(ticketId.IsAbsent() ? "" : ticketId);
    record->SetHeroId(heroId);
    record->GetObject()->SetName("AI_" + playerId);
    for (const Text& skin : AI_SpawnSettings::DropSkins(40, 50, 30, 20, 10, 25)) record->skins.Add(skin);
    for (const Text& action : AI_SpawnSettings::DropExtraRagdollActions()) record->ragdollActions.Add(action);
    // Runs after hero, skins and actions are set, so it can change them, but before the id is set
    // and Initialize is called. It isn't called for a record that was found.
    Tools::SafeInvoke(initialize, record.Get());
    record->SetPlayerID(playerId);
    record->Initialize();
    net::NetworkServer::Spawn(record->GetObject());
  }
  record->SetConnected(true);
  return record;
}

Text GameplayManager::FreePlayerId() {
  // Starts at the number of records, then goes up past those taken: with "0" and "2" present it
  // tries 2, finds it taken and returns "3".
  int number = PlayerData::Spawned->Count();
  while (PlayerData::FindById(std::to_string(number), true)) ++number;
  return std::to_string(number);
}

// ---- The end

void GameplayManager::EndMatch() {
  if (!HostOnly()) return;
  TerminateGameMode();
  // Going from the last keeps the walk valid when a destroyed character drops out of the list.
  NetworkCharacter::Spawned->ForEachFromLast([](NetworkCharacter& character) { character.NetworkDestroy(); });
  // A record with a player behind it isn't destroyed here: the player is kicked out instead. Bots
  // and players without a line have theirs destroyed.
  PlayerData::Spawned->ForEachFromLast([](PlayerData& record) {
    if (Ref<NetworkPlayer> player = record.NetPlayer())
      player->ServerKickOut(net::EndReason::Ended);
    else
      record.NetworkDestroy();
  });
}

// Broken tiles, open doors and whatever else a match leaves behind must not meet the next one.
void GameplayManager::KillServer() {
  if (!HostOnly()) return;
  EndMatch();
  // A host that also plays keeps its scene. The second test stops another reload while one is
  // under way, although EndMatch has run again by then.
  if (net::NetworkClient::IsActive() || m_ReloadedMode) return;
  // Must be saved before the switch, as the selection lives in the scene's data. An empty name is
  // still a value, so the optional marks the reload even then.
  m_ReloadedMode = SceneData::Inst()->selectedGameMode;
  SwitchScene(Scenes::ActiveName());
}

void GameplayManager::OnSceneLoaded(const Text&) {
  // Emptied on any scene load, even without scene data, so that a later KillServer can reload
  // again.
  if (auto mode = std::exchange(m_ReloadedMode, {}); mode && SceneData::HasInstanceCheck())
    SceneData::Inst()->selectedGameMode = *mode;
}

bool GameplayManager::EndFinishedMatch() {
  Ref<ModeManagerBase> match = ModeManagerBase::Inst();
  if (match && match->MatchStatus() == MatchStatus::Finished && IsDeserted()) KillServer();
  // Stays true until the scene has loaded, also for a reload begun by an earlier call. On a host
  // that plays itself it is false, since nothing is reloaded there.
  return m_ReloadedMode.has_value();
}

bool GameplayManager::IsAwaited(const Text& playerId) const {
  Ref<ModeManagerBase> match = ModeManagerBase::Inst();
  return match && match->Absent().Includes(playerId);
}

bool GameplayManager::IsDeserted() const {
  Ref<ModeManagerBase> match = ModeManagerBase::Inst();
  // Nobody is connected and nobody is awaited; without a match only the first matters.
  return !NetworkPlayer::IsAnybodyThere() && !(match && match->Absent().IsAnybody());
}

// A dedicated server doesn't wait for ever for those who stay. After that the next one who joins begins a new match.
bool GameplayManager::MatchFinishedAction() {
  if (!HostOnly()) return false;
  // With the status changed at 100, a dedicated server ends just after 140, whoever is still
  // there. A host that plays itself ends only when deserted.
  bool isOver = !net::NetworkClient::IsActive() && ModeManagerBase::Inst()->ElapsedSinceStatusChange() > kAfterResult;
  if (isOver || IsDeserted()) KillServer();
  // Tells that this is the host, not that the match has been cleared away.
  return true;
}

}  // namespace game

#include "match/rules/ModeManagerBase.h"

#include "engine/base/Format.h"
#include "engine/world/Clock.h"
#include "engine/world/Random.h"
#include "engine/world/Scenes.h"
#include "foundation/core/Tools.h"
#include "foundation/time/EveryFrames.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/net/Hook.h"
#include "match/net/NetworkCharacter.h"
#include "match/net/NetworkPlayer.h"
#include "match/net/NetworkSceneObject.h"
#include "match/net/NetworkSpawnPoint.h"
#include "match/net/session/ClusterManager.h"
#include "match/rules/GameMode.h"
#include "match/rules/GameplayManager.h"
#include "match/rules/GameplayOptions.h"
#include "match/rules/ModeEventsBase.h"
#include "match/rules/PlayerBackendData.h"
#include "match/rules/PlayerData.h"
#include "match/rules/SceneData.h"
#include "match/rules/Teams.h"
#include "models/RoomExtensions.h"
#include "models/RoomModel.h"
#include "models/SharedCatalog.h"
#include "net/NetworkTime.h"
#include "online/data/ServerSettings.h"
#include "online/data/Title.h"
#include "online/records/GameModeSettings.h"
#include "online/records/SceneSettings.h"

namespace game {

REGISTER(ModeManagerBase);

using net::HostOnly;

namespace {

constexpr float kNoTime = 0.0001f, kSameScore = 0.001f;

}  // namespace

Ref<ModeManagerBase> ModeManagerBase::Inst() {
  if (*s_Inst && !(*s_Inst)->IsEnding()) return *s_Inst;
  for (const Ref<ModeManagerBase>& manager : Scenes::FindAll<ModeManagerBase>())
    if (!manager->IsEnding()) return *s_Inst = manager;
  return {};
}

void ModeManagerBase::OnCreate() {
  *s_Inst = this;
  m_Settings = SceneData::Inst()->Mode()->Settings();
  ModeEventsBase::OnPlayerReady->Add(this, &ModeManagerBase::OnPlayerReady);
  ModeEventsBase::OnPlayerScoreChange->Add(this, &ModeManagerBase::OnPlayerScoreChange);
  ModeEventsBase::OnPlayerConnectionChange->Add(this, &ModeManagerBase::OnPlayerConnectionChange);
  MatchMaxDuration =
      GameModeFloatPair::Override(SceneSettings()->overrideGameplayDuration, GameplayMode(), Settings()->MaxDuration);
  if (net::NetworkServer::IsActive()) {
    SetMatchStatus(game::MatchStatus::Idle);
    UpdateInitialState();
  }
  ModeEventsBase::RaiseOnGameplayModeChanged(GameplayMode());
}

Shared<SceneSettings> ModeManagerBase::SceneSettings() const { return SceneData::Inst()->Settings(); }
bool ModeManagerBase::IsTeamMode() const { return Settings()->gameplayType == GameplayType::Team; }
bool ModeManagerBase::CanCharactersBeControlled() const {
  return IsFlagSet(Settings()->whenCharactersCanBeControlled, MatchStatus());
}

// ---- Replicated values

void ModeManagerBase::SetMatchStatus(game::MatchStatus status) {
  if (Hook::AssignError() || status == m_MatchStatus) return;
  if (net::NetworkServer::IsActive()) m_StatusChangeTimestamp = net::NetworkTime::Time();
  PrevMatchStatus = m_MatchStatus;
  m_MatchStatus = status;
  ModeEventsBase::RaiseOnMatchStatusChange(status, PrevMatchStatus);
}

void ModeManagerBase::SetTargetScoreCoundown(double deadline) {
  if (Hook::AssignError() || deadline == m_TargetScoreCoundown) return;
  m_TargetScoreCoundown = deadline;
  ModeEventsBase::RaiseOnTargetScoreCoundownChange(deadline);
}

void ModeManagerBase::SetMaxPlayerScore(float score) {
  if (Hook::AssignError()) return;
  m_maxPlayerScore = score;
  ModeEventsBase::RaiseOnMaxScoreChanged();
}

void ModeManagerBase::SetMaxTeamScore(float score) {
  if (Hook::AssignError()) return;
  m_maxTeamScore = score;
  ModeEventsBase::RaiseOnMaxScoreChanged();
}

void ModeManagerBase::OnMatchStatusSync(game::MatchStatus status) {
  Hook::Apply([&] { SetMatchStatus(status); });
}
void ModeManagerBase::OnTargetScoreCoundownSync(double deadline) {
  Hook::Apply([&] { SetTargetScoreCoundown(deadline); });
}
void ModeManagerBase::OnMaxPlayerScoreSync(float score) {
  Hook::Apply([&] { SetMaxPlayerScore(score); });
}
void ModeManagerBase::OnMaxTeamScoreSync(float score) {
  Hook::Apply([&] { SetMaxTeamScore(score); });
}

double ModeManagerBase::ElapsedSinceStatusChange() const {
  return std::max(0.0, net::NetworkTime::Time() - m_StatusChangeTimestamp);
}

double ModeManagerBase::MatchTimeLeft() const {
  bool isTimed =
      m_MatchStatus == game::MatchStatus::Active && IsFlagSet(Settings()->causesToFinish, GameFinishCause::MaxDuration);
  double left = MatchMaxDuration - ElapsedSinceStatusChange();
  return isTimed && left > 0 ? left : kNoDeadline;
}

// ---- Who is expected, where a fleet has chosen this server

namespace {

Shared<RoomModel> AssignedRoom() {
  Ref<ClusterManager> fleet = ClusterManager::Inst();
  return fleet ? fleet->AssignedRoom.Value() : nullptr;
}

// Whether there are any, and all pass.
template <class Test>
bool AllAssignedUsers(Test test) {
  Ref<ClusterManager> fleet = ClusterManager::Inst();
  if (!fleet || fleet->AssignedUsers.Value().IsEmpty()) return false;
  return !Tools::Exists(fleet->AssignedUsers.Value(), [&](const Text& id) { return !test(PlayerData::FindById(id)); });
}

// Calls it with each taken spot and its group's index.
template <class Visit>
void VisitMembers(const RoomModel& room, Visit visit) {
  for (int i = 0; i < room.groups.Count(); ++i)
    if (room.groups[i])
      for (const Shared<RoomMember>& member : room.groups[i]->members)
        if (member && !member->id.IsEmpty()) visit(*member, i);
}

}  // namespace

// ---- The course of the match

void ModeManagerBase::OnEachFrame() {
  if (!EveryFrames(2) || !net::NetworkServer::IsActive()) return;
  switch (MatchStatus()) {
    case game::MatchStatus::WaitingForPlayers:
      OnWaitingForPlayers();
      break;
    case game::MatchStatus::Preparation:
      OnPreparation();
      break;
    case game::MatchStatus::Active:
      OnActive();
      break;
    case game::MatchStatus::Finished:
      OnFinished();
      break;
    default:
      break;
  }
  if (!IsEnding()) OnServerUpdate();
}

void ModeManagerBase::SetStatus(game::MatchStatus status) {
  if (!HostOnly()) return;
  SetMatchStatus(status);
  if (IsEnding()) return;  // whoever heard of it ended the match
  if (IsFlagSet(Settings()->whenToSpawnCharacters, status)) SpawnCharacters();
  for (NetworkCharacter& character : *NetworkCharacter::Spawned)
    character.SetControllerEnabled(CanCharactersBeControlled());
}

void ModeManagerBase::UpdateInitialState() {
  if (!HostOnly()) return;
  if (MatchStatus() == game::MatchStatus::Active) net::Log::Error("Match Status is Active, can't UpdateInitalState");
  int count = PlayerData::Created->Count();
  if (count == 0)
    SetStatus(game::MatchStatus::Idle);
  else if (count < Settings()->MinRequiredPlayers())
    SetStatus(game::MatchStatus::WaitingForPlayers);
  else if (count < Settings()->MaxPossiblePlayers() && RequiredAICount() > 0)
    SetStatus(game::MatchStatus::Preparation);
  else if (IsReadyToStartTheMatch())
    StartMatch();
}

void ModeManagerBase::OnWaitingForPlayers() {
  if (!HostOnly()) return;
  double limit = Settings()->maxWaitDuration;
  bool isOver = limit > kNoTime && ElapsedSinceStatusChange() > limit;
  if (Settings()->maxWaitTimeElapsedAction == InvalidMatchAction::SpawnAIsAndStartTheMatch) {
    // Who plays at home doesn't wait for strangers.
    if (isOver || !net::NetworkServer::IsHeadless()) FillEmptyPlayerSlotsWithAI();
  } else if (isOver) {
    net::Log::Error("Time spent WaitingForPlayers exceeded MaxWaitDuration, KillServer().");
    GameplayManager::Inst()->KillServer();
  }
  if (PlayerData::Created->IsEmpty() && !IsEnding()) UpdateInitialState();
}

void ModeManagerBase::OnPreparation() {
  if (!HostOnly()) return;
  float duration = Settings()->maxPreperationDuration;
  if (duration >= kNoTime && ElapsedSinceStatusChange() <= duration) return;
  IsReadyToStartTheMatch() ? StartMatch() : UpdateInitialState();
}

bool ModeManagerBase::IsReadyToStartTheMatch() {
  if (!HostOnly() || PlayerData::Created->Count() < Settings()->MinRequiredPlayers()) return false;
  if (IsTeamMode() && !Teams::IsSufficientForSorting(*PlayerData::Created, *Settings())) return false;
  return !Tools::Exists(*PlayerData::Created, [](const PlayerData& record) { return !record.IsReady(); });
}

void ModeManagerBase::OnPlayerReady(PlayerData* record) {
  if (!net::NetworkServer::IsActive() || record->IsIgnored()) return;
  if (MatchStatus() == game::MatchStatus::Active && IsTeamMode()) return JoinTeam(record);
  if (MatchStatus() > game::MatchStatus::Preparation) return;
  UpdateInitialState();
  if (IsEnding() || MatchStatus() > game::MatchStatus::Preparation || record->Backend()->IsAI()) return;
  if (AllAssignedUsers([](const Ref<PlayerData>& user) { return user && user->IsReady(); })) StartMatch();
}

// Who comes late helps the smaller side.
void ModeManagerBase::JoinTeam(PlayerData* record) {
  if (record->TeamID() != Team::UNSET) return;
  uint8_t smallest = Team::BLUE;
  for (uint8_t id = smallest; id <= Settings()->minRequiredTeams; ++id)
    if (Teams::GetTeam(id)->Players.Count() < Teams::GetTeam(smallest)->Players.Count()) smallest = id;
  record->SetTeamID(smallest);
}

// The last bot may start it, by getting ready before the clients know its record: see GameplayManager::SpawnAIData.
void ModeManagerBase::StartMatch() {
  if (!HostOnly()) return;
  if (MatchStatus() == game::MatchStatus::Active) return net::Log::Error("Match Status is Active already!");
  if (m_MatchIsStarting) return;  // by one of these steps
  m_MatchIsStarting = true;
  NetworkSceneObject::ResetAllStates();
  FillEmptyPlayerSlotsWithAI();
  SortPlayers();
  ResetAllPlayerScores();
  DestroyCharacters();
  SpawnCharacters();
  SetStatus(game::MatchStatus::Active);
  UpdateTargetScoreValues();
  m_MatchIsStarting = false;
}

void ModeManagerBase::OnActive() {
  if (!HostOnly() || !EveryFrames(20)) return;
  bool isTimeUp = IsFlagSet(Settings()->causesToFinish, GameFinishCause::MaxDuration) &&
                  ElapsedSinceStatusChange() > MatchMaxDuration;
  if (isTimeUp || net::NetworkTime::Time() > TargetScoreCoundown()) FinishMatch();
}

void ModeManagerBase::OnFinished() {
  if (!HostOnly()) return;
  double elapsed = ElapsedSinceStatusChange();
  if (elapsed > SceneSettings()->onFinishedDestroyCharactersDelay) DestroyCharacters();
  if (elapsed > SceneSettings()->onFinishedActionDelay) GameplayManager::Inst()->MatchFinishedAction();
}

void ModeManagerBase::OnPlayerConnectionChange(PlayerData* record, bool connected) {
  if (connected || !net::NetworkServer::IsActive()) return;
  if (MatchStatus() < game::MatchStatus::Active) return record->NetworkDestroy();
  if (MatchStatus() != game::MatchStatus::Active || record->Backend()->IsAI()) return;
  if (!AllAssignedUsers([](const Ref<PlayerData>& user) { return !user || !user->Connected(); })) return;
  Log::Info("All users have disconnected, KillServer().");
  GameplayManager::Inst()->KillServer();
}

// ---- Bots

int ModeManagerBase::RequiredAICount() const {
  const GameModeSettings& rules = *Settings();
  int present = PlayerData::Created->Count(), bots = 0;
  Map<Text, int> groups;  // who queued together plays against as many
  for (PlayerData& record : *PlayerData::Created) {
    bots += record.Backend()->IsAI() ? 1 : 0;
    if (!record.TicketID().IsEmpty()) ++groups.GetOrAdd(record.TicketID());
  }
  int total = std::min(SceneSettings()->preferredTotalPlayerCount, rules.MaxPossiblePlayers());
  if (IsTeamMode())
    for (const auto& [ticket, size] : groups)
      total = std::max(total, std::min(rules.MaxPossiblePlayers(), size * rules.maxPossibleTeams));
  int needed = std::min(total - present, rules.MaxPossibleAIPlayers - bots);
  bool isOdd = (present + needed) % 2 != 0;
  return IsTeamMode() && isOdd ? std::max(0, needed - 1) : needed;
}

void ModeManagerBase::FillEmptyPlayerSlotsWithAI() {
  if (!HostOnly()) return;
  int humans = 0, trophies = 0, level = 0;  // on average
  for (PlayerData& record : *PlayerData::Created) {
    if (record.Backend()->IsAI()) continue;
    ++humans;
    trophies += record.Trophies();
    level += record.Level();
  }
  if (humans > 0) {
    trophies /= humans;
    level = std::clamp(level / humans, 0, GD::CONST::MAX_HERO_LVL);
  }
  if (Shared<ServerSettings> server = Title::Settings->Server.Value)
    if (Shared<AI_ModeSettings> bots = AI_ModeSettings::Find(server->aiSettings, GameplayMode()))
      if (const AILevelRange* range = bots->levelSettings.Find([&](auto& range) { return range.trophies > trophies; }))
        level = range->level.Random();

  auto spawn = [&](const Text& id) {
    int own = std::max(0, trophies + Random::Int(-(trophies / 3), trophies / 3));
    GameplayManager::Inst()->SpawnAIData(id, "", GenerateAIHeroID(), level, own);
  };
  if (Shared<RoomModel> room = AssignedRoom())
    return VisitMembers(*room, [&](const RoomMember& member, int) {
      if (!RoomExtensions::IsUser(member) && !PlayerData::FindById(member.id, true)) spawn(member.id);
    });
  auto ids = List<Text>::Empty();
  for (int id = 0, needed = RequiredAICount(); ids.Count() < needed; ++id)
    if (Text text = std::to_string(id); !PlayerData::FindById(text, true)) ids.Add(text);
  for (int i = ids.Count(); i-- > 0;) spawn(ids[i]);
}

// As rare as the mode has it for the best of the players.
Text ModeManagerBase::GenerateAIHeroID() const {
  RandomStringDrop own;
  Ref<GameplayOptions> options = GameplayOptions::Inst();
  RandomStringDrop& drop = options ? options->AIHeroIdDrop : own;
  if (drop.Count() > 0) return drop.Drop();

  Rarity best = Rarity::Common;
  for (PlayerData& record : *PlayerData::Spawned)
    if (!record.Backend()->IsAI()) best = std::max(best, SharedCatalog::GetRarity(record.HeroId()));
  const GameModeSettings& rules = *Settings();
  const GameModeSettings::RandomRarityDrop& rarities = best == Rarity::Legendary ? rules.aiRarityForLegendaryPlayer
                                                       : best == Rarity::Epic    ? rules.aiRarityForEpicPlayer
                                                       : best == Rarity::Rare    ? rules.aiRarityForRarePlayer
                                                                                 : rules.aiRarityForCommonPlayer;
  for (const auto& [id, hero] : *SharedCatalog::Heroes) {
    int place = rarities.drops.IndexOf(hero->Rarity());
    drop.Add(id, place < 0 ? 0 : rarities.weights[place]);
  }
  return drop.Drop();
}

// ---- Teams and scores

void ModeManagerBase::SortPlayers() {
  if (!HostOnly()) return;
  Shared<RoomModel> room = AssignedRoom();
  if (room)
    VisitMembers(*room, [](const RoomMember& member, int group) {
      if (Ref<PlayerData> record = PlayerData::FindById(member.id, true))
        record->SetTicketID(Format("room:{0}", group));
      else
        Log::Info("Unable to find room member while sorting: " + member.id);
    });
  if (IsTeamMode()) return Teams::Sort(*PlayerData::Created, *Settings(), bool(room));
  for (PlayerData& record : *PlayerData::Created) record.SetTeamID(Team::UNSET);
}

void ModeManagerBase::ResetAllPlayerScores() {
  if (!HostOnly()) return;
  for (PlayerData& record : *PlayerData::Spawned) record.SetScore(Settings()->initialPlayerScore);
}

void ModeManagerBase::UpdateTargetScoreValues() {
  if (!HostOnly()) return;
  auto target = [&](const auto& pairs, float score) {
    return GameModeFloatPair::Override(pairs, GameplayMode(), score);
  };
  int members = 1;
  if (IsFlagSet(Settings()->targetScoreOptions, TargetScoreOptions::MultiplyByTeamMemberCount)) {
    members = std::max(members, Settings()->minRequiredPlayersPerTeam);
    for (const auto& [id, team] : *Teams::Dict) members = std::max(members, team->Players.Count());
  }
  SetMaxPlayerScore(target(SceneSettings()->overridePlayerMaxScore, Settings()->MaxPlayerScore));
  SetMaxTeamScore(target(SceneSettings()->overrideTeamMaxScore, Settings()->MaxTeamScore) * float(members));
}

int ModeManagerBase::CountTargetScoreReachedPlayers() const {
  int count = 0;
  if (IsFlagSet(Settings()->causesToFinish, GameFinishCause::PlayerReachedMaxScore))
    for (PlayerData& record : *PlayerData::Created) count += MaxPlayerScore() <= record.Score() + kSameScore ? 1 : 0;
  return count;
}

int ModeManagerBase::CountTargetScoreReachedTeams() const {
  int count = 0;
  if (IsFlagSet(Settings()->causesToFinish, GameFinishCause::TeamReachedMaxScore))
    for (const auto& [id, team] : *Teams::Dict) count += MaxTeamScore() <= team->GetTotalScore() + kSameScore ? 1 : 0;
  return count;
}

void ModeManagerBase::OnPlayerScoreChange(PlayerData*, float, float) {
  if (!net::NetworkServer::IsActive() || MatchStatus() != game::MatchStatus::Active) return;
  int reached = IsTeamMode() ? CountTargetScoreReachedTeams() : CountTargetScoreReachedPlayers();
  if (!IsFlagSet(Settings()->targetScoreOptions, TargetScoreOptions::CountdownWhenTargetScoreIsReached)) {
    if (reached > 0) FinishMatch();
  } else if (reached != 1) {  // nobody, or they must fight it out
    SetTargetScoreCoundown(kNoDeadline);
  } else if (TargetScoreCoundown() == kNoDeadline) {
    SetTargetScoreCoundown(net::NetworkTime::Time() + Settings()->TargetScoreCountdown);
  }
}

// ---- Heroes

std::pair<Vector3, Quaternion> ModeManagerBase::GetSpawnpoint(PlayerData* record) {
  return (*NetworkSpawnPoint::Provide)(record->TeamID()).value_or(std::pair<Vector3, Quaternion>());
}

void ModeManagerBase::SpawnCharacters() {
  if (!HostOnly()) return;
  for (PlayerData& record : *PlayerData::Created)
    if (!record.HasCharacter() && record.Backend()->IsFetched && record.IsReady()) SpawnCharacter(&record);
}

Ref<NetworkCharacter> ModeManagerBase::SpawnCharacter(PlayerData* record) {
  if (!HostOnly()) return {};
  if (Ref<NetworkCharacter> present = record->Character()) {
    net::Log::Error("Can't spawn charatcer, Player already has one PlayerID : " + record->PlayerID());
    return present;
  }
  Ref<NetworkCharacter> hero = record->Backend()->CharacterPrefab();
  if (!hero) return {};  // he has none; that was logged
  auto [position, rotation] = GetSpawnpoint(record);
  NetworkCharacter* character = CloneInactive(hero, position, rotation);
  character->SetControllerID(record->ControllerID());
  character->GetObject()->SetActive(true);
  character->Initialize();
  character->SetControllerEnabled(CanCharactersBeControlled());
  net::NetworkServer::Spawn(character->GetObject());
  return character;
}

bool ModeManagerBase::DestroyCharacters() {
  if (!HostOnly()) return false;
  bool wereThere = false;
  for (PlayerData& record : *PlayerData::Spawned)
    if (Ref<NetworkCharacter> character = record.Character()) {
      Ref<Object> object = character->GetObject();
      character->NetworkDestroy();
      DestroyNow(object);
      wereThere = true;
    }
  return wereThere;
}

void ModeManagerBase::OnServerUpdate() {
  if (!HostOnly() || !EveryFrames(20)) return;
  const game::SceneSettings& scene = *SceneSettings();
  NetworkCharacter::Spawned->ForEachFromLast([&](NetworkCharacter& character) {
    bool isDead = character.HealthState() == HealthState::Dead;
    if (isDead && Clock::Now() - character.HealthStateTimestamp > scene.onKilledDestroyCharactersDelay)
      character.NetworkDestroy();
  });
  if (MatchStatus() != game::MatchStatus::Finished && IsFlagSet(Settings()->whenToRespawnCharacters, MatchStatus()))
    for (PlayerData& record : *PlayerData::Created) {
      bool hasWaited = Clock::Now() - record.characterDestroyTimestamp > Settings()->respawnDelay;
      if (hasWaited && record.IsReady() && !record.HasCharacter()) SpawnCharacter(&record);
    }
  Hero::Spawned->ForEachFromLast([&](Hero& hero) {  // who fell off
    if (!VolumeExtension::IsInside(scene.bounds, hero.Body->Breast.Position())) hero.Character()->NetworkDestroy();
  });
}

// ---- The end

void ModeManagerBase::ExitMatch() {
  if (!HostOnly()) return;
  NetworkPlayer::Spawned->ForEachFromLast([](NetworkPlayer& player) { player.ServerKickOut(); });
}

void ModeManagerBase::Terminate() {
  if (!HostOnly()) return;
  DestroyCharacters();
  ResetAllPlayerScores();
  net::NetworkServer::Destroy(GetObject());
}

}  // namespace game

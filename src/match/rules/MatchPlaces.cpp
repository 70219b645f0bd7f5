#include "match/rules/MatchPlaces.h"

#include "engine/world/Random.h"
#include "foundation/core/Tools.h"
#include "match/net/ClusterManager.h"
#include "match/players/PlayerBackendData.h"
#include "match/players/PlayerData.h"
#include "match/players/Teams.h"
#include "match/rules/GameplayManager.h"
#include "match/rules/GameplayOptions.h"
#include "match/rules/ModeManagerBase.h"
#include "models/RoomExtensions.h"
#include "models/RoomModel.h"
#include "models/SharedCatalog.h"
#include "online/data/ServerSettings.h"
#include "online/data/Title.h"
#include "online/records/GameModeSettings.h"
#include "online/records/SceneSettings.h"

namespace game {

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

bool MatchPlaces::AreAllUsersReady() const {
  return AllAssignedUsers([](const Ref<PlayerData>& user) { return user && user->IsReady(); });
}

bool MatchPlaces::AreAllUsersGone() const {
  return AllAssignedUsers([](const Ref<PlayerData>& user) { return !user || !user->Connected(); });
}

bool MatchPlaces::AwaitsUsers() const {
  Ref<ClusterManager> fleet = ClusterManager::Inst();
  if (!fleet || Tools::Exists(*PlayerData::Created, [](const PlayerData& record) { return record.Backend()->IsAI(); }))
    return false;
  return Tools::Exists(fleet->AssignedUsers.Value(), [this](const Text& id) {
    Ref<PlayerData> user = PlayerData::FindById(id);
    return !(user && user->IsReady()) && !m_Leavers.Contains(id);
  });
}

void MatchPlaces::ExpectNoMore(const PlayerData& leaver) { m_Leavers.Add(leaver.PlayerID()); }

// ---- Players

namespace {

// Each of them has his own place.
bool AreUsersAssigned() {
  Ref<ClusterManager> fleet = ClusterManager::Inst();
  return fleet && !fleet->AssignedUsers.Value().IsEmpty();
}

bool IsPresent(const PlayerData& record) { return !record.Backend()->IsAI() && record.Connected(); }

int CountPresent(std::optional<uint8_t> team = {}) {
  int count = 0;
  for (PlayerData& record : *PlayerData::Created)
    count += IsPresent(record) && (!team || record.TeamID() == *team) ? 1 : 0;
  return count;
}

// Who queued, or sits in a room, together with him and has a side.
Ref<PlayerData> FindMate(const PlayerData& player) {
  if (player.TicketID().IsEmpty()) return {};
  for (PlayerData& other : *PlayerData::Created)
    if (&other != &player && other.TeamID() != Team::UNSET && other.TicketID() == player.TicketID()) return &other;
  return {};
}

// First who has given up, then bots, then who may still come back.
enum class Claim { Left, Bot, Lost };

}  // namespace

bool MatchPlaces::IsFull() const {
  return !AreUsersAssigned() && CountPresent() >= m_Match.Settings()->MaxPossiblePlayers();
}

// Bots only keep places warm. He goes where his mates are, else where the fewest people play.
void MatchPlaces::GivePlaceTo(PlayerData& newcomer, const Text& playerId) {
  if (AssignedRoom()) {  // until it has begun, he sits down once he is ready
    if (m_Match.MatchStatus() == MatchStatus::Active) TakeSeat(newcomer, playerId);
    return;
  }
  if (RequiredAICount() >= 0) return;
  const Ref<PlayerData> mate = FindMate(newcomer);
  auto rank = [&](const PlayerData& record) {
    Claim claim = record.Backend()->IsAI() ? Claim::Bot : record.hasLeft ? Claim::Left : Claim::Lost;
    bool isApart = mate && record.TeamID() != mate->TeamID();
    return std::tuple(claim, isApart, CountPresent(record.TeamID()), record.leftAt, record.Score());
  };
  Ref<PlayerData> former;
  for (PlayerData& record : *PlayerData::Created) {
    bool mayGo = record.Backend()->IsAI() || (!record.Connected() && !AreUsersAssigned());
    if (&record != &newcomer && mayGo && (!former || rank(record) < rank(*former))) former = &record;
  }
  if (former) m_Match.HandOver(*former, newcomer);
}

// ---- Bots

int MatchPlaces::RequiredAICount() const {
  const GameModeSettings& rules = *m_Match.Settings();
  int present = PlayerData::Created->Count(), bots = 0;
  Map<Text, int> groups;  // who queued together plays against as many
  for (PlayerData& record : *PlayerData::Created) {
    bots += record.Backend()->IsAI() ? 1 : 0;
    if (!record.TicketID().IsEmpty()) ++groups.GetOrAdd(record.TicketID());
  }
  int total = std::min(m_Match.SceneSettings()->preferredTotalPlayerCount, rules.MaxPossiblePlayers());
  if (m_Match.IsTeamMode())
    for (const auto& [ticket, size] : groups)
      total = std::max(total, std::min(rules.MaxPossiblePlayers(), size * rules.maxPossibleTeams));
  int needed = std::min(total - present, rules.MaxPossibleAIPlayers - bots);
  bool isOdd = (present + needed) % 2 != 0;
  return m_Match.IsTeamMode() && isOdd ? std::max(0, needed - 1) : needed;
}

namespace {

struct Strength {
  int trophies = 0, level = 0;
};

// As the players on average, but for the level that the settings may have for their trophies.
Strength StrengthOfBots(GameplayMode mode) {
  int humans = 0;
  Strength strength;
  for (PlayerData& record : *PlayerData::Created) {
    if (record.Backend()->IsAI()) continue;
    ++humans;
    strength.trophies += record.Trophies();
    strength.level += record.Level();
  }
  if (humans > 0) {
    strength.trophies /= humans;
    strength.level = std::clamp(strength.level / humans, 0, GD::CONST::MAX_HERO_LVL);
  }
  auto isNext = [&](const AILevelRange& range) { return range.trophies > strength.trophies; };
  if (Shared<ServerSettings> server = Title::Settings->Server.Value)
    if (Shared<AI_ModeSettings> bots = AI_ModeSettings::Find(server->aiSettings, mode))
      if (const AILevelRange* range = bots->levelSettings.Find(isNext)) strength.level = range->level.Random();
  return strength;
}

// Of a room, once for each who is missing there. If a whole side doesn't come, as from behind a firewall, the other one
// would wait in vain.
std::vector<int> DesertedSides(const RoomModel& room) {
  std::vector<int> sides;
  if (CountPresent() == 0) return sides;
  VisitMembers(room, [&](const RoomMember&, int group) { sides.push_back(group); });
  std::erase_if(sides, [&](int group) {
    return Tools::Exists(*PlayerData::Created, [&](const PlayerData& record) {
      return record.TicketID() == RoomExtensions::TicketOf(group) ||
             RoomExtensions::TryGetSpot(room.groups, record.PlayerID()).groupIdx == group;
    });
  });
  return sides;
}

}  // namespace

void MatchPlaces::FillEmptyPlayerSlotsWithAI() {
  const Strength strength = StrengthOfBots(m_Match.GameplayMode());
  auto spawn = [&](const Text& id, const Text& ticketId = "") {
    int spread = strength.trophies / 3, own = std::max(0, strength.trophies + Random::Int(-spread, spread));
    GameplayManager::Inst()->SpawnAIData(id, ticketId, GenerateAIHeroID(), strength.level, own);
  };
  if (Shared<RoomModel> room = AssignedRoom()) {
    VisitMembers(*room, [&](const RoomMember& member, int) {
      if (!RoomExtensions::IsUser(member) && !PlayerData::FindById(member.id, true)) spawn(member.id);
    });
    constexpr double kPatience = 30;  // s; somebody may still be at his last result, or at an advertisement
    const bool isEarly =
        m_Match.MatchStatus() == MatchStatus::WaitingForPlayers && m_Match.ElapsedSinceFirstPlayer() < kPatience;
    auto mayStillCome = [&](int group) {
      return isEarly && Tools::Exists(ClusterManager::Inst()->AssignedUsers.Value(), [&](const Text& id) {
               return RoomExtensions::TryGetSpot(room->groups, id).groupIdx == group && !m_Leavers.Contains(id);
             });
    };
    for (int group : DesertedSides(*room))
      if (!mayStillCome(group)) spawn(GameplayManager::FreePlayerId(), RoomExtensions::TicketOf(group));
    return;
  }
  auto ids = List<Text>::Empty();
  for (int id = 0, needed = RequiredAICount(); ids.Count() < needed; ++id)
    if (Text text = std::to_string(id); !PlayerData::FindById(text, true)) ids.Add(text);
  for (int i = ids.Count(); i-- > 0;) spawn(ids[i]);
}

// As rare as the mode has it for the best of the players.
Text MatchPlaces::GenerateAIHeroID() const {
  RandomStringDrop own;
  Ref<GameplayOptions> options = GameplayOptions::Inst();
  RandomStringDrop& drop = options ? options->AIHeroIdDrop : own;
  if (drop.Count() > 0) return drop.Drop();

  Rarity best = Rarity::Common;
  for (PlayerData& record : *PlayerData::Spawned)
    if (!record.Backend()->IsAI()) best = std::max(best, SharedCatalog::GetRarity(record.HeroId()));
  const GameModeSettings& rules = *m_Match.Settings();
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

// ---- Teams

void MatchPlaces::SortPlayers() {
  Shared<RoomModel> room = AssignedRoom();
  if (room)
    VisitMembers(*room, [](const RoomMember& member, int group) {
      if (Ref<PlayerData> record = PlayerData::FindById(member.id, true))
        record->SetTicketID(RoomExtensions::TicketOf(group));
      else
        Log::Info("Unable to find room member while sorting: " + member.id);
    });
  if (m_Match.IsTeamMode()) return Teams::Sort(*PlayerData::Created, *m_Match.Settings(), bool(room));
  for (PlayerData& record : *PlayerData::Created) record.SetTeamID(Team::UNSET);
}

namespace {

// A bot that plays for somebody of a room who hadn't come.
bool IsStandIn(const PlayerData& record, const RoomModel& room) {
  return record.Backend()->IsAI() && !RoomExtensions::TryGetSpot(room.groups, record.PlayerID());
}

}  // namespace

// In a room it is with his side, where a bot may have stood in for him, be it just before the match.
void MatchPlaces::TakeSeat(PlayerData& player, const Text& playerId) {
  Shared<RoomModel> room = AssignedRoom();
  const RoomSpot spot = room ? RoomExtensions::TryGetSpot(room->groups, playerId) : RoomSpot();
  if (!spot) return;
  player.SetTicketID(RoomExtensions::TicketOf(spot.groupIdx));
  for (PlayerData& other : *PlayerData::Created)
    if (other.TicketID() == player.TicketID() && IsStandIn(other, *room)) return m_Match.HandOver(other, player);
}

// Whoever comes late helps his mates, or the smaller side.
void MatchPlaces::JoinTeam(PlayerData& late) {
  if (late.TeamID() != Team::UNSET) return;
  Ref<PlayerData> mate = FindMate(late);
  if (mate && Teams::GetTeam(mate->TeamID())->Players.Count() < m_Match.Settings()->maxPossiblePlayersPerTeam)
    return late.SetTeamID(mate->TeamID());
  uint8_t smallest = Team::BLUE;
  for (uint8_t id = smallest; id <= m_Match.Settings()->minRequiredTeams; ++id)
    if (Teams::GetTeam(id)->Players.Count() < Teams::GetTeam(smallest)->Players.Count()) smallest = id;
  late.SetTeamID(smallest);
}

}  // namespace game

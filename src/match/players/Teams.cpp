/*
 * Keeps the teams by id, spreads points over their members, and builds balanced teams out of the
 * players present. A team has no score of its own: its total is summed from the records, and
 * points are added or taken through PlayerData::SetScore. Sort works on a local list, where it
 * first places ticket groups and then evens out the sizes. Only at its end does it write team ids
 * to the records, so Dict isn't touched directly while teams are being built.
 */
#include "match/players/Teams.h"

#include "match/players/NetworkPlayer.h"
#include "match/players/PlayerData.h"
#include "online/records/GameModeSettings.h"

namespace game {

// ---- Scores. A change of one may change the teams.

float Team::GetTotalScore() const {
  float total = 0;
  for (const Ref<PlayerData>& player : Players)
    if (!player->IsEnding()) total += player->Score();  // on clients it may still be there, beside who takes its place
  return total;
}

bool Team::AddToTotalScore(float value) {
  value = std::abs(value);
  // With nobody to receive it, only a value of next to nothing counts as handed out.
  if (Players.IsEmpty()) return value <= 0.001f;
  float share = value / float(Players.Count());
  // The share is fixed beforehand and the loop runs over a copy, so a change of teams during
  // SetScore disturbs neither. 9 points for three members make 3 each.
  for (const Ref<PlayerData>& player : List(Players)) player->SetScore(player->Score() + share);
  return true;
}

bool Team::RemoveFromTotalScore(float value, float minPlayerScore) {
  constexpr float kNothing = 1e-4f;
  value = std::abs(value);
  if (Players.IsEmpty() && value > 0.001f) return false;
  // Members near the floor give less than their share, and the rest is spread again. Taking 10
  // from scores of 2 and 20 with a floor of 0, the first round gets 2 + 5, and the second 1.5 of
  // the remaining 3.
  while (value >= kNothing) {
    float removed = TryRemoveFromTotalScore(value, minPlayerScore);
    // Without this the loop would never end for a team whose members are all at the floor.
    if (removed <= kNothing) break;
    value -= removed;
  }
  // What was taken stays taken, even if the answer is false.
  return value < kNothing;
}

float Team::TryRemoveFromTotalScore(float value, float minPlayerScore) {
  float share = value / float(Players.Count()), removed = 0;
  for (const Ref<PlayerData>& player : List(Players)) {
    float score = player->Score(), part = std::min(share, score - minPlayerScore);
    // The part is at most what lies above the floor, so only rounding can lead here.
    if (score - part < minPlayerScore) continue;
    player->SetScore(score - part);
    removed += part;
  }
  return removed;
}

// ---- The teams

uint8_t Teams::LocalTeam() {
  Ref<PlayerData> record = NetworkPlayer::HasLocal() ? (*NetworkPlayer::Local)->Data() : nullptr;
  return record ? record->TeamID() : Team::UNSET;
}

Team* Teams::GetTeam(uint8_t teamId) {
  Shared<Team>& team = Dict->GetOrAdd(teamId);
  if (!team) team = Shared<Team>::Make();
  return team.Get();
}

uint8_t Teams::GetID(const Team* team) {
  for (const auto& [id, registered] : *Dict)
    if (registered.Get() == team) return id;
  return Team::UNSET;
}

void Teams::Add(uint8_t toTeam, PlayerData* player) {
  // Leaving the other teams comes first, so a player is in one team at most. An ignored one is
  // taken out too but not put in, though the team itself is made.
  for (auto& [id, team] : *Dict)
    if (id != toTeam) Remove(id, player);
  List<Ref<PlayerData>>& players = GetTeam(toTeam)->Players;
  if (!player->IsIgnored() && !players.Contains(player)) players.Add(player);
}

void Teams::Remove(uint8_t fromTeam, const PlayerData* player) {
  if (Shared<Team> team = Dict->Get(fromTeam))
    team->Players.RemoveIf([&](const Ref<PlayerData>& member) { return member == player; });
}

Team* Teams::GetHighestScoredTeam(float& highestScore, const Team* ignoreTeam) {
  Team* highest = nullptr;
  highestScore = 0;
  // Without a team to ignore this is 0, which leaves out the entry of those who have no team.
  uint8_t ignored = GetID(ignoreTeam);
  for (const auto& [id, team] : *Dict) {
    if (id == ignored) continue;
    float total = team->GetTotalScore();
    // The first team counted is accepted whatever its total, even a negative one; a later one must
    // be strictly higher.
    if (highest && total <= highestScore) continue;
    highest = team.Get();
    highestScore = total;
  }
  return highest;
}

// ---- Building teams

namespace {

using Players = List<Ref<PlayerData>>;

// Those of `all` who queued together with him, and he.
Players FindGroupByTicket(const Players& all, const Ref<PlayerData>& player) {
  // Without this, all players who have no ticket would count as one group.
  if (player->TicketID().IsEmpty()) return {player};
  auto group = Players::Empty();
  for (const Ref<PlayerData>& other : all)
    if (other->TicketID() == player->TicketID()) group.Add(other);
  return group;
}

// Of equal ones the first, as with the teams.
Players FindGroup(const Players& all, bool largest) {
  Players found;
  for (const Ref<PlayerData>& player : all) {
    Players group = FindGroupByTicket(all, player);
    if (found.IsEmpty() || (largest ? group.Count() > found.Count() : group.Count() < found.Count())) found = group;
  }
  return found;
}

// Of teams of equal size the one with the smaller groups, if that is wanted.
Team& FindTeam(List<Team>& teams, bool largest, bool mixed) {
  Team* found = &teams.First();
  for (Team& team : teams) {
    int more = team.Players.Count() - found->Players.Count();
    // Teams of equal size are compared by their largest groups: of a trio and three singles, the
    // singles are chosen with 1 against 3. An empty team has no group to compare.
    bool isMoreMixed = mixed && more == 0 && !team.Players.IsEmpty() &&
                       FindGroup(team.Players, true).Count() < FindGroup(found->Players, true).Count();
    if ((largest ? more > 0 : more < 0) || isMoreMixed) found = &team;
  }
  return *found;
}

void MovePlayer(Team& from, Team& to) {
  const Ref<PlayerData>* single = from.Players.Find(
      [&](const Ref<PlayerData>& player) { return FindGroupByTicket(from.Players, player).Count() == 1; });
  // Copied before the removal, since `single` points into the list that is about to change.
  // Without a single player, one member of the smallest group has to part from it.
  Ref<PlayerData> moved = single ? *single : FindGroup(from.Players, false).Last();
  from.Players.Remove(moved);
  to.Players.Add(moved);
}

}  // namespace

bool Teams::IsSufficientForSorting(const Registry<PlayerData>& players, const GameModeSettings& settings) {
  return players.Count() >= settings.MinRequiredPlayers();
}

void Teams::Sort(const Registry<PlayerData>& players, const GameModeSettings& settings, bool allowDisbalance) {
  if (!IsSufficientForSorting(players, settings))
    return Log::Error("No sufficent Players for starting : " + std::to_string(settings.MinRequiredPlayers()));
  Players waiting;
  for (PlayerData& player : players) waiting.Add(&player);
  List<Team> teams;
  // At least one, as FindTeam starts from the first.
  teams.Resize(std::max(1, settings.minRequiredTeams));
  const int most = settings.maxPossiblePlayersPerTeam;

  while (!waiting.IsEmpty()) {
    Team* team = &FindTeam(teams, false, true);
    Players group = FindGroup(waiting, true);
    // Never below 1: a group cut down to nobody would leave the queue as it is, and the loop would
    // run forever.
    int places = std::max(1, most - team->Players.Count());
    bool fits = team->Players.Count() + group.Count() <= most;
    // A further team is opened only if this one already has members and the mode allows more
    // teams.
    if (!fits && !team->Players.IsEmpty() && teams.Count() < settings.maxPossibleTeams) {
      team = &teams.Add({});
      fits = group.Count() <= most;
    }
    // With 3 per team, 2 already in it and no further team allowed, a trio sends one player now,
    // and the other two stay in the queue as a pair.
    if (!fits && group.Count() > places) group.Resize(places);  // the others wait for the next round
    for (int i = group.Count(); i-- > 0;) {
      Ref<PlayerData> player = group[i];
      // He leaves the queue whether or not a place is found, so each round shortens it.
      waiting.Remove(player);
      if (team->Players.Count() < most) {
        team->Players.Add(player);
        continue;
      }
      Log::Error(Format("Full team, can't add the player : Ticket {0} Team {1}", player->TicketID(),
                        int(team - teams.begin())));
      if (Ref<NetworkPlayer> connected = player->NetPlayer()) connected->ServerKickOut(net::EndReason::Full);
      player->NetworkDestroy();
    }
  }

  while (!allowDisbalance && teams.Count() > 1) {
    Team &largest = FindTeam(teams, true, true), &smallest = FindTeam(teams, false, true);
    // A difference of 1 can't be improved: 4 and 2 become 3 and 3, but 3 and 2 would only swap
    // sizes.
    if (largest.Players.Count() - smallest.Players.Count() < 2) break;
    MovePlayer(largest, smallest);
  }
  // Ids start at 1, because 0 means no team.
  for (int i = 0; i < teams.Count(); ++i)
    for (const Ref<PlayerData>& player : teams[i].Players) player->SetTeamID(uint8_t(i + 1));
}

}  // namespace game

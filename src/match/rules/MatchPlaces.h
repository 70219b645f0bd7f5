#pragma once

#include "foundation/core/Engine.h"

namespace game {

class ModeManagerBase;
class PlayerData;

// Who plays in a match, and on which side: the players, those whom a fleet or a room has sent, and bots in the empty
// places. Only the host's match has it.
class MatchPlaces {
 public:
  explicit MatchPlaces(ModeManagerBase& match) : m_Match(match) {}

  bool IsFull() const;  // of players who are there
  // Of a bot, or of somebody who has gone, unless there is a free one. Before others know the newcomer's record, or he
  // would seem to score.
  void GivePlaceTo(PlayerData& newcomer, const Text& playerId);

  int RequiredAICount() const;  // bots that are missing; may be negative
  void FillEmptyPlayerSlotsWithAI();

  void SortPlayers();
  void TakeSeat(PlayerData& player, const Text& playerId);
  void JoinTeam(PlayerData& late);

  // Of those for whom a fleet has chosen this server; false where it has chosen it for nobody.
  bool AreAllUsersReady() const;
  bool AreAllUsersGone() const;
  bool AwaitsUsers() const;  // some have yet to come, and no bots stand in for them
  void ExpectNoMore(const PlayerData& leaver);

 private:
  Text GenerateAIHeroID() const;

  ModeManagerBase& m_Match;
  Set<Text> m_Leavers;  // by themselves, before it began
};

}  // namespace game

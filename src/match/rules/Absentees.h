#pragma once

#include "foundation/core/Engine.h"
#include "match/rules/MatchResult.h"

namespace game {

class NetworkPlayer;

// Players who have lost their line to a match for which a fleet has chosen this server. They may come back: to their
// hero, or to the result. Whoever went by himself has given up. Only the host's match has it.
class Absentees {
 public:
  explicit Absentees(const ModeManagerBase& match) : m_Match(match) {}

  bool Includes(const Text& playerId) const;
  bool IsAnybody() const;

  void Keep(const MatchResultMessage& result);  // it is on its way to all who are there
  bool HandResultTo(NetworkPlayer& player);     // false: it isn't for him, or he has had it
  void Update();                                // once there is a result

 private:
  struct Delivery {
    double since;
    bool hasArrived = false;
  };

  const ModeManagerBase& m_Match;
  MatchResultMessage m_Result;
  Map<Text, Delivery> m_Deliveries;  // by player
};

}  // namespace game

#pragma once

#include "backend/local/matches/HostedMode.h"
#include "backend/local/matches/LocalTickets.h"

namespace game::tessel {

// Tickets that will play together.
struct Lineup {
  const HostedMode* mode = nullptr;
  std::vector<LocalTicket*> tickets;
  int players = 0;
};

// The next match, of tickets that come oldest first. It is due when it is full, or has two players and nobody new has
// come for a while. No ticket is split, not between a match's sides either.
std::optional<Lineup> FindLineup(const std::vector<LocalTicket*>& waiting, const std::vector<HostedMode>& modes);

}  // namespace game::tessel

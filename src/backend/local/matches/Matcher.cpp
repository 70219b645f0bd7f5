/*
 * Picks the tickets for the next match. For each mode Gather fills a lineup greedily, IsDue says
 * whether it may start yet, and FindLineup keeps the best of those. All of it relies on tickets
 * that come oldest first, and a lineup merely points to the caller's tickets and modes.
 */
#include "backend/local/matches/Matcher.h"

#include "foundation/core/Tools.h"
#include "foundation/time/Time.h"

namespace game::tessel {
namespace {

constexpr double kSinceNewest = 4, kSinceOldest = 9;  // seconds
constexpr int kFewestPlayers = 2;

int SizeOf(const LocalTicket* held) { return held->ticket->users.Count(); }

bool Wants(const LocalTicket* held, const HostedMode& mode) {
  return held->ticket->searchFields && held->ticket->searchFields->tags.Contains(mode.id);
}

// Takes the vector by value, so that sorting leaves the lineup in order of age. Larger tickets go
// first: with two sides of three, tickets of 1, 1, 2 and 2 would fail in that order, but fit as 2,
// 2, 1 and 1.
bool FitSides(std::vector<LocalTicket*> tickets, const HostedMode& mode) {
  std::ranges::sort(tickets, std::greater(), SizeOf);
  std::vector<int> free(size_t(mode.sides), mode.sideSize);
  for (const LocalTicket* held : tickets) {
    auto side = std::ranges::find_if(free, [&](int places) { return places >= SizeOf(held); });
    if (side == free.end()) return false;
    *side -= SizeOf(held);
  }
  return true;
}

Lineup Gather(const std::vector<LocalTicket*>& waiting, const HostedMode& mode) {
  Lineup lineup{&mode};
  for (LocalTicket* held : waiting) {
    // A ticket that is too large is passed over, and a smaller one behind it may still get in.
    if (lineup.players + SizeOf(held) > mode.Places() || !Wants(held, mode)) continue;
    lineup.tickets.push_back(held);
    if (FitSides(lineup.tickets, mode))
      lineup.players += SizeOf(held);
    else
      lineup.tickets.pop_back();
  }
  return lineup;
}

double Since(const Lineup& lineup) { return lineup.tickets.front()->since; }

// Whoever has just come may bring friends.
bool IsDue(const Lineup& lineup) {
  // Must come first, as an empty lineup has no front or back ticket.
  if (lineup.players < kFewestPlayers) return false;
  // Unless full, tickets from seconds 0 and 3 are due at 7; if another joins at 6, the oldest
  // one's limit makes it 9 instead of 10.
  return lineup.players == lineup.mode->Places() || Time::ElapsedSince(Since(lineup)) >= kSinceOldest ||
         Time::ElapsedSince(lineup.tickets.back()->since) >= kSinceNewest;
}

}  // namespace

// Whoever has waited longest comes first, in the mode that gives him the most company; of equal ones any.
std::optional<Lineup> FindLineup(const std::vector<LocalTicket*>& waiting, const std::vector<HostedMode>& modes) {
  // The smaller pair wins: the earlier start of waiting, then, through the minus sign, the larger
  // number of players.
  auto rank = [](const Lineup& lineup) { return std::pair(Since(lineup), -lineup.players); };
  List<Lineup> best;
  for (const HostedMode& mode : modes) {
    Lineup lineup = Gather(waiting, mode);
    if (!IsDue(lineup)) continue;
    if (!best.IsEmpty() && rank(lineup) < rank(best.First())) best.Clear();
    if (best.IsEmpty() || rank(lineup) == rank(best.First())) best.Add(std::move(lineup));
  }
  if (best.IsEmpty()) return {};
  return Tools::RandomElement(best);
}

}  // namespace game::tessel

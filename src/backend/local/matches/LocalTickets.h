#pragma once

#include <list>

#include "backend/protocol/Matchmaking.h"
#include "engine/base/Event.h"
#include "engine/base/FunctionRef.h"

namespace game::tessel {

class LocalBackend;
struct LocalSession;

struct LocalTicket {
  Shared<Ticket> ticket;
  double since = 0;  // as the ticket's timestamp, but of a clock that nobody sets
  Text makerId;
  Text teamId;              // absent for a player alone
  bool isTaken = false;     // for a match: it can't be cancelled any more, and doesn't run out
  Map<Text, Text> passes;   // by player: with it his match's server knows him
  Map<Text, Text> devices;  // by player: the place of the one that has heard of it; absent while none is known

  bool Holds(const Text& userId) const;
  Shared<Ticket> SeenBy(const Text& userId) const;  // once it has a match, his pass is its id
};

// Who searches for a match. A player is on one ticket at most, and hears of all that others do to it.
class LocalTickets : public Tracked {
 public:
  explicit LocalTickets(LocalBackend& backend);

  std::list<LocalTicket> all;  // the oldest first

  LocalTicket* Find(const Text& id);
  LocalTicket* FindOf(const Text& userId);
  Text FreeId();
  LocalTicket& Add(LocalTicket wanted);  // gives it its time, and an id if it has none; its players leave former ones
  void Assign(LocalTicket& ticket, const Text& endpoint);        // of its match
  void Release(LocalTicket& ticket, const List<Text>& userIds);  // without players it ends
  void End(LocalTicket& ticket);

  // A player who is still at the device that searches, or at any while none is known. Absent if all have gone.
  Text PresentOn(const LocalTicket& ticket) const;
  bool TryFollow(LocalTicket& ticket, const LocalSession& session);  // unless he does so on another one of his devices

 private:
  Text DeviceOf(const LocalTicket& ticket, const Text& userId) const;
  bool IsDeserted(const LocalTicket& ticket) const;
  void EndWaiting(FunctionRef<bool(const LocalTicket&)> isOver);

  LocalBackend& m_Backend;
};

}  // namespace game::tessel

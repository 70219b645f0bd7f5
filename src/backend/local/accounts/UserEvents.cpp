#include "backend/local/LocalBackend.h"
#include "backend/local/matches/LocalMatches.h"
#include "backend/protocol/Accounts.h"
#include "engine/base/Console.h"

namespace game::tessel {
namespace {

constexpr int kLargestEvent = 16 * 1'024;
constexpr int kMostMessages = 10;  // of a player
constexpr int kLargeEvent = 1'024;
constexpr int kBetweenLooks = 50;  // events, a kilobyte of text counting as one more: to look at all takes long
const Text kToSupport = "support_message";

struct Room {
  int events, bytesOfLarge;
};
constexpr Room kPlayer{1'000, 512 * 1'024};
// Strangers make accounts only to fill the disk. Nobody's first steps are that many.
constexpr Room kNewcomer{200, 32 * 1'024};

const Room& RoomOf(LocalBackend& backend, const Text& userId) {
  bool hasPlayed = !backend.settings.isShared || backend.users.Look(userId)->HasPlayed();
  return hasPlayed ? kPlayer : kNewcomer;
}

// What happens all the time makes room, so that a player's first steps stay.
void ThinOut(Database& store, const Text& userId, int mostEvents) {
  struct Kind {
    Text name;
    int64_t count, leaving = 0;
  };
  std::vector<Kind> kinds;
  int64_t count = 0;
  for (auto rows = store.Query("SELECT name, count(*) FROM events WHERE user = ? GROUP BY name", {userId});
       rows.Next();)
    count += kinds.emplace_back(rows.TextAt(0), rows.IntAt(1)).count;
  for (; count > mostEvents; --count) {
    Kind& most = *std::ranges::max_element(kinds, {}, [](const Kind& kind) { return kind.count - kind.leaving; });
    ++most.leaving;
  }
  for (const Kind& kind : kinds)
    if (kind.leaving > 0)
      store.Run(
          "DELETE FROM events WHERE number IN (SELECT number FROM events WHERE user = ? AND name = ? ORDER BY number "
          "LIMIT ?)",
          {userId, kind.name, kind.leaving});
}

// The large ones, such as long words to the support, have a room of their own.
void ThinOutLarge(Database& store, const Text& userId, int mostBytes) {
  store.Run(
      "DELETE FROM events WHERE number IN (SELECT number FROM (SELECT number, sum(size) OVER (ORDER BY number DESC) "
      "AS total FROM (SELECT number, length(CAST(parameters AS BLOB)) AS size FROM events WHERE user = ?) "
      "WHERE size > ?) WHERE total > ?)",
      {userId, kLargeEvent, mostBytes});
}

// A router that forwards the backend's own port alone is the usual reason, else a school's or an office's firewall.
void TellOfClosedPorts(LocalBackend& backend, const LocalSession& session) {
  backend.doorman.Complain(
      session.connection,
      Format("{0} can't reach the matches or voices here. Let UDP through to this machine's ports {1} to {2}, in the "
             "firewall and in the router's port forwarding. Then he must start his game anew, or he plays against bots "
             "for some minutes more. If others outside can play, his own network blocks it.",
             backend.users.NameOf(session.userId), backend.server.Port(), backend.matches->LastPort()));
}

// As JSON, for whoever looks after the backend to read in a terminal. SQL gives him each text as it was before, so
// JSON's own marks for control characters don't help.
Text ForTerminal(Map<Text, Value> parameters) {
  for (auto& [name, value] : parameters)
    if (const Text* text = value.AsText()) value = Text(Console::Readable(*text));
  return Console::Readable(ToJson(parameters));
}

Answer<LogUserEventRequest> Keep(LocalBackend& backend, LocalSession& session, const LogUserEventRequest& request) {
  const Text& userId = session.userId;
  const Text name = Console::Readable(request.name);
  Text parameters = ForTerminal(request.parameters);
  if (name.Size() > limits::kName || parameters.Size() > kLargestEvent) return TooLarge();
  if (!backend.HasRoomFor(session.connection)) return NoRoom();
  backend.store.Run("INSERT INTO events (user, name, utc, parameters) VALUES (?, ?, ?, ?)",
                    {userId, name, Time::UtcNow(), parameters});
  if (request.name == kUnreachableEvent && backend.settings.isShared) TellOfClosedPorts(backend, session);
  if (request.name == kUnreachableEvent && request.parameters.Get("of").ToText() == "#match_unreachable")
    backend.matches->OnMissed(session);
  if (request.name == kToSupport)
    backend.store.Run(
        "DELETE FROM events WHERE number IN (SELECT number FROM events WHERE user = ? AND name = ? "
        "ORDER BY number DESC LIMIT -1 OFFSET ?)",
        {userId, request.name, kMostMessages});
  session.eventsUntilLook -= 1 + parameters.Size() / kLargeEvent;
  if (session.eventsUntilLook > 0) return OkResponse();
  session.eventsUntilLook = kBetweenLooks;
  const Room& room = RoomOf(backend, userId);
  ThinOut(backend.store, userId, room.events);
  ThinOutLarge(backend.store, userId, room.bytesOfLarge);
  return OkResponse();
}

}  // namespace

void AnswerUserEvents(LocalBackend& backend) { backend.On(&Keep); }

}  // namespace game::tessel

#include "backend/local/LocalBackend.h"
#include "backend/protocol/Accounts.h"

namespace game::tessel {
namespace {

constexpr int kLargestEvent = 16 * 1'024;
constexpr int kMostMessages = 10, kMostEvents = 1'000;  // of a player
constexpr int kLargeEvent = 1'024, kMostOfLarge = 512 * 1'024;
const Text kToSupport = "support_message";

// As JSON, for whoever looks after the backend to read.
Answer<LogUserEventRequest> Keep(LocalBackend& backend, LocalSession& session, const LogUserEventRequest& request) {
  const Text& userId = session.userId;
  Text parameters = ToJson(request.parameters);
  if (request.name.Size() > limits::kName || parameters.Size() > kLargestEvent) return TooLarge();
  backend.store.Run("INSERT INTO events (user, name, utc, parameters) VALUES (?, ?, ?, ?)",
                    {userId, request.name, Time::UtcNow(), parameters});
  if (request.name == kToSupport)
    backend.store.Run(
        "DELETE FROM events WHERE number IN (SELECT number FROM events WHERE user = ? AND name = ? "
        "ORDER BY number DESC LIMIT -1 OFFSET ?)",
        {userId, request.name, kMostMessages});
  // What happens all the time makes room, so that a player's first steps stay.
  if (backend.store.Number("SELECT count(*) FROM events WHERE user = ?", {userId}) > kMostEvents)
    backend.store.Run(
        "DELETE FROM events WHERE number = (SELECT min(number) FROM events WHERE user = ? GROUP BY name "
        "ORDER BY count(*) DESC LIMIT 1)",
        {userId});
  // The large ones, such as long words to the support, have a room of their own.
  if (parameters.Size() > kLargeEvent)
    backend.store.Run(
        "DELETE FROM events WHERE number IN (SELECT number FROM (SELECT number, sum(size) OVER (ORDER BY number DESC) "
        "AS total FROM (SELECT number, length(CAST(parameters AS BLOB)) AS size FROM events WHERE user = ?) "
        "WHERE size > ?) WHERE total > ?)",
        {userId, kLargeEvent, kMostOfLarge});
  return OkResponse();
}

}  // namespace

void AnswerUserEvents(LocalBackend& backend) { backend.On(&Keep); }

}  // namespace game::tessel

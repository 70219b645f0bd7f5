/*
 * Keeps the tickets of players who search for a match, and pushes to their devices what becomes of
 * them. A ticket enters through Add at the end of `all`, which keeps the list in order of age,
 * gets its match through Assign, and leaves through End, be it directly or once Release has taken
 * its last player off. On updates, and when somebody leaves a team, EndWaiting ends tickets that
 * aren't taken. List nodes stay where they are, so a reference to a ticket holds until End erases
 * it.
 */
#include "backend/local/matches/LocalTickets.h"

#include "backend/local/Codes.h"
#include "backend/local/LocalBackend.h"
#include "backend/local/social/LocalGroups.h"

namespace game::tessel {
namespace {

constexpr double kLongestSearch = 5 * 60;  // s; who left while searching must not be in a match the next day
constexpr int kIdLength = 12;

}  // namespace

bool LocalTicket::Holds(const Text& userId) const {
  return ticket->users.Find([&](const Shared<UserProfile>& user) { return user->userId == userId; });
}

Shared<Ticket> LocalTicket::SeenBy(const Text& userId) const {
  // A copy, because the pass becomes the id for this player alone: the shared ticket keeps its own
  // id, by which Find looks it up.
  auto seen = Shared<Ticket>::Make(*ticket);
  if (const Text* pass = passes.Find(userId); pass && ticket->assignedMatch) seen->id = *pass;
  return seen;
}

LocalTickets::LocalTickets(LocalBackend& backend) : m_Backend(backend) {
  backend.OnUpdate.Add(this, [this] {
    EndWaiting([this](const LocalTicket& held) {
      return Time::ElapsedSince(held.since) > kLongestSearch || IsDeserted(held);
    });
  });
  backend.groups->OnLeft.Add(this, [this](const Text& groupId, const Text& userId) {
    // The ids are captured by value, as the references may be gone when this runs. The whole
    // ticket ends, not just the leaver's place on it.
    m_Backend.AfterCommit([=, this] {
      EndWaiting([&](const LocalTicket& held) { return held.teamId == groupId && held.Holds(userId); });
    });
  });
}

LocalTicket* LocalTickets::Find(const Text& id) {
  auto found = std::ranges::find_if(all, [&](const LocalTicket& held) { return held.ticket->id == id; });
  return found == all.end() ? nullptr : &*found;
}

LocalTicket* LocalTickets::FindOf(const Text& userId) {
  auto found = std::ranges::find_if(all, [&](const LocalTicket& held) { return held.Holds(userId); });
  return found == all.end() ? nullptr : &*found;
}

Text LocalTickets::FreeId() {
  return FreeCode(kIdLength, [&](const Text& id) { return Find(id) != nullptr; });
}

LocalTicket& LocalTickets::Add(LocalTicket wanted) {
  Ticket& ticket = *wanted.ticket;
  ticket.timestamp = Time::UtcNow();
  wanted.since = Time::time();
  if (ticket.id.IsEmpty()) ticket.id = FreeId();
  for (const Shared<UserProfile>& user : ticket.users) {
    // Done before the new ticket is in the list, so that FindOf comes upon former ones and not on
    // this one. A taken ticket loses just this player and the others stay on it, whereas a waiting
    // one ends for everybody.
    if (LocalTicket* former = FindOf(user->userId)) former->isTaken ? Release(*former, {user->userId}) : End(*former);
    const Text& device = wanted.devices.Set(user->userId, m_Backend.sessions.InHand(user->userId));
    if (user->userId != wanted.makerId)
      m_Backend.sessions.PushTo(user->userId, device, TicketAssignedMessage{.ticket = wanted.ticket});
  }
  return all.emplace_back(std::move(wanted));
}

void LocalTickets::Assign(LocalTicket& held, const Text& endpoint) {
  // Set first, because DeviceOf and SeenBy both look at it: without it a player would get the
  // ticket's id instead of his pass.
  held.ticket->assignedMatch = Shared<AssignedMatch>::Make(AssignedMatch{.endpoint = endpoint});
  for (const Shared<UserProfile>& user : held.ticket->users) {
    Text device = DeviceOf(held, user->userId);
    if (device.IsAbsent()) device = held.devices.Get(user->userId);  // it has gone, but he has taken up no other one
    held.devices.Set(user->userId, device);
    m_Backend.sessions.PushTo(user->userId, device, MatchCreatedMessage{.ticket = held.SeenBy(user->userId)});
  }
}

// The one that he had in his hand when it came: there he sees the search. Another one only once that has gone, and for
// a match as soon as he has taken it up meanwhile.
Text LocalTickets::DeviceOf(const LocalTicket& held, const Text& userId) const {
  const LocalSessions& sessions = m_Backend.sessions;
  const Text device = held.devices.Get(userId), used = sessions.InHand(userId);
  // Say he searched at A, which is still there though he is no longer logged in at it, and now has
  // B in his hand: without a match the answer is A, with one it is B.
  const bool hasMoved = held.ticket->assignedMatch && !used.IsAbsent() && !sessions.IsLoggedInAt(userId, device);
  return hasMoved || !sessions.IsThere(userId, device) ? used : device;
}

bool LocalTickets::TryFollow(LocalTicket& held, const LocalSession& session) {
  if (LocalSessions::IsIdle(session, DeviceOf(held, session.userId))) return false;
  held.devices.Set(session.userId, session.place);
  return true;
}

void LocalTickets::Release(LocalTicket& held, const List<Text>& userIds) {
  for (const Text& id : userIds) {
    if (!held.Holds(id)) continue;
    m_Backend.sessions.Push(id, TicketUnassignedMessage{.ticket = held.SeenBy(id)});
    held.ticket->users.RemoveIf([&](const Shared<UserProfile>& user) { return user->userId == id; });
  }
  // End erases the ticket, so a caller must not touch `held` after a release that may have emptied
  // it.
  if (held.ticket->users.IsEmpty()) End(held);
}

void LocalTickets::End(LocalTicket& held) {
  for (const Shared<UserProfile>& user : held.ticket->users)
    m_Backend.sessions.Push(user->userId, TicketUnassignedMessage{.ticket = held.SeenBy(user->userId)});
  // Compared by address, as `held` is itself an element of the list; the reference is dead after
  // this line.
  all.remove_if([ended = &held](const LocalTicket& other) { return &other == ended; });
}

Text LocalTickets::PresentOn(const LocalTicket& held) const {
  for (const Shared<UserProfile>& user : held.ticket->users) {
    const Text device = held.devices.Get(user->userId);
    if (device.IsAbsent() ? m_Backend.sessions.IsLoggedIn(user->userId)
                          : m_Backend.sessions.IsLoggedInAt(user->userId, device))
      return user->userId;
  }
  return {};
}

// Whoever has quit while searching may want something else when he comes back, and so may he on another device.
bool LocalTickets::IsDeserted(const LocalTicket& held) const {
  // One player who is logged in, or one noted device that is still there, is enough to keep the
  // ticket for all on it.
  return PresentOn(held).IsAbsent() && std::ranges::none_of(held.ticket->users, [&](const auto& user) {
           return m_Backend.sessions.IsThere(user->userId, held.devices.Get(user->userId));
         });
}

void LocalTickets::EndWaiting(FunctionRef<bool(const LocalTicket&)> isOver) {
  // The iterator moves on before End erases the element that it stood on.
  for (auto next = all.begin(); next != all.end();)
    if (LocalTicket& held = *next++; !held.isTaken && isOver(held)) End(held);
}

}  // namespace game::tessel

/*
 * Takes in TCP clients on a thread of its own and hands what their connections tell to callbacks
 * on the thread that ticks. The accepting thread gives each client it admits a place behind the
 * door's mutex; the connections put their events into the shared inbox. Tick draws from that, and
 * either handles an event at once or queues it for a connection that was set aside, whose owner
 * then fetches it with Take. A place is freed only when the end of its connection is handled, so
 * without ticks, and Take for those set aside, the places run out.
 */
#include "net/tcp/TcpServer.h"

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstring>
#include <thread>

#include "engine/base/Log.h"

namespace net {
namespace {

constexpr std::string_view kHere = "127.0.0.1";

// Each costs two threads. The host's own programs come from here: nobody takes their places.
constexpr int kMostFromHere = 500, kMostFromElsewhere = 500;
constexpr int kMostOfOneAddress = 100;  // elsewhere

// What waited aside when a connection ended is still done for so long. A crowd that asked a lot and went would hold its
// places for hours.
constexpr std::chrono::seconds kAfterEnd{20};

// Lines that have made room, until the host hears of their ends. Each holds a file, and while he stands still any
// number could come and go.
constexpr int kMostGivenAway = 200;

constexpr int kNobody = 0;  // the connection of an event that tells of refusals
constexpr std::chrono::minutes kBetweenRefusalLines{1};

// Who hasn't got so far by then makes room, if somebody finds no place. Over a bad line it takes a few seconds, and
// when a whole school comes back at once, its answers do.
constexpr std::chrono::seconds kUntilFirstFrame{1}, kUntilKept{20};

}  // namespace

// The clock runs from when the place was made, or anew from the connection's end if that waits
// aside. One that has spoken and ended at second 100 may thus go after second 120.
bool TcpServer::Place::MayBeGivenAway() const {
  const auto patience = connection->HasSpoken() ? kUntilKept : kUntilFirstFrame;
  return !isKept && !isGivenAway && std::chrono::steady_clock::now() - since > patience;
}

// By ending the oldest that may go, at the address that holds the most of such: nobody elsewhere pays for a crowd.
bool TcpServer::Door::MakeRoom(const std::string& host) {
  // Places already given away count against no limit but kMostGivenAway, or each newcomer would
  // find the same crowd and drive out one more than needed.
  int fromHere = 0, fromElsewhere = 0, his = 0, givenAway = 0;
  for (const auto& [id, place] : places) {
    givenAway += place.isGivenAway;
    if (place.isGivenAway) continue;
    ++(place.connection->Host() == kHere ? fromHere : fromElsewhere);
    his += place.connection->Host() == host;
  }
  // Local clients are only counted: they never push anybody out, and below they are never among
  // those who leave for others.
  if (host == kHere) return fromHere < kMostFromHere;
  const bool isHisFull = his >= kMostOfOneAddress;
  if (!isHisFull && fromElsewhere < kMostFromElsewhere) return true;
  if (givenAway >= kMostGivenAway) return false;

  // If the newcomer's own address is full, only its own places are candidates, else those of all
  // addresses but the local one. With 500 from elsewhere, of which address A has 60 that may go
  // and B has 90, the oldest of B's 90 leaves.
  std::map<std::string, std::vector<Place*>> leaving;  // by address
  for (auto& [id, place] : places)
    if (const std::string& from = place.connection->Host(); isHisFull ? from == host : from != kHere)
      if (place.MayBeGivenAway()) leaving[from].push_back(&place);
  auto most = std::ranges::max_element(leaving, {}, [](const auto& entry) { return entry.second.size(); });
  if (most == leaving.end()) return false;
  Place& oldest = *most->second.front();
  oldest.isGivenAway = true;
  oldest.connection->Close();
  return true;
}

// The door is shared because the accepting thread isn't joined and may outlast the server.
TcpServer::TcpServer(const TcpLimits& limits) : m_Door(std::make_shared<Door>(limits)) {}

TcpServer::~TcpServer() { Stop(); }

bool TcpServer::Start(uint16_t port, Reach reach) {
  if (Active()) {
    engine::Log::Warning("TCP: the server runs already.");
    return false;
  }
  int socket = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
  int on = 1;
  sockaddr_in address{};
  address.sin_family = AF_INET;
  address.sin_port = htons(port);
  address.sin_addr.s_addr = htonl(reach == Reach::Loopback ? INADDR_LOOPBACK : INADDR_ANY);
  auto bare = reinterpret_cast<sockaddr*>(&address);
  socklen_t size = sizeof(address);
  // The chain stops at the first failure, and a socket of -1 already fails in setsockopt.
  // getsockname comes last, since it puts the real port into the address when 0 was asked for.
  bool isBound = ::setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &on, sizeof(on)) == 0 &&
                 ::bind(socket, bare, size) == 0 && ::listen(socket, SOMAXCONN) == 0 &&
                 ::getsockname(socket, bare, &size) == 0;
  {
    // Has to be set before the thread starts: Accept gives up as soon as the door's socket isn't
    // its own.
    std::lock_guard lock(m_Door->mutex);
    m_Door->socket = isBound ? socket : -1;
  }
  m_Port = ntohs(address.sin_port);
  if (isBound && RunAside([door = m_Door, socket] { Accept(*door, socket); })) return true;
  engine::Log::Error("TCP: no server on port " + std::to_string(port) + ": " + std::strerror(errno));
  // Stop sets the door's socket back to -1, so that Active tells the truth, but it only shuts
  // down. The descriptor is closed here because no thread runs that would do it.
  Stop();
  ::close(socket);
  return false;
}

void TcpServer::Accept(Door& door, int socket) {
  std::chrono::steady_clock::time_point nextLine;
  for (;;) {
    sockaddr_in address{};
    socklen_t size = sizeof(address);
    int client = ::accept4(socket, reinterpret_cast<sockaddr*>(&address), &size, SOCK_CLOEXEC);
    if (client < 0) std::this_thread::sleep_for(std::chrono::milliseconds(10));  // there may be too many open files
    std::lock_guard lock(door.mutex);
    // Stop or a later Start has changed the door. The old number can't have been given to a new
    // socket meanwhile, as this thread holds it open until the loop is left.
    if (door.socket != socket) {
      if (client >= 0) ::close(client);
      break;
    }
    if (client < 0) continue;
    char host[INET_ADDRSTRLEN] = "";
    ::inet_ntop(AF_INET, &address.sin_addr, host, sizeof(host));
    if (!door.MakeRoom(host)) {
      if (auto now = std::chrono::steady_clock::now(); now >= nextLine) {
        nextLine = now + kBetweenRefusalLines;
        // Goes through the inbox, so that the line is logged by the ticking thread, in order with
        // the other events.
        door.inbox->Put({kNobody, TcpEvent::Disconnected, {}, "Too many connections: refused " + std::string(host)});
      }
      ::close(client);
      continue;
    }
    // The place is entered before the connection begins, because its events can come from then on
    // and their handling looks the place up.
    auto connection = std::make_shared<TcpConnection>(++door.lastConnection, door.limits, door.inbox);
    door.places.emplace(door.lastConnection, Place{connection});
    connection->Accept(client, host);
  }
  ::close(socket);
}

// The shutdown wakes the accepting thread, which then closes the socket itself. The places stay:
// each goes when a later Tick or Take hands out the end of its connection.
void TcpServer::Stop() {
  std::lock_guard lock(m_Door->mutex);
  ::shutdown(std::exchange(m_Door->socket, -1), SHUT_RDWR);
  for (auto& [id, place] : m_Door->places) place.connection->Close();
}

bool TcpServer::Active() const {
  std::lock_guard lock(m_Door->mutex);
  return m_Door->socket >= 0;
}

// The caller gets a share in the connection, so it can go on using it after the mutex is released,
// even if the place is forgotten meanwhile.
std::shared_ptr<TcpConnection> TcpServer::Find(int connection) const {
  std::lock_guard lock(m_Door->mutex);
  auto found = m_Door->places.find(connection);
  return found == m_Door->places.end() ? nullptr : found->second.connection;
}

bool TcpServer::HasMadeRoom(int connection) const {
  std::lock_guard lock(m_Door->mutex);
  auto found = m_Door->places.find(connection);
  return found != m_Door->places.end() && found->second.isGivenAway;
}

void TcpServer::Forget(int connection) {
  std::lock_guard lock(m_Door->mutex);
  m_Door->places.erase(connection);
}

bool TcpServer::Send(int connection, std::span<const uint8_t> body) {
  if (auto found = Find(connection)) return found->Send(body);
  engine::Log::Warning("TCP: there is no connection " + std::to_string(connection) + ".");
  return false;
}

bool TcpServer::IsOpen(int connection) const {
  auto found = Find(connection);
  return found && found->IsOpen();
}

bool TcpServer::Disconnect(int connection) {
  auto found = Find(connection);
  if (found) found->Close();
  return found != nullptr;
}

// Works on the place itself, hence not through Find. It doesn't call back a connection that has
// already been given away.
void TcpServer::KeepPlace(int connection) {
  std::lock_guard lock(m_Door->mutex);
  if (auto found = m_Door->places.find(connection); found != m_Door->places.end()) found->second.isKept = true;
}

void TcpServer::Pause(int connection, double seconds) {
  if (auto found = Find(connection)) found->Pause(seconds);
}

engine::Text TcpServer::ClientAddress(int connection) const {
  auto found = Find(connection);
  return found ? engine::Text(found->Host()) : engine::Text();
}

TcpLine TcpServer::Line(int connection) const {
  auto found = Find(connection);
  return found ? found->Line() : TcpLine();
}

size_t TcpServer::Unsent(int connection) const {
  auto found = Find(connection);
  return found ? found->Unsent() : 0;
}

// True means that the budget ran out, not that more is there. With 3 events and a budget of 3 it
// returns true, and the next call finds nothing and returns false.
bool TcpServer::Tick(int budget) {
  while (budget-- > 0) {
    std::optional<TcpEvent> event = m_Door->inbox->Take();
    if (!event) return false;
    // Nobody waits for what it had asked, but newcomers do for its place.
    if (event->kind == TcpEvent::Disconnected && HasMadeRoom(event->connection)) m_Aside.erase(event->connection);
    if (event->connection == kNobody) {
      engine::Log::Warning("TCP: " + event->fault);
    } else if (auto aside = m_Aside.find(event->connection); aside != m_Aside.end()) {
      if (event->kind == TcpEvent::Disconnected) {
        // From here on the place's time counts from the end, for MayBeGivenAway as well as for
        // Take. The place is still there, since only Handle removes it.
        std::lock_guard lock(m_Door->mutex);
        m_Door->places.at(event->connection).since = std::chrono::steady_clock::now();
      }
      // OnHandled isn't called yet, so these bytes still count as unhandled and hold back the
      // reading until Take is done with them.
      aside->second.events.push_back(std::move(*event));
    } else {
      Handle(*event);
    }
  }
  return true;
}

// A frame of 100 bytes of which `read` does 60 stays in front with done = 60; the next call offers
// the other 40, and when they are done the frame goes. `read` must not do more than it was
// offered, nor call Tick or Take for this connection, as the entry is in use meanwhile.
bool TcpServer::Take(int connection, engine::FunctionRef<size_t(std::span<const uint8_t>)> read) {
  auto found = m_Aside.find(connection);
  if (found == m_Aside.end() || found->second.events.empty()) return false;
  auto& [events, done] = found->second;
  if (events.size() > 1 && events.back().kind == TcpEvent::Disconnected) {
    std::lock_guard lock(m_Door->mutex);
    if (std::chrono::steady_clock::now() - m_Door->places.at(connection).since > kAfterEnd) {
      // Only the end is left, and this same call tells it. The front frame may have been half
      // done, so the count starts anew.
      events.erase(events.begin(), events.end() - 1);
      done = 0;
    }
  }
  if (events.front().kind == TcpEvent::Data) {
    done += read(std::span(events.front().body).subspan(done));
    if (done < events.front().body.size()) return true;
    if (auto line = Find(connection)) line->OnHandled(events.front());
    events.pop_front();
    done = 0;
  } else {
    // Moved out first, since erasing the entry destroys its queue, and the callbacks in Handle
    // should find the connection no longer set aside.
    const TcpEvent end = std::move(events.front());
    m_Aside.erase(found);
    Handle(end);
  }
  return true;
}

void TcpServer::Handle(const TcpEvent& event) {
  if (auto connection = Find(event.connection)) connection->OnHandled(event);
  switch (event.kind) {
    case TcpEvent::Connected:
      onConnected(event.connection);
      break;
    case TcpEvent::Data:
      onData(event.connection, event.body);
      break;
    case TcpEvent::Disconnected:
      if (!event.fault.empty()) {
        const std::string line = "TCP, connection " + std::to_string(event.connection) + ": " + event.fault;
        onFault ? onFault(event.connection, line) : engine::Log::Warning(line);
      }
      // Between the two callbacks on purpose: onFault can still ask for the address of the
      // connection, while in onDisconnected it is unknown already and its place is free.
      Forget(event.connection);
      onDisconnected(event.connection);
  }
}

}  // namespace net

#pragma once

#include <map>

#include "engine/base/Event.h"
#include "engine/base/FunctionRef.h"
#include "engine/base/Text.h"
#include "net/tcp/TcpConnection.h"

namespace net {

enum class Reach { Network, Loopback };  // Loopback: from this device only

// The other end of many TcpClients. Connections bear numbers from 1 on, none of them twice.
class TcpServer {
 public:
  static constexpr size_t kFrameLimit = 16 * 1024 * 1024;

  explicit TcpServer(const TcpLimits& limits = {.send = kFrameLimit, .receive = kFrameLimit});
  TcpServer(const TcpServer&) = delete;
  ~TcpServer();

  bool Start(uint16_t port, Reach reach = Reach::Network);  // 0 = one that is free
  void Stop();                                              // closes all connections
  bool Active() const;
  uint16_t Port() const { return m_Port; }

  bool Send(int connection, std::span<const uint8_t> body);  // any thread
  bool IsOpen(int connection) const;                         // any thread
  bool Disconnect(int connection);
  void KeepPlace(int connection);              // else it may have to make room for a newcomer
  void Pause(int connection, double seconds);  // reads no more from it for so long
  engine::Text ClientAddress(int connection) const;
  TcpLine Line(int connection) const;
  size_t Unsent(int connection) const;  // bytes that it hasn't taken yet
  bool Tick(int budget);                // at most so many events; false when no more had come

  // From now on all that a connection tells waits as it came, until it is asked for.
  void SetAside(int connection) { m_Aside[connection]; }
  // Lets `read` have its next frame, or what is left of that, and say how many bytes it has done; or tells its end.
  // False when nothing waits.
  bool Take(int connection, engine::FunctionRef<size_t(std::span<const uint8_t>)> read);

  engine::Callback<int> onConnected, onDisconnected;
  engine::Callback<int, std::span<const uint8_t>> onData;
  engine::Callback<int, engine::Text> onFault;  // that ended a connection; else it is logged

 private:
  struct Place {
    std::shared_ptr<TcpConnection> connection;
    std::chrono::steady_clock::time_point since = std::chrono::steady_clock::now();  // it is open, or has ended
    bool isKept = false;
    bool isGivenAway = false;  // to a newcomer, and its end is still to be told
    bool MayBeGivenAway() const;
  };
  // Shared with the thread that waits for clients.
  struct Door {
    TcpLimits limits;
    std::shared_ptr<TcpInbox> inbox = std::make_shared<TcpInbox>();
    std::mutex mutex;  // guards what follows
    int socket = -1;
    int lastConnection = 0;
    std::map<int, Place> places;  // by connection, so the oldest come first
    bool MakeRoom(const std::string& host);
  };
  struct Aside {
    std::deque<TcpEvent> events;
    size_t done = 0;  // of the first one's bytes
  };
  static void Accept(Door& door, int socket);
  void Handle(const TcpEvent& event);
  std::shared_ptr<TcpConnection> Find(int connection) const;
  bool HasMadeRoom(int connection) const;
  void Forget(int connection);

  std::shared_ptr<Door> m_Door;
  uint16_t m_Port = 0;
  std::map<int, Aside> m_Aside;  // by connection
};

}  // namespace net

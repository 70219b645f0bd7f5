#pragma once

#include <map>

#include "engine/base/Event.h"
#include "engine/base/Text.h"
#include "net/tcp/TcpConnection.h"

namespace net {

enum class Reach { Network, Loopback };  // Loopback: from this device only

// The other end of many TcpClients. Connections bear numbers from 1 on, none of them twice.
class TcpServer {
 public:
  static constexpr int kFrameLimit = 16 * 1024 * 1024;

  explicit TcpServer(int frameLimit = kFrameLimit) : TcpServer(frameLimit, frameLimit) {}
  TcpServer(int sendLimit, int receiveLimit);
  TcpServer(const TcpServer&) = delete;
  ~TcpServer();

  bool Start(uint16_t port, Reach reach = Reach::Network);  // 0 = one that is free
  void Stop();                                              // closes all connections
  bool Active() const;
  uint16_t Port() const { return m_Port; }

  bool Send(int connection, std::span<const uint8_t> body);  // any thread
  bool IsOpen(int connection) const;                         // any thread
  bool Disconnect(int connection);
  void Pause(int connection, double seconds);  // reads no more from it for so long
  engine::Text ClientAddress(int connection) const;
  TcpLine Line(int connection) const;
  bool Tick(int budget);  // at most so many events; false when no more had come

  engine::Callback<int> onConnected, onDisconnected;
  engine::Callback<int, std::span<const uint8_t>> onData;
  engine::Callback<int, engine::Text> onFault;  // that ended a connection; else it is logged

 private:
  // Shared with the thread that waits for clients.
  struct Door {
    int sendLimit, receiveLimit;
    std::shared_ptr<TcpInbox> inbox = std::make_shared<TcpInbox>();
    std::mutex mutex;  // guards what follows
    int socket = -1;
    int lastConnection = 0;
    std::map<int, std::shared_ptr<TcpConnection>> connections;
  };
  static void Accept(Door& door, int socket);
  std::shared_ptr<TcpConnection> Find(int connection) const;
  void Forget(int connection);

  std::shared_ptr<Door> m_Door;
  uint16_t m_Port = 0;
};

}  // namespace net

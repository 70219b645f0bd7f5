#pragma once

#include "engine/base/Event.h"
#include "engine/base/Text.h"
#include "net/tcp/TcpConnection.h"

namespace net {

// Sends and receives frames of bytes, each behind its length. Whatever happens is told inside `Tick`, where everything
// may be done, connecting anew included. Only `Send` and `Connected` are for other threads, too.
class TcpClient {
 public:
  explicit TcpClient(int frameLimit);
  TcpClient(const TcpClient&) = delete;
  ~TcpClient();

  void Connect(const engine::Text& host, uint16_t port);  // drops what a former connection still had to tell
  void Disconnect();
  bool Connected() const { return Connection()->IsOpen(); }
  bool Send(std::span<const uint8_t> body) { return Connection()->Send(body); }
  TcpLine Line() const { return Connection()->Line(); }
  void Tick(int budget);  // at most so many events, and no more after a megabyte

  engine::Callback<> onConnected;
  engine::Callback<> onDisconnected;                  // also after an attempt that failed
  engine::Callback<std::span<const uint8_t>> onData;  // valid inside the call

 private:
  std::shared_ptr<TcpConnection> Connection() const;
  void Renew();

  const TcpLimits m_Limits;
  std::shared_ptr<TcpInbox> m_Inbox;
  mutable std::mutex m_Mutex;
  std::shared_ptr<TcpConnection> m_Connection;  // never null; replaced for each attempt
};

}  // namespace net

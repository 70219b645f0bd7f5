#pragma once

#include <optional>
#include <span>

#include "engine/base/List.h"
#include "engine/base/Text.h"

namespace engine {

// Single datagrams, for measuring and finding servers. Any thread; Receive and Resolve block, so call
// them in Workers::RunBlocking.
class UdpSocket {
 public:
  UdpSocket();
  UdpSocket(const UdpSocket&) = delete;
  ~UdpSocket();

  bool Send(const Text& address, int port, std::span<const uint8_t> data);  // to an IPv4 address in digits
  std::optional<Bytes> Receive(double timeoutSeconds);                      // none when nothing came

  static Text Resolve(const Text& host);  // its address in digits; empty when nobody knows it

 private:
  int m_Socket;
};

}  // namespace engine

#pragma once

#include "engine/web/UdpSocket.h"
#include "online/ping/PingBase.h"

namespace game {

class SocketPingBase : public CoroutinePingBase {
 public:
  struct Address {
    Text host;
    uint16_t port = 0;
  };
  static constexpr uint8_t packet[] = {0, 1, 0, 1};

  static std::optional<Address> Parse(const Text& endpoint);  // "127.0.0.1:7000" or "localhost:7000"
};

// Any datagram counts as the answer. Round trips go by frames, so it looks once in each and needs no thread.
class PingUDP : public SocketPingBase {
 public:
  PingMethod Method() const override { return PingMethod::UDP; }

 protected:
  Routine Ping() override;

 private:
  Routine Resolve(Text host);

  UdpSocket m_Socket;
  Map<Text, Text> m_Resolved;  // hosts by name, in digits
};

class PingHTTP : public CoroutinePingBase {
 public:
  PingMethod Method() const override { return PingMethod::HTTP; }

 protected:
  Routine Ping() override;
};

// The engine's echo.
class PingKadra : public CoroutinePingBase {
 public:
  PingMethod Method() const override { return PingMethod::KADRA; }

 protected:
  Routine Ping() override;
};

}  // namespace game

/*
 * Returns four-byte UDP datagrams to their sender. Start opens the socket, each Update reads what
 * has arrived without waiting for more, and the destructor closes it.
 */
#include "backend/local/PingEcho.h"

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include "engine/base/Log.h"

namespace game::tessel {

PingEcho::~PingEcho() {
  if (m_Socket >= 0) close(m_Socket);
}

void PingEcho::Start(uint16_t port, bool isShared) {
  m_Socket = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
  sockaddr_in address{.sin_family = AF_INET, .sin_port = htons(port)};
  address.sin_addr.s_addr = htonl(isShared ? INADDR_ANY : INADDR_LOOPBACK);
  if (bind(m_Socket, reinterpret_cast<sockaddr*>(&address), sizeof address) != 0)
    engine::Log::Warning("Pings can't be answered on port " + std::to_string(port) + ".");
}

void PingEcho::Update() {
  constexpr size_t kPing = 4;
  constexpr int kMostInFrame = 200;  // a flood must not hold the backend
  // One byte more than a ping: recvfrom cuts a longer datagram to the buffer, so with four bytes
  // it would pass for a ping. This way its size is 5, and it gets no reply.
  char data[kPing + 1];
  sockaddr_in sender{};
  socklen_t length = sizeof sender;
  auto* from = reinterpret_cast<sockaddr*>(&sender);
  ssize_t size;
  for (int i = 0; i < kMostInFrame && (size = recvfrom(m_Socket, data, sizeof data, 0, from, &length)) >= 0; ++i)
    if (size == kPing) sendto(m_Socket, data, kPing, 0, from, length);  // nothing else: two echoes would go on for ever
}

}  // namespace game::tessel

/*
 * Sends and receives single IPv4 datagrams on a socket that lives as long as its object, and looks
 * up host names. Failures come back as false, none or an empty text, not as exceptions.
 */
#include "engine/web/UdpSocket.h"

#include <arpa/inet.h>
#include <netdb.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <memory>

namespace engine {

UdpSocket::UdpSocket() : m_Socket(socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0)) {}
UdpSocket::~UdpSocket() { close(m_Socket); }

bool UdpSocket::Send(const Text& address, int port, std::span<const uint8_t> data) {
  sockaddr_in target{};
  target.sin_family = AF_INET;
  target.sin_port = htons(uint16_t(port));
  // Checked before sending, as the cast above would turn port 65616 into 80.
  if (port < 1 || port > 65535 || inet_pton(AF_INET, address.c_str(), &target.sin_addr) != 1) return false;
  return sendto(m_Socket, data.data(), data.size(), 0, reinterpret_cast<sockaddr*>(&target), sizeof(target)) ==
         ssize_t(data.size());
}

std::optional<Bytes> UdpSocket::Receive(double timeoutSeconds) {
  pollfd ready{.fd = m_Socket, .events = POLLIN};
  uint8_t data[65536];
  // The clamp keeps the product within an int: at most 1e9 ms. A negative time-out just looks
  // once.
  if (poll(&ready, 1, int(std::clamp(timeoutSeconds, 0.0, 1e6) * 1000)) <= 0) return {};
  ssize_t size = recv(m_Socket, data, sizeof(data), MSG_DONTWAIT);
  // A datagram of length 0 is no failure: it gives empty Bytes.
  if (size < 0) return {};
  return Bytes(std::vector(data, data + size));
}

Text UdpSocket::Resolve(const Text& host) {
  addrinfo wanted{};
  wanted.ai_family = AF_INET;
  wanted.ai_socktype = SOCK_DGRAM;
  addrinfo* found = nullptr;
  if (getaddrinfo(host.c_str(), nullptr, &wanted, &found) != 0) return {};
  std::unique_ptr<addrinfo, void (*)(addrinfo*)> addresses(found, freeaddrinfo);
  char digits[INET_ADDRSTRLEN];
  // The first address found is taken; asking for AF_INET alone makes this cast right.
  inet_ntop(AF_INET, &reinterpret_cast<sockaddr_in*>(found->ai_addr)->sin_addr, digits, sizeof(digits));
  return digits;
}

}  // namespace engine

#pragma once

#include <netinet/in.h>
#include <sys/uio.h>

#include <span>

namespace engine {

// Who has called a UDP socket, and at which of this device's addresses. Answers leave from that one: the system would
// take the one of the best way, and where cable and Wi-Fi lead into one network, nobody would know whose answer it is.
struct UdpCaller : sockaddr_in {
  in_addr called{};  // none where the socket doesn't tell: then the system chooses

  static void LetTell(int socket);  // it does from now on
  // The datagram's whole length, also where it was cut off; -1 without one.
  ssize_t Receive(int socket, std::span<iovec> parts);
  ssize_t Answer(int socket, std::span<iovec> parts) const;
};

}  // namespace engine

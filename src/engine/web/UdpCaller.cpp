/*
 * Receives and answers datagrams together with the local address they were sent to. LetTell makes
 * the system attach that address as control data, Receive keeps it in `called`, and Answer hands
 * it back as the source. LetTell has to come before the datagrams.
 */
#include "engine/web/UdpCaller.h"

#include <sys/socket.h>

#include <cstring>

namespace engine {
namespace {

// The CMSG macros read a cmsghdr at its start, hence the alignment.
struct alignas(cmsghdr) Note {
  char bytes[CMSG_SPACE(sizeof(in_pktinfo))]{};
};

// The result merely points at its arguments, which must outlive the call that uses it.
msghdr MessageOf(sockaddr_in& address, std::span<iovec> parts, Note& note) {
  return {.msg_name = &address,
          .msg_namelen = sizeof address,
          .msg_iov = parts.data(),
          .msg_iovlen = parts.size(),
          .msg_control = note.bytes,
          .msg_controllen = sizeof note.bytes,
          .msg_flags = 0};
}

}  // namespace

void UdpCaller::LetTell(int socket) {
  const int yes = 1;
  setsockopt(socket, IPPROTO_IP, IP_PKTINFO, &yes, sizeof yes);
}

ssize_t UdpCaller::Receive(int socket, std::span<iovec> parts) {
  Note note;
  msghdr message = MessageOf(*this, parts, note);
  const ssize_t size = recvmsg(socket, &message, MSG_TRUNC);
  // Otherwise the previous datagram's address would stay when this one brings none.
  called = {};
  // After a failure the note holds nothing that was received, so it isn't read.
  for (cmsghdr* each = size < 0 ? nullptr : CMSG_FIRSTHDR(&message); each; each = CMSG_NXTHDR(&message, each))
    if (each->cmsg_level == IPPROTO_IP && each->cmsg_type == IP_PKTINFO)
      std::memcpy(&called, CMSG_DATA(each) + offsetof(in_pktinfo, ipi_spec_dst), sizeof called);
  return size;
}

ssize_t UdpCaller::Answer(int socket, std::span<iovec> parts) const {
  Note note;
  // A copy, because msg_name takes no pointer to const.
  sockaddr_in to = *this;
  msghdr message = MessageOf(to, parts, note);
  if (called.s_addr == INADDR_ANY) {
    message.msg_control = nullptr;
    message.msg_controllen = 0;
  } else {
    cmsghdr* each = CMSG_FIRSTHDR(&message);
    each->cmsg_level = IPPROTO_IP;
    each->cmsg_type = IP_PKTINFO;
    each->cmsg_len = CMSG_LEN(sizeof(in_pktinfo));
    std::memcpy(CMSG_DATA(each) + offsetof(in_pktinfo, ipi_spec_dst), &called, sizeof called);
  }
  return sendmsg(socket, &message, MSG_NOSIGNAL | MSG_DONTWAIT);
}

}  // namespace engine

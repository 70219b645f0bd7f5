/*
 * Speaks the backend's wire protocol over a bare socket, without the client library, so that a
 * test can choose its own source address and send what a game wouldn't. A request is numbered,
 * framed and sent by Send; Await then collects bytes in m_Received, cuts whole frames from them
 * and looks for the answer with that number. Where the backend shares the thread, onWait must let
 * it work, or no answer comes.
 */
#include "backend/local/Caller.h"

#include <arpa/inet.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cstring>

#include "backend/local/BackendWorld.h"

namespace game::tessel {
namespace {

// The frame's head is its length in 4 bytes. An entry's head is 2 bytes for the class and 4 for
// the size of the body.
constexpr size_t kFrameHead = 4, kEntryHead = 6;

sockaddr_in AddressOf(const char* digits, uint16_t port) {
  sockaddr_in address{.sin_family = AF_INET, .sin_port = htons(port)};
  inet_pton(AF_INET, digits, &address.sin_addr);
  return address;
}

}  // namespace

Caller::Caller(const char* address, uint16_t port)
    : dialled(Format("127.0.0.1:{0}", port)), m_Socket(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
  sockaddr_in from = AddressOf(address, 0), to = AddressOf("127.0.0.1", port);
  const int isOn = 1;  // as games have it
  setsockopt(m_Socket, IPPROTO_TCP, TCP_NODELAY, &isOn, sizeof isOn);
  // Binding before connecting decides which address the backend sees. Port 0 leaves the port to
  // the system.
  bind(m_Socket, reinterpret_cast<sockaddr*>(&from), sizeof from);
  connect(m_Socket, reinterpret_cast<sockaddr*>(&to), sizeof to);
}

Caller::~Caller() { close(m_Socket); }

AnyAnswer Caller::LogIn(const Text& customId) {
  LogInWithCustomIDRequest request;
  request.customId = customId;
  request = Game::Signed(request);
  request.dataRequest = nullptr;
  AnyAnswer answer = Ask(request);
  if (Text challenge = answer.IsError() ? LogInObstacle::Of(answer.Error()).challenge : Text(); !challenge.IsEmpty()) {
    // The proof names no ends of the line, just what was dialled. The empty key means that of the
    // world's device.
    request.proof = Game::Prove(challenge, {.near = {}, .far = {}, .dialled = dialled.Str()}, {});
    answer = Ask(request);
  }
  if (!answer.IsError()) m_Id = answer.As<LogInResponse>().data->userAccount->id;
  return answer;
}

void Caller::SendFrame(const Bytes& entries) {
  uint32_t length = htonl(uint32_t(entries.Count()));
  std::vector<uint8_t> frame(kFrameHead);
  std::memcpy(frame.data(), &length, kFrameHead);
  frame.insert(frame.end(), entries.begin(), entries.end());
  for (size_t sent = 0; sent < frame.size();) {
    // The socket may take a part of the frame, hence the loop. MSG_NOSIGNAL turns a closed line
    // into an error instead of a signal that would end the process.
    ssize_t part = send(m_Socket, frame.data() + sent, frame.size() - sent, MSG_NOSIGNAL);
    if (part <= 0) return;
    sent += size_t(part);
  }
}

bool Caller::Receive() {
  uint8_t part[65'536];
  ssize_t size = recv(m_Socket, part, sizeof part, MSG_DONTWAIT);
  if (size > 0) m_Received.insert(m_Received.end(), part, part + size);
  // An empty socket isn't a closed one: EAGAIN counts as open, a size of 0 means that the other
  // side has ended.
  return size > 0 || (size < 0 && errno == EAGAIN);
}

void Caller::KeepLittle() {
  constexpr int kBytes = 16'384;
  setsockopt(m_Socket, SOL_SOCKET, SO_RCVBUF, &kBytes, sizeof kBytes);
}

bool Caller::IsOpen() {
  if (onWait) onWait();
  pollfd wait{m_Socket, POLLIN, 0};
  poll(&wait, 1, 1);
  return Receive();
}

AnyAnswer Caller::Await(const ClassInfo& reply) {
  bool isOpen = true;
  for (;;) {
    // Frames whole, each with entries: the class's number, the body's length, the body.
    uint32_t length = 0;
    if (m_Received.size() >= kFrameHead) std::memcpy(&length, m_Received.data(), kFrameHead);
    length = ntohl(length);
    if (length == 0 || m_Received.size() < kFrameHead + length) {
      // Frames that came before the line ended are still searched; the error is returned when no
      // whole one is left.
      if (!isOpen) return AnyAnswer(ToResponse(ErrorCode::RequestTimeout, "The connection ended."));
      isOpen = IsOpen();
      continue;
    }
    std::vector<uint8_t> frame(m_Received.begin() + kFrameHead, m_Received.begin() + kFrameHead + length);
    m_Received.erase(m_Received.begin(), m_Received.begin() + kFrameHead + length);
    for (std::span<const uint8_t> rest = frame; rest.size() >= kEntryHead;) {
      uint16_t id;
      uint32_t size;
      // The head of an entry is read in the machine's byte order, unlike the length of the frame.
      std::memcpy(&id, rest.data(), 2);
      std::memcpy(&size, rest.data() + 2, 4);
      std::span<const uint8_t> body = rest.subspan(kEntryHead, size);
      rest = rest.subspan(kEntryHead + size);
      for (const ClassInfo* type : {&reply, &ClassOf<ErrorResponse>()})
        if (id == TypeIdProvider::GetId(*type))
          if (AnyAnswer answer(*type, body); answer.As<Response>().QueryId == m_Asked) return answer;
    }
  }
}

}  // namespace game::tessel

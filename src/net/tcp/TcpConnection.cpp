/*
 * Exchanges frames, each behind a four-byte length in network order, over a socket served by
 * detached threads. Connect starts a thread that dials and then reads, Accept takes a socket that
 * is already connected, and both pass through Open, which starts a second thread for writing.
 * Events go to the inbox, and OnHandled gives back the room they took. m_Mutex guards the state
 * and the waiting frames; End expects it to be held and wakes the threads by shutting the socket
 * down.
 */
#include "net/tcp/TcpConnection.h"

#include <fcntl.h>
#include <netdb.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cstring>
#include <system_error>
#include <thread>

#include "engine/base/Log.h"

namespace net {
namespace {

constexpr int kMostWaiting = 10'000;    // frames to send, events to handle
constexpr size_t kEventSize = 256;      // what an event takes beside its bytes, with some to spare
constexpr size_t kKeptBuffer = 65'536;  // for what is sent next; a large answer's would stay for hours
// A blocking send that gets nothing away for five seconds fails with EAGAIN, at which Write closes
// the connection.
constexpr timeval kSendPatience = {5, 0};
constexpr int kDialPatience = 3'000;  // ms, while there are other addresses to try
constexpr std::chrono::milliseconds kNap{20};
constexpr size_t kFirstPart = 16 * 1024;

// `ask` is getsockname or getpeername. The numeric flags spare a name lookup; the result is empty
// if either call fails.
std::string EndOf(int socket, int (*ask)(int, sockaddr*, socklen_t*)) {
  sockaddr_storage address{};
  socklen_t size = sizeof(address);
  char host[NI_MAXHOST], port[NI_MAXSERV];
  auto bare = reinterpret_cast<sockaddr*>(&address);
  bool isKnown = ask(socket, bare, &size) == 0 && ::getnameinfo(bare, size, host, sizeof(host), port, sizeof(port),
                                                                NI_NUMERICHOST | NI_NUMERICSERV) == 0;
  return isKnown ? std::string(host) + ":" + port : std::string();
}

}  // namespace

// Nobody joins the thread, so the work itself must keep alive what it uses. False means that no
// thread could be had.
bool RunAside(std::function<void()> work) {
  try {
    std::thread thread(std::move(work));
    pthread_setname_np(thread.native_handle(), "tcp");
    thread.detach();
    return true;
  } catch (const std::system_error&) { return false; }
}

void TcpInbox::Put(TcpEvent event) {
  std::lock_guard lock(m_Mutex);
  m_Events.push_back(std::move(event));
  m_IsEmpty = false;
}

// For one thread only, as m_Taken is used without the lock. The swap fetches all that has come at
// once, and only when m_Taken is empty, which keeps the order; m_IsEmpty spares the lock when
// there is nothing.
std::optional<TcpEvent> TcpInbox::Take() {
  if (m_Taken.empty() && !m_IsEmpty) {
    std::lock_guard lock(m_Mutex);
    m_Taken.swap(m_Events);
    m_IsEmpty = true;
  }
  if (m_Taken.empty()) return {};
  TcpEvent event = std::move(m_Taken.front());
  m_Taken.pop_front();
  return event;
}

TcpConnection::TcpConnection(int id, const TcpLimits& limits, std::shared_ptr<TcpInbox> inbox)
    : m_Id(id), m_Limits(limits), m_Inbox(std::move(inbox)) {}

// End only shuts the socket down. It is closed here, when no thread holds the connection any more,
// so its number can't pass to another file while one still uses it.
TcpConnection::~TcpConnection() {
  if (m_Socket >= 0) ::close(m_Socket);
}

void TcpConnection::Connect(std::string host, uint16_t port) {
  m_Host = std::move(host);
  m_Port = port;
  {
    std::lock_guard lock(m_Mutex);
    m_State = State::Connecting;
  }
  Start(&TcpConnection::Dial);
}

void TcpConnection::Accept(int socket, std::string host) {
  m_Host = std::move(host);
  m_Socket = socket;
  m_State = State::Connecting;  // nobody else knows it yet
  // Opened before the reader starts, so that Connected is in the inbox ahead of the first data.
  Open();
  Start(&TcpConnection::Read);
}

TcpLine TcpConnection::Line() const {
  std::lock_guard lock(m_Mutex);
  if (m_State != State::Open) return {};
  return {.near = EndOf(m_Socket, ::getsockname),
          .far = EndOf(m_Socket, ::getpeername),
          .dialled = m_Port ? m_Host + ":" + std::to_string(m_Port) : std::string()};
}

void TcpConnection::Start(void (TcpConnection::*work)()) {
  // The shared pointer keeps the connection alive until the work ends, even if its owner has let
  // it go. An exception that left the thread would end the process, so it becomes the fault told
  // with the disconnection.
  bool isRunning = RunAside([self = shared_from_this(), work] {
    try {
      (self.get()->*work)();
    } catch (const std::exception& fault) {  // no memory for a frame
      self->Close(fault.what());
    }
  });
  if (!isRunning) Close("There is no thread for it.");
}

void TcpConnection::Dial() {
  addrinfo wanted{};
  wanted.ai_socktype = SOCK_STREAM;
  addrinfo* found = nullptr;
  if (int fault = ::getaddrinfo(m_Host.c_str(), std::to_string(m_Port).c_str(), &wanted, &found))
    return Close(m_Host + ": " + ::gai_strerror(fault));
  std::unique_ptr<addrinfo, void (*)(addrinfo*)> addresses(found, ::freeaddrinfo);
  // Servers listen by IPv4, and a router's name for a machine often has IPv6 addresses that lead nowhere any more.
  std::vector<const addrinfo*> ways;
  for (bool isIPv4 : {true, false})
    for (const addrinfo* address = found; address; address = address->ai_next)
      if ((address->ai_family == AF_INET) == isIPv4) ways.push_back(address);
  int firstFault = 0;
  for (const addrinfo* way : ways) {
    if (IsClosed()) return;
    // The last address may take as long as the system allows, since nothing else is left to try.
    int fault = TryAddress(*way, way == ways.back() ? -1 : kDialPatience);
    if (fault == 0) {
      Open();
      return Read();
    }
    // If all fail, the fault told is that of the address tried first.
    if (firstFault == 0) firstFault = fault;
  }
  Close(m_Host + ": " + std::strerror(firstFault));
}

// Returns 0 or an errno value. The socket doesn't block, so connect returns at once and poll can
// limit the wait.
int TcpConnection::TryAddress(const addrinfo& address, int patience) {
  int socket = ::socket(address.ai_family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
  if (socket < 0) return errno;
  int begun = ::connect(socket, address.ai_addr, address.ai_addrlen) == 0 ? 0 : errno;
  {
    // From here on `Close` can end the wait.
    std::lock_guard lock(m_Mutex);
    // Puts the new socket in place and closes that of the attempt before. A Close that came
    // earlier couldn't shut this one down, so the state is asked as well.
    std::swap(m_Socket, socket);
    if (socket >= 0) ::close(socket);
    if (m_State == State::Closed) return ECANCELED;
  }
  if (begun != EINPROGRESS) return begun;
  pollfd wait{m_Socket, POLLOUT, 0};
  int ready;
  while ((ready = ::poll(&wait, 1, patience)) < 0 && errno == EINTR) {}
  if (ready <= 0) return ready == 0 ? ETIMEDOUT : errno;
  // Being writable only means that the attempt is over; SO_ERROR tells whether it succeeded.
  int fault = 0;
  socklen_t size = sizeof(fault);
  ::getsockopt(m_Socket, SOL_SOCKET, SO_ERROR, &fault, &size);
  return fault;
}

void TcpConnection::Open() {
  // Reader and writer wait inside recv and send, so the socket blocks from here on. TCP_NODELAY
  // lets small frames leave without waiting to be joined with later ones.
  int on = 1;
  ::fcntl(m_Socket, F_SETFL, 0);  // blocking
  ::setsockopt(m_Socket, IPPROTO_TCP, TCP_NODELAY, &on, sizeof(on));
  ::setsockopt(m_Socket, SOL_SOCKET, SO_SNDTIMEO, &kSendPatience, sizeof(kSendPatience));
  {
    std::lock_guard lock(m_Mutex);
    // If Close came during the attempt, neither Connected nor a writing thread may follow.
    if (m_State == State::Closed) return;
    m_State = State::Open;
  }
  Tell(TcpEvent::Connected);
  Start(&TcpConnection::Write);
}

void TcpConnection::Read() {
  uint32_t length;
  while (Receive(&length, sizeof(length))) {
    // While this rests, nothing more is received; the system's buffers fill up, and TCP slows the
    // sender.
    Rest();
    length = ntohl(length);
    if (length < 1 || length > m_Limits.receive)
      return Close("A frame of " + std::to_string(int32_t(length)) + " bytes.");
    std::vector<uint8_t> body;
    while (body.size() < length) {  // grows with what has arrived, not by the claim
      size_t arrived = body.size();
      // The buffer at most doubles once past the first part: 100,000 bytes are read in steps to
      // 16,384, 32,768, 65,536 and 100,000.
      body.resize(std::min<size_t>(length, arrived + std::max(arrived, kFirstPart)));
      if (!Receive(body.data() + arrived, body.size() - arrived)) return Close();
    }
    m_HasSpoken = true;
    Tell(TcpEvent::Data, std::move(body));
  }
  Close();
}

void TcpConnection::Pause(double seconds) {
  using namespace std::chrono;
  std::lock_guard lock(m_Mutex);
  if (!m_IsCutOff) m_NextRead = steady_clock::now() + duration_cast<steady_clock::duration>(duration<double>(seconds));
}

// Waits while too many bytes are unhandled or a Pause lasts. It looks again every 20 ms, because
// neither OnHandled nor Close wakes it.
void TcpConnection::Rest() {
  auto isToWait = [this] {
    return m_UnhandledBytes > m_Limits.unhandled || std::chrono::steady_clock::now() < m_NextRead.load();
  };
  while (isToWait() && !IsClosed()) {
    std::this_thread::sleep_for(kNap);
    std::lock_guard lock(m_Mutex);
    if (m_IsCutOff && m_UnhandledBytes > m_Limits.unhandled) End({});  // nobody is there who could wait
  }
}

// Fills all of `size` or returns false, at the end of the stream as after a failure. What recv
// brought beyond it stays in m_Arrived, a view of m_Buffer, so the buffer is filled again only
// once that is used up.
bool TcpConnection::Receive(void* to, size_t size) {
  while (size > 0) {
    if (m_Arrived.empty()) {
      ssize_t received = ::recv(m_Socket, m_Buffer, sizeof(m_Buffer), 0);
      if (received < 0 && errno == EINTR) continue;
      if (received <= 0) return false;
      m_Arrived = {m_Buffer, size_t(received)};
    }
    size_t part = std::min(size, m_Arrived.size());
    std::memcpy(to, m_Arrived.data(), part);
    m_Arrived = m_Arrived.subspan(part);
    to = static_cast<char*>(to) + part;
    size -= part;
  }
  return true;
}

void TcpConnection::Write() {
  std::vector<uint8_t> frames;
  for (;;) {
    {
      std::unique_lock lock(m_Mutex);
      m_Wake.wait(lock, [this] { return m_State == State::Closed || !m_Waiting.empty(); });
      if (m_State == State::Closed) return;
      // The swap hands the emptied buffer to m_Waiting, so its memory is used again. Sending
      // happens outside the lock, and Send needn't wait for the network.
      frames.clear();
      if (frames.capacity() > kKeptBuffer) frames = {};
      frames.swap(m_Waiting);
      m_WaitingFrames = 0;
    }
    for (std::span<const uint8_t> rest = frames; !rest.empty();) {
      ssize_t sent = ::send(m_Socket, rest.data(), rest.size(), MSG_NOSIGNAL);
      if (sent > 0) {
        rest = rest.subspan(size_t(sent));
        // Counted down as the system takes the bytes, not at the swap, so that Send's limit
        // includes what this thread still holds.
        m_Unsent -= size_t(sent);
      } else if (errno == EAGAIN) {
        return Close("The other side takes nothing any more.");
      } else if (errno != EINTR) {
        return CutOff();
      }
    }
  }
}

// The reading thread comes to the end, after what still arrived.
void TcpConnection::CutOff() {
  // The state stays as it is; Send refuses quietly from now on, and Read closes when it reaches
  // the end.
  std::lock_guard lock(m_Mutex);
  m_IsCutOff = true;
  m_NextRead = std::chrono::steady_clock::time_point();  // what still arrived is read without a pause
  m_Waiting = {};
  m_Unsent = 0;
}

void TcpConnection::Tell(TcpEvent::Kind kind, std::vector<uint8_t> body) {
  std::lock_guard lock(m_Mutex);
  if (m_State == State::Closed) return;
  if (m_Unhandled == kMostWaiting) return End("Too many events wait to be handled.");
  // Counted before Put, since the other thread may handle the event at once. A body of one byte
  // counts as 257, so many tiny frames reach the limit, too.
  ++m_Unhandled;
  m_UnhandledBytes += body.size() + kEventSize;
  m_Inbox->Put({m_Id, kind, std::move(body), {}});
}

void TcpConnection::OnHandled(const TcpEvent& event) {
  --m_Unhandled;
  m_UnhandledBytes -= event.body.size() + kEventSize;
}

bool TcpConnection::Send(std::span<const uint8_t> body) {
  const char* fault = nullptr;
  {
    std::lock_guard lock(m_Mutex);
    // The socket's number is kept after closing, so Closed with a socket means a connection that
    // had begun. Its Disconnected event tells of the end, and a warning for each frame is spared.
    if (m_IsCutOff || (m_State == State::Closed && m_Socket >= 0)) return false;  // its end is being told
    // A wrong size costs only that frame, but a full queue, by frames or by bytes, ends the
    // connection.
    if (m_State != State::Open) {
      fault = "there is no connection";
    } else if (body.empty() || body.size() > m_Limits.send) {
      fault = "no frame has that size";
    } else if (m_WaitingFrames == kMostWaiting) {
      fault = "too many frames wait";
      End("Too many frames wait to be sent.");
    } else if (m_Unsent + body.size() > m_Limits.unsent) {
      End("Too much waits to be sent.");
      return false;
    } else {
      // A body of 5 bytes is queued as 0, 0, 0, 5 and the body, and adds 9 to m_Unsent.
      uint32_t length = htonl(uint32_t(body.size()));
      auto bytes = reinterpret_cast<const uint8_t*>(&length);
      m_Waiting.insert(m_Waiting.end(), bytes, bytes + sizeof(length));
      m_Waiting.insert(m_Waiting.end(), body.begin(), body.end());
      ++m_WaitingFrames;
      m_Unsent += sizeof(length) + body.size();
      m_Wake.notify_one();
    }
  }
  // Logged after the lock is released, so the connection's threads don't wait for the log.
  if (fault) engine::Log::Warning("TCP: " + std::to_string(body.size()) + " bytes were not sent: " + fault + ".");
  return !fault;
}

// For callers without the lock; whoever holds it calls End.
void TcpConnection::Close(std::string fault) {
  std::lock_guard lock(m_Mutex);
  End(std::move(fault));
}

void TcpConnection::End(std::string fault) {
  // Only the first end counts, so its fault is the one told. As Tell adds nothing once the state
  // is Closed, Disconnected is the connection's last event.
  if (m_State == State::Closed) return;
  m_State = State::Closed;
  m_Waiting = {};
  if (m_Socket >= 0) ::shutdown(m_Socket, SHUT_RDWR);  // wakes the threads
  m_Wake.notify_all();
  m_Inbox->Put({m_Id, TcpEvent::Disconnected, {}, std::move(fault)});
}

}  // namespace net

#include <arpa/inet.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cstring>
#include <numeric>
#include <thread>

#include "Bench.h"
#include "DearRequests.h"
#include "backend/client/BackendSettings.h"
#include "backend/client/messaging/MessageSerializer.h"
#include "backend/local/LocalBackend.h"
#include "backend/protocol/Accounts.h"
#include "backend/protocol/DirectMessages.h"
#include "engine/base/LogSieve.h"
#include "engine/world/App.h"
#include "engine/world/Frame.h"
#include "engine/world/Resources.h"
#include "engine/world/World.h"

using namespace game;
using namespace game::tessel;

namespace {

using Octets = std::vector<uint8_t>;
using Real = std::chrono::steady_clock;

// None is the host's own address.
constexpr const char *kFriend = "127.0.0.3", *kNeighbour = "127.0.0.2";
constexpr const char* kStrangers[] = {kNeighbour, "127.0.0.4", "127.0.0.5", "127.0.0.6", "127.0.0.7"};
constexpr size_t kLinesOfOne = 100;
constexpr int kAccounts = 100'000;
constexpr size_t kDearest = 7;  // requests of each kind

Octets FrameOf(std::span<const uint8_t> entry, size_t times = 1) {
  uint32_t length = htonl(uint32_t(entry.size() * times));
  Octets frame(sizeof length);
  std::memcpy(frame.data(), &length, sizeof length);
  while (times-- > 0) frame.insert(frame.end(), entry.begin(), entry.end());
  return frame;
}

template <class T>
Octets FrameOf(T message) {
  message.QueryId = 1;
  Bytes entry = MessageSerializer::SerializeWithIdPrefix(message);
  return FrameOf({entry.begin(), entry.end()});
}

Octets LogIn(const Text& name) {
  LogInWithCustomIDRequest request;
  request.customId = name;
  request.createAccount = true;
  request.GenerateHash(Resources::Load<BackendSettings>("Backend")->logInKey.Reveal());
  return FrameOf(request);
}

// Speaks the protocol without the game's library, from a thread that knows no world.
class Wire {
 public:
  Wire(const char* from, uint16_t port) {
    sockaddr_in near{.sin_family = AF_INET, .sin_port = 0}, far{.sin_family = AF_INET, .sin_port = htons(port)};
    inet_pton(AF_INET, from, &near.sin_addr);
    inet_pton(AF_INET, "127.0.0.1", &far.sin_addr);
    int on = 1;
    setsockopt(m_Socket, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
    bind(m_Socket, reinterpret_cast<sockaddr*>(&near), sizeof near);
    connect(m_Socket, reinterpret_cast<sockaddr*>(&far), sizeof far);
  }
  Wire(const Wire&) = delete;
  ~Wire() { close(m_Socket); }

  bool Send(const Octets& frames) { return send(m_Socket, frames.data(), frames.size(), MSG_NOSIGNAL) > 0; }
  void SendIfItTakes(const Octets& frame) {  // without waiting; of a frame that was begun the rest comes first
    if (m_Rest.empty()) m_Rest = frame;
    ssize_t sent = send(m_Socket, m_Rest.data(), m_Rest.size(), MSG_NOSIGNAL | MSG_DONTWAIT);
    if (sent > 0) m_Rest.erase(m_Rest.begin(), m_Rest.begin() + sent);
  }
  bool Drain() {  // false once it has ended
    uint8_t part[65'536];
    ssize_t size;
    while ((size = recv(m_Socket, part, sizeof part, MSG_DONTWAIT)) > 0) {}
    return size < 0 && errno == EAGAIN;
  }
  bool HasEnded() {  // without reading anything
    pollfd line{m_Socket, POLLRDHUP, 0};
    return poll(&line, 1, 0) > 0;
  }
  bool AwaitFrame() {
    uint32_t length;
    if (recv(m_Socket, &length, sizeof length, MSG_WAITALL) != sizeof length) return false;
    std::vector<uint8_t> body(ntohl(length));
    return recv(m_Socket, body.data(), body.size(), MSG_WAITALL) == ssize_t(body.size());
  }

 private:
  Octets m_Rest;
  int m_Socket = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
};

struct Attack {
  const char* what;
  int lines;                   // 100 from each address
  double eachSecond;           // frames on each line
  std::vector<Octets> frames;  // in turns
  double allowed = 2;
  bool isKnown = true;  // each line logs in first
  bool reads = true;
  bool stays = true;  // else each line ends with its first frame
};

// Strangers with many lines; whichever is ended begins anew.
void Lay(const Attack& attack, const std::vector<Octets>& logIns, uint16_t port, const std::stop_token& stop) {
  std::vector<std::unique_ptr<Wire>> lines(size_t(attack.lines));
  std::vector<double> sent(lines.size());
  auto last = Real::now();
  for (size_t turn = 0; !stop.stop_requested();) {
    auto now = Real::now();
    double due = std::chrono::duration<double>(now - std::exchange(last, now)).count() * attack.eachSecond;
    for (size_t i = 0; i < lines.size(); ++i) {
      if (!lines[i] || (attack.reads ? !lines[i]->Drain() : lines[i]->HasEnded())) {
        lines[i] = std::make_unique<Wire>(kStrangers[i / kLinesOfOne], port);
        if (attack.isKnown) lines[i]->Send(logIns[i]);
        sent[i] = 0;
      }
      for (sent[i] += due; sent[i] >= 1; --sent[i])
        lines[i]->SendIfItTakes(attack.frames[turn++ % attack.frames.size()]);
      if (!attack.stays) lines[i].reset();
    }
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
  }
}

// How long a friend waits for each answer.
struct Waits {
  std::vector<double> seconds;  // the shortest first
  bool wasHungUpOn = false;

  double Mean() const { return std::accumulate(seconds.begin(), seconds.end(), 0.0) / double(seconds.size()); }
  std::string Text() const {
    char text[100];
    std::snprintf(text, sizeof text, "%.1f ms, usually %.1f, at most %.1f", Mean() * 1e3,
                  seconds[seconds.size() / 2] * 1e3, seconds.back() * 1e3);
    return text;
  }
};

// Logs in, and tries again where all places are taken, as games do. None when it takes too long.
std::unique_ptr<Wire> Enter(const char* from, uint16_t port, const Octets& logIn) {
  for (auto end = Real::now() + std::chrono::seconds(30); Real::now() < end;) {
    auto line = std::make_unique<Wire>(from, port);
    if (line->Send(logIn) && line->AwaitFrame()) return line;
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
  }
  return nullptr;
}

Waits Ask(uint16_t port, const Octets& logIn, const Octets& question, double seconds) {
  const std::unique_ptr<Wire> line = Enter(kFriend, port, logIn);
  Waits waits{.seconds = {}, .wasHungUpOn = !line};
  for (auto end = Real::now() + std::chrono::duration<double>(seconds); Real::now() < end && !waits.wasHungUpOn;) {
    auto start = Real::now();
    waits.wasHungUpOn = !line->Send(question) || !line->AwaitFrame();
    waits.seconds.push_back(std::chrono::duration<double>(Real::now() - start).count());
    std::this_thread::sleep_for(std::chrono::milliseconds(7));
  }
  if (waits.seconds.empty()) waits.seconds = {seconds};
  std::ranges::sort(waits.seconds);
  return waits;
}

// A backend that many have played at. It isn't shared, so that nobody has to sign; strangers are so to any.
struct City {
  World world{{.seed = 1}};
  LocalBackend backend;
  std::vector<Text> players;

  City() {
    backend.Transact("a city", [&] {
      LocalUser& first = backend.users.Create();
      players.push_back(first.Id());
      return true;
    });
    backend.Transact("its people", [&] {
      for (int i = 0; i < kAccounts; ++i) {
        Text id = "P" + ToText(i);
        backend.store.Run("INSERT INTO users SELECT ?, record FROM users WHERE id = ?", {id, players[0]});
        if (i < 10'000) players.push_back(id);
      }
      return true;
    });
  }
};

// What costs it most for each byte, whoever sends it. Nothing of it is kept.
std::vector<Octets> DearFrames(City& city) {
  constexpr int kLine = -1;  // no real one
  LocalBackend& backend = city.backend;
  const DearRequests found = FindDearRequests(
      limits::kRequestFrame, limits::kRequestEntries, [&](const ClassInfo& type) { return backend.IsAnswered(type); },
      [&](const AnyMessage& request) {
        if (!backend.sessions.Find(kLine)) backend.sessions.Begin(kLine, city.players[0]);
        return size_t(backend.Respond(kLine, request).Count());
      });
  backend.sessions.End(kLine);
  std::vector<Octets> frames;
  for (const std::vector<DearRequest>* list : {&found.large, &found.small, &found.answered})
    for (const DearRequest& request : std::span(*list).first(kDearest)) {
      if (!bench::OnlyCounts())
        std::printf("  %7.1f ms, %8.1f kB in answers: %zu times %s of %zu bytes\n", request.seconds * 1e3,
                    double(request.answered) / 1e3, request.times, request.type->name, request.entry.size());
      frames.push_back(FrameOf(request.entry, request.times));
    }
  return frames;
}

double MostMemory() {  // that this program has had so far, in MB
  rusage usage{};
  getrusage(RUSAGE_SELF, &usage);
  return double(usage.ru_maxrss) / 1'024;
}

}  // namespace

// An honest player's answers under each attack of one stranger, to those in peace.
BENCH(siege) {
  City city;
  const uint16_t port = city.backend.server.Port();
  std::vector<Octets> logIns, newcomers, letters;
  for (int i = 0; i < 100; ++i) logIns.push_back(LogIn("stranger " + ToText(i)));
  for (int i = 0; i < 1'000; ++i) newcomers.push_back(LogIn("newcomer " + ToText(i)));
  for (const Text& id : city.players)
    letters.push_back(FrameOf(SendDirectMessageRequest{
        .targetUser = id, .messages = {Bytes(std::vector<uint8_t>(limits::kPayload - 100, 'x'))}}));
  const Octets friendly = LogIn("friend"), neighbourly = LogIn("neighbour"),
               question = FrameOf(GetUserSessionsRequest()),
               data = FrameOf(GetCombinedDataRequest{.parameters = Shared<CombinedDataParams>::Make(true)}),
               name = FrameOf(UpdateDisplayNameRequest{.displayName = "Robin"}),
               event = FrameOf(
                   LogUserEventRequest{.name = "novel", .parameters = {{"text", Text(std::string(1'100, 'x'))}}});
  std::vector<Octets> dear = DearFrames(city);
  const Attack attacks[] = {{"90 lines that send the dearest requests", 90, 200, dear},
                            {"90 lines that send them without an account", 90, 200, dear, 2, false},
                            {"90 lines that send them and read no answer", 90, 200, dear, 2, true, false},
                            {"100 lines that ask for all their data and read nothing", 100, 50, {data}, 2, true, false},
                            {"90 lines that come and go", 90, 1, {question}, 2, false, true, false},
                            {"500 lines that never log in", 500, 0, {}, 2, false},
                            {"20 lines that report long events", 20, 180, {event}},
                            {"100 lines that change their names", 100, 190, {name}},
                            {"100 lines that send five times as much as they may", 100, 1'000, {name}, 5},
                            {"100 lines that write letters to everybody", 100, 100, letters},
                            {"20 lines that begin new accounts", 20, 18, newcomers}};
  const double seconds = bench::OnlyCounts() ? 0.2 : 10;

  std::vector<std::pair<Waits, Waits>> results;
  std::vector<double> memory{MostMemory()};
  int shutOut = 0;
  std::atomic<bool> isOver = false;
  Frame::OnEnd->Add([&] {
    if (isOver) App::Quit();
  });
  const LogSieve quiet([](std::string_view) { return false; });
  std::jthread players([&] {
    for (const Attack& attack : attacks) {
      Waits calm = Ask(port, friendly, question, seconds / 2);
      std::jthread stranger([&](const std::stop_token& stop) { Lay(attack, logIns, port, stop); });
      results.emplace_back(calm, Ask(port, friendly, question, seconds));
      memory.push_back(MostMemory());
      if (!attack.isKnown) shutOut += !Enter(kNeighbour, port, neighbourly);
      stranger.request_stop();
      stranger.join();
      std::this_thread::sleep_for(std::chrono::duration<double>(seconds / 2));  // for what is still under way
      shutOut += !Enter(kNeighbour, port, neighbourly);
    }
    isOver = true;
  });
  city.world.Loop();
  int endings = 0;
  for (size_t i = 0; i < results.size(); ++i) {
    const auto& [calm, attacked] = results[i];
    endings += calm.wasHungUpOn + attacked.wasHungUpOn;
    if (!bench::OnlyCounts())
      std::printf("  in peace %s; then %s, and it took %.0f MB\n", calm.Text().c_str(), attacked.Text().c_str(),
                  memory[i + 1]);
    bench::Ratio(attacks[i].what, attacks[i].allowed, attacked.Mean() / calm.Mean());
  }
  bench::Ratio("the memory that it took, to that before", 2, memory.back() / memory.front());
  bench::Count("times that the friend was hung up on", 0, endings);
  bench::Count("times that a stranger's neighbour didn't get in", 0, shutOut);
}

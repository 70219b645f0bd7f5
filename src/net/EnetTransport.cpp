#include "net/EnetTransport.h"

#include <enet/enet.h>

#include "engine/web/UdpCaller.h"
#include "engine/world/Frame.h"
#include "engine/world/Workers.h"
#include "engine/world/WorldSettings.h"
#include "foundation/fastio/RentedArray.h"
#include "net/EnetProof.h"
#include "net/Wire.h"

namespace net {

REGISTER(EnetTransport);

namespace {

constexpr enet_uint32 kOutage = 500;      // ms of silence after which overdue data is sent again at once
constexpr enet_uint32 kUnheard = 1000;    // ms without a receipt, after which a client may have another address
constexpr enet_uint32 kLeave = 1000;      // ms for saying goodbye
constexpr size_t kMostWaiting = 1 << 20;  // bytes of one client that have come and can't be handed out yet
constexpr int kAtTheDoor = 32;            // places for those who ask to come in, and those who are told to go
constexpr int kAlwaysFree = 4;            // of them
constexpr int kForOthers = 16;            // of them: one address has the rest, and all that are for players
constexpr enet_uint32 kPatience = 3000;   // ms for their answer
constexpr enet_uint32 kMostAtOnce = 200;  // datagrams; ENet may leave more than these on the line
// Bytes, 1,280 with their headers: a tunnel may carry no more, and lose fragments.
constexpr enet_uint32 kLargestDatagram = 1252;

// ENet goes by the device's clock. Where that was set, it goes on from before: else it would take every line for dead.
void KeepTime() {
  using namespace std::chrono;
  constexpr int32_t kMostOff = 100;  // ms: to follow each one would turn its time back now and then
  auto steady = enet_uint32(duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count());
  if (std::abs(int32_t(enet_time_get() - steady)) > kMostOff) enet_time_set(steady);
}
int Service(ENetHost* host, ENetEvent& event) {
  KeepTime();
  return enet_host_service(host, &event, 0);
}
void SendOff(ENetHost* host) {
  KeepTime();
  enet_host_flush(host);
}

std::span<ENetPeer> PeersOf(ENetHost& host) { return {host.peers, host.peerCount}; }

bool IsAtTheDoor(const ENetPeer& peer) {
  return peer.state == ENET_PEER_STATE_ACKNOWLEDGING_CONNECT || peer.state == ENET_PEER_STATE_DISCONNECT_LATER ||
         peer.state == ENET_PEER_STATE_DISCONNECTING;
}

// With what has been sent and has no receipt yet. ENet looks at once whether it is due.
void ForEachUnanswered(ENetPeer& peer, auto visit) {
  ENetList& sent = peer.sentReliableCommands;
  for (ENetListIterator at = enet_list_begin(&sent); at != enet_list_end(&sent); at = enet_list_next(at))
    visit(*reinterpret_cast<ENetOutgoingCommand*>(at));
  peer.nextTimeout = enet_time_get();
}

// ENet doubles its wait after each loss, and all that is reliable waits behind what was lost. So the first attempts
// follow each other as soon as the line allows; more of them would only burden one that is cut.
void RepeatSoon(ENetPeer& peer) {
  constexpr int kSoon = 4;
  if (peer.state == ENET_PEER_STATE_ACKNOWLEDGING_CONNECT) return;  // he may not be there at all
  ForEachUnanswered(peer, [&](ENetOutgoingCommand& sent) {
    if (sent.sendAttempts > 1 && sent.sendAttempts <= kSoon)
      sent.roundTripTimeout = peer.roundTripTime + 4 * peer.roundTripTimeVariance;
  });
}

bool IsWithoutReceipts(const ENetPeer& peer) {
  return peer.state != ENET_PEER_STATE_DISCONNECTED && enet_time_get() - peer.lastReceiveTime >= kOutage;
}

// The first receipts after a silence may have waited for a side that stood still. ENet would wait three times as long
// before it repeats what is lost. A way that was slow before it may be so again.
void LimitRoundTrip(ENetPeer& peer, enet_uint32 before) {
  const enet_uint32 most = std::max(before, enet_uint32(ENET_PEER_DEFAULT_ROUND_TRIP_TIME));
  peer.roundTripTime = std::min(peer.roundTripTime, most);
  peer.roundTripTimeVariance = std::min(peer.roundTripTimeVariance, most / 2);
}

// ENet asks for several blocks with each packet. Those that were returned last are still in the processor's cache; the
// heap would give any.
class Blocks {
 public:
  static void* Take(size_t size) {
    std::span<uint8_t> block = Pool().Rent(int(size + kHead));
    new (block.data()) size_t(block.size());
    return block.data() + kHead;
  }
  static void Return(void* memory) {
    if (!memory) return;
    uint8_t* block = static_cast<uint8_t*>(memory) - kHead;
    Pool().Return({block, *reinterpret_cast<size_t*>(block)});
  }

 private:
  static constexpr size_t kHead = alignof(std::max_align_t);  // has the block's length
  static game::ArrayPool<uint8_t>& Pool() { return RentedArray<uint8_t>::Default(); }
};

int Initialize() {
  ENetCallbacks callbacks{&Blocks::Take, &Blocks::Return, nullptr};
  return enet_initialize_with_callbacks(ENET_VERSION, &callbacks);
}

// A closed one stays a while, so that its peers learn of it even if the first word is lost.
struct Leaving {
  explicit Leaving(ENetHost* host) : host(host), since(enet_time_get()) {}
  ~Leaving() {
    for (ENetPeer& peer : PeersOf(*host)) enet_peer_disconnect_now(&peer, peer.eventData);
    enet_host_destroy(host);
  }
  bool IsDone() {
    ENetEvent event;
    while (Service(host, event) > 0)
      if (event.packet) enet_packet_destroy(event.packet);
    auto isGone = [](const ENetPeer& peer) { return peer.state == ENET_PEER_STATE_DISCONNECTED; };
    return std::ranges::all_of(PeersOf(*host), isGone) || enet_time_get() - since > kLeave;
  }

  ENetHost* host;
  enet_uint32 since;
};
PerWorld<std::vector<std::unique_ptr<Leaving>>> s_Leaving;

const EngineLayer s_Layer([] {
  Frame::OnSend->Add([] { std::erase_if(*s_Leaving, [](auto& leaving) { return leaving->IsDone(); }); });
});

}  // namespace

EnetTransport::~EnetTransport() {
  Close(EndReason::Lost);
  ReleasePacket();
}

bool EnetTransport::Open(const void* address, int mostPeers) {
  static const int started = Initialize();
  Close(EndReason::Lost);
  if (started == 0) m_Host = enet_host_create(static_cast<const ENetAddress*>(address), size_t(mostPeers), 2, 0, 0);
  if (!m_Host) return false;
  m_Host->mtu = kLargestDatagram;
  for (ENetPeer& peer : PeersOf(*m_Host)) peer.mtu = kLargestDatagram;
  EnetProof::Heed(*m_Host, !address);
  m_Host->maximumPacketSize = size_t(address ? kMostToHost : kMostToClient);
  if (address) {
    m_Host->maximumWaitingData = kMostWaiting;
    m_Host->duplicatePeers = size_t(mostPeers - kForOthers);
    engine::UdpCaller::LetTell(m_Host->socket);
  }
  m_Heard.assign(size_t(mostPeers), 0);
  m_HasFailed = m_IsReadOut = false;
  ++m_Opened;
  return true;
}

// Whoever plays alone is not open to his network.
bool EnetTransport::IsForOthers() {
  auto isGiven = [](const char* argument) { return WorldSettings::Current->HasArgument(argument); };
  return isGiven("-port") || isGiven("-batchmode") || isGiven("-backend");
}

bool EnetTransport::Listen(uint16_t port, int mostClients) {
  std::erase_if(*s_Leaving, [&](auto& leaving) { return leaving->host->address.port == port; });
  ENetAddress address{IsForOthers() ? ENET_HOST_ANY : ENET_HOST_TO_NET_32(INADDR_LOOPBACK), port};
  return Open(&address, mostClients + kAtTheDoor);
}

void EnetTransport::Connect(const Text& address, uint16_t port) {
  if (!Open(nullptr, 1)) return void(m_HasFailed = true);
  ENetAddress numbers{};
  if (enet_address_set_host_ip(&numbers, address.c_str()) == 0) return Dial(numbers.host, port);
  auto ask = [name = address.Str()] {  // can take seconds
    ENetAddress found{};
    return enet_address_set_host(&found, name.c_str()) == 0 ? found.host : ENET_HOST_ANY;
  };
  Workers::RunBlocking(this, ask, [this, port, opened = m_Opened](const std::optional<uint32_t>& host) {
    if (opened == m_Opened) Dial(host.value_or(ENET_HOST_ANY), port);
  });
}

void EnetTransport::Dial(uint32_t host, uint16_t port) {
  ENetAddress address{host, port};
  // From now on it keeps its own address, too: the host would take another one for a stranger.
  if (m_Host && host != ENET_HOST_ANY) enet_socket_connect(m_Host->socket, &address);
  m_HasFailed = !m_Host || host == ENET_HOST_ANY || !enet_host_connect(m_Host, &address, 2, wire::kVersion);
}

bool EnetTransport::Poll(Incoming& incoming) {
  ReleasePacket();
  if (std::exchange(m_HasFailed, false)) {
    incoming = {.kind = Incoming::Disconnected, .link = nullptr};
    return true;
  }
  ENetEvent event;
  if (!m_Host || !Next(event)) return false;
  ENetPeer& peer = *event.peer;
  switch (event.type) {
    case ENET_EVENT_TYPE_CONNECT: {
      // Players may be away for a while, and their round trips waver: ENet's own patience is too short.
      enet_peer_timeout(&peer, 32, 60'000, 60'000);
      enet_peer_throttle_configure(&peer, 5000, 32, 0);
      m_Heard[peer.incomingPeerID] = enet_time_get();
      char address[32] = "";
      enet_address_get_host_ip(&peer.address, address, sizeof(address));
      incoming = {.kind = Incoming::Connected,
                  .link = &peer,
                  .address = address,
                  .hasOurVersion = event.data == wire::kVersion};
      return true;
    }
    case ENET_EVENT_TYPE_DISCONNECT:
      incoming = {.kind = Incoming::Disconnected, .link = &peer, .reason = ToEndReason(event.data)};
      return true;
    default:
      OnHeard(peer);
      m_Packet = event.packet;
      incoming = {.kind = Incoming::Packet,
                  .link = &peer,
                  .delivery = event.channelID == 0                             ? Delivery::Reliable
                              : m_Packet->flags & ENET_PACKET_FLAG_UNSEQUENCED ? Delivery::Unsequenced
                                                                               : Delivery::Sequenced,
                  .bytes = {m_Packet->data, m_Packet->dataLength}};
      return true;
  }
}

// What has come is read in one go, and then handed out without another look at the line.
bool EnetTransport::Next(ENetEvent& event) {
  if (enet_host_check_events(m_Host, &event) > 0) return true;
  if (std::exchange(m_IsReadOut, false)) {
    SendOff(m_Host);  // answers leave at once: clocks are set by them
    return false;
  }
  ClearTheDoor();
  std::vector<std::pair<ENetPeer*, enet_uint32>> silent;  // and their round trips
  for (ENetPeer& peer : PeersOf(*m_Host)) {
    RepeatSoon(peer);
    if (IsWithoutReceipts(peer)) silent.emplace_back(&peer, peer.roundTripTime);
  }
  enet_uint32 before = m_Host->totalReceivedPackets;
  const bool hasCome = Service(m_Host, event) > 0;
  for (auto [peer, roundTrip] : silent)
    if (!IsWithoutReceipts(*peer)) LimitRoundTrip(*peer, roundTrip);
  if (!hasCome) return false;
  m_IsReadOut = event.type == ENET_EVENT_TYPE_RECEIVE && m_Host->totalReceivedPackets - before < kMostAtOnce;
  return true;
}

// Places belong to players. Whoever never answers would keep one for half a minute, and forty such questions all. Room
// is made where most have come from: who floods the door has others there soon. While the host itself stands still, as
// for an arena, their answers wait on the line.
void EnetTransport::ClearTheDoor() {
  if (m_Host->peerCount == 1) return;  // a client
  KeepTime();
  enet_uint32 now = enet_time_get();
  const bool stoodStill = now - std::exchange(m_Looked, now) > kOutage;
  std::vector<ENetPeer*> waiting;
  int free = 0;
  for (ENetPeer& peer : PeersOf(*m_Host)) {
    enet_uint32& heard = m_Heard[peer.incomingPeerID];
    if (peer.state == ENET_PEER_STATE_DISCONNECTED) ++free, heard = 0;
    if (!IsAtTheDoor(peer)) continue;
    if (heard == 0 || stoodStill) heard = now;
    waiting.push_back(&peer);
  }
  auto silence = [&](const ENetPeer* peer) { return now - m_Heard[peer->incomingPeerID]; };
  auto neighbours = [&](const ENetPeer* peer) {  // with himself
    return size_t(std::ranges::count_if(PeersOf(*m_Host), [&](const ENetPeer& other) {
      return other.state != ENET_PEER_STATE_DISCONNECTED && other.address.host == peer->address.host;
    }));
  };
  std::ranges::sort(waiting, std::greater(),
                    [&](const ENetPeer* peer) { return std::pair(neighbours(peer), silence(peer)); });
  for (ENetPeer* peer : waiting) {
    const bool isComing = peer->state == ENET_PEER_STATE_ACKNOWLEDGING_CONNECT;
    const bool isLate = isComing && silence(peer) > kPatience;
    const bool isInTheWay = free < kAlwaysFree || neighbours(peer) + kAlwaysFree > m_Host->duplicatePeers;
    if (!isLate && !isInTheWay) continue;
    // His answer may be on its way: then he believes that he is in, and would wait for long. But he may have come in by
    // another way since, and hear this one, too.
    if (std::ranges::count(PeersOf(*m_Host), peer->connectID, &ENetPeer::connectID) > 1)
      enet_peer_reset(peer);
    else
      enet_peer_disconnect_now(peer, isComing ? enet_uint32(EndReason::Full) : peer->eventData);
    m_Heard[peer->incomingPeerID] = 0;  // the next one may come before we look again
    ++free;
  }
}

// After an outage ENet would wait nearly as long again before it repeats what was lost.
void EnetTransport::OnHeard(ENetPeer& peer) {
  enet_uint32 now = enet_time_get(), last = std::exchange(m_Heard[peer.incomingPeerID], now);
  if (now - last < kOutage) return;
  ForEachUnanswered(peer, [&](ENetOutgoingCommand& sent) { sent.roundTripTimeout = peer.roundTripTime; });
}

void EnetTransport::ReleasePacket() {
  if (m_Packet) enet_packet_destroy(std::exchange(m_Packet, nullptr));
}

void EnetTransport::Send(Link link, Delivery delivery, std::span<const uint8_t> bytes) {
  if (!m_Host) return;
  constexpr enet_uint32 kFlags[] = {ENET_PACKET_FLAG_RELIABLE, 0, ENET_PACKET_FLAG_UNSEQUENCED};
  ENetPacket* packet = enet_packet_create(bytes.data(), bytes.size(), kFlags[int(delivery)]);
  // The limit is for what comes in, but ENet applies it both ways.
  size_t limit = std::exchange(m_Host->maximumPacketSize, size_t(kMostToClient));
  if (enet_peer_send(static_cast<ENetPeer*>(link), delivery == Delivery::Reliable ? 0 : 1, packet) < 0)
    enet_packet_destroy(packet);
  m_Host->maximumPacketSize = limit;
}

void EnetTransport::Flush() {
  if (!m_Host) return;
  AnnounceMove();
  SendOff(m_Host);
}

// The host may still be heard at the former address, but no longer hear from there: what counts are its receipts. ENet
// asks for one twice a second.
void EnetTransport::AnnounceMove() {
  const ENetPeer& host = m_Host->peers[0];
  const bool isOnTheWay = host.state == ENET_PEER_STATE_CONNECTING || host.state == ENET_PEER_STATE_CONNECTED;
  if (m_Host->peerCount > 1 || !isOnTheWay) return;  // only clients move
  const enet_uint32 now = enet_time_get();
  if (now - host.lastReceiveTime < kUnheard || now - m_Announced < kUnheard / 2) return;
  m_Announced = now;
  EnetProof::AnnounceMove(*m_Host);
}

void EnetTransport::Disconnect(Link link, bool isSilent, EndReason reason) {
  if (!m_Host) return;
  if (isSilent)
    enet_peer_disconnect_now(static_cast<ENetPeer*>(link), enet_uint32(reason));
  else
    enet_peer_disconnect_later(static_cast<ENetPeer*>(link), enet_uint32(reason));
}

void EnetTransport::Close(EndReason reason) {
  if (!m_Host) return;
  for (ENetPeer& peer : PeersOf(*m_Host)) {
    bool isLeaving = peer.state == ENET_PEER_STATE_DISCONNECTED || peer.state == ENET_PEER_STATE_DISCONNECT_LATER;
    if (!isLeaving) enet_peer_disconnect_later(&peer, enet_uint32(reason));
  }
  SendOff(m_Host);
  s_Leaving->push_back(std::make_unique<Leaving>(std::exchange(m_Host, nullptr)));
}

}  // namespace net

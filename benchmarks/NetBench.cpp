/*
 * Runs a host and six clients as worlds of one process, joined over the loopback address. Six
 * heroes, whose Body moves all bones in each frame, give the host something to send. Once the
 * clients have joined and the heroes are spawned, the benchmark counts the packets of one frame,
 * times the host's frame against PlainHost, which sends packets of the same size through bare
 * ENet, and counts allocations.
 */
#include <enet/enet.h>

#include "Bench.h"
#include "engine/world/Object.h"
#include "engine/world/World.h"
#include "match/net/sync/NetworkTransform.h"
#include "net/NetworkClient.h"
#include "net/NetworkIdentity.h"
#include "net/NetworkManager.h"
#include "net/NetworkServer.h"
#include "net/NetworkSettings.h"
#include "net/Transport.h"

using namespace engine;

namespace {

constexpr int kHeroes = 6, kClients = 6, kBones = 14;

// A hero's bones, all of which turn in each frame.
class Body : public Component {
  DESCRIBED(Body, Component)

 public:
  void OnCreate() override {
    auto* shared = GetObject()->AddComponent<game::NetworkTransform>();
    for (int i = 0; i < kBones; ++i) {
      auto bone = Shared<game::TransformSynchSettings>::Make(NewObject("Bone", this)->GetTransform(),
                                                             game::TransformSpace::Local, game::TransformSpace::Local);
      bone->rotXCompress = bone->rotYCompress = bone->rotZCompress = {game::CompressionMethod::ToShort, 0, 360};
      // Only the first bone sends its position, as it is the only one that OnEachFrame moves; the
      // others just turn.
      if (i > 0) bone->positionSynchMode = game::PositionSyncMode::NONE;
      m_Bones.push_back(bone->target.Get());
      shared->targets.Add(bone);
    }
  }
  // Every bone gets a new pose in each frame, so none is at rest. In the third frame the angles
  // are 3, 6 and 9 degrees.
  void OnEachFrame() override {
    m_Angle += 1;
    m_Bones[0]->SetLocalPosition({m_Angle, m_Angle, m_Angle});
    for (Transform* bone : m_Bones) bone->SetLocalRotation(Euler(m_Angle, 2 * m_Angle, 3 * m_Angle));
  }

 private:
  std::vector<Transform*> m_Bones;
  float m_Angle = 0;
};
REGISTER(Body);

// The least that the same work can take.
struct PlainHost {
  PlainHost() {
    ENetAddress address{ENET_HOST_ANY, bench::FreePort()};
    host = enet_host_create(&address, kClients, 2, 0, 0);
    // The host is bound to any address by now. The same struct, with its port unchanged, now tells
    // the clients where to connect.
    enet_address_set_host_ip(&address, "127.0.0.1");
    for (int i = 0; i < kClients; ++i) {
      clients.push_back(enet_host_create(nullptr, 1, 2, 0, 0));
      enet_host_connect(clients.back(), &address, 2, 0);
    }
    ENetEvent event;
    // A handshake needs answers from both sides, so host and clients are served in turn, without
    // waiting, until all six are connected.
    while (host->connectedPeers < kClients) {
      enet_host_service(host, &event, 0);
      for (ENetHost* client : clients) enet_host_service(client, &event, 0);
    }
  }
  ~PlainHost() {
    for (ENetHost* client : clients) enet_host_destroy(client);
    enet_host_destroy(host);
  }
  // Needs all peers connected, which the constructor sees to. ENet copies the bytes into each
  // packet, and the flush sends them without another service call.
  void Send(const std::vector<uint8_t>& bytes) {
    for (size_t peer = 0; peer < host->peerCount; ++peer)
      enet_peer_send(&host->peers[peer], 1,
                     enet_packet_create(bytes.data(), bytes.size(), ENET_PACKET_FLAG_UNSEQUENCED));
    enet_host_flush(host);
  }

  ENetHost* host;
  std::vector<ENetHost*> clients;
};

}  // namespace

BENCH(net) {
  WorldSettings settings;
  settings.driven = true;
  World host(settings);
  const uint16_t port = bench::FreePort();
  NewObject("Network")->AddComponent<net::NetworkManager>()->StartServer(port);

  std::vector<std::unique_ptr<World>> clients;
  std::vector<World*> all{&host};
  for (int i = 0; i < kClients; ++i) {
    World& client = *clients.emplace_back(std::make_unique<World>(settings));
    all.push_back(&client);
    NewObject("Network")->AddComponent<net::NetworkManager>()->StartClient("127.0.0.1", port);
  }
  World::RunAll(all, 2);
  // The world made last is a client's; from here on, objects must be created and spawned in the
  // host's.
  World::Use use(host);
  bench::Count("clients that have not joined", 0, double(kClients - net::NetworkServer::Connections().Count()));

  for (int i = 0; i < kHeroes; ++i) {
    Object* hero = NewObject("Hero");
    hero->AddComponent<net::NetworkIdentity>();
    hero->AddComponent<Body>();
    net::NetworkServer::Spawn(hero);
  }
  // A few frames pass first, so that the messages of spawning aren't counted below.
  for (int i = 0; i < 3; ++i) host.Frame(1e-5);
  std::vector<uint8_t> packet;
  int sent = 0;
  // Notes how many packets leave and how large the last one is. PlainHost needs only that size;
  // the content stays zero.
  Listener count = net::Transport::OnPacketSent->Add([&](int size) {
    packet.resize(size_t(size));
    ++sent;
  });
  host.Frame(1e-5);
  net::Transport::OnPacketSent->Remove(count);
  // Deviations count both ways: eight packets give 2, and five give 1.
  bench::Count("packets in a frame beside one for each client", 0, std::abs(sent - kClients));
  PlainHost plain;
  bench::Ratio(
      "a host's frame with 6 heroes for 6 clients, to ENet's sending alone", 3, [&] { host.Frame(1e-5); },
      [&] { plain.Send(packet); });
  long before = bench::Allocations();
  for (int i = 0; i < 50; ++i) host.Frame(1e-5);
  long made = bench::Allocations() - before;
  bench::Count("allocations in 50 such frames", 0, double(made));
}

#include <enet/enet.h>

#include "Bench.h"
#include "engine/world/Object.h"
#include "engine/world/World.h"
#include "net/NetworkClient.h"
#include "net/NetworkIdentity.h"
#include "net/NetworkManager.h"
#include "net/NetworkServer.h"
#include "net/NetworkSettings.h"

using namespace engine;

namespace {

constexpr int kHeroes = 6, kClients = 6, kBones = 14;
constexpr const char* kName = "Bench.BoneStream";
constexpr uint16_t kPort = 17'451, kPlainPort = 17'452;

// Sends the bones of a hero to all clients in each frame, as the match does.
class BoneStream : public Component {
  DESCRIBED(BoneStream, Component)

 public:
  void OnLateFrame() override {
    m_Writer.Clear();
    m_Writer.Write(net::WireId(kName));
    m_Writer.Write(uint16_t(Id()));
    m_Writer.Write(uint8_t(0));
    m_Writer.Write(uint16_t(net::WireId("")));
    for (int i = 0; i < kBones; ++i) {
      Vector3 position = GetTransform()->Position();
      for (int axis = 0; axis < 3; ++axis) m_Writer.Write(int16_t(position[axis] * 100));
      for (int part = 0; part < 4; ++part) m_Writer.Write(uint8_t(part));
    }
    auto* bytes = m_Writer.TakeRent();
    for (net::Connection* client : net::NetworkServer::Connections())
      if (client->isReady) client->SendBytes(bytes, false, net::Unreliable);
    size = bytes->Count();
    bytes->Destroy();
  }
  int size = 0;

 private:
  net::Writer m_Writer;
};
REGISTER(BoneStream);

// The least that the same work can take.
struct PlainHost {
  PlainHost() {
    ENetAddress address{ENET_HOST_ANY, kPlainPort};
    host = enet_host_create(&address, kClients, 2, 0, 0);
    enet_address_set_host_ip(&address, "127.0.0.1");
    for (int i = 0; i < kClients; ++i) {
      clients.push_back(enet_host_create(nullptr, 1, 2, 0, 0));
      enet_host_connect(clients.back(), &address, 2, 0);
    }
    ENetEvent event;
    while (host->connectedPeers < kClients) {
      enet_host_service(host, &event, 0);
      for (ENetHost* client : clients) enet_host_service(client, &event, 0);
    }
  }
  ~PlainHost() {
    for (ENetHost* client : clients) enet_host_destroy(client);
    enet_host_destroy(host);
  }
  void Send(int size) {
    uint8_t bytes[1200] = {};
    for (int i = 0; i < kHeroes; ++i)
      for (size_t peer = 0; peer < host->peerCount; ++peer)
        enet_peer_send(&host->peers[peer], 1, enet_packet_create(bytes, size_t(size), ENET_PACKET_FLAG_UNSEQUENCED));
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
  BoneStream* stream = nullptr;
  NewObject("Network")->AddComponent<net::NetworkManager>()->StartServer(kPort);
  for (int i = 0; i < kHeroes; ++i) stream = NewObject("Hero")->AddComponent<BoneStream>();

  std::vector<std::unique_ptr<World>> clients;
  std::vector<World*> all{&host};
  for (int i = 0; i < kClients; ++i) {
    World& client = *clients.emplace_back(std::make_unique<World>(settings));
    all.push_back(&client);
    net::NetworkClient::HandleRaw(kName, [](net::Connection&, net::Reader&) {});
    NewObject("Network")->AddComponent<net::NetworkManager>()->StartClient("127.0.0.1", kPort);
  }
  World::RunAll(all, 2);
  World::Use use(host);
  bench::Count("clients that have not joined", 0, double(kClients - net::NetworkServer::Connections().Count()));

  PlainHost plain;
  bench::Ratio("a host's frame with 6 heroes for 6 clients, to ENet's sending alone", 3, [&] { host.Frame(1e-5); },
               [&] { plain.Send(stream->size); });
  long before = bench::Allocations();
  for (int i = 0; i < 50; ++i) host.Frame(1e-5);
  long made = bench::Allocations() - before;
  bench::Count("allocations in 50 such frames", 0, double(made));
}

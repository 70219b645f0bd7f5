/*
 * Checks how network managers start, join, receive, time out and stop, and some parts that need no
 * match. Peers have worlds of their own, and code passed to In runs in that peer's world, where
 * statics such as NetworkManager::Peer answer for it alone. Run lets time pass between an action
 * and its check. A log line is announced with ExpectLine before the call that causes it.
 */
#include <set>

#include "Fighter.h"
#include "engine/world/Device.h"
#include "engine/world/Resources.h"
#include "net/Connection.h"
#include "net/NetworkClient.h"
#include "net/NetworkIdentity.h"
#include "net/NetworkTime.h"
#include "support/net/TestMatch.h"

namespace net {
namespace {

struct ManagerTest : TestMatch {
  ManagerTest() : TestMatch("tests/net/content") {}
};

TEST_F(ManagerTest, PlayersGetTheirObjectsUntilTheMatchIsFull) {
  Peer& host = AddPeer();
  host.In([&] {
    host.manager->sett->playerPrefab.path = "Prefabs/Net/Fighter";
    // The host's own player doesn't count against this limit: with 2, the host and two clients get
    // in, which makes the 3 connections below, and the third client ends as None.
    host.manager->sett->maxConnections = 2;
    host.manager->StartHost();
    EXPECT_EQ(NetworkManager::Peer(), PeerType::Host);
  });
  for (int i = 0; i < 3; ++i) AddClient();
  Run(0.3);
  EXPECT_EQ(peers[3].In(&NetworkManager::Peer), PeerType::None);
  EXPECT_EQ(host.In([] { return NetworkServer::Connections().Count(); }), 3);
  std::set<uint32_t> own;
  for (uint32_t i = 0; i < 3; ++i)
    peers[i].In([&] {
      EXPECT_EQ(NetworkIdentity::Spawned->size(), 3u);
      for (auto& [id, identity] : *NetworkIdentity::Spawned) {
        EXPECT_EQ(identity->IsLocalPlayer(), identity->HasAuthority());
        if (identity->IsLocalPlayer()) EXPECT_TRUE(own.insert(id).second);
      }
    });
  EXPECT_EQ(own.size(), 3u);
}

TEST_F(ManagerTest, HandlesWhatIsWrongAndGoesOn) {
  Peer &host = AddPeer(), &client = AddPeer();
  std::string notes;
  host.In([&] {
    NetworkServer::Handle<Note>([&](Connection&, Note& note) { notes += note.text.Str(); });
    host.manager->StartServer();
  });
  client.In([&] { client.manager->StartClient("localhost:7777"); });
  Run(0.1);
  auto send = [&](std::vector<uint8_t> bytes) {
    auto* rented = RentedArray<uint8_t>::RentArray(0);
    rented->AddRange(bytes);
    EXPECT_TRUE(NetworkClient::Connection()->SendBytes(rented, true));
  };
  uint16_t type = Note::kWireId;
  host.ExpectLine("EndOfStream");
  client.ExpectLine("A message of 1202 bytes can't be sent: 1200 are the most.");
  client.In([&] {
    // The first two bytes are the message id, low byte first. The length has seven bits a byte, so
    // FF FF FF FF 7 gives 2147483647, while one byte of text follows. The reader runs out, but the
    // connection stays, as "fine" shows.
    send({uint8_t(type), uint8_t(type >> 8), 1, 0xFF, 0xFF, 0xFF, 0xFF, 7, 'a'});  // a text of 2 GB
    NetworkClient::Send(Note("fine"));
    // 2 bytes of id, 1 more, 2 of length and 1197 of text make 1202.
    EXPECT_FALSE(NetworkClient::Send(Note(std::string(1197, 'x')), Unreliable));
  });
  Run(0.1);
  EXPECT_EQ(notes, "fine");

  host.ExpectLine("Closed connection: 1. Invalid message header.");
  client.In([&] {
    // One byte can't hold the two-byte id. Unlike a broken body, a broken header closes the
    // connection, so the note after it isn't handled.
    send({7});
    NetworkClient::Send(Note("never"));
  });
  Run(0.1);
  EXPECT_EQ(notes, "fine");
  EXPECT_EQ(client.In(&NetworkManager::Peer), PeerType::None);
}

TEST_F(ManagerTest, AMatchStopsForAMinimisedWindowOnlyWithoutOthers) {
  Peer& host = AddPeer();
  host.In([&] { host.manager->StartHost(); });
  auto goesOn = [this](Peer& peer) {
    int before = peer.In(&Clock::Frames);
    Run(0.1);
    return peer.In(&Clock::Frames) > before;
  };
  host.world.SetPaused(true);
  EXPECT_FALSE(goesOn(host));
  host.world.SetPaused(false);
  Peer& client = AddClient();
  Run(0.3);
  for (Peer* peer : {&host, &client}) peer->world.SetPaused(true);
  // Both worlds are paused for 25 seconds, and still the client must not lose its connection.
  Run(25);
  EXPECT_EQ(client.In(&NetworkManager::Peer), PeerType::Client);
  EXPECT_TRUE(goesOn(client));
  host.In([&] { host.manager->sett->runInBackground = false; });
  EXPECT_FALSE(goesOn(host));
}

TEST_F(ManagerTest, TwoNamesWithOneIdEndTheProgram) {
  Peer& host = AddPeer();
  host.In([] {
    // A hash that multiplies by 31 for each character gives both names one value: 65 * 31 + 97 =
    // 66 * 31 + 66 = 2112.
    NetworkServer::HandleRaw("Aa", [](Connection&, Reader&) {});
    NetworkClient::HandleRaw("BB", [](Connection&, Reader&) {});  // another table
    EXPECT_DEATH(NetworkServer::HandleRaw("BB", [](Connection&, Reader&) {}), "The messages Aa and BB have one id.");
  });
}

TEST_F(ManagerTest, MessagesArriveWhereTheSettingsSay) {
  Peer &host = AddPeer(), &client = AddClient();
  std::string order;
  host.In([&] {
    // Cleared as each frame begins, so order tells of the last frame alone.
    Frame::OnBegin->Add([&] { order = ""; });
    Frame::OnBeforeStep->Add([&] { order += "step "; });
    Frame::OnTweens->Add([&] { order += "update "; });
    Frame::OnRig->Add([&] { order += "late "; });
    NetworkServer::Handle<Note>([&](Connection&, Note&) { order += "note "; });
    host.manager->StartServer();
  });
  client.In([&] {
    // StartClient is refused while the network is active, so the client stops before it joins the
    // server started above.
    client.manager->StopClient();
    client.manager->StartClient("localhost:7777");
  });
  Run(0.1);
  using enum ProcessOrder;
  // Each pair holds a receive point and the calls expected in the second frame after the send, the
  // one in which the note is handled. With None it isn't handled there at all.
  for (auto [point, expected] :
       {std::pair(AfterLateUpdate, "step update note late "), std::pair(OnFixedUpdate, "step note update late "),
        std::pair(BeforeUpdate, "note step update late "), std::pair(None, "step update late ")}) {
    host.In([&] {
      host.manager->sett->ServerReceive = point;
      host.manager->InitializeSingleton();
    });
    Frame();
    client.In([] { NetworkClient::Send(Note()); });
    Frame();
    Frame();
    EXPECT_EQ(order, expected);
  }
}

TEST_F(ManagerTest, ThereIsOneManagerAndItStopsAllWhenItEnds) {
  Peer& host = AddPeer();
  host.In([&] {
    host.manager->StartHost();
    Ref<NetworkManager> second = NewObject("Second")->AddComponent<NetworkManager>();
    Frame();
    // The second manager is gone after one frame, which turns its Ref false, and the first stays
    // the singleton.
    EXPECT_FALSE(second);
    EXPECT_EQ(*NetworkManager::Singleton, host.manager);
    host.ExpectLine("The network is active already, as Host.");
    host.manager->StartClient("localhost:1");
    DestroyNow(Ref(host.manager->GetObject()));
    EXPECT_EQ(NetworkManager::Peer(), PeerType::None);
  });
}

TEST_F(ManagerTest, WithoutItsPortNothingStarts) {
  Peer &first = AddPeer(), &second = AddPeer();
  first.In([&] { first.manager->StartServer(7000); });
  second.ExpectLine("Can't listen on port 7000.");
  second.In([&] {
    // Both peers share one set of ports, and first holds 7000. The failed start leaves nothing
    // active, so the next one isn't refused.
    second.manager->StartHost(7000);
    EXPECT_EQ(NetworkManager::Peer(), PeerType::None);
    second.manager->StartHost(7001);
    EXPECT_EQ(NetworkManager::Peer(), PeerType::Host);
  });
}

TEST_F(ManagerTest, EndpointsAreReadWithCare) {
  Peer& client = AddPeer();
  client.In([&] {
    // Refused are a missing host or port, characters after the number, port 0 and a port above
    // 65535. Each try must end as None, or the next would meet an active network.
    for (const char* endpoint : {"", "localhost", "localhost:", ":7777", "host:70000", "host:77x", "host:0"}) {
      client.ExpectLine(std::string("\"") + endpoint + "\" is no host with a port.");
      client.manager->StartClient(endpoint);
      EXPECT_EQ(NetworkManager::Peer(), PeerType::None);
    }
    client.manager->StartClient("10.0.0.1:65535");
    EXPECT_TRUE(NetworkClient::IsActive());
    EXPECT_EQ(NetworkManager::ServerAddress(), "10.0.0.1");
    EXPECT_EQ(NetworkManager::ServerPort(), 65535);
  });
}

TEST_F(ManagerTest, WithoutAnAnswerTheClientGivesUp) {
  Peer &host = AddPeer(), &client = AddPeer();
  host.In([&] { host.manager->StartServer(); });
  line.Way(client.world).cut = true;
  client.In([&] { client.manager->StartClient("localhost:7777"); });
  // The limit lies between 9.9 and 10.2 seconds. While it waits, the client already counts as
  // Client.
  Run(9.9);
  EXPECT_EQ(client.In(&NetworkManager::Peer), PeerType::Client);
  Run(0.3);
  EXPECT_EQ(client.In(&NetworkManager::Peer), PeerType::None);
}

struct NetworkTest : TestWorld {};

TEST_F(NetworkTest, HeadlessIsFoundOnce) {
  auto isHeadless = [](const char* argument, bool hasGraphics) {
    WorldSettings settings = Settings();
    settings.arguments = {argument};
    World world(settings);
    Device::Facts->graphics.isPresent = hasGraphics;
    bool found = NetworkServer::IsHeadless();
    // The first answer is kept: for "-batchmode2" the graphics go away here, and the answer must
    // still be false. An override replaces it nonetheless.
    Device::Facts->graphics.isPresent = !hasGraphics;
    EXPECT_EQ(NetworkServer::IsHeadless(), found);
    NetworkServer::OverrideHeadlessValue(!found);
    EXPECT_EQ(NetworkServer::IsHeadless(), !found);
    return found;
  };
  EXPECT_TRUE(isHeadless("-batchmode", true));
  // The argument must match as a whole, not just at its start.
  EXPECT_FALSE(isHeadless("-batchmode2", true));
  EXPECT_TRUE(isHeadless("", false));
}

// The expected line holds this function's full signature, so a new name, return type or namespace
// changes it.
void HostsOwnWork() { EXPECT_FALSE(HostOnly()); }

TEST_F(NetworkTest, HostOnlyWorkNamesItself) {
  HostsOwnWork();
  EXPECT_EQ(lines.back(), "[Server] function 'void net::(anonymous namespace)::HostsOwnWork()' called on client");
}

TEST_F(NetworkTest, LogLetsThroughWhatItsLevelSays) {
  auto written = [&](LogLevel level) {
    *Log::Level = level;
    lines.clear();
    ExpectLine("error");
    Log::Error("error");
    Log::Warning("warning");
    Log::Debug("debug");
    return lines.size();
  };
  // Even None lets errors through, so it writes as many lines as Error.
  EXPECT_EQ(written(LogLevel::None), 1u);
  EXPECT_EQ(written(LogLevel::Error), 1u);
  EXPECT_EQ(written(LogLevel::Warning), 2u);
  EXPECT_EQ(written(LogLevel::Debug), 3u);

  using Kind = engine::Log::Kind;
  EXPECT_TRUE(LogExtension::Has(LogLevel::Error, Kind::Exception));
  EXPECT_FALSE(LogExtension::Has(LogLevel::Debug, Kind::Assertion));
  EXPECT_FALSE(LogExtension::Has(LogLevel::Warning, Kind::Info));
}

TEST_F(NetworkTest, SettingsTellWhatIsMissing) {
  NetworkSettings settings;
  settings.maxConnections = -3;
  settings.defaultNetworkAddress = "";
  ExpectLine("Must set the Network Address field in the manager");
  ExpectLine("The PlayerPrefab is empty on the NetworkManager. Please setup a PlayerPrefab object.");
  settings.Validate();
  EXPECT_EQ(settings.maxConnections, 0);

  settings.defaultNetworkAddress = "localhost";
  settings.playerPrefab.path = "Prefabs/Nothing";
  settings.spawnable = {{}, {}};
  // Entry 0 has no id and is reported for that; entry 1 has one, so its empty prefab is reported.
  settings.spawnable[1].assetId = "1f";
  ExpectLine("Network prefab Asset ID is empty Index: 0");
  ExpectLine("Network prefab is empty Index: 1");
  settings.Validate();
  // A path that leads nowhere is logged when Value() looks it up, not by Validate.
  ExpectLine("Resource path is not found: Prefabs/Nothing");
  EXPECT_FALSE(settings.playerPrefab.Value());
}

// A template that builds on another still is its own on the wire.
TEST(Content, IdentitiesBearTheirOwnPath) {
  WorldSettings settings = TestWorld::Settings();
  settings.content = "content";
  World world(settings);
  // Both are loaded in one world, so a path taken over from the base would show.
  for (const char* path : {"Prefabs/Props/Prop", "Prefabs/Props/Barrel"})
    EXPECT_EQ(Resources::Load<NetworkIdentity>(path)->Path(), path);
}

}  // namespace
}  // namespace net

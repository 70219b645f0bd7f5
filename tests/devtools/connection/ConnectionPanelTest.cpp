/*
 * Operates the developer connection panel in the Rooftop arena as a user would, by typing and
 * tapping, and checks which network role the process ends up in. It covers the panel by hand, the
 * proposals in its lists, and presets read from a settings file. ServerWatchTest adds a second
 * process: its Join starts a server there, connects to it through the panel and has it log a line
 * that the client may or may not receive.
 */
#include "backend/client/messaging/TcpTransportServer.h"
#include "devtools/ArenaToolTest.h"
#include "devtools/connection/DeveloperConnectionUI.h"
#include "devtools/connection/UIDropdownFilter.h"
#include "devtools/switches/GameplayTestTool.h"
#include "engine/world/Clock.h"
#include "match/players/PlayerData.h"
#include "match/session/GameNetworkManager.h"
#include "online/LocalPlayerInfo.h"
#include "support/ServerWorld.h"

namespace game {
namespace {

using net::NetworkManager, net::PeerType;

struct ConnectionPanelTest : ArenaToolTest {
  static DeveloperConnectionUI& Panel() { return *Scenes::Find<DeveloperConnectionUI>(); }
  void Choose(std::string_view list, std::string_view option) {
    Tap(list);
    TapText(option);
  }
};

TEST_F(ConnectionPanelTest, AnArenaHasNoToolsWithoutTheirFlags) {
  OpenRooftop({});
  EXPECT_FALSE(Scenes::Find<NetworkConnectionUI>(WithInactive));
  EXPECT_FALSE(Scenes::Find<GameplayTestTool>(WithInactive));
  EXPECT_EQ(NetworkManager::Peer(), PeerType::None);
}

TEST_F(ConnectionPanelTest, ServesStopsAndHosts) {
  OpenRooftop({"-dev"});
  Run(0.5);
  EXPECT_EQ(TextOf("Connection/Action"), "Connect");
  EXPECT_EQ(Panel().playerIdDropdown->GetText(), LocalPlayerInfo::PlayerID());
  EXPECT_NE(LocalPlayerInfo::PlayerID(), "p1") << "the account's";
  Save("connection-panel");
  Choose("Connection/Peer", "Server");
  EXPECT_FALSE(Find("Connection/Address") || Find("Connection/Player"));

  // The highest port is 65535, so Start must only log the complaint and leave the process without
  // a role.
  Type("Port/Input", "70000");
  ExpectLine("\"70000\" is no port.");
  TapText("Start");
  EXPECT_EQ(NetworkManager::Peer(), PeerType::None);
  Type("Port/Input", "0");
  TapText("Start");
  EXPECT_EQ(TextOf("Connection/State"), "Server: active. \nTransport: ENet");
  TapText("Stop");

  Choose("Connection/Peer", "Host");
  Choose("Player/Proposals", "p2");
  Tap("Connection/Action");
  Await([] { return bool(LocalHero()); });
  EXPECT_EQ(LocalHero()->Character()->Data()->PlayerID(), "p2");
  EXPECT_EQ(TextOf("Connection/State"), "Host: active. \nTransport: ENet");
  EXPECT_FALSE(Find("Connection/Port") || Find("Connection/Player") || Find("Connection/Figures"));
  TapText("Stop");
  EXPECT_EQ(NetworkManager::Peer(), PeerType::None);
}

TEST_F(ConnectionPanelTest, TypingNarrowsTheProposals) {
  LocalPlayerInfo::SetPlayerID("p3");
  WorldSettings::Current->arguments = {"-dev", "-scene", "Rooftop", "-endpoint", Endpoint().Str()};
  world.Start("Rooftop");  // without a session
  EXPECT_EQ(Panel().playerIdDropdown->dropdown->options, (List<Text>{"p3", "p1", "p2"}));
  Await([&] { return Session().IsReady.Value; });

  // Upper case still finds "localhost", so the filter ignores case; the empty text further down
  // brings both addresses back.
  Type("Address/Input", "HOST");
  EXPECT_EQ(Panel().ipDropdown->dropdown->options, List<Text>{"localhost"});
  Choose("Address/Proposals", "localhost");
  EXPECT_EQ(Panel().ipDropdown->GetText(), "localhost");
  Type("Address/Input", "");
  Tap("Address/Proposals");
  Save("connection-proposals");
  EXPECT_EQ(Panel().ipDropdown->dropdown->options.Count(), 2);
}

TEST_F(ConnectionPanelTest, APresetWaitsAndThenHosts) {
  // Port 0 lets the system pick a free one. The wait must not end before the scene is 2 seconds
  // old, which is checked once hosting has begun.
  OpenRooftop({"-dev", "-switches", FileWith(R"({ "components": { "GameplayTestTool": { "autoconnectionPreset":
      { "enabled": true, "peer": "Host", "port": "0", "playerId": "ann", "waitForSeconds": 2 } } } })")});
  Await([] { return NetworkManager::Peer() == PeerType::Host; });
  EXPECT_GE(Clock::SinceSceneLoaded(), 2);
  EXPECT_EQ(LocalPlayerInfo::PlayerID(), "ann");
  EXPECT_EQ(Scenes::FindAll<NetworkConnectionUI>().Count(), 1);
}

TEST_F(ConnectionPanelTest, APresetForDevelopersNeedsTheirFlag) {
  OpenRooftop({"-switches", FileWith(R"({ "components": { "GameplayTestTool": { "autoconnectionPreset":
      { "enabled": true, "peer": "Host", "port": "0" } } } })")});
  // This preset names no waiting time, so half a second is enough to show that it is ignored
  // without -dev.
  Run(0.5);
  EXPECT_EQ(NetworkManager::Peer(), PeerType::None);
}

struct ServerWatchTest : ConnectionPanelTest {
  void Join(const std::vector<std::string>& flags, const std::string& serversFlag) {
    OpenRooftop(flags);
    // TCP and UDP number their ports apart. ENet runs on UDP, so the server can use the number
    // that the probe holds until Join returns.
    tessel::TcpTransportServer probe({1, 1});  // holds a free number, for TCP only
    probe.Start(0, net::Reach::Loopback);
    Text port = std::to_string(probe.Port());
    server.emplace(ProcessPlan{.arguments = {"-batchmode", "-scene", "Rooftop", "-port", port.Str(), serversFlag}});
    // The server must be up in its role before the panel connects to it.
    Await([&] { return server->IsRunning() && server->In(&NetworkManager::Peer) == PeerType::Server; });
    Type("Port/Input", port);
    TapText("Connect");
    Await([] { return bool(LocalHero()); });
    // Logged only once the local hero exists, so the client is connected by then and could receive
    // the line.
    server->In([] { Log::Warning("The roof leaks."); });
  }
  bool AdmitsDevelopers() {
    return server->In([] { return (*GameNetworkManager::Inst)->admitsDevelopers; });
  }
  // In the client's log a line from the server carries this prefix.
  bool HasHeard() { return std::ranges::count(lines, "[SERVER] The roof leaks.") > 0; }

  std::optional<ServerWorld> server;
};

TEST_F(ServerWatchTest, ShowsTheServersLogAndFigures) {
  Join({"-dev", "-watchserver"}, "-admitdevs");
  EXPECT_TRUE(AdmitsDevelopers());
  Await([&] { return HasHeard() && Shows("Server: 50 fps"); });
  EXPECT_TRUE(TextOf("Connection/State").StartsWith("Client: address = 127.0.0.1 : "));
  EXPECT_EQ(Scenes::FindAll<NetworkConnectionUI>().Count(), 1);
  Save("server-figures");
  TapText("Disconnect");
  EXPECT_EQ(NetworkManager::Peer(), PeerType::None);
}

TEST_F(ServerWatchTest, NothingOfThatWithoutTheFlags) {
  // The server's own -dev doesn't make it admit developers; that takes -admitdevs, as in the test
  // above.
  Join({"-dev"}, "-dev");
  // Gives the line time to arrive if it were sent; checking at once would prove nothing.
  Run(1);
  EXPECT_FALSE(AdmitsDevelopers());
  EXPECT_FALSE(HasHeard());
  EXPECT_FALSE(Find("Connection/Figures"));
  EXPECT_FALSE(server->In([] { return bool(Scenes::Find<NetworkConnectionUI>()); }));
}

}  // namespace
}  // namespace game

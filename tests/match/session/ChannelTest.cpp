#include "match/session/DeveloperChannel.h"
#include "match/session/FPSTracker.h"
#include "match/session/GameNetworkManager.h"
#include "match/session/ServerLog.h"
#include "match/session/ServerTelemetry.h"
#include "match/session/TransportTelemetry.h"
#include "net/Connection.h"
#include "support/net/TestMatch.h"

namespace game {
namespace {

struct Note : net::Message {
  NET_MESSAGE("Test.Note")
  int number = 0;
  void Serialize(net::Writer& writer) const override { writer.Write(number); }
  void Deserialize(net::Reader& reader) override { number = reader.Read<int>(); }
};
using NoteChannel = CommunicationChannel<Note>;

// Writes down what it hears, and leaves after a zero.
struct NoteListener : Tracked, ISereverListener<Note>, IClientListener<Note> {
  std::vector<int> onServer, onClient;
  void OnServerReceive(net::Connection&, const Note& note) override { onServer.push_back(note.number); }
  void OnClientReceive(net::Connection&, const Note& note) override {
    onClient.push_back(note.number);
    if (note.number == 0) NoteChannel::Unregister(this);
  }
};

struct DeveloperListener : Tracked, IClientListener<DeveloperMessage> {
  std::vector<int> answers;
  void OnClientReceive(net::Connection&, const DeveloperMessage& message) override {
    if (message.type == DeveloperMessageType::ServerBooleanResponse) answers.push_back((*message.args)[0]);
  }
};

struct ChannelTest : net::TestMatch {
  ChannelTest() : TestMatch("tests/match/content") {}

  Peer& AddServer(bool admitsDevelopers) {
    Peer& server = AddPeer("Field");
    server.In([&] { DestroyNow(Ref(server.manager->GetObject())); });
    server.world.Frame();
    server.In([&] {
      auto* manager = NewObject("Network")->AddComponent<GameNetworkManager>();
      manager->admitsDevelopers = admitsDevelopers;
      server.manager = manager;
      server.manager->StartServer();
    });
    return server;
  }
  template <class T>
  static T* Add(const char* members) {
    Object* object = NewObject();
    object->SetActive(false);
    T* component = object->AddComponent<T>();
    ReadMembers(*component, ParseJson(members));
    object->SetActive(true);
    return component;
  }
  static int Count(const Peer& peer, std::string_view line) {
    return int(
        std::ranges::count_if(peer.lines, [&](const std::string& text) { return text.find(line) != text.npos; }));
  }
};

TEST_F(ChannelTest, CarriesMessagesToAllWhoListen) {
  Peer& host = AddPeer("Field");
  host.In([&] { host.manager->StartHost(); });
  AddClient();
  AddClient();
  std::vector<std::array<NoteListener, 2>> listeners(3);
  for (size_t i = 0; i < 3; ++i)
    peers[i].In([&] {
      for (NoteListener& listener : listeners[i]) {
        NoteChannel::Register(&listener);
        NoteChannel::Register(&listener);
      }
    });
  Run(0.2);
  auto send = [&](int number) {
    Note note;
    note.number = number;
    host.In([&] { EXPECT_TRUE(NoteChannel::ServerSend(note)); });
    peers[2].In([&] { EXPECT_TRUE(NoteChannel::ClientSend(note)); });
    Run(0.1);
  };
  send(5);
  send(0);
  send(7);
  for (auto& pair : listeners)
    for (NoteListener& listener : pair) EXPECT_EQ(listener.onClient, (std::vector{5, 0}));
  for (NoteListener& listener : listeners[0]) EXPECT_EQ(listener.onServer, std::vector{5});

  peers[1].ExpectLine("Can't send as Server, NetworkServer is not active " + std::to_string(Note::kWireId));
  peers[1].In([] { EXPECT_FALSE(NoteChannel::ServerSend(Note())); });
  host.In([&] { host.manager->StopHost(); });
  host.ExpectLine("Can't send as Client, NetworkClient is not active");
  host.In([] { EXPECT_FALSE(NoteChannel::ClientSend(Note())); });
}

TEST_F(ChannelTest, OnlyAdmittedDevelopersReadTheLog) {
  for (bool isAdmitted : {false, true}) {
    Peer& server = AddServer(isAdmitted);
    Peer &developer = AddClient(), &player = AddClient();
    DeveloperListener answers;
    developer.In([&] {
      Add<ServerLog>(R"({"m_receiveLog": true})");
      DeveloperChannel::Register(&answers);
    });
    Run(0.3);
    EXPECT_EQ(answers.answers, std::vector<int>{isAdmitted});
    server.In([] {
      Add<ServerLog>(R"({"m_sendLog": true, "m_sendKadraLog": true})");
      Log::Warning("Hot");
      Log::Info("Fine");
    });
    Run(0.1);
    EXPECT_EQ(Count(developer, "[SERVER] Hot"), isAdmitted);
    EXPECT_EQ(Count(developer, "Fine"), 0);
    EXPECT_EQ(Count(player, "Hot"), 0);

    developer.In([&] { developer.manager->StopClient(); });
    Run(0.1);
    server.In([&] {
      EXPECT_TRUE(DeveloperChannel::DeveloperClients->IsEmpty());
      server.manager->StopServer();
    });
    player.In([&] { player.manager->StopClient(); });
  }
}

// The line about a failed send isn't sent in turn.
TEST_F(ChannelTest, LogsNoEndlessLines) {
  Peer& server = AddServer(true);
  Peer& developer = AddClient();
  developer.In([] { Add<ServerLog>(R"({"m_receiveLog": true})"); });
  Run(0.3);
  server.In([] {
    ServerLog* log = Add<ServerLog>(R"({"m_sendLog": true, "m_sendKadraLog": true})");
    log->OnDebug(std::string(size_t(net::kMostToClient), 'x'));
  });
  server.ExpectLine("bytes can't be sent");
  developer.ExpectLine("[SERVER] A message of");
  Run(0.1);
  EXPECT_EQ(Count(developer, "[SERVER] A message of"), 1);
  EXPECT_EQ(server.lines.size(), 1u);
}

TEST_F(ChannelTest, ShowsDevelopersHowTheServerFares) {
  Peer& server = AddServer(true);
  Peer& developer = AddClient();
  ServerTelemetry* shown = developer.In([] { return Add<ServerTelemetry>(R"({"m_receiveServerTelemetry": true})"); });
  server.In([] {
    Add<FPSTracker>("{}");
    Add<ServerTelemetry>(R"({"m_sendServerTelemetry": true})");
  });
  Run(3);
  EXPECT_EQ(shown->Message.minFps, 50);
  EXPECT_EQ(shown->Message.avgFps, 50);
  EXPECT_GT(shown->Message.packetsSentPerSecond, 5);
  EXPECT_LT(shown->Message.packetsSentPerSecond, 30);
  EXPECT_GT(shown->Message.downSpeedPerSecond, 20);

  TelemtryMessage message;
  message.minFps = 50;
  message.packetsSentPerSecond = 1000;
  message.upSpeedPerSecond = 99'000;  // more than it can tell
  net::Writer writer;
  message.Serialize(writer);
  const uint8_t expected[] = {50, 0, 0, 0xF7, 0xE0, 0xFF, 0x7F, 0, 0x01, 0x80};
  EXPECT_TRUE(std::ranges::equal(writer.Bytes(), expected));
}

struct FPSTrackerTest : TestWorld {};

TEST_F(FPSTrackerTest, ForgetsOldExtremes) {
  FPSTracker* tracker = Add<FPSTracker>();
  EXPECT_EQ(tracker->SampleCount(), 64);
  auto run = [&](double frame, int count) {
    for (int i = 0; i < count; ++i) world.Frame(frame);
  };
  run(0.02, 5);
  run(0.05, 1);
  EXPECT_EQ(tracker->MinFPS(), 20);
  run(0.02, 99);
  EXPECT_EQ(tracker->MinFPS(), 20);
  run(0.02, 2);
  EXPECT_EQ(tracker->MinFPS(), 50);
  EXPECT_NEAR(tracker->AverageFPS(), 50, 0.01f);
}

TEST_F(FPSTrackerTest, TransportsTellTheTotalsOfAPeriod) {
  for (int i = 0; i < 30; ++i) {
    TransportTelemetry::TrackSentPacket(100);
    if (i < 29) world.Frame(0.05);
    EXPECT_EQ(TransportTelemetry::PacketsSentPerSecond(), i < 21 ? 0 : 21);
  }
  Run(2);
  EXPECT_TRUE(TransportTelemetry::IsTracking() == false);
}

}  // namespace
}  // namespace game

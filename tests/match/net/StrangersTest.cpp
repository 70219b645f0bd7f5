#include <sanitizer/allocator_interface.h>

#include "match/hero/Hero.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/net/InputState.h"
#include "match/net/Stranger.h"
#include "net/NetworkTime.h"
#include "support/match/RoofMatch.h"

namespace game {
namespace {

// Only the checked build counts them; seasons are played in the optimised one.
size_t AllocatedBytes() {
#if __has_feature(address_sanitizer)
  return __sanitizer_get_current_allocated_bytes();
#else
  return 0;
#endif
}

using net::NetworkClient, net::NetworkServer;

// A dedicated host and Bob, whose hero walks to and fro.
struct StrangersTest : RoofMatch {
  StrangersTest() {
    Run(0.5);
    host.In([&] {
      hero = SpawnHero("bob");
      hero->SetControllerEnabled(true);
      heroId = hero->NetId();
    });
    Run(0.5);
  }

  void Play() {
    float way = ++frames % 40 < 20 ? 1 : -1;
    bob.In([&] {
      InputMessage input;
      input.HoriMove = way;
      NetworkClient::Send(input, net::Unreliable);
    });
    Frame();
  }
  Vector3 PlaceOn(Peer& peer) {
    return peer.In([&] { return NetworkCharacter::Find(heroId)->Hero()->Syncher()->RenderRig->pelvis->Position(); });
  }
  int Connections() {
    return host.In([] { return NetworkServer::Connections().Count(); });
  }

  Peer &host = Host(""), &bob = Join("bob");
  Ref<NetworkCharacter> hero;
  uint32_t heroId = 0;
  int frames = 0;
};

TEST_F(StrangersTest, AreEndedWithOneLineWhileOthersPlayOn) {
  Peer& outside = AddPeer();
  for (const Stranger::Attack& attack : Stranger::Attacks()) {
    SCOPED_TRACE(attack.what);
    if (attack.isError) host.ExpectLine(attack.line);
    size_t toBob = 0, memory = AllocatedBytes();
    line.tap = [&](World&, World& to, net::Channel channel, auto message) {
      if (&to == &bob.world && channel == net::Reliable) toBob += message.size();
    };
    host.lines.clear();
    {
      World::Use use(outside.world);
      Stranger stranger(attack, **net::Transport::Kind, 7777);
      int played = 0;
      for (; played < 1'600 && !stranger.isEnded; ++played) stranger.Play(), Play();
      EXPECT_TRUE(stranger.isEnded);
      EXPECT_LT(stranger.received, 60'000u + 500u * unsigned(played)) << "a pong for each ping, at most";
    }
    for (int i = 0; i < 10; ++i) Play();
    line.tap = nullptr;

    ASSERT_EQ(host.lines.size(), 1u) << testing::PrintToString(host.lines);
    EXPECT_NE(host.lines[0].find(attack.line), std::string::npos) << host.lines[0];
    EXPECT_EQ(Connections(), 1);
    EXPECT_LE(host.In([] { return PlayerData::Spawned->Count(); }), 2);
    EXPECT_LT(toBob, 2'000u);
    EXPECT_LT(Distance(PlaceOn(host), PlaceOn(bob)), 1);
    EXPECT_LT(AllocatedBytes(), memory + 1'000'000);
  }
}

TEST_F(StrangersTest, RequestsDoNotMoveAStreamsClock) {
  int answers = 0, ahead = 0;
  line.tap = [&](World& from, World&, net::Channel, auto bytes) {
    net::Reader message(bytes);
    if (&from != &host.world || message.Read<uint16_t>() != net::WireId(NetworkTransform::kWireName)) return;
    message.Read<uint16_t>();
    answers += message.Read<MessageEvent>() == MessageEvent::ReceiveInitial;
    auto now = uint16_t(net::NetworkTime::LocalTimeMilliseconds());
    ahead = std::max<int>(ahead, int16_t(message.Read<uint16_t>() - now));
  };
  bob.In([&] {
    net::Writer& request = net::BeginMessage(net::WireId(NetworkTransform::kWireName));
    request.Write(uint16_t(heroId));
    request.Write(MessageEvent::SendInitial);
    for (int i = 0; i < 2'000; ++i) NetworkClient::Connection()->SendBytes(request.TakeRent(), true);
  });
  Run(0.2);
  line.tap = nullptr;
  EXPECT_EQ(answers, 1);
  EXPECT_LE(ahead, 1);
}

TEST_F(StrangersTest, UnknownTypesAreToldOnce) {
  host.lines.clear();
  bob.In([] {
    for (uint16_t type = 1; type <= 100; ++type)
      NetworkClient::Connection()->SendBytes(net::BeginMessage(type).TakeRent(), true);
  });
  Run(0.1);
  EXPECT_EQ(host.lines, std::vector<std::string>{"Nobody takes messages of type 1."});
  EXPECT_EQ(Connections(), 1) << "his game may be newer";
}

TEST_F(StrangersTest, NobodyFillsAMatchWithRecords) {
  host.In([] {
    for (int i = 0; i < 50; ++i) {
      auto player = Clone(Resources::Load<NetworkPlayer>("Prefabs/Match/Player"));
      NetworkServer::Spawn(player->GetObject());
      player->CmdAssignPlayerData(ToText(i), "", "", "", "");
    }
    EXPECT_EQ(PlayerData::Spawned->Count(), 6) << "as many as the mode has places";
  });
}

// On a bad line, with 250 frames a second, and behind long frames on either side.
TEST_F(StrangersTest, HonestPlayersMeetNoLimit) {
  auto send = [&](int count) {
    bob.In([&] {
      while (count-- > 0) NetworkClient::Send(InputMessage());
    });
  };
  Peer& late = Join("cid");
  for (Peer* peer : {&bob, &late}) line.Way(peer->world) = {.loss = 0.2f, .delay = 0.05f, .jitter = 0.1f};
  for (int round = 0; round < 3; ++round) {
    for (int i = 0; i < 250; ++i) send(5), Play();
    send(5 * 250);
    for (Peer& peer : peers) peer.In([&] { peer.world.Frame(5); });
  }
  Run(2);
  EXPECT_EQ(Connections(), 2);
  ExpectSameRecords();
}

TEST_F(StrangersTest, AHostsBrokenTimesAndStatesAreNotBelieved) {
  auto tell = [&](const char* name, int times, auto... values) {
    host.In([&] {
      net::Writer& message = net::BeginMessage(net::WireId(name));
      (message.Write(values), ...);
      while (times-- > 0) NetworkServer::Connections()[0]->SendBytes(message.TakeRent(), true);
    });
    Run(1);
  };
  bob.ExpectLine("A time that is no time.");
  tell(net::wire::kPong, 1, std::nan(""), std::nan(""));
  tell(net::wire::kPong, 1, 0.0, 1e300);
  tell(net::wire::kPong, 1, 1e9, 1.0);
  EXPECT_NEAR(bob.In(&net::NetworkTime::Time), host.In(&net::NetworkTime::Time), 0.05);
  EXPECT_LT(bob.In(&net::NetworkTime::Rtt), 0.1);

  tell(net::wire::kState, 10'000, Record(host, "bob")->NetId(), uint32_t(0), uint32_t(0));  // one of no length
  EXPECT_FALSE(bob.In(&NetworkClient::IsActive));
}

}  // namespace
}  // namespace game

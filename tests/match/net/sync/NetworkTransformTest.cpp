/*
 * Plays short matches between a host and its clients over a simulated line and checks how
 * NetworkTransform brings the movements of one peer to the others. The fixture starts the host,
 * spawns a prefab there and offers two ways to judge: the bytes that pass the line, and the places
 * or poses in a peer's own world. Tests let clients join, run some frames and may spoil the line
 * by loss, delay or jitter on the way. What moves a body runs inside the In of the peer whose body
 * it is.
 */
#include "engine/graphics/LineRenderer.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"
#include "engine/world/Clock.h"
#include "engine/world/Resources.h"
#include "match/net/sync/Dancer.h"
#include "match/net/sync/NetTransformTrail.h"
#include "net/Connection.h"
#include "net/Message.h"
#include "net/NetworkClient.h"
#include "net/NetworkIdentity.h"
#include "net/NetworkServer.h"
#include "support/net/TestMatch.h"

namespace game {
namespace {

struct NetworkTransformTest : net::TestMatch {
  NetworkTransformTest() : TestMatch("tests/match/content") {}

  Peer& host = AddPeer("Field");
  NetworkTransform* Start(const char* path) {
    return host.In([&] {
      host.manager->StartHost();
      return Spawn(path);
    });
  }
  static NetworkTransform* Spawn(const char* path) {
    NetworkTransform* shared = Clone(Resources::Load<NetworkTransform>(path));
    net::NetworkServer::Spawn(shared->GetObject());
    return shared;
  }
  static void Move(NetworkTransform& shared, float x) {
    Transform* transform = shared.GetTransform();
    transform->SetPosition(transform->Position() + Vector3(x, 0, 0));
  }

  // What goes to or from a client in this stream, without type, id and clock: "r 00 02 00" is a reliable update.
  void Listen(Peer& client, std::vector<std::string>& messages) {
    // The tap keeps references to the client and the list, so both must outlive the frames run
    // after this. Another Listen takes the place of this one.
    line.tap = [&](World& from, World& to, net::Channel channel, std::span<const uint8_t> message) {
      net::Reader reader(message);
      if (reader.Read<uint16_t>() != net::WireId(NetworkTransform::kWireName)) return;
      if (&from != &client.world && &to != &client.world) return;
      reader.Read<uint16_t>();
      auto event = reader.Read<MessageEvent>();
      bool hasClock = event == MessageEvent::ReceiveMessage || event == MessageEvent::ReceiveInitial;
      std::string text = channel == net::Reliable ? "r" : "u";
      char byte[4];
      for (uint8_t value : message.subspan(4))
        if (std::snprintf(byte, sizeof byte, " %02X", value)) text += byte;
      // The letter and the event take four characters, and the two bytes of the clock the six
      // after them: "u 00 A1 07 02 00" becomes "u 00 02 00".
      if (hasClock) text.erase(4, 6);
      messages.push_back(text);
    };
  }

  // Each peer has its own copy of the object, so the copy is looked up in that peer's world by the
  // netId they share.
  static Vector3 PlaceOf(Peer& peer, const NetworkTransform& shared) {
    uint32_t id = shared.NetIdenitity->netId;
    return peer.In([&] { return net::NetworkIdentity::Find(id)->GetTransform()->Position(); });
  }

  // How far a client's bones are from the host's at the moment that it shows.
  struct Errors {
    std::vector<float> places, turns;  // units, degrees
    float Place(double share) { return Quantile(places, share); }
    float Turn(double share) { return Quantile(turns, share); }
    // Sorts in place and takes the index share * (count - 1), cut to a whole number. Of 1500
    // values 0.999 gives index 1497, which leaves out the two largest, and 1 gives the largest.
    // There must be at least one value.
    static float Quantile(std::vector<float>& values, double share) {
      std::ranges::sort(values);
      return values[size_t(share * double(values.size() - 1))];
    }
  };
  // Compares what the client shows with the host's past, not its present. The client tells which
  // moment of the host it shows, and Dancer::At finds the pose of that moment, so the delay of the
  // line doesn't count as an error.
  void Measure(Peer& client, const Dancer& dancer, Errors& errors) {
    double shown = 0;
    Dancer::Pose pose = client.In([&] {
      Ref<Dancer> copy = Scenes::Find<Dancer>();
      Ref<NetworkTransform> shared = copy->Get<NetworkTransform>();
      float speed = shared->targets[0]->lerpSpeed;  // what is left of each frame's way delays it
      // Each frame goes the share speed of the way left, so a steady movement trails by (1 -
      // speed) / speed frames: a whole frame at 0.5, a quarter at 0.8.
      shown = shared->ShownTime(*shared->targets[0]) - kStep * (1 - speed) / speed;
      return copy->Now();
    });
    Dancer::Pose was = host.In([&] { return dancer.At(shown); });
    errors.places.push_back(Distance(was.place, pose.place));
    float turn = 0;
    for (size_t i = 0; i < Dancer::kBones; ++i) turn = std::max(turn, Angle(was.turns[i], pose.turns[i]));
    errors.turns.push_back(turn);
  }
};

TEST_F(NetworkTransformTest, BonesAreWhereTheHostHadThem) {
  NetworkTransform* shared = Start("Prefabs/Match/Dancer");
  Dancer* dancer = shared->Get<Dancer>().Get();
  Peer &near = AddClient(), &far = AddClient();
  for (Peer* client : {&near, &far}) line.Way(client->world) = {.loss = 0.05f, .delay = 0.05f, .jitter = 0.05f};
  Run(3);
  Errors nearErrors, farErrors;
  for (int frame = 0; frame < 1500; ++frame) {
    host.In([&] { shared->Listeners[2].sendInterval = 0.095f; });
    Frame();
    Measure(near, *dancer, nearErrors);
    Measure(far, *dancer, farErrors);
  }
  EXPECT_LT(nearErrors.Place(1), 0.05f);
  // Two of the 1500 frames may be off by more than 1 degree, but none by 2.
  EXPECT_LT(nearErrors.Turn(0.999), 1);
  EXPECT_LT(nearErrors.Turn(1), 2);
  // Where one of its rare messages is lost, a straight way between the others must do.
  EXPECT_LT(farErrors.Place(0.99), 0.05f);
  EXPECT_LT(farErrors.Turn(0.85), 1);
}

// While the dancer rests its history still grows, with the same pose, so after a second the moment
// that the client shows lies within the rest. A larger error would mean that the client stopped
// short of the last movement, on a line that drops one message in five.
TEST_F(NetworkTransformTest, ComesToRestWhereTheHostDoes) {
  NetworkTransform* shared = Start("Prefabs/Match/Dancer");
  Dancer* dancer = shared->Get<Dancer>().Get();
  Peer& client = AddClient();
  line.Way(client.world) = {.loss = 0.2f, .delay = 0.05f, .jitter = 0.1f};
  Run(2);
  Errors errors;
  for (int round = 0; round < 40; ++round) {
    dancer->isResting = true;
    Run(1);
    Measure(client, *dancer, errors);
    dancer->isResting = false;
    Run(0.7);
  }
  EXPECT_LT(errors.Place(1), 0.05f);
  EXPECT_LT(errors.Turn(1), 1);
}

TEST_F(NetworkTransformTest, TellsOnlyWhatHasChanged) {
  NetworkTransform* ball = Start("Prefabs/Match/Ball");
  host.In([&] {
    ball->GetTransform()->SetPosition({1, 0, 0});
    ball->GetTransform()->SetEulerAngles({0, 90, 0});
  });
  Peer& client = AddClient();
  std::vector<std::string> messages;
  Listen(client, messages);
  Run(1);
  // What was never told; a request; once more before the rest; and as asked for a jump with x, y, z, the angle about y
  // and the size.
  EXPECT_EQ(messages,
            (std::vector<std::string>{"u 00 22 04 00 00 80 3F 01 C0 1C", "r 01", "u 00 22 04 00 00 80 3F 01 C0 1C",
                                      "r 02 2F 04 00 00 80 3F 00 00 00 00 00 00 00 00 01 C0 1C", "u 00 00 00"}));

  messages.clear();
  // A step of 0.005 is too small to be told, but it isn't forgotten: the next one brings the place
  // to 1 + 0.005 + 0.245 = 1.25, and the client gets all of that.
  host.In([&] { Move(*ball, 0.005f); });
  Run(0.1);
  EXPECT_TRUE(messages.empty());
  host.In([&] { Move(*ball, 0.245f); });
  Run(0.1);
  EXPECT_EQ(messages, (std::vector<std::string>{"u 00 02 00 00 00 A0 3F", "u 00 02 00 00 00 A0 3F", "u 00 00 00"}));
  EXPECT_EQ(PlaceOf(client, *ball), Vector3(1.25f, 0, 0));

  messages.clear();
  host.In([&] {
    ball->GetTransform()->SetPosition({0, 0, 8});
    ball->SendInitial();
  });
  Frame();
  EXPECT_EQ(PlaceOf(client, *ball), Vector3(0, 0, 8));
  EXPECT_EQ(messages.size(), 2u);
}

// How many messages a movement takes depends on how well the line seems to do: gaps raise the
// number, and after 6 s without them it is back at the usual one.
TEST_F(NetworkTransformTest, RepetitionsEndOnAGoodLine) {
  NetworkTransform* shared = Start("Prefabs/Match/Ball");
  Peer& client = AddClient();
  Run(1);
  std::vector<std::string> messages;
  Listen(client, messages);
  // The first wait lets older messages run out before the list is cleared, so that the count is of
  // this one movement.
  auto messagesForOneMove = [&] {
    Run(0.5);
    messages.clear();
    host.In([&] { Move(*shared, 0.5f); });
    Run(0.5);
    return messages.size();
  };
  size_t usual = messagesForOneMove();
  for (int i = 0; i < 50; ++i) {
    if (i == 25) shared->Listeners.begin()->value.sendInterval = 0.03f;  // looks like a loss
    host.In([&] { Move(*shared, 0.05f); });
    Frame();
  }
  EXPECT_GT(messagesForOneMove(), usual);
  Run(6);
  EXPECT_EQ(messagesForOneMove(), usual);
}

TEST_F(NetworkTransformTest, OnlyTheHostsBodiesAreSimulated) {
  NetworkTransform* ball = Start("Prefabs/Match/Ball");
  Peer& client = AddClient();
  Run(0.2);
  // Asks in whichever world it runs. The collider must be on just when the body isn't kinematic.
  auto isSimulated = [] {
    Ref<RigidBody> body = Scenes::Find<RigidBody>();
    EXPECT_EQ(body->IsKinematic(), !body->Get<Collider>()->IsEnabled());
    return !body->IsKinematic();
  };
  EXPECT_TRUE(host.In(isSimulated));
  EXPECT_FALSE(client.In(isSimulated));
  // 5 units a second for one second end near x = 5; the margin of 0.5 is the way of 0.1 s, for the
  // delay of what is shown.
  host.In([&] { ball->Get<RigidBody>()->SetVelocity({5, 0, 0}); });
  Run(1);
  EXPECT_NEAR(PlaceOf(client, *ball).x, 5, 0.5f);
}

// What moves between two of its messages reaches a far client all the same, and so does the news of the rest.
TEST_F(NetworkTransformTest, FarClientsMissNothing) {
  NetworkTransform* ball = Start("Prefabs/Match/Ball");
  Peer& near = AddClient();
  Run(0.1);
  // Changed between the two joins, so that far starts with the longer interval and near didn't.
  ball->m_SendInterval = 0.095f;
  Peer& far = AddClient();
  Run(1);
  std::vector<std::string> messages;
  Listen(far, messages);
  // Three changes come within 0.04 s, less than the interval of 0.095 s. The first, x, leaves
  // alone; y and z wait and share the next message; then all three are repeated together.
  host.In([&] { Move(*ball, 1); });
  Run(0.02);
  host.In([&] { ball->GetTransform()->SetPosition({1, 2, 0}); });
  Run(0.02);
  host.In([&] { ball->GetTransform()->SetPosition({1, 2, 3}); });
  Run(1);
  EXPECT_EQ(messages, (std::vector<std::string>{"u 00 02 00 00 00 80 3F", "u 00 0C 00 00 00 00 40 00 00 40 40",
                                                "u 00 0E 00 00 00 80 3F 00 00 00 40 00 00 40 40", "u 00 00 00"}));
  for (Peer* client : {&near, &far}) EXPECT_EQ(PlaceOf(*client, *ball), Vector3(1, 2, 3));
}

TEST_F(NetworkTransformTest, NewcomersGetTheirSharesWhoeverLeaves) {
  NetworkTransform* ball = Start("Prefabs/Match/Ball");
  Peer &leaving = AddClient(), &joining = AddPeer("Field");
  Run(0.2);
  // Started by hand, so that the arrival can fall into the same frame of the host as the other
  // client's departure. The listeners then gain one and lose one together, and one must be left.
  joining.In([&] { joining.manager->StartClient("localhost", 7777); });
  Run(0.06);
  // Within one frame of the host.
  leaving.In([&] { leaving.manager->StopClient(); });
  Run(0.2);
  host.In([&] {
    EXPECT_EQ(ball->Listeners.Count(), 1);
    Move(*ball, 5);
  });
  Run(0.2);
  EXPECT_EQ(PlaceOf(joining, *ball), Vector3(5, 0, 0));
}

TEST_F(NetworkTransformTest, StandsWhereTheHostDoesThoughTheLastMessagesAreLost) {
  NetworkTransform* ball = Start("Prefabs/Match/Ball");
  Peer& client = AddClient();
  line.Way(client.world) = {.delay = 0.03f};
  Run(1);
  for (int i = 0; i < 20; ++i) {
    // The first 15 steps can reach the client and make x = 3. The last five, one more unit, are
    // told while everything is lost, and still the client must come to 20 * 0.2 = 4.
    line.Way(client.world).loss = i < 15 ? 0 : 1;  // the reliable ones come late
    host.In([&] { Move(*ball, 0.2f); });
    Frame();
  }
  Run(0.1);
  line.Way(client.world).loss = 0;
  Run(0.6);
  EXPECT_EQ(PlaceOf(client, *ball), Vector3(4, 0, 0));

  std::vector<std::string> messages;
  Listen(client, messages);
  Run(1);
  // What is streamed into a check is evaluated only when it fails, so messages[0] isn't read from
  // an empty list.
  EXPECT_TRUE(messages.empty()) << messages[0];
}

TEST_F(NetworkTransformTest, AJumpIsNotLostWithItsFirstMessage) {
  NetworkTransform* raft = Start("Prefabs/Match/Ball");
  Peer& client = AddClient();
  Run(1);
  // The frame that first tells of the jump is lost as a whole, so the client depends on what is
  // sent after it.
  host.In([&] { Move(*raft, 3); });
  line.Way(client.world).loss = 1;
  Frame();
  line.Way(client.world).loss = 0;
  Run(0.1);
  EXPECT_EQ(PlaceOf(client, *raft), Vector3(3, 0, 0));
}

TEST_F(NetworkTransformTest, WorksInEachMatchOfAWorld) {
  for (int match = 0; match < 3; ++match) {
    NetworkTransform* ball = Start("Prefabs/Match/Ball");
    if (match == 0) AddPeer("Field");
    Peer& client = peers[1];
    client.In([&] { client.manager->StartClient("localhost", 7777); });
    Run(0.2);
    host.In([&] { Move(*ball, 2); });
    Run(0.2);
    EXPECT_EQ(PlaceOf(client, *ball), Vector3(2, 0, 0)) << match;
    host.In([&] { host.manager->StopHost(); });
    // The pauses grow, 0.2, 20.2 and 40.2 s, so the next match starts in worlds whose clocks have
    // run on. Nothing spawned in the old match may be left on either side by then.
    Run(0.2 + match * 20);
    EXPECT_TRUE(host.In([] { return NetworkTransform::Spawned->IsEmpty(); }));
    EXPECT_TRUE(client.In([] { return NetworkTransform::Spawned->IsEmpty(); }));
  }
}

TEST_F(NetworkTransformTest, SendsNothingThatDoesNotFit) {
  NetworkTransform* ball = Start("Prefabs/Match/Ball");
  Peer& client = AddClient();
  Run(0.2);
  std::vector<std::string> messages;
  Listen(client, messages);
  // The 40 new targets make the update too large for a message. The ball itself moves and turns as
  // well, yet not even that goes out: the update is withheld as a whole, and the host says so.
  host.In([&] {
    for (int i = 0; i < 40; ++i)
      ball->targets.Add(Shared<TransformSynchSettings>::Make(NewObject("Part", ball)->GetTransform(),
                                                             TransformSpace::Global, TransformSpace::Global));
    ball->GetTransform()->SetPosition({1, 2, 3});
    ball->GetTransform()->SetEulerAngles({10, 20, 30});
  });
  host.ExpectLine("The targets of \"Ball\" don't fit into a message.");
  Frame();
  EXPECT_TRUE(messages.empty());
}

// Whoever doesn't own an object can't move it, whatever it sends.
TEST_F(NetworkTransformTest, ClientsMoveOnlyTheirOwn) {
  NetworkTransform* ball = Start("Prefabs/Match/Ball");
  Peer &owner = AddClient(), &other = AddClient();
  Run(0.2);
  NetworkTransform* owned = host.In([&] {
    NetworkTransform* owned = Clone(Resources::Load<NetworkTransform>("Prefabs/Match/Ball"));
    owned->m_SendDirection = StreamDirection::ClientToServer;
    net::NetworkServer::Spawn(owned->GetObject(), net::NetworkServer::Connections()[1]);
    return owned;
  });
  Run(0.1);
  for (Peer* client : {&owner, &other})
    client->In([&] {
      for (const NetworkTransform* shared : {ball, owned}) {
        Ref<NetworkTransform> copy = net::NetworkIdentity::Find(shared->NetIdenitity->netId)->Get<NetworkTransform>();
        // Both clients turn the direction of both copies round and move them, as if each owned
        // them. On the host the first ball must stay at 0, and the second must follow the owner's
        // 3 and not the 7.
        copy->m_SendDirection = StreamDirection::ClientToServer;
        Move(*copy, client == &owner ? 3 : 7);
        net::Writer& writer = net::BeginMessage(net::WireId(NetworkTransform::kWireName));
        for (int value : {copy->NetIdenitity->netId, 0u, 7u, 2u}) writer.Write(int16_t(value));
        writer.Write(9.0f);
        // The other client also sends a handmade message for each ball straight over its
        // connection, so the outcome doesn't hang on what its copies choose to send.
        if (client == &other) net::NetworkClient::Connection()->SendBytes(writer.TakeRent(), true);
      }
    });
  Run(0.5);
  host.In([&] {
    EXPECT_EQ(ball->GetTransform()->Position(), Vector3());
    EXPECT_EQ(owned->GetTransform()->Position(), Vector3(3, 0, 0));
  });
}

TEST_F(NetworkTransformTest, LeavesATrailForDevelopers) {
  NetworkTransform* ball = Start("Prefabs/Match/Ball");
  Peer& client = AddClient();
  Run(0.2);
  LineRenderer* line = client.In([&] {
    Object* object = NewObject("Trail");
    auto* line = object->AddComponent<LineRenderer>();
    line->SetPointCount(3);
    auto* trail = object->AddComponent<NetTransformTrail>();
    trail->netTransform = Scenes::Find<NetworkTransform>();
    return line;
  });
  for (int i = 0; i < 10; ++i) {
    host.In([&] { Move(*ball, 1); });
    Frame();
  }
  Run(0.1);
  // After ten steps of 1 and a moment to catch up, the first point is at the body's place, and the
  // later points lie further back.
  EXPECT_EQ(line->Point(0), Vector3(10, 0, 0));
  EXPECT_GT(line->Point(1).x, line->Point(2).x);
  client.In([] { EXPECT_EQ(Scenes::FindAll<MeshRenderer>().Count(), 3); });
}

}  // namespace
}  // namespace game

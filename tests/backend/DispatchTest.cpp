/*
 * Sends raw frames over TCP to the backend's server and looks at which messages still arrive
 * around a broken one. Send packs several messages into one frame, so a fault that ends the frame
 * also loses what stands behind it, while a lesser one costs only its own message. The listeners
 * collect the words in heard, and ExpectHeard closes a step with a last message that also shows
 * that the connection lives. The final test does without the network and calls a MessageHandler
 * directly.
 */
#include "TestBackend.h"
#include "backend/client/messaging/NetworkKeepAlive.h"
#include "backend/protocol/Matchmaking.h"
#include "backend/protocol/PushMessages.h"

namespace game::tessel {
namespace {

// Somebody who sends the backend whatever bytes he likes.
class DispatchTest : public TestBackend {
 public:
  DispatchTest() {
    // Counts the messages that the dispatcher begins, including those that it can't deliver.
    server.Messages.OnMessageReceived.Add([this](int) { ++entries; });
    server.Messages.AddListener<UserConnectedMessage>(
        [this](int, const UserConnectedMessage& message) { (heard += message.userID) += " "; });
    stranger.Connect("127.0.0.1", server.Port());
    Until([this] { return stranger.Connected() && !server.Connections.empty(); });
  }

  static Bytes Say(Text word) { return MessageSerializer::SerializeWithIdPrefix(UserConnectedMessage{.userID = word}); }
  void Send(std::initializer_list<Bytes> parts) {
    std::vector<uint8_t> frame;
    for (const Bytes& part : parts) frame.insert(frame.end(), part.begin(), part.end());
    stranger.Send(frame);
  }
  void ExpectHeard(std::string_view words) {
    // Goes in a frame of its own, so it arrives even if the one before was given up. TCP keeps the
    // order, so once it is heard, everything sent earlier has been dealt with.
    Send({Say("end")});
    EXPECT_TRUE(Until([this] { return heard.find("end ") != std::string::npos; })) << "the connection stays";
    EXPECT_EQ(std::exchange(heard, ""), std::string(words) + "end ");
  }

  net::TcpClient stranger{1'000'000};
  std::string heard;
  int entries = 0;
};

TEST_F(DispatchTest, UnknownClassesEndAFrame) {
  Send({Say("a"), MessageSerializer::SerializeWithIdPrefix(UserFeed()), Say("b")});
  ExpectLine("Message has no registered listener : " + std::to_string(TypeIdProvider::GetId<UserFeed>()));
  ExpectHeard("a ");
  // These are "a", the unknown message and "end"; "b" was never begun.
  EXPECT_EQ(entries, 3);
}

TEST_F(DispatchTest, ClassesWithoutListenersArePassedOver) {
  // Adding a listener and removing it again leaves the class known. The dispatcher can then step
  // over the message and reach "b", unlike in the test above.
  Listener listener = server.Messages.AddListener<UserFeed>([](int, const UserFeed&) {});
  server.Messages.RemoveListener<UserFeed>(listener);
  Send({Say("a"), MessageSerializer::SerializeWithIdPrefix(UserFeed()), Say("b")});
  ExpectLine("No listeners for message " + std::to_string(TypeIdProvider::GetId<UserFeed>()));
  ExpectHeard("a b ");
}

TEST_F(DispatchTest, BrokenBodiesArePassedOver) {
  Bytes broken = Say("x");
  // Only the content is spoilt. The length still holds, so the start of "b" can be found.
  broken.Last() = 0xC1;  // no form of MessagePack
  Send({Say("a"), broken, Say("b")});
  ExpectLine("MessagePack");
  ExpectHeard("a b ");

  Bytes nested = Say("x");
  // Keeps the class number in 2 bytes and the length in 4, and replaces the body by arrays nested
  // 100,000 deep.
  nested.Resize(6);
  for (int i = 0; i < 100'000; ++i) nested.Add(0x91);
  int length = nested.Count() - 6;
  // The length must match the new body, or the frame would end there and "c" would be lost.
  std::memcpy(&nested[2], &length, 4);
  Send({nested, Say("c")});
  ExpectLine("MessagePack");
  ExpectHeard("c ");
}

// What follows a wrong length is no message.
TEST_F(DispatchTest, WrongLengthsEndAFrame) {
  // Covers negative lengths as well as those greater than the rest of the frame, with the extremes
  // of the type at both ends.
  for (int length : {-1, -7, INT32_MIN, 1'000, INT32_MAX}) {
    Bytes broken = Say("x");
    std::memcpy(&broken[2], &length, sizeof(length));
    Send({Say("a"), broken, Say("b")});
    ExpectLine("past the end of the stream");
    ExpectHeard("a ");
  }
}

TEST_F(DispatchTest, NumberZeroEndsTheConnection) {
  ExpectLine("Message ID == 0, no message is received");
  Send({Say("a"), {0, 0}, Say("b")});
  ASSERT_TRUE(Until([this] { return server.Connections.empty(); }));
  EXPECT_EQ(heard, "a ");
  EXPECT_EQ(entries, 2) << "it counts, too";
}

TEST_F(DispatchTest, HalfANumberEndsTheConnection) {
  ExpectLine("Message ID == 0, no message is received");
  // A single byte is half of the two that a class number takes; it ends like a number of zero,
  // with the same line in the log.
  Send({Say("a"), {7}});
  ASSERT_TRUE(Until([this] { return server.Connections.empty(); }));
  EXPECT_EQ(heard, "a ");
}

TEST_F(DispatchTest, AFailingListenerEndsItsMessageOnly) {
  int calls = 0;
  Listener once = server.Messages.AddListener<UserFeed>([&](int, const UserFeed&) {
    // Removes itself while it is being called, before it throws, so the second feed no longer
    // reaches it.
    server.Messages.RemoveListener<UserFeed>(once);
    if (++calls == 1) throw InvalidOperation("not now");
  });
  server.Messages.AddListener<UserFeed>([&](int, const UserFeed&) { calls += 10; });
  ExpectLine("not now");
  Bytes feed = MessageSerializer::SerializeWithIdPrefix(UserFeed());
  Send({feed, feed});
  ExpectHeard("");
  // The first feed adds 1 and its exception keeps the second listener from running; the second
  // feed adds 10. Had the exception stopped only its own listener, this would be 21.
  EXPECT_EQ(calls, 11);
}

TEST_F(DispatchTest, AsyncListenersRunAside) {
  auto ran = std::make_shared<std::atomic<bool>>();
  // Held through a shared pointer, because the listener runs on another thread and may outlast
  // this function.
  server.Messages.AddAsyncListener<UserFeed>([ran, main = std::this_thread::get_id()](int, const UserFeed& feed) {
    *ran = feed.userId == "u1" && std::this_thread::get_id() != main;
  });
  Send({MessageSerializer::SerializeWithIdPrefix(UserFeed{.userId = "u1"})});
  EXPECT_TRUE(Until([&] { return ran->load(); }));
}

// Payloads inside messages go through handlers of their own.
TEST_F(DispatchTest, PayloadsHaveSendersToo) {
  MessageHandler<Text> group;
  std::string told;
  group.OnEmptyMessageReceived.Add([&](const Text& sender) { told += "nothing from " + sender.Str() + " "; });
  group.AddListener<UserConnectedMessage>([&](const Text& sender, const UserConnectedMessage& message) {
    told += sender.Str() + message.userID.Str() + " ";
  });
  // Bytes built without content are reported as an empty message, while an empty span is passed
  // over in silence. A class without a listener makes TryInvokeHandler return false, so "u3" and
  // "u5" leave nothing in told.
  group.TransportReceive("u1", Say("x"));
  group.TransportReceive("u2", Bytes());
  group.TransportReceive("u3", std::span<const uint8_t>());
  EXPECT_TRUE(group.TryInvokeHandler("u4", UserConnectedMessage{.userID = "y"}));
  EXPECT_FALSE(group.TryInvokeHandler("u5", UserFeed()));
  EXPECT_EQ(told, "u1x nothing from u2 u4y ");
}

}  // namespace
}  // namespace game::tessel

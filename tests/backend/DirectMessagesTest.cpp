/*
 * Lets ann and bob exchange direct messages and feeds, with the backend's answers given by the
 * test itself. A sent message is pushed to its target and, unless it isn't to be stored, added to
 * inbox, on which later fetches and removals work. Listeners write what arrives into annTold and
 * bobTold, and ExpectTold compares that text and empties it, so each step sees only its own news.
 * The last test needs no connection: it looks at when the setters of a status report a change.
 */
#include "TwoPlayers.h"
#include "backend/client/modules/UserDirectMessages.h"
#include "backend/client/modules/UserFeeds.h"
#include "backend/protocol/Payloads.h"
#include "backend/protocol/PushMessages.h"
#include "backend/protocol/Statuses.h"

namespace game::tessel {
namespace {

class DirectMessagesTest : public TwoPlayers {
 public:
  DirectMessagesTest() {
    AnswerUser<SendDirectMessageRequest>([this](const Text& user, const SendDirectMessageRequest& request) {
      SendTo(request.targetUser, DirectMessage{.senderId = user, .messages = request.messages});
      // The push above goes out in either case; the options decide only whether a later fetch
      // finds the message.
      if (request.options == DirectMessageOptions::None) inbox.Append(request.messages);
      return OkResponse();
    });
    AnswerUser<FetchInboxRequest>([this](const Text&, const FetchInboxRequest&) {
      auto from = [](const char* partner, const List<Bytes>& messages) {
        return Shared<DirectMessageCollection>::Make(
            DirectMessageCollection{.partnerId = partner, .messages = messages});
      };
      return FetchMessagesResponse{.result = {from("ann", inbox), from("eve", {}), nullptr, from("zoe", inbox)}};
    });
    // The request carries the first bytes of a message. Stored messages that begin with them are
    // removed, and their number is the answer.
    AnswerUser<RemoveInboxMessageRequest>([this](const Text&, const RemoveInboxMessageRequest& request) {
      int removed = inbox.RemoveIf([&](const Bytes& stored) {
        return std::equal(request.prefix.begin(), request.prefix.end(), stored.begin());
      });
      return RemoveDirectMessageResponse{.removedCount = removed};
    });
    // The sender hears his own message from his Outbox, under the name of the one he wrote to.
    // Hence ann is told "bob:Ann" where bob is told "ann:Ann".
    Watch(ann.DirectMessages->Outbox, annTold);
    Watch(bob.DirectMessages->Inbox, bobTold);
  }
  void Watch(UserDirectMessages::Handler& box, std::string& told) {
    box.AddListener<FriendRequestMessage>([&](const DirectMessageInfo& info, const FriendRequestMessage& message) {
      told += info.userId.Str() + ":" + message.displayName.Str() + " ";
      last = info.msgId;
    });
  }
  // Returns the number of the message, while "done" is added later, when the backend has accepted
  // it.
  int64_t Send(const char* name, DirectMessageOptions options = DirectMessageOptions::None) {
    return ann.DirectMessages->Send("bob", FriendRequestMessage{.displayName = name}, options,
                                    [this] { annTold += "done "; });
  }

  List<Bytes> inbox = List<Bytes>::Empty();
  std::string annTold, bobTold;
  int64_t last = 0;
};

TEST_F(DirectMessagesTest, ReachTheInbox) {
  int64_t id = Send("Ann");
  ExpectTold(bobTold, "ann:Ann ");
  EXPECT_EQ(last, id);
  ExpectTold(annTold, "bob:Ann done ");
  Send("psst", DirectMessageOptions::DoNotStore);
  ExpectTold(bobTold, "ann:psst ");
  ExpectTold(annTold, "bob:psst done ");

  // Brings back "Ann" only: "psst" reached bob while he was there but was never stored.
  bob.DirectMessages->FetchInbox();
  ExpectTold(bobTold, "ann:Ann ");
  bob.DirectMessages->RemoveInboxMessage("ann", id, [this](const RemoveDirectMessageResponse& response) {
    bobTold += std::to_string(response.removedCount) + " ";
  });
  ExpectTold(bobTold, "1 ");
  EXPECT_TRUE(inbox.IsEmpty());

  failWith = 403;
  ExpectLine("ErrorCode (403)");
  Send("never");
  Settle();
  // A refused message leaves no trace: no "done" and no Outbox entry for ann, and nothing for bob.
  EXPECT_EQ(annTold + bobTold, "");
}

// Whoever writes to a player must not be able to hide what others wrote.
TEST_F(DirectMessagesTest, BrokenOnesHideNoOthers) {
  Send("first");
  ExpectTold(bobTold, "ann:first ");
  Bytes good = inbox[0], cut = good, deep = good;
  // Loses its last byte while the length inside still counts it, so reading runs past the end.
  cut.RemoveAt(cut.Count() - 1);
  // The first 14 bytes are the message's number in 8, its class in 2 and the length of the body in
  // 4. Only the body is replaced.
  deep.Resize(14);
  // In MessagePack 0x91 opens an array of one element, so this is an array within an array, 10,000
  // deep, where a text should stand.
  deep.Append(std::vector<uint8_t>(10'000, 0x91));
  auto size = ToBytes(int32_t(deep.Count() - 14));
  // The length at byte 10 is set to the new 10,000, so that the message fails by its content and
  // not by its length.
  std::ranges::copy(size, deep.begin() + 10);
  inbox = {good, Bytes{1, 2, 3}, Bytes::Empty(), Bytes(), cut, deep, good};
  // Three entries are too short for a number of 8 bytes: the one with three bytes, the empty one
  // and the absent one.
  for (int i = 0; i < 3; ++i) ExpectLine("A direct message of ann has no number");
  ExpectLine("past the end of the stream");
  ExpectLine("wanted a text");
  bob.DirectMessages->FetchInbox();
  // The good message stands first and last, so the second mention proves that reading went on past
  // all the broken ones.
  ExpectTold(bobTold, "ann:first ann:first ");
}

TEST_F(DirectMessagesTest, NumbersTellTheTime) {
  Clock::SetUtc(UserDirectMessages::START_UTC + 5'700);
  // A number is the whole seconds since START_UTC times 1000, plus a counter: 5,700 ms give 5 *
  // 1000 + 1.
  EXPECT_EQ(Send("a"), 5'001);
  EXPECT_EQ(Send("b"), 5'002);
  Clock::SetUtc(UserDirectMessages::START_UTC + 6'000);
  // The counter isn't reset by a new second, so the third message gets 6,003.
  EXPECT_EQ(Send("c"), 6'003);
  // These 995 messages take 6,004 to 6,998. Then 999 is the last value of the counter, which
  // starts again at 1 and not at 0.
  for (int i = 4; i < 999; ++i) Send("more", DirectMessageOptions::DoNotStore);
  EXPECT_EQ(Send("y"), 6'999);
  EXPECT_EQ(Send("z"), 6'001);
  // The way back drops the counter, so the time is exact to the second only: 5,001 gives 5,000 ms.
  EXPECT_EQ(UserDirectMessages::GetMessageUTCTime(5'001), UserDirectMessages::START_UTC + 5'000);
  EXPECT_EQ(UserDirectMessages::GetMessageUTCTime(999), UserDirectMessages::START_UTC);
}

TEST_F(DirectMessagesTest, FeedsReachSubscribers) {
  List<Text> subscribed;
  AnswerUser<SubsribeToUserFeedsRequest>([&](const Text&, const SubsribeToUserFeedsRequest& request) {
    subscribed = request.publisherIds;
    return OkResponse();
  });
  UserFeed feed{.userId = "ann", .session = SessionState::LoggedIn};
  AnswerUser<PushToUserFeedRequest>([&](const Text& user, const PushToUserFeedRequest& request) {
    EXPECT_TRUE(request.targetUserId.IsAbsent());
    // Each push replaces the messages of the one before, so a fetch returns the latest push and
    // not a history.
    feed.messages = List<Shared<PublisherMessage>>::Empty();
    for (const Bytes& message : request.messages)
      feed.messages.Add(Shared<PublisherMessage>::Make(PublisherMessage{.publisherId = user, .message = message}));
    SendTo("bob", feed);
    return OkResponse();
  });
  AnswerUser<FetchUserFeedRequest>([&](const Text&, const FetchUserFeedRequest&) {
    return FetchUserFeedResponse{.result = {Shared<UserFeed>::Make(feed)}};
  });
  auto tell = [this](const FeedPublication& from) {
    bobTold += from.targetId.Str() + (from.targetSession == SessionState::LoggedIn ? " is in, " : " is out, ") +
               from.publisherId.Str() + ": ";
  };
  UserFeeds::Handler& handlers = bob.Feed->Handlers;
  handlers.AddListener<PlayerStatusMessage>([&](const FeedPublication& from, const PlayerStatusMessage& status) {
    tell(from);
    bobTold += std::to_string(status.groupMemberCount) + " ";
  });
  handlers.OnEmptyMessageReceived.Add(tell);

  bob.Feed->SubscribeToUserFeed("ann", [this](const OkResponse&) { bobTold += "done "; });
  ExpectTold(bobTold, "done ");
  EXPECT_EQ(subscribed, List<Text>{"ann"});
  PlayerStatusMessage status;
  ann.Feed->PushToUserFeed({}, status.SetGroupMemberCount(2));
  ExpectTold(bobTold, "ann is in, ann: 2 ");
  // Answered with the feed that was pushed last, so bob hears the same once more without a new
  // push from ann.
  bob.Feed->FetchUserFeeds({"ann"});
  ExpectTold(bobTold, "ann is in, ann: 2 ");
  SendTo("bob", UserFeed{.userId = "ann", .messages = List<Shared<PublisherMessage>>::Empty()});
  SendTo("bob", UserFeed{.userId = "ann"});
  // Without a message there is no publisher to name, hence the gap before the colon. The session
  // was left unset in these feeds, which reads as out.
  ExpectTold(bobTold, "ann is out, : ");
}

TEST(Statuses, KnowWhetherTheyChanged) {
  PlayerStatusMessage player;
  // These are the values that a new status already has, so setting them is no change.
  player.SetDoNotDisturb(false).SetGroupState(GroupState::Idle);
  EXPECT_FALSE(player.IsUpdated);
  player.SetGroupState(GroupState::InTeam).SetGroupMemberCount(2);
  EXPECT_TRUE(player.IsUpdated);
  player.OnPublished();
  EXPECT_FALSE(player.IsUpdated);
  player.SetGroupState(GroupState::InRoom);
  // A new group state drops the member count, which was 2. Therefore the count has to be set after
  // the state, as in the chain above.
  EXPECT_EQ(player.groupMemberCount, 0);

  TeamMemberStatusMessage team;
  // Reads the mark and clears it, so each question covers only the setters called since the last
  // one.
  auto hasChanged = [&] { return std::exchange(team.IsUpdated, false); };
  List<Text> skins{"red"};
  // Clearing or removing what isn't there changes nothing.
  team.SetSkinIds({}).SetSelectedModeIds({}).SetPlayerName({}).ClearMatchmakerIntArgs().RemoveMatchmakerArg("eu-ping");
  EXPECT_FALSE(hasChanged());
  // An argument of 0 still counts as a change, because there was none before.
  team.SetSkinIds(skins).SetSelectedModeIds({"race", "football"}).SetMatchmakerArg("eu-ping", 0);
  EXPECT_TRUE(hasChanged());
  // The modes are the same in another order, and that isn't a change.
  team.SetSkinIds(skins).SetSelectedModeIds({"football", "race"}).SetMatchmakerArg("eu-ping", 0);
  EXPECT_FALSE(hasChanged());
  team.SetPlayerName("");
  EXPECT_TRUE(hasChanged()) << "empty isn't absent";
  team.RemoveMatchmakerArg("eu-ping");
  EXPECT_TRUE(hasChanged());
  team.SetSelectedModeIds({});
  EXPECT_TRUE(hasChanged());
  EXPECT_TRUE(team.selectedModeIds.IsEmpty() && !team.selectedModeIds.IsAbsent());

  // As a member's status travels: a length, then the members with a gap for the one that nobody uses.
  RoomMemberStatusMessage room;
  room.SetCharacterLevel(2).SetCharacterTrophies(30).SetPingValue("eu-ping", 40);
  // The length of 16 counts the bytes behind it, not its own four.
  EXPECT_EQ(MessageSerializer::Serialize(room),
            (Bytes{16, 0, 0, 0, 0x96, 0xC0, 2, 30, 0xC0, 0xC0, 0x81, 0xA7, 'e', 'u', '-', 'p', 'i', 'n', 'g', 40}));
}

}  // namespace
}  // namespace game::tessel

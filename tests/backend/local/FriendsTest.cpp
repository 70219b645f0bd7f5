/*
 * Lets several games talk to one local backend and compares what each of them receives, finds
 * stored or is refused when it deals in friendships, direct messages, feeds and referrals. Letter
 * puts a number at the front of a message and InboxOf reads these numbers back, so a whole inbox
 * can be compared as a string of digits. Heard counts what arrives on a live line and must exist
 * before the sending starts, while the inbox shows what was stored. Leave and Return around the
 * sending make the receiver absent. Requests that may be refused go through ErrorOf, which gives 0
 * for success.
 */
#include "backend/local/BackendWorld.h"
#include "backend/local/economy/Belongings.h"
#include "backend/protocol/DirectMessages.h"
#include "backend/protocol/Economy.h"
#include "backend/protocol/Feeds.h"
#include "backend/protocol/Friends.h"
#include "backend/protocol/Leaderboards.h"
#include "backend/protocol/Payloads.h"
#include "backend/protocol/Statuses.h"

namespace game::tessel {
namespace {

class FriendsTest : public CrowdWorld {
 public:
  // The stranger does it three times with each.
  void WithManyAccounts(FunctionRef<void()> deed) {
    // Forty accounts with three deeds each make 120 tries, more than the 100 messages at which the
    // inbox tests see the inbox stop growing.
    for (int account = 0; account < 40; ++account) {
      LogInWithCustomIDRequest logIn;
      logIn.customId = ToText(account);
      logIn = Game::Signed(logIn);
      // Cleared after the assignment above, since that replaces the whole request.
      logIn.dataRequest = nullptr;
      // This log-in goes through Get, so its data is put in place by hand. Otherwise a deed would
      // work with the data of the account before.
      stranger.data = stranger.Get(logIn).data;
      for (int i = 0; i < 3; ++i) deed();
    }
  }
};

template <class TMessage = FriendRequestMessage>
SendDirectMessageRequest Letter(const Game& to, uint8_t number, DirectMessageOptions options = {},
                                const TMessage& content = {}) {
  // These eight bytes stand before the serialized content. RemoveInboxMessageRequest names a
  // message by the same eight, such as 5 and seven zeros.
  Bytes message{number, 0, 0, 0, 0, 0, 0, 0};
  message.Append(MessageSerializer::SerializeWithIdPrefix(content));
  return {.targetUser = to.Id(), .options = options, .messages = {message}};
}

// The numbers of the stored messages.
std::string InboxOf(Game& who) {
  // The numbers are joined without a separator, so the length of the text equals the count of
  // messages just as long as the numbers stay below 10.
  std::string numbers;
  for (const auto& partner : who.Get(FetchInboxRequest{.stopIndex = -1}).result)
    for (const Bytes& message : partner->messages) numbers += std::to_string(message.First());
  return numbers;
}

// The member count has no meaning here but to tell one post from another.
PushToUserFeedRequest Post(uint8_t members) {
  return {.messages = {MessageSerializer::SerializeWithIdPrefix(PlayerStatusMessage().SetGroupMemberCount(members))}};
}

TEST_F(FriendsTest, BothHaveToWantIt) {
  ann.Get(UpdateDisplayNameRequest{.displayName = "Ann"});
  Text code = bob.Get(ShortenStringRequest{.longString = bob.Id(), .targetLength = 6}).shortString;
  EXPECT_EQ(code.Size(), 6);
  Text id = ann.Get(UnshortenStringRequest{.shortString = code.ToUpper()}).longString;
  // Asking twice must not count as the consent of the other side.
  for (int i = 0; i < 2; ++i) EXPECT_TRUE(ann.Get(AddFriendRequest{.friendId = id}).requiresConfirmation);
  EXPECT_TRUE(bob.Get(GetFriendsRequest()).friends.IsEmpty());
  auto accepted = bob.Get(AddFriendRequest{.friendId = ann.Id()});
  EXPECT_FALSE(accepted.requiresConfirmation);
  EXPECT_EQ(accepted.friendsProfile->displayName, "Ann");
  for (const Text& nobody : {Text("NOBODY"), Text(), ann.Id(), Text("' OR 1=1 --")})
    EXPECT_EQ(ann.ErrorOf(AddFriendRequest{.friendId = nobody}), int(ErrorCode::BadRequest));
  EXPECT_EQ(ann.ErrorOf(UnshortenStringRequest{.shortString = "000000"}), int(ErrorCode::BadRequest));

  Restart();
  EXPECT_EQ(ann.data->friendProfiles.First()->id, id);
  EXPECT_EQ(ann.Get(ShortenStringRequest{.longString = id}).shortString, code);
  // One side's removal ends the friendship for both. It also has to clear Bob's earlier wish, or
  // Ann's next request would be confirmed at once.
  ann.Get(RemoveFriendRequest{.friendId = id});
  EXPECT_TRUE(backend->users.Look(id)->data->friends.IsEmpty());
  EXPECT_TRUE(ann.Get(AddFriendRequest{.friendId = id}).requiresConfirmation) << "no old wish counts";
}

TEST_F(FriendsTest, TheInboxKeepsTheLastFewOfEachSender) {
  Heard<DirectMessage> live(bob);
  ann.Get(Letter(bob, 1));
  ann.Get(Letter(bob, 2, DirectMessageOptions::DoNotStore));
  ann.Get(Letter(bob, 3, DirectMessageOptions::DoNotStoreIfOnline));
  ASSERT_EQ(live.All().Count(), 3);
  EXPECT_EQ(live.All().First().senderId, ann.Id());
  // All three letters came live, but 2 was not to be stored and 3 found Bob online.
  EXPECT_EQ(InboxOf(bob), "1");

  Leave(bob);
  for (uint8_t number : {4, 5, 6}) ann.Get(Letter(bob, number, DirectMessageOptions::DoNotStoreIfOnline));
  cleo.Get(Letter(bob, 7));
  Return(bob);
  // Three are kept of each sender: Ann's 1, 4, 5 and 6 become 4, 5 and 6, and Cleo's 7 has its own
  // place.
  EXPECT_EQ(InboxOf(bob), "4567");
  RemoveInboxMessageRequest removal{.prefix = {5, 0, 0, 0, 0, 0, 0, 0}, .partnerId = ann.Id()};
  // The removal works on the inbox of whoever asks, so the same request finds nothing for the
  // stranger.
  EXPECT_EQ(stranger.Get(removal).removedCount, 0);
  EXPECT_EQ(bob.Get(removal).removedCount, 1);
  // From -1 to -1 is the last message of each partner: Ann's 4 and 6 shrink to 6, and 7 stays.
  bob.Get(TrimInboxRequest{.startIndex = -1, .stopIndex = -1});
  EXPECT_EQ(InboxOf(bob), "67");
  EXPECT_EQ(bob.Get(FetchInboxPartnersRequest()).partnerIds, List({ann.Id(), cleo.Id()}));
  // Ann's outbox keeps its three messages, whatever Bob removes from his inbox.
  EXPECT_EQ(ann.Get(FetchOutboxRequest{.stopIndex = -1}).result.First()->messages.Count(), 3);
  EXPECT_FALSE(stranger.Get(FetchInboxRequest()).result.IsAbsent());
}

TEST_F(FriendsTest, NobodyIsThrownOffByMessages) {
  Heard<DirectMessage> live(bob);
  auto large = Letter(bob, 1);
  large.messages.First().Resize(1'025);
  EXPECT_EQ(ann.ErrorOf(large), int(ErrorCode::BadRequest));
  auto many = Letter(bob, 1);
  while (many.messages.Count() < 20) many.messages.Add(many.messages.First());
  ann.Get(many);
  // The twenty messages of one request used up what Ann may send to Bob. The letter to Cleo
  // passes, so this is counted for each receiver.
  EXPECT_EQ(ann.ErrorOf(Letter(bob, 2)), int(ErrorCode::TooManyRequests));
  ann.Get(Letter(cleo, 2));

  // Nor by one who has many accounts, even if Bob is friends with them all.
  WithManyAccounts([&] {
    // Written straight into Bob's data, and within the deed because stranger.Id() changes with
    // each account.
    backend->users.Find(bob.Id())->data->friends.Add(stranger.Id());
    stranger.ErrorOf(Letter(bob, 3));
  });
  // Ann's 20 and the crowd's 120 tries would make 140. Bob's line takes 100 for now, and one more
  // that was accepted follows during the wait.
  EXPECT_EQ(live.All().Count(), 100);
  EXPECT_EQ(InboxOf(bob).size(), 100u);
  Wait(6, {&ann, &bob});
  EXPECT_EQ(live.All().Count(), 101) << "what was taken comes later";
  ann.Get(Letter(bob, 2));
}

// Or he would learn the address of whoever looks at his picture.
TEST_F(FriendsTest, NobodyShowsOthersAPictureFromAPlaceOfHisChoice) {
  const Text trap = "https://trap.example/me.png", own = "https://network.example/stranger.png";
  auto errorOf = [&](const Text& avatar) {
    // A picture can reach others by three ways: a friend request, a friend response and a
    // leaderboard description. The set has one element when all three answer alike. If they
    // differ, the result is -1, which no expectation below accepts.
    const std::set<int> errors{stranger.ErrorOf(Letter(bob, 1, {}, FriendRequestMessage{.avatarUrl = avatar})),
                               stranger.ErrorOf(Letter(bob, 2, {}, FriendResponseMessage{.avatarUrl = avatar})),
                               stranger.ErrorOf(PostLeaderboardEntityDescriptionRequest{
                                   .entityId = stranger.Id(),
                                   .description = {{"avatar", Bytes(avatar.View().begin(), avatar.View().end())}}})};
    return errors.size() == 1 ? *errors.begin() : -1;
  };
  EXPECT_EQ(errorOf(trap), int(ErrorCode::BadRequest));
  // The first content has no picture, and a second one with the trap follows in the same message.
  // Looking at the first alone would let it through.
  auto hidden = Letter(bob, 3);
  hidden.messages.First().Append(MessageSerializer::SerializeWithIdPrefix(FriendRequestMessage{.avatarUrl = trap}));
  EXPECT_EQ(stranger.ErrorOf(hidden), int(ErrorCode::BadRequest));
  EXPECT_EQ(InboxOf(bob), "");
  EXPECT_EQ(errorOf("h_panda"), 0);
  // A full address passes once it equals the one in the sender's own stored data; any other is
  // still refused.
  backend->users.Find(stranger.Id())->data->avatarUrl = own;
  EXPECT_EQ(errorOf(own), 0);
  EXPECT_EQ(errorOf(trap), int(ErrorCode::BadRequest));
}

TEST_F(FriendsTest, StrangersKeepNobodysFriendsAway) {
  constexpr auto kPassing = DirectMessageOptions::DoNotStore;
  // Ann is close to Bob as a friend and Cleo as a team mate, and both ways must keep their place.
  Befriend(ann, bob);
  FormTeam(cleo, {&bob});
  Heard<DirectMessage> live(bob);
  WithManyAccounts([&] { stranger.ErrorOf(Letter(bob, 3, kPassing)); });
  EXPECT_EQ(stranger.ErrorOf(Letter(bob, 3, kPassing)), int(ErrorCode::TooManyRequests));
  int ofStrangers = live.All().Count();
  // Loose bounds: strangers are heard, but with far fewer than their 120 tries.
  EXPECT_GT(ofStrangers, 10);
  EXPECT_LT(ofStrangers, 50);
  for (Game* close : {&ann, &cleo}) {
    EXPECT_EQ(close->ErrorOf(Letter(bob, 1, kPassing)), 0);
    EXPECT_EQ(live.All().Last().senderId, close->Id());
  }
  EXPECT_EQ(stranger.ErrorOf(Letter(bob, 7)), 0) << "he wants to be a friend, and there is time for that";
  // The two are from Ann and Cleo. The stranger's last letter is stored but not yet delivered
  // live.
  EXPECT_EQ(live.All().Count(), ofStrangers + 2);
  EXPECT_EQ(InboxOf(bob), "7");
}

TEST_F(FriendsTest, FeedsAreForFriends) {
  Heard<UserFeed> ofBob(bob), ofCleo(cleo), ofStranger(stranger);
  Befriend(ann, bob);
  Befriend(ann, cleo);
  // A wish of one side gives the stranger no right to read.
  ann.Get(AddFriendRequest{.friendId = stranger.Id()});
  // An id that nobody has must not spoil the request for the others in the list.
  SubsribeToUserFeedsRequest follow{.publisherIds = {"GONE", ann.Id()}};
  bob.Get(follow), cleo.Get(follow);
  EXPECT_EQ(stranger.ErrorOf(follow), int(ErrorCode::ReadAccessForbidden)) << "though he is asked";
  EXPECT_TRUE(stranger.Get(GetUserSessionsRequest{.userIds = {ann.Id(), "GONE"}}).userSessions.IsEmpty());
  EXPECT_TRUE(stranger.Get(GetLastUserSessionsRequest{.userIds = {ann.Id()}}).lastActiveTimestamps.IsEmpty());
  EXPECT_EQ(bob.Get(GetUserSessionsRequest{.userIds = {"GONE", ann.Id()}}).userIds, List{ann.Id()});
  EXPECT_EQ(bob.ErrorOf(PushToUserFeedRequest{.targetUserId = ann.Id()}), int(ErrorCode::WriteAccessForbidden));

  ann.Get(Post(1)), ann.Get(Post(2));
  Leave(ann);
  // Two posts and the notice of the log-out, which carries a session state but no messages.
  ASSERT_EQ(ofBob.All().Count(), 3);
  EXPECT_TRUE(ofBob.All().Last().messages.IsAbsent());
  EXPECT_EQ(ofBob.All().Last().session, SessionState::LoggedOut);
  EXPECT_NEAR(bob.Get(GetLastUserSessionsRequest{.userIds = {ann.Id()}}).lastActiveTimestamps[0], Clock::UtcMs(), 999);
  FetchUserFeedRequest fetch{.stopIndex = -1, .publisherIds = {ann.Id()}};
  auto stored = bob.Get(fetch).result.First()->messages;
  // Of the two posts the later one alone is stored.
  ASSERT_EQ(stored.Count(), 1);
  EXPECT_EQ(stored.First()->message, Post(2).messages.First());
  EXPECT_TRUE(stranger.Get(fetch).result.IsEmpty());

  Return(ann);
  EXPECT_EQ(ofCleo.All().Last().session, SessionState::LoggedIn);
  ann.Get(RemoveFriendRequest{.friendId = bob.Id()});
  cleo.Get(UnsubsribeFromUserFeedsRequest{.publisherIds = {ann.Id()}});
  ann.Get(Post(3));
  // The fourth was Ann's return. Post 3 reaches neither Bob, who was removed, nor Cleo, who
  // unsubscribed.
  EXPECT_EQ(ofBob.All().Count(), 4);
  EXPECT_EQ(ofCleo.All().Count(), 4);
  EXPECT_TRUE(ofStranger.All().IsEmpty());
}

TEST_F(FriendsTest, AReferralIsPaidOnce) {
  ClaimReferredUserRewardRequest claim{.referredUserId = bob.Id()};
  EXPECT_TRUE(ann.Get(claim).claimedItems.IsEmpty());
  EXPECT_EQ(bob.ErrorOf(SetReferrerRequest{.referrerUserId = bob.Id()}), int(ErrorCode::BadRequest));
  bob.Get(SetReferrerRequest{.referrerUserId = ann.Id()});
  // The first referrer stays: this second request is accepted but gives Cleo nothing to claim.
  bob.Get(SetReferrerRequest{.referrerUserId = cleo.Id()});
  EXPECT_TRUE(cleo.Get(claim).claimedItems.IsEmpty());
  EXPECT_EQ(ann.Get(claim).claimedItems.Count(), 3);
  EXPECT_TRUE(ann.Get(claim).claimedItems.IsEmpty());
  EXPECT_EQ(Belongings::Count(Inventory(), "CO"), 1'100);
}

TEST_F(FriendsTest, OnlyWhoIsNewWasBroughtBySomebody) {
  // Asking also claims, so a second question about the same pair would give false.
  auto isPaidFor = [](Game& referrer, const Game& referred) {
    return !referrer.Get(ClaimReferredUserRewardRequest{.referredUserId = referred.Id()}).claimedItems.IsEmpty();
  };
  bob.Get(SetReferrerRequest{.referrerUserId = ann.Id()});
  ann.Get(SetReferrerRequest{.referrerUserId = bob.Id()});
  EXPECT_TRUE(isPaidFor(ann, bob));
  EXPECT_FALSE(isPaidFor(bob, ann)) << "one of them was there first";
  // One second more than a day makes Cleo's account too old to count as brought by somebody.
  Clock::SetUtc(Clock::UtcMs() + kDay + 1'000);
  cleo.Get(SetReferrerRequest{.referrerUserId = ann.Id()});
  EXPECT_FALSE(isPaidFor(ann, cleo));
}

TEST_F(FriendsTest, NobodyPushesAWaitingRequestOutOfTheInbox) {
  Leave(bob);
  // The friend request is what sets Ann apart from the crowd, whose 120 letters overflow the
  // hundred places.
  ann.Get(AddFriendRequest{.friendId = bob.Id()});
  ann.Get(Letter(bob, 1));
  WithManyAccounts([&] { stranger.Get(Letter(bob, 3)); });
  Return(bob);
  std::string inbox = InboxOf(bob);
  EXPECT_EQ(inbox.size(), 100u);
  EXPECT_NE(inbox.find('1'), inbox.npos);
}

TEST_F(FriendsTest, AmongThoseWhoWaitWhoHasPlayedStaysInTheInboxLongest) {
  // Here the crowd asks for friendship too, so waiting alone no longer decides. Ann's spent
  // winnings allowance is what shows that she has played.
  backend->Transact("a match", [&] {
    backend->users.Find(ann.Id())->matches.Spend(Allowance::kWinnings);
    return true;
  });
  Leave(bob);
  ann.Get(AddFriendRequest{.friendId = bob.Id()});
  ann.Get(Letter(bob, 1));
  WithManyAccounts([&] {
    stranger.Get(AddFriendRequest{.friendId = bob.Id()});
    stranger.Get(Letter(bob, 3));
  });
  Return(bob);
  std::string inbox = InboxOf(bob);
  EXPECT_EQ(inbox.size(), 100u);
  EXPECT_NE(inbox.find('1'), inbox.npos);
}

}  // namespace
}  // namespace game::tessel

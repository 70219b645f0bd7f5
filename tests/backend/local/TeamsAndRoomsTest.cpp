/*
 * Drives a local backend through several simulated players and checks the replies, what their
 * clients end up believing and what the backend stores. Requests passed to Get or ErrorOf are
 * answered before the next line runs, whereas calls on the client modules need Settle or CatchUp
 * before their effect can be checked. Team tests start from FormTeam, room tests from the room
 * that the RoomsTest constructor fills. Time limits are crossed with Wait or Run, or by moving the
 * clock.
 */
#include "backend/client/modules/Matchmaker.h"
#include "backend/client/modules/UserDirectMessages.h"
#include "backend/client/modules/UserGroups.h"
#include "backend/client/modules/UserRooms.h"
#include "backend/local/BackendWorld.h"
#include "backend/local/matches/LocalTickets.h"
#include "backend/local/social/LocalGroups.h"
#include "backend/protocol/DirectMessages.h"
#include "backend/protocol/Payloads.h"

namespace game::tessel {
namespace {

Shared<Group> GroupOf(Game& who, const Text& id) { return who.client.Groups->Groups.Get(id); }

PushToGroupRequest Line(const Text& teamId, const Text& text, GroupMessageOptions options = {}) {
  return {.groupId = teamId,
          .messages = {MessageSerializer::SerializeWithIdPrefix(TeamChatTextMessage{.text = text})},
          .options = options};
}

CreateTicketRequest TicketFor(const List<Text>& ids) {
  CreateTicketRequest request;
  for (const Text& id : ids) request.users.Add(Shared<UserProfile>::Make(UserProfile{.userId = id}));
  return request;
}

template <class TMessage>
SendDirectMessageRequest Letter(Game& to, const TMessage& message) {
  to.client.DirectMessages->Inbox.AddListener<TMessage>([](const DirectMessageInfo&, const TMessage&) {});
  Bytes letter{1, 0, 0, 0, 0, 0, 0, 0};  // its number
  letter.Append(MessageSerializer::SerializeWithIdPrefix(message));
  return {.targetUser = to.Id(), .options = DirectMessageOptions::DoNotStore, .messages = {letter}};
}

using TeamsTest = CrowdWorld;

TEST_F(TeamsTest, ThreeTalkAndSeeEachOther) {
  Text id = FormTeam(ann, {&bob});
  EXPECT_EQ(id, "T:" + Text(id.View().substr(2, 6)).ToUpper());
  bob.Get(ChangeMemberStatuseRequest{.groupId = id, .status = {1, 2}});
  for (int line = 0; line < 51; ++line) {
    if (line % 17 == 16) Wait(6, {&ann, &bob, &cleo, &stranger});
    bob.Get(Line(id, ToText(line)));
  }
  ann.Get(Line(id, "typing", GroupMessageOptions::DoNotStore));
  // The fetch waits for the answer to the join, as the history is refused to those who aren't
  // members.
  cleo.client.Groups->Join(id, [&](const auto&) { cleo.client.Groups->FetchGroupMessages(id, 0, -1); });
  Settle();
  for (Game* member : {&ann, &bob, &cleo}) {
    EXPECT_EQ(GroupOf(*member, id)->Members.Count(), 3);
    EXPECT_EQ(GroupOf(*member, id)->Statuses[bob.Id()], Bytes({1, 2}));
    EXPECT_EQ(member->chat.Count(), member == &cleo ? 50 : 52);
  }
  EXPECT_EQ(cleo.chat.First(), "1");
  EXPECT_EQ(stranger.ErrorOf(JoinGroupRequest{.groupId = id}), int(GroupErrorCode::MemberLimitReached));

  ann.client.Groups->ChangeLeader(id, bob.Id());
  // The kick needs Bob's leadership to be settled, or it would be refused.
  Settle();
  bob.client.Groups->KickMember(id, cleo.Id());
  bob.client.Groups->Leave(id);
  Settle();
  EXPECT_FALSE(GroupOf(bob, id) || GroupOf(cleo, id));
  EXPECT_EQ(GroupOf(ann, id)->Leader, ann.Id());
  EXPECT_EQ(GroupOf(ann, id)->Members.Count(), 1);
  ann.Get(LeaveGroupRequest{.groupId = id});
  EXPECT_EQ(bob.ErrorOf(JoinGroupRequest{.groupId = id}), int(GroupErrorCode::DoesNotExist));
}

TEST_F(TeamsTest, WhoLosesHisConnectionHasHalfAMinute) {
  Text id = FormTeam(ann, {&bob, &cleo});
  Leave(ann), Leave(bob);
  // Bob is back after 28 of his 30 seconds; the 4 more below make 32 for Ann, who loses her place
  // and with it the lead.
  Wait(28, {&cleo, &stranger});
  Return(bob);
  cleo.Get(Line(id, "before he knows his team again"));
  Settle();
  ASSERT_TRUE(GroupOf(bob, id));
  EXPECT_EQ(GroupOf(bob, id)->Members.Count(), 3);
  Wait(4, {&bob, &cleo, &stranger});
  EXPECT_EQ(GroupOf(cleo, id)->Members.Count(), 2);
  EXPECT_EQ(GroupOf(bob, id)->Leader, bob.Id());

  Leave(bob), Leave(cleo);
  Run(31);
  EXPECT_TRUE(backend->groups->all.empty());
}

TEST_F(TeamsTest, WhoWasKickedStaysOutsideUnlessTheLeaderInvitesHim) {
  Text id = FormTeam(ann, {&bob, &cleo});
  auto join = [&] { return bob.ErrorOf(JoinGroupRequest{.groupId = id}); };
  auto kick = [&] { ann.Get(KickGroupMemberRequest{.groupId = id, .memberId = bob.Id()}); };
  kick();
  EXPECT_EQ(join(), int(GroupErrorCode::Forbidden));
  cleo.Get(Letter(bob, TeamInviteMessage{.teamCode = id}));
  EXPECT_EQ(join(), int(GroupErrorCode::Forbidden)) << "a member's word is not enough";
  ann.Get(Letter(bob, TeamInviteMessage{.teamCode = id}));
  EXPECT_EQ(join(), 0);
  kick();
  // Without a team code the leader's answer is a refusal and the ban stays; the same message with
  // the team's code lifts it.
  ann.Get(Letter(bob, TeamJoinResponse()));
  EXPECT_EQ(join(), int(GroupErrorCode::Forbidden)) << "she has said no";
  ann.Get(Letter(bob, TeamJoinResponse{.teamCode = id}));
  EXPECT_EQ(join(), 0);
  kick();
  // The step is 600,001 ms, just past ten minutes, by which time the kick no longer counts.
  Clock::SetUtc(Clock::UtcMs() + 10 * 60'000 + 1);
  EXPECT_EQ(join(), 0);
}

TEST_F(TeamsTest, WhoNeverLeavesHisFormerTeamMisleadsNobody) {
  Befriend(ann, bob);
  const Text hers = FormTeam(ann, {}), his = FormTeam(bob, {}), third = FormTeam(cleo, {});
  bob.Get(JoinGroupRequest{.groupId = hers});
  // A friend who has just joined holds Ann in her own team: she asks for the third and is told
  // hers. After 15 seconds the same request moves her.
  EXPECT_EQ(ann.Get(JoinGroupRequest{.groupId = third}).groupId, hers) << "he has only just come";
  Wait(15, {&ann, &bob, &cleo, &stranger});
  EXPECT_EQ(ann.Get(JoinGroupRequest{.groupId = third}).groupId, third);
  EXPECT_EQ(stranger.Get(JoinGroupRequest{.groupId = his}).groupId, his);
}

// By joining hers just as she accepts a friend's invitation, from that friend's team or from any other.
TEST_F(TeamsTest, AStrangerKeepsNobodyFromHerFriends) {
  const Text bobs = FormTeam(bob, {&stranger});
  for (Game* her : {&ann, &cleo}) {
    Befriend(*her, bob);
    // In the first round he comes from Bob's team, in the second from the one Ann has left. He is
    // no friend of hers, so he must not hold her back.
    stranger.Get(JoinGroupRequest{.groupId = FormTeam(*her, {})});
    EXPECT_EQ(her->Get(JoinGroupRequest{.groupId = bobs}).groupId, bobs);
    // Gives up any place he still has there, because Bob, Ann and Cleo will need all three seats.
    stranger.Ask(LeaveGroupRequest{.groupId = bobs});
  }
}

// While Ann changes to Cleo's.
TEST_F(TeamsTest, OnlyFriendsAreLedOnAndNobodyWhoWasRemoved) {
  for (Game* mate : {&bob, &cleo}) Befriend(ann, *mate);
  const Text former = FormTeam(ann, {&bob}), next = FormTeam(cleo, {});
  ann.Get(KickGroupMemberRequest{.groupId = former, .memberId = bob.Id()});
  // From here a request for the former team may be answered with the next one, where Ann has gone.
  // Bob's kick still forbids him that; only after the invitation is he led on. The stranger, no
  // friend of hers, gets the former team itself.
  ann.Get(JoinGroupRequest{.groupId = next});
  EXPECT_EQ(bob.ErrorOf(JoinGroupRequest{.groupId = former}), int(GroupErrorCode::Forbidden));
  backend->groups->OnInvited(former, ann.Id(), bob.Id());
  EXPECT_EQ(bob.Get(JoinGroupRequest{.groupId = former}).groupId, next);
  EXPECT_EQ(stranger.Get(JoinGroupRequest{.groupId = former}).groupId, former);
}

TEST_F(TeamsTest, ASharedBackendsGroupsOutliveIt) {
  auto restart = [&](std::initializer_list<Game*> present) {
    backend.reset();
    // Each client must have noticed the loss first, or Return would meet one that still holds its
    // old connection.
    for (Game* who : {&ann, &bob, &cleo, &stranger}) who->Until([&] { return !who->client.Client->Connection; });
    backend.emplace(LocalBackendSettings{.isShared = true});
    for (Game* who : present) Return(*who);
    Settle();
  };
  restart({&ann, &bob, &cleo});
  Text team = FormTeam(ann, {&bob, &cleo});
  bob.Get(ChangeMemberStatuseRequest{.groupId = team, .status = {7}});
  restart({&ann, &bob});
  // Cleo hasn't returned but still counts, as the reloaded team keeps her place for a while; the
  // 31 seconds below use it up.
  ASSERT_TRUE(GroupOf(ann, team));
  EXPECT_EQ(GroupOf(ann, team)->Members.Count(), 3);
  EXPECT_EQ(GroupOf(ann, team)->Statuses[bob.Id()], Bytes({7}));
  Wait(31, {&ann, &bob});
  EXPECT_EQ(GroupOf(ann, team)->Members.Count(), 2) << "who hasn't come back in time";
  for (Game* who : {&ann, &bob}) who->Get(LeaveGroupRequest{.groupId = team});
  Run(0.1);
  EXPECT_EQ(backend->store.Number("SELECT count(*) FROM live_groups"), 0);
}

TEST_F(TeamsTest, ATeamOutlivesAPauseOfMinutesAndNotOneOfHours) {
  constexpr int64_t kHour = 60 * 60'000;
  Settle();
  Restart({.isShared = true});
  Return(bob);
  const Text team = FormTeam(ann, {&bob});
  auto isThereAfter = [&](int64_t pause) {
    backend.reset();
    Clock::SetUtc(Clock::UtcMs() + pause);
    backend.emplace(LocalBackendSettings{.isShared = true});
    return backend->groups->Find(team) != nullptr;
  };
  // The backend runs on through these five hours, so the pause that follows counts as one minute,
  // not as the whole time since the last change. The same five hours with the backend gone do end
  // the team.
  Clock::SetUtc(Clock::UtcMs() + 5 * kHour);  // in which nothing in the team changes
  Run(0.1);
  EXPECT_TRUE(isThereAfter(60'000));
  EXPECT_FALSE(isThereAfter(5 * kHour));
  Run(0.1);
  EXPECT_EQ(backend->store.Number("SELECT count(*) FROM live_groups"), 0);
}

TEST_F(TeamsTest, ADiskThatWasFullBringsNoFormerMembersBack) {
  Settle();
  Restart({.isShared = true});
  for (Game* who : {&bob, &cleo}) Return(*who);
  Text team = FormTeam(ann, {&bob, &cleo});
  Leave(cleo);
  Wait(26, {&ann, &bob});
  // SQLite refuses writes in this mode, much as on a full disk. Cleo will have been away for 26 +
  // 6 = 32 seconds and must go from memory although the store can't record it.
  backend->store.Run("PRAGMA query_only = ON");
  ExpectLine("readonly");
  Wait(6, {&ann, &bob});
  EXPECT_EQ(backend->groups->Find(team)->members.Count(), 2) << "her time is over all the same";
  backend->store.Run("PRAGMA query_only = OFF");
  // Gives the backend time to store what it couldn't before; otherwise the restart could read Cleo
  // back as a third member.
  Run(6);
  Restart({.isShared = true});
  EXPECT_EQ(backend->groups->Find(team)->members.Count(), 2);
}

// As on a full disk: he and Cleo, who comes to him, still meet.
TEST_F(TeamsTest, AJoinThatIsTakenBackLeavesNoTrace) {
  Befriend(bob, cleo);
  LocalGroups& groups = *backend->groups;
  const Text cleos = FormTeam(cleo, {&stranger}), others = FormTeam(ann, {}), own = FormTeam(bob, {&cleo});
  auto meetingPlace = [&] { return groups.MeetingPlace(bob.Id(), *groups.Find(cleos)).id; };
  // Cleo has moved on from the team she formed, so Bob, her friend, is led to where she is now,
  // his own team.
  ASSERT_EQ(meetingPlace(), own);
  LocalSession& session = *backend->sessions.Find(*backend->sessions.ConnectionOf(bob.Id()));
  // Returning false rolls the transaction back. The join must vanish from the groups' memory as
  // well, or Bob could count as gone to Ann's team.
  backend->Transact("a join that isn't stored", [&] {
    groups.Join(*groups.Find(others), session);
    return false;
  });
  EXPECT_EQ(meetingPlace(), own);
}

TEST_F(TeamsTest, OnlyItsLeaderSearchesForATeam) {
  Text id = FormTeam(ann, {&bob, &cleo});
  Text own = stranger.Get(CreateTicketRequest()).result->id;
  for (const List<Text>& ids : {List{stranger.Id()}, {ann.Id(), stranger.Id()}, {ann.Id(), "NOBODY"}, {bob.Id()}})
    EXPECT_EQ(ann.ErrorOf(TicketFor(ids)), int(ErrorCode::Forbidden));
  EXPECT_EQ(ann.ErrorOf(CreateTicketRequest{.users = {nullptr}}), int(ErrorCode::BadRequest));
  EXPECT_EQ(bob.ErrorOf(TicketFor({ann.Id(), bob.Id()})), int(ErrorCode::Forbidden));
  EXPECT_FALSE(ann.Get(CancelTicketRequest{.ticketId = own}).exists);
  EXPECT_EQ(stranger.Get(FetchTicketRequest()).ticket->id, own);

  Heard<TicketAssignedMessage> assigned(bob);
  Heard<TicketUnassignedMessage> ended(bob);
  auto search = [&] { return ann.Get(TicketFor({ann.Id(), bob.Id(), cleo.Id()})).result->id; };
  Text ticket = search();
  EXPECT_EQ(assigned.All().Last().ticket->id, ticket);
  EXPECT_EQ(cleo.ErrorOf(UnassignTicketRequest{.ticketId = ticket, .userIds = {bob.Id()}}), int(ErrorCode::Forbidden));
  EXPECT_TRUE(cleo.Get(CancelTicketRequest{.ticketId = ticket}).canceled);
  EXPECT_EQ(ended.All().Last().ticket->id, ticket);

  ticket = search();
  // Set by hand, as if a match had claimed the ticket. Cancelling then reports that it exists but
  // isn't canceled, and a new search returns the same ticket.
  backend->tickets->FindOf(ann.Id())->isTaken = true;
  auto late = ann.Get(CancelTicketRequest{.ticketId = ticket});
  EXPECT_TRUE(late.exists && !late.canceled);
  EXPECT_EQ(search(), ticket) << "its match is on its way";

  backend->tickets->FindOf(ann.Id())->isTaken = false;
  cleo.Get(LeaveGroupRequest{.groupId = id});
  EXPECT_EQ(ended.All().Last().ticket->id, ticket) << "it is no longer this team";
}

// Each test starts with a room of two sides with two seats, led by Ann, in which Bob and Cleo have
// taken seats. The members are initialised before the constructor body runs, so `updates` already
// listens when the room is created.
class RoomsTest : public CrowdWorld {
 public:
  RoomsTest() {
    CreateRoomRequest request{.settings = Shared<UpdateRoomSettings>::Make(UpdateRoomSettings{.mode = "brawl"})};
    request.groups = {Shared<RoomMemberGroup>::Make(2), Shared<RoomMemberGroup>::Make(2)};
    request.groups[0]->members[0]->Set(ann.Id());
    request.groups[1]->members[0]->Set(stranger.Id());  // against his will
    ann.client.Rooms->Create(request, [this](const CreateRoomResponse& response) { id = response.room->id; });
    ann.CatchUp();
    Join(bob, 1), Join(cleo, 9);
  }
  void Join(Game& who, uint8_t side) {
    who.client.Rooms->Join({.id = id, .groupIdx = side, .fallbackToAnyGroup = true});
    Settle();
  }
  // As Ann was last told.
  std::string Seats() {
    std::string seats;
    // Sides follow one another without a separator. An empty seat gives '-', and an id that is no
    // player's, such as a bot's, gives 'm'. At least one update must have come.
    for (const auto& side : updates.All().Last().room->groups)
      for (const auto& seat : side->members) {
        Map<Text, char> letters{{ann.Id(), 'A'}, {bob.Id(), 'B'}, {cleo.Id(), 'C'}, {stranger.Id(), 'S'}, {{}, '-'}};
        seats += letters.Get(seat->id, 'm');
      }
    return seats;
  }

  Text id;
  Heard<RoomUpdatedMessage> updates{ann};
};

TEST_F(RoomsTest, MembersChangeSeats) {
  // Side 0 holds Ann and Cleo, who asked for a side 9 that doesn't exist; side 1 holds Bob and an
  // empty seat. The seat that Ann's request gave the stranger was not kept for him.
  EXPECT_EQ(Seats(), "ACB-");
  TakeRoomSpotRequest toBob{.id = id, .groupIdx = 1, .memberIdx = 0};
  EXPECT_EQ(cleo.ErrorOf(toBob), int(GroupErrorCode::MemberLimitReached));
  toBob.swap = true;
  EXPECT_EQ(cleo.ErrorOf(toBob), int(GroupErrorCode::MemberLimitReached)) << "he hasn't asked her";
  // His asking allows one swap and is used up by it: Cleo gets his seat in side 1, he gets hers in
  // side 0, and he can't swap back.
  bob.Get(Letter(cleo, RoomAskSwapSpotsMessage()));
  cleo.Get(toBob);
  EXPECT_EQ(Seats(), "ABC-");
  EXPECT_NE(bob.ErrorOf(TakeRoomSpotRequest{.id = id, .groupIdx = 1, .memberIdx = 0, .swap = true}), 0) << "once";
  EXPECT_EQ(bob.ErrorOf(TakeRoomSpotRequest{.id = id, .groupIdx = 2}), int(GroupErrorCode::BadRequest));

  ModifyRoomMemberRequest bot{.id = id, .groupIdx = 1, .memberIdx = 1, .setMemberId = stranger.Id()};
  EXPECT_EQ(ann.ErrorOf(bot), int(GroupErrorCode::BadRequest));
  bot.setMemberId = "m.1";
  ann.Get(bot);
  // Without a seat index he gets the bot's, and no asking is needed: the bot moves to his old seat
  // in side 0.
  bob.Get(TakeRoomSpotRequest{.id = id, .groupIdx = 1, .swap = true});
  EXPECT_EQ(Seats(), "AmCB");
  // Side 1 is full, so he falls back to side 0, where the bot makes way for a player.
  Join(stranger, 1);
  EXPECT_EQ(Seats(), "ASCB");
  EXPECT_EQ(ann.ErrorOf(ModifyRoomGroupsRequest{.id = id, .membersPerGroup = {1, 2}}),
            int(GroupErrorCode::MemberLimitReached));

  Heard<RoomUpdatedMessage> ofKicked(stranger);
  ann.Get(KickGroupMemberRequest{.groupId = id, .memberId = stranger.Id()});
  EXPECT_TRUE(ofKicked.All().IsEmpty());
  EXPECT_FALSE(GroupOf(stranger, id));
  // The kick left "A-CB". Side 1 shrinks to one seat, which Cleo keeps, and Bob moves to the first
  // free one in side 0, now three long.
  ann.Get(ModifyRoomGroupsRequest{.id = id, .membersPerGroup = {3, 1}});
  EXPECT_EQ(Seats(), "AB-C");
  Leave(cleo);
  Wait(31, {&ann, &bob});
  EXPECT_EQ(Seats(), "AB--");
  ann.Get(DestroyRoomRequest{.id = id});
  bob.CatchUp();
  EXPECT_FALSE(GroupOf(bob, id));
}

TEST_F(RoomsTest, OnlyPublicOnesAreFound) {
  auto found = [&](FetchRoomsRequest search) { return stranger.Get(search).rooms.Count(); };
  EXPECT_EQ(found({.sort = RoomSorting::Nearest, .modes = {"brawl"}, .state = RoomState::Idle, .limit = 31}), 1);
  EXPECT_EQ(found({.modes = {"race"}}), 0);
  EXPECT_EQ(found({.skip = 1}), 0);
  auto settings = Shared<UpdateRoomSettings>::Make(UpdateRoomSettings{.privacy = RoomPrivacy::Private});
  ann.Get(UpdateRoomRequest{.id = id, .settings = settings});
  EXPECT_EQ(found({.privacy = RoomPrivacy::Private}), 0);
  EXPECT_FALSE(stranger.Get(FetchRoomsRequest()).rooms.IsAbsent());
}

TEST_F(RoomsTest, StartsWhereThereAreMatchServers) {
  auto set = [&](RoomState state) {
    auto settings = Shared<UpdateRoomSettings>::Make(UpdateRoomSettings{.state = state});
    return ann.ErrorOf(UpdateRoomRequest{.id = id, .settings = settings});
  };
  EXPECT_EQ(set(RoomState::InMatch), int(GroupErrorCode::BadRequest));
  EXPECT_EQ(ann.ErrorOf(AssignRoomMatchRequest{.id = id}), int(ErrorCode::Locked));
  // With no result from it the room stays in Allocating; a second start is refused, but the leader
  // can still set the room back to Idle.
  backend->groups->StartMatch = [](LocalGroup&) { return std::nullopt; };
  EXPECT_EQ(ann.Get(AssignRoomMatchRequest{.id = id}).room->state, RoomState::Allocating);
  EXPECT_NE(ann.ErrorOf(AssignRoomMatchRequest{.id = id}), 0);
  EXPECT_EQ(set(RoomState::Idle), 0);
  EXPECT_EQ(updates.All().Last().room->state, RoomState::Idle);
}

TEST_F(RoomsTest, EachRequestIsForMembersOrForTheLeader) {
  auto forMembers = [&](auto... requests) {
    for (int error : {stranger.ErrorOf(requests)...}) EXPECT_EQ(error, int(GroupErrorCode::MemberDoesNotExist));
  };
  // The same requests are tried twice: an outsider must be told that he is no member, and Bob, a
  // member but not the leader, that it is forbidden.
  auto forLeader = [&](auto... requests) {
    forMembers(requests...);
    for (int error : {bob.ErrorOf(requests)...}) EXPECT_EQ(error, int(GroupErrorCode::Forbidden));
  };
  // Compared at the end: none of these refusals may have sent Ann an update.
  int told = updates.All().Count();
  forMembers(FetchGroupInfoRequest{.groupId = id}, FetchGroupMembersRequest{.groupId = id},
             FetchGroupMemberStatusesRequest{.groupId = id}, FetchGroupMessagesRequest{.groupId = id},
             ChangeMemberStatuseRequest{.groupId = id}, Line(id, "hello"), FetchRoomRequest{.id = id},
             TakeRoomSpotRequest{.id = id});
  forLeader(DestroyGroupRequest{.groupId = id}, KickGroupMemberRequest{.groupId = id, .memberId = cleo.Id()},
            ChangeGroupLeaderRequest{.groupId = id, .memberId = bob.Id()}, UpdateRoomRequest{.id = id},
            DestroyRoomRequest{.id = id}, ModifyRoomGroupsRequest{.id = id}, ModifyRoomMemberRequest{.id = id},
            AssignRoomMatchRequest{.id = id});
  EXPECT_EQ(stranger.ErrorOf(LeaveGroupRequest{.groupId = id}), int(GroupErrorCode::DoesNotExist));
  EXPECT_EQ(stranger.ErrorOf(JoinGroupRequest{.groupId = id}), int(GroupErrorCode::DoesNotExist)) << "without a seat";
  EXPECT_EQ(stranger.ErrorOf(FetchUserMembershipsRequest{.userId = ann.Id()}), int(GroupErrorCode::Forbidden));
  for (const char* name : {"R:MINE", "T:small", "T:AB", ""})
    EXPECT_EQ(stranger.ErrorOf(CreateGroupRequest{.name = name}), int(GroupErrorCode::BadRequest)) << name;
  EXPECT_EQ(updates.All().Count(), told);
}

}  // namespace
}  // namespace game::tessel

/*
 * Plays two clients, ann and bob, through the life of a group: creating, joining, statuses,
 * messages, leaving, kicking and errors. The fixture acts as the backend with one group, whose
 * members, statuses and stored messages are plain fields that tests may change before a fetch.
 * Handlers push news to the members and then return the answer, so a client hears the news first.
 * What each client reports goes into annTold or bobTold, and the tests compare those texts word by
 * word, which fixes the order of events too.
 */
#include "TwoPlayers.h"
#include "backend/client/modules/Authentication.h"
#include "backend/client/modules/UserRooms.h"
#include "backend/protocol/Payloads.h"

namespace game::tessel {
namespace {

// The backend keeps one group, which tells all members before it answers.
class GroupsTest : public TwoPlayers {
 public:
  GroupsTest() {
    Watch(ann, annTold);
    Watch(bob, bobTold);
    AnswerUser<CreateGroupRequest>([this](const Text& user, const CreateGroupRequest& request) {
      // The name serves as a prefix: "T:" becomes the id "T:1", which the tests then use.
      group = {.groupId = request.name + "1", .leaderId = user, .settings = request.settings};
      members = {user};
      return group;
    });
    AnswerUser<JoinGroupRequest>([this](const Text& user, const JoinGroupRequest& request) {
      // Added before the telling, so the one who joins gets the news as well, ahead of the answer.
      members.Add(user);
      TellMembers(UserJoinedGroupMessage{{.groupId = request.groupId}, user});
      return group;
    });
    AnswerUser<LeaveGroupRequest>([this](const Text& user, const LeaveGroupRequest& request) {
      // Told before the removal, or the one who leaves would miss the news. Kicking below keeps
      // the same order.
      TellMembers(UserLeftGroupMessage{{.groupId = request.groupId}, user});
      members.Remove(user);
      return OkResponse();
    });
    AnswerUser<KickGroupMemberRequest>([this](const Text& user, const KickGroupMemberRequest& request) {
      TellMembers(GroupMemberKickedOutMessage{{.groupId = request.groupId}, user, request.memberId});
      members.Remove(request.memberId);
      return OkResponse();
    });
    AnswerUser<ChangeGroupLeaderRequest>([this](const Text& user, const ChangeGroupLeaderRequest& request) {
      // The new leader comes first in the message, then the old one.
      TellMembers(GroupLeaderChangedMessage{{.groupId = request.groupId}, request.memberId, user});
      return OkResponse();
    });
    AnswerUser<ChangeMemberStatuseRequest>([this](const Text& user, const ChangeMemberStatuseRequest& request) {
      // Replaces the whole list, so only the latest status is kept here.
      statuses = {Shared<MemberStatus>::Make(MemberStatus{user, request.status})};
      TellMembers(GroupMemberStatusChangedMessage{{.groupId = request.groupId}, statuses[0]});
      return OkResponse();
    });
    AnswerUser<PushToGroupRequest>([this](const Text& user, const PushToGroupRequest& request) {
      // Every message of a request is pushed by itself. Only those sent with None enter the log,
      // so a later fetch leaves out the ones marked DoNotStore.
      for (const Bytes& message : request.messages) {
        TellMembers(GroupMessage{{.groupId = request.groupId}, user, message});
        if (request.options == GroupMessageOptions::None)
          log.Add(Shared<PublisherMessage>::Make(PublisherMessage{.publisherId = user, .message = message}));
      }
      return OkResponse();
    });
    AnswerUser<FetchGroupMessagesRequest>([this](const Text&, const FetchGroupMessagesRequest& request) {
      return FetchGroupMessagesResponse{.groupId = request.groupId, .messages = log};
    });
    AnswerUser<DestroyGroupRequest>([](const Text&, const DestroyGroupRequest&) { return OkResponse(); });
    AnswerUser<FetchGroupInfoRequest>([this](const Text&, const FetchGroupInfoRequest&) { return group; });
    AnswerUser<FetchGroupMembersRequest>([this](const Text&, const FetchGroupMembersRequest& request) {
      return FetchGroupMembersResponse{.groupId = request.groupId, .members = members};
    });
    AnswerUser<FetchGroupMemberStatusesRequest>([this](const Text&, const FetchGroupMemberStatusesRequest& request) {
      return FetchGroupMemberStatusesResponse{.groupId = request.groupId, .statuses = statuses};
    });
  }

  // Hooks into a group as soon as it is added and writes a short word for each event. The nested
  // listeners refer to the player's string itself, which belongs to the fixture, so they can go on
  // writing after Watch has returned.
  void Watch(TesselClient& player, std::string& told) {
    player.Groups->OnGroupAdded.Add([&told](const Shared<Group>& group) {
      told += "added:" + group->GroupId.Str() + " ";
      group->OnLeaderChanged.Add([&](const Text& now, const Text& old) { told += old.Str() + ">" + now.Str() + " "; });
      group->OnStatusChanged.Add([&](const MemberStatus& status) {
        // An absent value means that the status is gone, as when a member leaves.
        told += status.member.Str() + (status.value.IsAbsent() ? ":none " : ":status ");
      });
      group->OnSettingsChanged.Add([&](const GroupSettings&) { told += "settings "; });
      // Taken by value because it is sorted for the text, which makes the order of the members
      // irrelevant to the tests.
      group->OnMembersChanged.Add([&](List<Text> all) {
        std::ranges::sort(all);
        for (const Text& member : all) told += member.Str() + ",";
        told += " ";
      });
      group->OnMemberJoined.Add([&](const Text& member) { told += "+" + member.Str() + " "; });
      group->OnMemberLeft.Add([&](const Text& member) { told += "-" + member.Str() + " "; });
      group->OnMemberKickedOut.Add(
          [&](const Text& member, const Text& leader) { told += leader.Str() + " kicked " + member.Str() + " "; });
      group->Messages.AddListener<TeamChatTextMessage>([&](const Text& sender, const TeamChatTextMessage& message) {
        told += sender.Str() + " says " + message.text.Str() + " ";
      });
    });
    player.Groups->OnGroupRemoved.Add([&](const Shared<Group>&) { told += "removed "; });
  }
  // told is itself a reference, so the callback reaches the fixture's string and not a parameter
  // that has ended.
  auto Tell(std::string& told) {
    return [&] { told += "done "; };
  }
  void TellMembers(const auto& message) {
    for (const Text& member : members) SendTo(member, message);
  }
  // Leaves ann as leader and bob as member of "T:1", with both strings compared up to that point.
  // Most tests of groups start here.
  void BothJoin() {
    ann.Groups->Create("T:", CreateGroupOptions::UseNameAsGenerateIdPrefix, {});
    // The group is added from the answer to the request. Its members follow from a separate fetch,
    // hence "ann," after "added:".
    ExpectTold(annTold, "added:T:1 ann, ");
    bob.Groups->Join("T:1");
    ExpectTold(annTold, "+bob ann,bob, ");
    // No "+bob" here: the news of his own joining reaches bob before the answer that adds the
    // group on his side.
    ExpectTold(bobTold, "added:T:1 ann,bob, ");
  }

  GroupInfoResponse group;
  List<Text> members;
  List<Shared<MemberStatus>> statuses;
  List<Shared<PublisherMessage>> log;
  std::string annTold, bobTold;
};

TEST_F(GroupsTest, MembersSeeEachOther) {
  BothJoin();
  EXPECT_TRUE(bob.Groups->JoiningRequests.IsEmpty());
  // The second call sets an equal status. It is answered, hence two "done ", but reported only
  // once, as the client compares contents.
  for (int i = 0; i < 2; ++i) bob.Groups->ChangeStatus("T:1", {1, 2}, Tell(bobTold));
  ExpectTold(annTold, "bob:status ");
  ExpectTold(bobTold, "bob:status done done ");

  ann.Groups->PushToGroup("T:1", List<TeamChatTextMessage>{{.text = "hi"}, {.text = "there"}},
                          GroupMessageOptions::None);
  ann.Groups->PushToGroup("T:1", TeamChatTextMessage{.text = "psst"}, GroupMessageOptions::DoNotStore);
  ExpectTold(bobTold, "ann says hi ann says there ann says psst ");
  // Stored messages run through the same listeners as live ones, so bob hears them a second time.
  // "psst" was not stored and stays away.
  bob.Groups->FetchGroupMessages("T:1");
  ExpectTold(bobTold, "ann says hi ann says there ");
  // A sender hears its own messages too. There are three and no repeats, since only bob fetched.
  ExpectTold(annTold, "ann says hi ann says there ann says psst ");

  ann.Groups->ChangeLeader("T:1", "bob", Tell(annTold));
  ExpectTold(annTold, "ann>bob done ");
  ExpectTold(bobTold, "ann>bob ");
  bob.Groups->Leave("T:1", Tell(bobTold));
  // The one who left loses his status as well, and only then is the new list of members told.
  ExpectTold(annTold, "-bob bob:none ann, ");
  ExpectTold(bobTold, "-bob bob:none ann, removed done ");
}

TEST_F(GroupsTest, KickedMembersAreOut) {
  BothJoin();
  // Holds the group beyond its removal, to show below that its listeners are cut off and not
  // merely out of reach.
  Shared<Group> last = bob.Groups->Groups["T:1"];
  ann.Groups->KickMember("T:1", "bob", Tell(annTold));
  // "bob:none " comes although bob never set a status in this test. A kick tells everything a
  // leave does and then adds who did it.
  ExpectTold(annTold, "-bob bob:none ann, ann kicked bob done ");
  ExpectTold(bobTold, "-bob bob:none ann, ann kicked bob removed ");
  EXPECT_TRUE(bob.Groups->Groups.IsEmpty());
  last->MemberJoined("eve");
  EXPECT_EQ(bobTold, "") << "nobody listens any more";
}

TEST_F(GroupsTest, FetchesTellWhatChanged) {
  BothJoin();
  statuses = {Shared<MemberStatus>::Make(MemberStatus{"bob", {1}}),
              Shared<MemberStatus>::Make(MemberStatus{"ann", {2}})};
  ann.Groups->FetchMemberStatuses("T:1");
  ExpectTold(annTold, "bob:status ann:status ");
  members = {"ann", "eve"};
  ann.Groups->FetchMembers("T:1");
  // A fetched list is told as a whole, without "-bob" or "+eve". The status of bob, who is missing
  // from it, is dropped.
  ExpectTold(annTold, "bob:none ann,eve, ");

  auto fetchInfo = [this] { ann.Groups->FetchInfo("T:1", [this](const auto&) { annTold += "done "; }); };
  // zoe isn't among the members, so the fetched leader is first added as one and only then told as
  // leader.
  group.leaderId = "zoe";
  group.settings = Shared<GroupSettings>::Make(GroupSettings{.maxMembers = 3});
  fetchInfo();
  ExpectTold(annTold, "+zoe ann,eve,zoe, ann>zoe settings done ");
  // The same info again changes nothing, so only the callback speaks.
  fetchInfo();
  ExpectTold(annTold, "done ");
  // Absent settings in an answer don't clear the known ones, so maxMembers is still 3 at the end.
  group.settings = {};
  fetchInfo();
  ExpectTold(annTold, "done ");
  EXPECT_EQ(ann.Groups->Groups["T:1"]->Settings->maxMembers, 3);
}

TEST_F(GroupsTest, ErrorsThatSayThatItIsGoneRemoveIt) {
  // Otherwise each group added below would send fetches of its own, whose errors would mix with
  // the one under test.
  ann.Groups->AutoFetchMembers = ann.Groups->AutoFetchMembersStatuses = false;
  using Fail = Callback<ErrorResponse>;
  UserGroups& groups = *ann.Groups;
  UserRooms& rooms = *ann.Rooms;
  AnswerUser<DestroyRoomRequest>([](const Text&, const DestroyRoomRequest&) { return DestroyRoomResponse(); });
  // Each call fails once with 106 and once with 107, and gone is the code that must remove the
  // group. "Leave" gives "removed 106 " and then just "107 ", while "ChangeStatus" gives "106 "
  // and then "removed 107 ".
  const struct {
    const char* name;
    std::function<void(Fail)> run;
    int gone;  // 0 when no error removes it
  } cases[] = {
      {"Leave", [&](Fail fail) { groups.Leave("R:1", {}, fail); }, 106},
      {"Destroy", [&](Fail fail) { groups.Destroy("R:1", {}, fail); }, 106},
      {"ChangeLeader", [&](Fail fail) { groups.ChangeLeader("R:1", "bob", {}, fail); }, 106},
      {"FetchInfo", [&](Fail fail) { groups.FetchInfo("R:1", {}, fail); }, 106},
      {"FetchMembers", [&](Fail fail) { groups.FetchMembers("R:1", {}, fail); }, 106},
      {"leaving a room", [&](Fail fail) { rooms.Leave("R:1", {}, fail); }, 106},
      {"destroying a room", [&](Fail fail) { rooms.Destroy("R:1", {}, fail); }, 106},
      {"ChangeStatus", [&](Fail fail) { groups.ChangeStatus("R:1", {}, {}, fail); }, 107},
      {"KickMember", [&](Fail fail) { groups.KickMember("R:1", "bob", {}, fail); }, 0},
      {"FetchMemberStatuses", [&](Fail fail) { groups.FetchMemberStatuses("R:1", {}, {}, fail); }, 0},
  };
  for (const auto& [name, run, gone] : cases)
    for (int code : {106, 107}) {
      // The run before may have removed the group, so it is added again. Whatever the adding told
      // is cleared before the call.
      groups.TryAdd(GroupInfoResponse{.groupId = "R:1", .leaderId = "ann"});
      annTold.clear();
      failWith = code;
      run([&](const ErrorResponse& error) { annTold += std::to_string(error.code) + " "; });
      SCOPED_TRACE(name);
      // The removal comes before the failure callback, so a caller already finds the group gone.
      ExpectTold(annTold, (code == gone ? "removed " : "") + std::to_string(code) + " ");
    }
  // A leave that failed must not stay marked as under way. The same holds for the failed join
  // below.
  EXPECT_TRUE(groups.LeavingRequests.IsEmpty());

  failWith = 108;
  ExpectLine("MemberLimitReached ErrorCode (108)");
  groups.Join("T:9");
  Settle();
  EXPECT_TRUE(groups.JoiningRequests.IsEmpty());
}

TEST_F(GroupsTest, NewsOfUnknownGroups) {
  auto push = [this](const auto& message) {
    SendTo("ann", message);
    Settle();
  };
  // News about ann herself, or about a kick, passes quietly when the group isn't known.
  push(UserJoinedGroupMessage{{.groupId = "T:9"}, "ann"});
  push(UserLeftGroupMessage{{.groupId = "T:9"}, "ann"});
  push(GroupMemberKickedOutMessage{{.groupId = "T:9"}, "bob", "eve"});
  // While ann's own join is pending, the group may well be unknown yet, so news of others joining
  // it is no reason for a line. Once the mark is cleared, the same message logs one.
  ann.Groups->JoiningRequests.Add("T:9");
  push(UserJoinedGroupMessage{{.groupId = "T:9"}, "bob"});
  ann.Groups->JoiningRequests.Clear();
  ExpectLine("[OnJoined]The group does not exist locally T:9 : bob");
  push(UserJoinedGroupMessage{{.groupId = "T:9"}, "bob"});
  ExpectLine("The group des not exist locally");
  push(GroupMessage{{.groupId = "T:9"}, "bob", {1, 2, 3}});
  ExpectLine("The group des not exist locally");
  // Sending checks for a local group before anything goes out, just as receiving does.
  ann.Groups->PushToGroup("T:9", TeamChatTextMessage(), GroupMessageOptions::None);
  ExpectLine("Invalid Group ID");
  ann.Groups->FetchGroupMessages("");
  ExpectLine("Group should have a proper ID");
  EXPECT_FALSE(ann.Groups->TryAdd(GroupInfoResponse()));
  EXPECT_EQ(annTold, "");
}

TEST_F(GroupsTest, FollowTheLogIn) {
  BothJoin();
  // Gives the log-out message a listener that does nothing. The members kept here stay as they
  // are, so the group can come back with the next log-in.
  server.Messages.AddListener<LogOutMessage>([](int, const LogOutMessage&) {});
  ann.Auth->LogOut();
  ExpectTold(annTold, "removed ");
  AnswerUser<FetchUserMembershipsRequest>([](const Text& user, const FetchUserMembershipsRequest&) {
    // Only ids are returned. The client then fetches info and members for each, which is why the
    // group appears with both names.
    return FetchUserMembershipsResponse{.userId = user, .groups = {"T:1"}};
  });
  ann.Auth->LogIn(LogInWithCustomIDRequest{.customId = "ann"});
  ExpectTold(annTold, "added:T:1 ann,bob, ");
}

TEST_F(GroupsTest, RoomsAreGroups) {
  auto room = [](const char* id) { return Shared<RoomModel>::Make(RoomModel{.id = id}); };
  auto info = [](const char* id) { return Shared<GroupInfo>::Make(GroupInfo{.groupId = id, .leaderId = "ann"}); };
  // The handler for creating a room doesn't fill the members as the one for groups does, so it is
  // done by hand.
  members = {"ann"};
  AnswerUser<CreateRoomRequest>([&](const Text&, const CreateRoomRequest& request) {
    CreateRoomResponse response;
    response.room = room("R:1");
    response.group = info("R:1");
    return response;
  });
  AnswerUser<JoinRoomRequest>([&](const Text& user, const JoinRoomRequest& request) {
    members.Add(user);
    TellMembers(UserJoinedGroupMessage{{.groupId = request.id}, user});
    return JoinRoomResponse(room("R:1"), info("R:1"));
  });
  ann.Rooms->Create({}, [this](const CreateRoomResponse& response) { annTold += response.room->id.Str() + " "; });
  // The group is already there when the callback runs, but its members are still being fetched.
  ExpectTold(annTold, "added:R:1 R:1 ann, ");
  bob.Rooms->Join({.id = "R:1"}, [this](const Shared<Group>& group) { bobTold += group->Leader.Str() + " "; });
  ExpectTold(bobTold, "added:R:1 ann ann,bob, ");
  ExpectTold(annTold, "+bob ann,bob, ");
  // No handler for leaving a room exists here. The events show that it goes out as a leave of the
  // group with the same id.
  bob.Rooms->Leave("R:1", Tell(bobTold));
  ExpectTold(bobTold, "-bob bob:none ann, removed done ");

  int errors = 0;
  CloudRequestEvents::OnErrorResponse->Add([&](const ErrorResponse& error) { errors += error.code == 408; });
  // These listeners take the requests and never answer, so both must end with 408.
  server.Messages.AddListener<AssignRoomMatchRequest>([](int, const AssignRoomMatchRequest&) {});
  server.Messages.AddListener<FetchRoomRequest>([](int, const FetchRoomRequest&) {});
  ann.Rooms->AssignMatch.Execute({.id = "R:1"});
  ann.Rooms->Fetch.Execute({.id = "R:1"});
  // One request has given up after 17 seconds, the other only by 32.
  Pass(17);
  EXPECT_EQ(errors, 1);
  Pass(15);
  EXPECT_EQ(errors, 2);
}

}  // namespace
}  // namespace game::tessel

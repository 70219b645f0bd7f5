/*
 * Lets three games form, join, change and leave teams and rooms on one local backend, and checks
 * that all sides agree on who is where. Groups are made by helpers or invitations, answers are
 * sent in awkward order or while the backend refuses, and after settling each game's current group
 * is compared with the others' or with the backend's own list. A player belongs to one group in
 * the end, so most tests look for someone left in two places or in none. Statuses, chat, pings and
 * toasts are checked along the way.
 */
#include "backend/client/messaging/NetworkClient.h"
#include "backend/client/modules/UserDirectMessages.h"
#include "backend/client/modules/UserRooms.h"
#include "backend/local/LocalBackend.h"
#include "backend/local/social/LocalGroups.h"
#include "backend/protocol/Groups.h"
#include "backend/protocol/Payloads.h"
#include "backend/protocol/Statuses.h"
#include "engine/canvas/TextGraphic.h"
#include "models/RoomExtensions.h"
#include "online/TesselManager.h"
#include "online/social/TesselFriends.h"
#include "online/social/TesselRooms.h"
#include "online/social/TesselTeams.h"
#include "support/Words.h"
#include "support/menu/OnlineTest.h"
#include "ui/windows/UIPopup.h"

namespace game {
namespace {

using tessel::GroupState;

// The handlers attached here write into one story and refer to the players, who live as long as
// the fixture does.
class ThreePlayers : public OnlineTest {
 public:
  // As his screens would: yes to each team, and to a room when he isn't to be asked.
  static void Follow(OnlinePlayer& player) {
    player->Teams->OnInvite.Add([&](const auto& info, const tessel::TeamInviteMessage& invite) {
      player->Teams->RespondToInvite(info.userId, invite.teamCode, true);
    });
    // A room invitation without force is left unanswered, as it would wait for the player's own
    // decision.
    player->Rooms->OnInvite.Add([&](const auto& info, const tessel::RoomInviteMessage& invite) {
      if (invite.force) player->Rooms->RespondToInvite(info.userId, invite, true);
    });
  }
  void BefriendAll() {
    Befriend(kim, lou);
    Befriend(lou, max);
    Befriend(max, kim);
  }
  // Works for teams and rooms alike. Group ids begin with "T:" or "R:", and only these two
  // characters are written, so moving from a team to a room reads "in R:out T:".
  template <class Module>
  void Listen(Module& module) {
    module.OnJoined.Add([this](const auto& group) { story += "in " + group->GroupId.Str().substr(0, 2); });
    module.OnLeft.Add([this](const auto& group) { story += "out " + group->GroupId.Str().substr(0, 2); });
  }
  // Gives the text of an open toast and an empty text when none is shown, so one comparison covers
  // both.
  static Text Toast(OnlinePlayer& player) {
    return player.In([] {
      Ref<UIPopup> toast = UIPopup::Toast();
      return toast->IsOpen() ? toast->titleText->template Get<TextGraphic>()->text : Text();
    });
  }
  // Puts state, size and capacity into one value, so that a friend's view can be compared at once:
  // three in a team of three, or three in a room of six.
  static std::array<int, 3> GroupOf(const tessel::PlayerStatusMessage& status) {
    return {int(status.groupState), status.groupMemberCount, status.maxGroupMemberCount};
  }

  std::string story;
  OnlinePlayer &kim = AddPlayer("Kim"), &lou = AddPlayer("Lou"), &max = AddPlayer("Max");
};

// The same evening is played twice, on a calm backend and on one with delays and troubled pushes.
// Both must end alike.
class EveningTest : public ThreePlayers, public testing::WithParamInterface<bool> {};
INSTANTIATE_TEST_SUITE_P(CalmAndTroubled, EveningTest, testing::Bool());

TEST_P(EveningTest, FriendsFormATeamTurnItIntoARoomAndFindItAgain) {
  if (GetParam()) Backend().trouble = {.delay = 0.15, .pushes = 2};
  Befriend(kim, lou);
  Befriend(kim, max);
  Follow(lou);
  Follow(max);
  Listen(*lou->Teams);
  Listen(*lou->Rooms);
  // Lou holds this one object all evening, so later checks show that the status is updated in
  // place.
  Shared<FriendState> kimAsSeen = lou->Friends->States[kim.id];

  // Kim has no team yet and invites three times in one frame, Lou twice. This must make a single
  // team and seat Lou once.
  for (OnlinePlayer* other : {&lou, &lou, &max}) kim->Teams->SendInvite(other->id);
  Settle();
  ASSERT_TRUE(kim->Teams->HasMember(lou.id) && kim->Teams->HasMember(max.id));
  EXPECT_EQ(kim->Client->Groups->Groups.Count(), 1);
  EXPECT_EQ(lou->Teams->GetMemberStatus(max.id)->playerName, "Max");
  EXPECT_TRUE(lou->Teams->GetMemberStatus(kim.id)->matchmakerIntArgs.Contains("local-ping"));
  EXPECT_EQ(GroupOf(*kimAsSeen->playerStatus), (std::array{int(GroupState::InTeam), 3, 3}));

  // Nobody is invited by hand here. Making the room has to bring the whole team along and dissolve
  // the team.
  CreateRoom(kim);
  Settle();
  Settle();
  ASSERT_TRUE(kim->Rooms->HasMember(lou.id) && kim->Rooms->HasMember(max.id));
  EXPECT_FALSE(kim->Teams->Current || lou->Teams->Current || max->Teams->Current);
  EXPECT_EQ(GroupOf(*kimAsSeen->playerStatus), (std::array{int(GroupState::InRoom), 3, 6}));

  Text roomId = kim->Rooms->Current->GroupId;
  auto say = [&](OnlinePlayer& player, const auto& message) {
    player->Client->Groups->PushToGroup(roomId, message, tessel::GroupMessageOptions::None);
    Settle();
  };
  say(kim, tessel::RoomChatTextMessage{.text = "Ready?"});
  // Typing is a passing sign. It isn't part of the history that Lou receives after coming back.
  say(max, tessel::RoomChatTypingMessage());
  say(max, tessel::RoomChatEmojiMessage{.emojiId = 7});
  EXPECT_EQ(lou->Rooms->ChatMessages.Last().id, 7);

  lou.DropLine();
  // The room and its chat are cleared as soon as the line is gone, before any new log-in. What is
  // found later has therefore come from the backend again.
  Await([&] { return !lou->Rooms->Current; });
  EXPECT_FALSE(lou->Rooms->Room.Value);
  EXPECT_TRUE(lou->Rooms->ChatMessages.IsEmpty());
  Await([&] { return lou.IsSignedIn(); });
  Settle();
  // The room is entered before the team is left, so nobody stands outside in between. The last two
  // entries are the lost line and the return.
  EXPECT_EQ(story, "in T:in R:out T:out R:in R:");
  EXPECT_EQ(lou->Rooms->Room.Value->id, roomId);
  EXPECT_EQ(lou->Rooms->GetMemberStatus(kim.id)->playerName, "Kim");
  const List<ChatMessage>& chat = lou->Rooms->ChatMessages;
  ASSERT_EQ(chat.Count(), 2);
  EXPECT_EQ(chat[0].senderId, kim.id);
  EXPECT_EQ(chat[0].textMessage, "Ready?");
  EXPECT_EQ(chat[1].type, ChatMessageType::Emoji);
  // A lost line that heals in time is no reason to bother anyone, not even Lou.
  for (OnlinePlayer* player : {&kim, &lou, &max}) EXPECT_EQ(Toast(*player), Text()) << player->name.Str();
}

using TeamsTest = ThreePlayers;

// Whichever of the questions that follow his log-in the busy backend leaves unanswered.
TEST_F(TeamsTest, WhoComesBackToABusyBackendLearnsWhereHeIsAllTheSame) {
  FormTeam({&kim, &lou});
  for (int frames = 0; frames < 4; ++frames) {
    SCOPED_TRACE(frames);
    lou.DropLine();
    Await([&] { return !lou.IsSignedIn(); });
    Await([&] { return lou.IsSignedIn(); });
    // Each round lets one frame more pass after the log-in before the refusals begin, so another
    // of the questions is hit.
    for (int i = 0; i < frames; ++i) Frame();
    Backend().trouble.refused = 1;
    Run(1);
    Backend().trouble = {};
    // Leaves time for the refused questions to be asked again. Nothing else prompts Lou's game to
    // do so.
    Run(12);
    ASSERT_TRUE(lou->Teams->Current);
    EXPECT_EQ(lou->Teams->Current->Members.Count(), 2);
    EXPECT_TRUE(lou->Teams->GetMemberStatus(kim.id));
  }
}

TEST_F(TeamsTest, WhoIsRefusedStaysWhereHeIs) {
  Backend().trouble.refused = 1;
  kim->Teams->SendInvite(lou.id);
  Settle();
  // A refused invitation must not stay pending, or it would look as if Lou could still answer.
  EXPECT_TRUE(kim->Teams->pendingInvites.IsEmpty());
  EXPECT_FALSE(Toast(kim).IsEmpty());

  Backend().trouble = {};
  FormTeam({&kim, &lou});
  FormTeam({&max});
  Listen(*lou->Teams);
  // The code is the group id without its two leading characters. Join takes this short form, and
  // elsewhere in these tests the full id.
  Text code = max->Teams->Current->GroupId.View().substr(2);
  auto done = [this](const auto&) { story += "done "; };
  Backend().trouble.refused = 1;
  lou->Teams->Join(code, done);
  Settle();
  // The refusal must come before anything is given up: Lou neither leaves the old team nor is told
  // that the join is done.
  EXPECT_EQ(story, "");

  Backend().trouble = {};
  lou->Teams->Join(code, done);
  Settle();
  // Joining the team Lou is already in only reports done, without leaving and entering again. The
  // unknown code reports failure and leaves Lou's place untouched.
  lou->Teams->Join(code, done);
  lou->Teams->Join("NOWHERE", done, [this](const auto&) { story += "failed"; });
  Settle();
  EXPECT_EQ(story, "out T:in T:done done failed");
  EXPECT_EQ(Toast(lou), lou.In([] { return Words("#error_gone"); }));
  EXPECT_TRUE(max->Teams->HasMember(lou.id));
}

TEST_F(TeamsTest, WhoChangesWhileTheBackendIsBusyLeavesTheFormerTeamAllTheSame) {
  FormTeam({&kim, &lou});
  FormTeam({&max});
  Text team = max->Teams->Current->GroupId;
  // Only leaving is refused from here on, while joining still works. A lambda without captures is
  // turned into a plain function pointer by the plus sign.
  Backend().On<tessel::LeaveGroupRequest>(
      +[](tessel::LocalBackend&, tessel::LocalSession&,
          const tessel::LeaveGroupRequest&) -> tessel::Answer<tessel::LeaveGroupRequest> { return tessel::TooFast(); });
  lou->Teams->Join(team);
  Settle();
  // For the moment Lou counts as a member in both teams: Lou's game shows the new one while Kim's
  // still lists Lou.
  ASSERT_TRUE(lou->Teams->HasMember(max.id) && kim->Teams->HasMember(lou.id));
  // Puts the usual answers back. Lou's game must have kept the unfinished leaving in mind and try
  // it again unasked.
  tessel::AnswerGroups(Backend());
  Await([&] { return !kim->Teams->HasMember(lou.id); });
  EXPECT_TRUE(max->Teams->HasMember(lou.id));
}

TEST_F(TeamsTest, WhoAcceptsTwoInvitationsAtOnceEndsInTheLaterTeamOnly) {
  FormTeam({&kim});
  FormTeam({&max});
  Listen(*lou->Teams);
  Text first = kim->Teams->Current->GroupId, second = max->Teams->Current->GroupId;
  // Gives the first team a chat history, so that the check at the end can tell whether any of it
  // followed Lou into the second.
  kim->Client->Groups->PushToGroup(first, tessel::TeamChatTextMessage{.text = "Ours"},
                                   tessel::GroupMessageOptions::None);
  Settle();
  // Both answers go out in the same frame. The first join still happens and is then undone by the
  // later one, hence "in T:out T:in T:".
  lou->Teams->RespondToInvite(kim.id, first, true);
  lou->Teams->RespondToInvite(max.id, second, true);
  Settle();
  Settle();
  EXPECT_EQ(story, "in T:out T:in T:");
  EXPECT_FALSE(kim->Teams->HasMember(lou.id));
  EXPECT_TRUE(lou->Teams->HasMember(max.id));
  EXPECT_TRUE(lou->Teams->GetMemberStatus(max.id) && !lou->Teams->GetMemberStatus(kim.id));
  EXPECT_TRUE(lou->Teams->ChatMessages.IsEmpty());
}

TEST_F(TeamsTest, WhoAcceptEachOtherInTheSameInstantMeet) {
  BefriendAll();
  // The second round gives Kim a teammate, so one of the two crossing teams would go on existing
  // when Kim leaves it.
  for (bool hasMate : {false, true}) {
    FormTeam({&lou});
    hasMate ? FormTeam({&kim, &max}) : FormTeam({&kim});
    Text kims = kim->Teams->Current->GroupId, lous = lou->Teams->Current->GroupId;
    // If both simply changed over, each would arrive in the team the other has just left. One of
    // the two moves has to give way.
    kim->Teams->RespondToInvite(lou.id, lous, true);
    lou->Teams->RespondToInvite(kim.id, kims, true);
    Settle();
    EXPECT_TRUE(kim->Teams->HasMember(lou.id) && lou->Teams->HasMember(kim.id));
    // One group each on the backend as well, then both leave so that the next round starts with no
    // ties between them.
    for (OnlinePlayer* player : {&kim, &lou}) {
      EXPECT_EQ(Backend().groups->Of(player->id).size(), 1u);
      (*player)->Teams->Leave();
    }
    Settle();
  }

  // One has accepted a team, the other a room.
  FormTeam({&lou});
  FormRoom({&kim});
  kim->Teams->RespondToInvite(lou.id, lou->Teams->Current->GroupId, true);
  lou->Rooms->RespondToInvite(kim.id, {.roomId = kim->Rooms->Current->GroupId}, true);
  Settle();
  // Either outcome is right, so the rest is checked against the place Kim ended in, and from both
  // sides.
  bool isTeam = bool(kim->Teams->Current);  // whose request came first
  EXPECT_TRUE(isTeam ? lou->Teams->HasMember(kim.id) : lou->Rooms->HasMember(kim.id));
  EXPECT_TRUE(isTeam ? kim->Teams->HasMember(lou.id) : kim->Rooms->HasMember(lou.id));
  for (OnlinePlayer* player : {&kim, &lou}) EXPECT_EQ(Backend().groups->Of(player->id).size(), 1u);
}

TEST_F(TeamsTest, WhoIsRefusedForAMomentStillFollowsHisLeader) {
  FormTeam({&kim, &lou});
  int summons = 0;
  lou->Rooms->OnInvite.Add([&](const auto&, const tessel::RoomInviteMessage& invite) {
    // Force counts as 1 or 0, so only summonses that are orders are added up.
    summons += invite.force;
    lou->Rooms->FollowLeader();
  });
  // Joining a room is refused until the usual answers are put back, so the first summons leads
  // nowhere.
  Backend().On<tessel::JoinRoomRequest>(
      +[](tessel::LocalBackend&, tessel::LocalSession&,
          const tessel::JoinRoomRequest&) -> tessel::Answer<tessel::JoinRoomRequest> { return tessel::TooFast(); });
  CreateRoom(kim);
  Await([&] { return summons == 1; });
  Settle();
  tessel::AnswerRoomSeats(Backend());
  Await([&] { return lou->Rooms->HasMember(kim.id); });
  // One further summons was enough. Lou gets in by being called again, and not by a flood of
  // calls.
  EXPECT_EQ(summons, 2);
}

TEST_F(TeamsTest, WhoLosesHisLineOnTheWayStillFollowsHisLeader) {
  FormTeam({&kim, &lou});
  lou->Rooms->OnInvite.Add([&](const auto&, const tessel::RoomInviteMessage&) { lou->Rooms->FollowLeader(); });
  // The request ends the very connection it came over, so Lou's game has no line on which it could
  // hear the refusal.
  Backend().On<tessel::JoinRoomRequest>(+[](tessel::LocalBackend& backend, tessel::LocalSession& session,
                                            const tessel::JoinRoomRequest&) -> tessel::Answer<tessel::JoinRoomRequest> {
    backend.doorman.End(session.connection);
    return tessel::TooFast();
  });
  CreateRoom(kim);
  // The line must be seen to break before the usual answers return, or the join might succeed
  // without the case ever arising.
  Await([&] { return !lou->Client->Client->Connected(); });
  tessel::AnswerRoomSeats(Backend());
  Await([&] { return lou->Rooms->HasMember(kim.id); });
}

TEST_F(TeamsTest, WhoAcceptInACircleMeetInWhateverOrder) {
  BefriendAll();
  // Each accepts the next one's invitation: Kim goes to Lou, Lou to Max and Max to Kim. If all
  // moves were carried out as asked, they would chase each other round.
  std::array<OnlinePlayer*, 3> circle{&kim, &lou, &max};
  auto roomOf = [](OnlinePlayer& player) { return player->Rooms->Current; };
  for (bool isRoom : {false, true})
    for (std::array<int, 3> order{0, 1, 2}; !HasFailure();) {
      SCOPED_TRACE(Format("{0}: {1}, {2}, {3}", isRoom, order[0], order[1], order[2]).Str());
      // The ids are noted before anyone answers, because the current group of a player may change
      // with the first answer.
      std::array<Text, 3> own;
      for (int i = 0; i < 3; ++i) {
        isRoom ? FormRoom({circle[i]}) : FormTeam({circle[i]});
        own[i] = isRoom ? roomOf(*circle[i])->GroupId : (*circle[i])->Teams->Current->GroupId;
      }
      for (int i : order) {
        int inviter = (i + 1) % 3;
        isRoom ? (*circle[i])->Rooms->RespondToInvite(circle[inviter]->id, {.roomId = own[inviter]}, true)
               : (*circle[i])->Teams->RespondToInvite(circle[inviter]->id, own[inviter], true);
      }
      Settle();
      for (OnlinePlayer* player : circle) {
        // Three members in the only group of each player means that all met, and the game must
        // name the same group as the backend.
        auto groups = Backend().groups->Of(player->id);
        ASSERT_EQ(groups.size(), 1u);
        EXPECT_EQ(groups[0]->members.Count(), 3);
        EXPECT_EQ(isRoom ? roomOf(*player)->GroupId : (*player)->Teams->Current->GroupId, groups[0]->id);
      }
      for (OnlinePlayer* player : circle) isRoom ? (*player)->Rooms->Leave() : (*player)->Teams->Leave();
      Settle();
      Run(5);  // they are told off when they are too fast
      // After the sixth order the permutation wraps round to the first and reports that none was
      // found, which ends the loop.
      if (!std::ranges::next_permutation(order).found) break;
    }
}

// Whatever they do in the same frame, their games and the backend agree on who is where.
TEST_F(TeamsTest, ManyThingsAtOnceLeaveEverybodyInOnePlace) {
  BefriendAll();
  std::vector<OnlinePlayer*> all{&kim, &lou, &max};
  // Holds the latest invitation of each player. A newer one, to a team or a room, replaces the
  // older.
  std::map<OnlinePlayer*, std::function<void()>> accept;
  for (OnlinePlayer* player : all) {
    (*player)->Teams->OnInvite.Add([&, player](const auto& info, const tessel::TeamInviteMessage& invite) {
      // Everything is copied, since the invitation belongs to the call and the answer is given
      // rounds later, if at all.
      accept[player] = [=] { (*player)->Teams->RespondToInvite(info.userId, invite.teamCode, true); };
    });
    (*player)->Rooms->OnInvite.Add([&, player](const auto& info, const tessel::RoomInviteMessage& invite) {
      accept[player] = [=] { (*player)->Rooms->RespondToInvite(info.userId, invite, true); };
    });
  }
  // A player who is in both a team and a room gets both ids here, so being in two places can't
  // pass for being in one.
  auto placeOf = [](OnlinePlayer& player) {
    Text place;
    if (player->Teams->Current) place += player->Teams->Current->GroupId;
    if (player->Rooms->Current) place += player->Rooms->Current->GroupId;
    return place;
  };
  auto act = [&](OnlinePlayer& player) {
    // The upper bound is exclusive: 0 to 2 picks one of the three players, possibly the one who
    // acts. Below, 0 to 4 picks the deed, and two of the five numbers mean answering an
    // invitation.
    OnlinePlayer& other = *all[size_t(Random::Int(0, 3))];
    switch (Random::Int(0, 5)) {
      case 0:
        return player->Teams->Leave();
      case 1:
        return player->Rooms->Current ? player->Rooms->Leave() : CreateRoom(player);
      case 2:
        // Inviting oneself or somebody already in the same group is no move and is passed over.
        if (&other == &player || player->Teams->HasMember(other.id) || player->Rooms->HasMember(other.id)) return;
        return player->Rooms->Current ? player->Rooms->SendInvite(other.id, false)
                                      : player->Teams->SendInvite(other.id);
      default:
        // The answer is taken out before it is given, so no invitation is answered twice. Without
        // one the entry is empty and nothing happens.
        if (auto answer = std::exchange(accept[&player], {})) answer();
    }
  };
  for (int round = 0; round < 100 && !HasFailure(); ++round) {
    SCOPED_TRACE(round);
    for (OnlinePlayer* player : all) act(*player);
    // Rounds follow each other after 0, 0.04 or 0.08 seconds, so requests overlap in different
    // ways.
    Run(0.04 * (round % 3));
    // Only every fourth round is settled and checked. The three before it pile up on one another.
    if (round % 4 > 0) continue;
    Settle();
    Run(5);  // they are told off when they are too fast
    for (OnlinePlayer* player : all) {
      Text place;
      for (const tessel::LocalGroup* group : Backend().groups->Of(player->id)) place += group->id;
      EXPECT_EQ(placeOf(*player), place) << player->name.Str();
    }
  }
}

TEST_F(TeamsTest, StatusesTravelWhenTheyChange) {
  FormTeam({&kim, &lou, &max});
  List<Shared<TesselTeams::Status>> heard;
  kim->Teams->OnMemberStatusChanged.Add([&](const Text&, const auto& status) { heard.Add(status); });
  kim->Teams->MyStatus->SetReady(true);
  kim->Teams->PublishMyStatus();
  // The mark of a change is taken away again, so the next publishing has nothing to send. Lou
  // therefore still sees Kim ready although Kim no longer is.
  kim->Teams->MyStatus->SetReady(false).OnPublished();
  kim->Teams->PublishMyStatus();
  Settle();
  // The own status is reported once, as the very object that was changed.
  EXPECT_EQ(heard, List{kim->Teams->MyStatus});
  EXPECT_FALSE(kim->Teams->MyStatus->ImReady);
  EXPECT_TRUE(lou->Teams->GetMemberStatus(kim.id)->ImReady);

  Text teamId = kim->Teams->Current->GroupId;
  for (OnlinePlayer* player : {&kim, &lou}) player->ExpectLine("the status of " + max.id.Str());
  // These bytes go out past the teams module and can't be read as a status. Both others log a line
  // and keep what they knew, so the name is still there.
  max->Client->Groups->ChangeStatus(teamId, {9, 0, 0, 0, 1});
  Settle();
  EXPECT_EQ(kim->Teams->GetMemberStatus(max.id)->playerName, "Max");

  // A change without content takes the status of Max away from Kim's table. Leaving the team
  // removes the whole entry, as Lou's case shows.
  kim->Teams->Current->ChangeStatus({.member = max.id});
  lou->Teams->Leave();
  Settle();
  EXPECT_FALSE(kim->Teams->Statuses[max.id]);
  EXPECT_FALSE(kim->Teams->Statuses.Contains(lou.id));
  EXPECT_EQ(lou->Teams->Statuses.Count(), 1);
}

TEST_F(TeamsTest, StrangersMoveNobody) {
  FormTeam({&kim, &lou});
  FormRoom({&max});
  Follow(lou);
  int heard = 0;
  lou->Rooms->OnInvite.Add([&](const auto&, const auto&) { ++heard; });
  lou->Rooms->OnJoinResponse.Add([&](const auto&, const auto&) { ++heard; });
  // Max is neither a friend nor Lou's leader. The order to come and the unasked-for yes are both
  // heard, and Follow even accepts the first, but Lou stays in the team.
  max->Rooms->SendInvite(lou.id, true);
  max->Rooms->SendJoinResponse(lou.id, true);
  Settle();
  EXPECT_EQ(heard, 2);
  EXPECT_TRUE(lou->Teams->Current && !lou->Rooms->Current);

  kim->Teams->Leave();
  Settle();
  // For a short while a leader who has just left still counts as one. Ten seconds later that is
  // over.
  EXPECT_TRUE(lou->Teams->WasLeaderJustNow(kim.id));
  Run(10);
  EXPECT_FALSE(lou->Teams->WasLeaderJustNow(kim.id));

  // The same yes from the same stranger works once Lou has asked for it, and it takes Lou out of
  // the team.
  max->Rooms->OnJoinRequest.Add(
      [&](const auto& info, const auto&) { max->Rooms->SendJoinResponse(info.userId, true); });
  lou->Rooms->SendJoinRequest(max.id);
  Settle();
  EXPECT_TRUE(max->Rooms->HasMember(lou.id));
  EXPECT_FALSE(lou->Teams->Current);
}

TEST_F(TeamsTest, WhoWasAwayForTooLongReadsWhatHeHasLost) {
  for (bool isRoom : {false, true}) {
    isRoom ? FormRoom({&kim, &lou}) : FormTeam({&kim, &lou});
    lou.DropLine();
    lou.isAsleep = true;
    // Long enough for the backend to give the place away, so coming back can't restore it.
    Run(35);
    lou.isAsleep = false;
    // The words are looked up in Lou's world, and they differ for a team and a room.
    Text lost = lou.In([=] { return Words(isRoom ? "#room_place_lost" : "#team_place_lost"); });
    Await([&] { return Toast(lou) == lost; });
    EXPECT_FALSE(lou->Teams->Current || lou->Rooms->Current);
  }
}

// The answer is lost with his line.
TEST_F(TeamsTest, WhoLeavesAsHisLineBreaksHasLostNothing) {
  for (bool isRoom : {false, true}) {
    isRoom ? FormRoom({&kim, &lou}) : FormTeam({&kim, &lou});
    // The leaving is carried out but its answer never arrives, so Lou's game can't know yet that
    // it has worked.
    Backend().trouble.lost = 1;
    isRoom ? lou->Rooms->Leave() : lou->Teams->Leave();
    Await([&] { return !kim->Teams->HasMember(lou.id) && !kim->Rooms->HasMember(lou.id); });
    Backend().trouble = {};
    lou.DropLine();
    Await([&] { return !lou.IsSignedIn(); });
    Await([&] { return lou.IsSignedIn(); });
    Settle();
    // The place was given up on purpose, so the notice of a lost place would be wrong here.
    EXPECT_TRUE(Toast(lou).IsEmpty());
    EXPECT_FALSE(lou->Teams->Current || lou->Rooms->Current);
  }
}

using RoomsTest = ThreePlayers;

TEST_F(RoomsTest, InvitationsProposeTheOwnSideWhileItHasASeat) {
  FormRoom({&kim});
  List<int> proposed;
  // An invitation that proposes no side is noted as -1.
  lou->Rooms->OnInvite.Add(
      [&](const auto&, const auto& invite) { proposed.Add(invite.groupIdx ? *invite.groupIdx : -1); });
  Text roomId = kim->Rooms->Current->GroupId;
  // Kim moves to side 1, which is then the own side to be proposed.
  kim->Client->Rooms->TakeSpot.Execute({.id = roomId, .groupIdx = 1, .memberIdx = 0});
  Settle();
  // With Kim and Max seated, the last seat decides. One held by "m.bot" still counts as free, so
  // side 1 is proposed, while "i.wall" leaves no seat and no side is named. The seats are changed
  // in Kim's copy of the room only.
  for (const char* last : {"m.bot", "i.wall"}) {
    kim->Rooms->Room.Value->groups[1]->members[1]->Set(max.id);
    kim->Rooms->Room.Value->groups[1]->members[2]->Set(last);
    kim->Rooms->SendInvite(lou.id, false);
  }
  Settle();
  EXPECT_EQ(proposed, (List{1, -1}));
}

TEST_F(RoomsTest, TwoInvitationsToOneRoomLeadThereOnce) {
  FormRoom({&kim});
  tessel::RoomInviteMessage invite{.roomId = kim->Rooms->Current->GroupId};
  // The second acceptance comes while the first is still under way and names the same room. It
  // must not make Lou leave it again.
  for (OnlinePlayer* sender : {&kim, &max}) lou->Rooms->RespondToInvite(sender->id, invite, true);
  Settle();
  EXPECT_TRUE(kim->Rooms->HasMember(lou.id));
}

TEST_F(RoomsTest, MakingTwoAtOnceLeavesOne) {
  CreateRoom(kim);
  CreateRoom(kim);
  Settle();
  Settle();
  // Has to hold before the first group is read in the next line, since an empty list has no first
  // element.
  ASSERT_EQ(Backend().groups->all.size(), 1u);
  EXPECT_EQ(kim->Rooms->Room.Value->id, Backend().groups->all.begin()->first);
}

TEST_F(RoomsTest, WhoLosesHisSeatLeavesAndLateWordBringsNothingBack) {
  FormRoom({&kim, &lou, &max});
  kim->Rooms->Update({.scene = "Harbour"});
  Settle();
  EXPECT_EQ(lou->Rooms->Room.Value->scene, "Harbour");
  auto push = [&](const Shared<RoomModel>& room) {
    // Hands the message straight to Lou's client, as if the backend had pushed it at this moment.
    lou->Client->Client->Messages.TryInvokeHandler(0, tessel::RoomUpdatedMessage{.room = room});
  };
  // The room without Lou's seat is made from a copy, because the held one is the object Lou's game
  // is using.
  Shared<RoomModel> seated = lou->Rooms->Room.Value, unseated = Shared<RoomModel>::Make(Copy(*seated));
  RoomExtensions::GetMember(unseated->groups, lou.id)->Clear();
  lou.ExpectLine("Room member is not found, leaving...");
  push(unseated);
  Settle();
  EXPECT_FALSE(lou->Rooms->Current);

  // An update for a room that Lou has left must not bring it back, neither now nor while a new
  // room of Lou's is only being made.
  push(seated);
  EXPECT_FALSE(lou->Rooms->Room.Value);
  CreateRoom(lou);
  push(seated);
  EXPECT_FALSE(lou->Rooms->Room.Value);

  // Making a team takes Max out of the room, which leaves Kim there alone.
  max->Teams->Create();
  Settle();
  EXPECT_EQ(kim->Rooms->Current->Members.Count(), 1);
}

TEST_F(RoomsTest, PingsAreThoseOfRegionsThatAllHaveMeasured) {
  FormRoom({&kim, &lou});
  auto measure = [](OnlinePlayer& player, Map<Text, int> pings) {
    // The pings are written straight into the status, so the publishing below is called with true
    // to send them.
    player->Rooms->MyStatus->pingValues = pings;
    player->Rooms->PublishMyStatus(true);
  };
  measure(kim, {{"far-ping", 90}, {"own-ping", 1}, {"near-ping", 40}});
  measure(lou, {{"far-ping", INT_MAX}, {"near-ping", 45}});
  Settle();
  // A member whose status isn't known yet is passed over and doesn't spoil the average of the
  // others.
  kim->Rooms->Statuses.Set(max.id, nullptr);
  // The region "own" drops out because only Kim measured it. Near is (40 + 45) / 2, cut to 42. Far
  // is (90 + 2147483647) / 2, cut to 1073741868, and its sum is beyond the range of an int, so it
  // has to be added up in a wider type.
  EXPECT_EQ(ToJson(kim->Rooms->AveragePings()), R"([{"region":"near","ping":42},{"region":"far","ping":1073741868}])");

  lou.ExpectLine("Can't assign match, not the leader");
  lou->Rooms->AssignMatch();
  // No match comes of the request, so the room stays in the allocating state long enough for Lou
  // to see it.
  Backend().groups->StartMatch = [](auto&) { return std::nullopt; };
  kim->Rooms->AssignMatch();
  Await([&] { return lou->Rooms->Room.Value->state == RoomState::Allocating; });
}

}  // namespace
}  // namespace game

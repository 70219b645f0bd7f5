#include <sys/socket.h>

#include "backend/local/BackendWorld.h"
#include "backend/local/Caller.h"
#include "backend/local/economy/Belongings.h"
#include "backend/local/social/LocalGroups.h"
#include "backend/protocol/CloudSaves.h"
#include "backend/protocol/DirectMessages.h"
#include "backend/protocol/Economy.h"
#include "backend/protocol/Friends.h"
#include "backend/protocol/Matchmaking.h"
#include "backend/protocol/Payloads.h"
#include "backend/protocol/Rooms.h"
#include "engine/world/Frame.h"
#include "support/Sockets.h"

namespace game::tessel {
namespace {

// A shared backend, and programs that mean it no good.
struct StrangersTest : BackendWorld {
  StrangersTest() { Restart({.isShared = true}); }

  Caller& From(const char* address) {
    Caller& caller = callers.emplace_back(address, backend->server.Port());
    // Without this a caller who waits for his answer would block the thread that has to give it.
    caller.onWait = [] { Frame::OnReceive->Raise(); };
    return caller;
  }
  // How many of these can begin; each has a name of his own.
  int Begin(const char* address, int players) {
    // Names are made of the address and a number, so a second call with the same address finds the
    // same accounts again and makes no new ones.
    int begun = 0;
    Caller* caller = nullptr;
    for (int i = 0; i < players; ++i) {
      if (i % 20 == 0) caller = &From(address);  // none has to log in too often
      begun += !caller->LogIn(Format("{0}/{1}", address, i)).IsError();
    }
    return begun;
  }

  // A deque, because From hands out references that must survive later calls. They end with
  // callers.clear(), which also closes the lines.
  std::deque<Caller> callers;
};

TEST_F(StrangersTest, AnAddressBeginsOnlySoManyAccounts) {
  // Of 120 new names 100 get in. The limit counts new accounts, not logins, so number 7 comes back
  // while "one more" has to wait a minute.
  EXPECT_EQ(Begin("127.0.0.2", 120), 100);
  EXPECT_EQ(From("127.0.0.2").LogIn("one more").Error().code, int(ErrorCode::TooManyRequests));
  EXPECT_FALSE(From("127.0.0.2").LogIn("127.0.0.2/7").IsError()) << "he has been here before";
  EXPECT_EQ(Begin("127.0.0.3", 20), 20);
  EXPECT_EQ(Begin("127.0.0.1", 120), 120) << "the host's own machine";
  Clock::SetUtc(Clock::UtcMs() + 60'000);
  EXPECT_FALSE(From("127.0.0.2").LogIn("one more").IsError());
}

// Many requests in a single frame, each with the next number as the name. The name a player has at
// a given moment thus tells how many of his requests have been carried out: "400" means that he is
// through.
Bytes Renames(int count) {
  Bytes entries;
  for (int i = 1; i <= count; ++i)
    entries.Append(MessageSerializer::SerializeWithIdPrefix(UpdateDisplayNameRequest{.displayName = ToText(i)}));
  return entries;
}

TEST_F(StrangersTest, WhoAsksALotWaitsForHimself) {
  std::vector<Caller*> crowd;
  for (int i = 0; i < 10; ++i) {
    crowd.push_back(&From("127.0.0.2"));
    crowd.back()->LogIn(ToText(i));
  }
  Caller& friendly = From("127.0.0.3");
  friendly.LogIn("friend");
  auto done = [&] {
    return std::ranges::count_if(
        crowd, [&](Caller* who) { return backend->users.Look(who->Id())->data->displayName == "400"; });
  };
  for (Caller* who : crowd) who->SendFrame(Renames(400));
  // One request from another address against 4,000 from the crowd: it must be answered before the
  // whole crowd is done.
  EXPECT_EQ(friendly.ErrorOf(GetUserSessionsRequest()), 0);
  game.Get(GetUserSessionsRequest());
  EXPECT_LT(done(), 10) << "they were answered first";
  EXPECT_TRUE(game.Until([&] { return done() == 10; }));

  // Also what a line has sent before its end.
  for (Caller* who : crowd) who->SendFrame(Renames(399));
  // The lines close while requests may still be waiting. Names up to 399 differ from the earlier
  // 400, so finding "399" shows that the last request of a closed line was carried out too.
  callers.clear();
  EXPECT_TRUE(game.Until([&] { return backend->sessions.Players().size() == 1; }));
  Caller& again = From("127.0.0.2");
  again.LogIn("9");
  EXPECT_EQ(backend->users.Look(again.Id())->data->displayName, "399");
}

TEST_F(StrangersTest, AQuietOneIsAnsweredBeforeACrowdAtHisOwnAddress) {
  Caller& quiet = From("127.0.0.2");
  quiet.LogIn("quiet");
  std::vector<Caller*> crowd;
  for (int i = 0; i < 10; ++i) {
    crowd.push_back(&From("127.0.0.2"));
    crowd.back()->LogIn(ToText(i));
  }
  for (Caller* who : crowd) who->SendFrame(Renames(400));
  // Gives the backend time to begin with the crowd, so the quiet caller comes late and still must
  // not wait for any of the ten to finish, although he shares their address.
  game.Get(GetUserSessionsRequest());
  EXPECT_EQ(quiet.ErrorOf(GetUserSessionsRequest()), 0);
  auto isDone = [&](Caller* who) { return backend->users.Look(who->Id())->data->displayName == "400"; };
  EXPECT_EQ(std::ranges::count_if(crowd, isDone), 0);
  EXPECT_TRUE(game.Until([&] { return std::ranges::all_of(crowd, isDone); }));
}

TEST_F(StrangersTest, WhoReadsNoAnswersGetsTheRestOnceHeDoes) {
  Caller& slow = From("127.0.0.2");
  slow.KeepLittle();
  slow.LogIn("slow");
  // The number of his connection, by which the server tells how many bytes it still holds for him.
  const int connection = backend->sessions.ConnectionOf(slow.Id()).value();
  ASSERT_EQ(slow.ErrorOf(CloudSaveRequest{.data = {{"save", Bytes(std::vector<uint8_t>(60'000))}}}), 0);
  size_t most = 0;
  // Asks for 60,000 bytes each time and reads nothing. It ends after 20 rounds in which the
  // backlog was at some time above one such answer, or after 200 requests.
  for (int asked = 0, further = 0; asked < 200 && further < 20; ++asked) {  // the system takes many first
    slow.Send(LoadCloudSaveRequest{.keys = {"save"}});
    AwaitSockets();
    std::this_thread::sleep_for(std::chrono::milliseconds(2));  // the system's timers are real
    Run(0.2);                                                   // for his allowance
    most = std::max(most, backend->server.Unsent(connection));
    further += most > 60'000;
  }
  EXPECT_GT(most, 60'000u);
  // Up to 200 answers would be 12 million bytes. The backlog stays below 200,000 because the
  // backend stops answering him until he reads, and he isn't thrown out for it.
  EXPECT_LT(most, 200'000u);
  EXPECT_TRUE(backend->sessions.IsLoggedIn(slow.Id()));
  EXPECT_EQ(slow.ErrorOf(GetUserSessionsRequest()), 0) << "after all the others";
}

TEST_F(StrangersTest, WhoLeavesWithoutHisAnswersHoldsNoLine) {
  Caller& greedy = From("127.0.0.2");
  greedy.KeepLittle();
  greedy.LogIn("greedy");
  const CloudSaveRequest save{.data = {{"save", Bytes(std::vector<uint8_t>(60'000))}}};
  ASSERT_EQ(greedy.ErrorOf(save), 0);
  const int connection = backend->sessions.ConnectionOf(greedy.Id()).value();
  // Goes on until 20 rounds have ended with more than 64 KiB unsent, so the backend has surely
  // stopped serving this line.
  for (int waits = 0; waits<20; waits += backend->server.Unsent(connection)> 64 * 1'024) {
    greedy.Send(LoadCloudSaveRequest{.keys = {"save"}});
    AwaitSockets();
    Run(0.2);
  }
  // 600,000 bytes that the backend has not taken in when the line closes. It must still notice the
  // end and drop the connection; only the game's own remains.
  for (int i = 0; i < 10; ++i) greedy.Send(save);  // more than is taken off the line at once
  callers.clear();
  EXPECT_TRUE(game.Until([&] { return backend->server.Connections.size() == 1; }));
}

TEST_F(StrangersTest, HoweverALineEndsNothingOfItStays) {
  // Destroys the caller that was passed in, so an ending may not touch him after calling it.
  auto close = [&](Caller&) { callers.clear(); };
  const std::pair<const char*, std::function<void(Caller&)>> endings[] = {
      {"closed", close},
      {"closed before the answer",
       [&](Caller& caller) {
         caller.Send(GetUserSessionsRequest());
         close(caller);
       }},
      {"closed with an answer unread",
       [&](Caller& caller) {
         caller.Send(GetCombinedDataRequest{.parameters = Shared<CombinedDataParams>::Make(true)});
         AwaitSockets();
         Run(0.1);
         close(caller);
       }},
      {"reset",
       [&](Caller& caller) {
         // Lingering for zero seconds makes close drop the connection with a reset in place of the
         // usual orderly end.
         const linger atOnce{.l_onoff = 1, .l_linger = 0};
         setsockopt(caller.Socket(), SOL_SOCKET, SO_LINGER, &atOnce, sizeof atOnce);
         close(caller);
       }},
      {"closed by half", [&](Caller& caller) { shutdown(caller.Socket(), SHUT_WR); }},
      {"silent", [&](Caller&) { Wait(30, {&game}); }},
      {"ended by the backend",
       [&](Caller& caller) { backend->doorman.End(backend->sessions.ConnectionOf(caller.Id()).value()); }}};
  for (const auto& [what, end] : endings) {
    SCOPED_TRACE(what);
    Caller& caller = From("127.0.0.2");
    ASSERT_FALSE(caller.LogIn("guest").IsError());
    // Taken before the end, since afterwards the sessions no longer know the player and the checks
    // below need the number.
    const int connection = backend->sessions.ConnectionOf(caller.Id()).value();
    end(caller);
    // The one connection and the one player left are the game's. The server and the doorman must
    // also have forgotten the address and the name that belonged to the old number.
    EXPECT_TRUE(game.Until([&] { return backend->server.Connections.size() == 1; }));
    EXPECT_EQ(backend->sessions.Players().size(), 1u);
    EXPECT_TRUE(backend->server.GetClientAddress(connection).IsAbsent());
    EXPECT_TRUE(backend->doorman.StrangerAt(connection).IsEmpty());
    // Some endings leave the caller's own side open, so it is closed here before the next one
    // begins.
    callers.clear();
  }
}

TEST_F(StrangersTest, HundredsOfRoomsHideNobodyElses) {
  auto openRoom = [&](const char* address, int player) {
    Caller& caller = From(address);
    caller.LogIn(Format("{0}/{1}", address, player));
    CreateRoomRequest request{.groups = {Shared<RoomMemberGroup>::Make(2)}};
    return caller.Ask(request).As<CreateRoomResponse>().room->id;
  };
  std::set<Text> others;
  // 60 rooms from one address against three from each of four others, 72 together.
  for (int i = 0; i < 60; ++i) openRoom("127.0.0.2", i);
  for (const char* address : {"127.0.0.1", "127.0.0.3", "127.0.0.4", "127.0.0.5"})
    for (int i = 0; i < 3; ++i) others.insert(openRoom(address, i));
  const auto found = game.Get(FetchRoomsRequest{.sort = RoomSorting::Nearest}).rooms;
  EXPECT_EQ(found.Count(), 72) << "they come last";
  int seen = 0;
  // The 12 rooms of the others must all be among the first 22, which leaves the crowd at most ten
  // places there. Sorted without regard to the address, its 60 could fill them all.
  for (int i = 0; i < 22; ++i) seen += others.contains(found[i]->id);
  EXPECT_EQ(seen, 12);
}

TEST_F(StrangersTest, SilentLinesKeepNobodyOut) {
  // Five addresses with 100 lines each make 500, and the game's own is the 501st.
  for (int host = 2; host <= 6; ++host)
    for (int i = 0; i < 100; ++i) From(("127.0.0." + ToText(host)).Str().c_str());
  EXPECT_TRUE(game.Until([&] { return backend->server.Connections.size() == 501; }));
  // Real time, as moving the test's clock doesn't make these lines older. After it they no longer
  // count as new and may have to give way.
  std::this_thread::sleep_for(std::chrono::milliseconds(1'100));  // whoever is new has so long to begin
  EXPECT_FALSE(From("127.0.0.2").LogIn("a schoolmate").IsError());
  EXPECT_FALSE(From("127.0.0.7").LogIn("somebody else").IsError());
  // Two more have come in, yet the number is the same: silent lines were closed to make room for
  // them, even for the one from an address that already had 100.
  EXPECT_TRUE(game.Until([&] { return backend->server.Connections.size() == 501; }));
}

TEST_F(StrangersTest, ACrowdBehindOneAddressIsReadMoreSlowlyAndStays) {
  std::vector<Caller*> crowd;
  for (int i = 0; i < 30; ++i) crowd.push_back(&From("127.0.0.2"));
  Caller& friendly = From("127.0.0.3");
  friendly.LogIn("friend");
  Bytes pings;
  for (int i = 0; i < 1'000; ++i) pings.Append(MessageSerializer::SerializeWithIdPrefix(PingMessage()));
  // 30,000 pings from callers who have not logged in. They are slowed down but not cut off, which
  // the late logins on the same lines show.
  for (Caller* who : crowd) who->SendFrame(pings);
  EXPECT_EQ(friendly.ErrorOf(GetUserSessionsRequest()), 0);
  game.Get(GetUserSessionsRequest());
  for (Caller* who : crowd) EXPECT_FALSE(who->LogIn("late").IsError()) << "though he may wait";
}

TEST_F(StrangersTest, CantFillTheDisk) {
  Caller& known = From("127.0.0.2");
  known.LogIn("known");
  // No disk has that much free space, so the backend takes it for full once it looks again, for
  // which it gets six seconds.
  backend->spareRoom.least = std::numeric_limits<int64_t>::max();
  Run(6);
  lines.clear();
  EXPECT_EQ(From("127.0.0.3").LogIn("new").Error().code, int(ErrorCode::Locked));
  Caller& again = From("127.0.0.2");
  EXPECT_FALSE(again.LogIn("known").IsError());
  // He may come in, as his account exists already, but what would add to the file is refused:
  // events and letters that are kept for later.
  EXPECT_EQ(again.ErrorOf(LogUserEventRequest{.name = "tap"}), int(ErrorCode::Locked));
  SendDirectMessageRequest letter{.targetUser = game.Id(), .messages = {Bytes{1}}};
  EXPECT_EQ(again.ErrorOf(letter), int(ErrorCode::Locked));
  letter.options = DirectMessageOptions::DoNotStore;
  EXPECT_EQ(again.ErrorOf(letter), 0) << "an invitation takes no room";
  letter.options = DirectMessageOptions::None;
  // The limit is for strangers. From the host's own address a new account, a stored letter and an
  // event all still pass.
  Caller& own = From("127.0.0.1");
  EXPECT_FALSE(own.LogIn("new").IsError());
  EXPECT_EQ(own.ErrorOf(letter), 0);
  EXPECT_EQ(own.ErrorOf(LogUserEventRequest{.name = "tap"}), 0);
  // The host is told once, however many requests were refused.
  EXPECT_EQ(std::ranges::count_if(lines, [](const Text& line) { return line.Contains("no new accounts"); }), 1);
}

TEST_F(StrangersTest, AnAccountThatNeverPlayedHasLittleRoom) {
  Caller& idle = From("127.0.0.2");
  idle.LogIn("idle");
  // Sends events and returns how many bytes of their parameters the store now holds for this
  // player, including those of earlier calls.
  auto report = [&](int count, int size) {
    for (int i = 0; i < count; ++i)
      idle.Ask(LogUserEventRequest{.name = ToText(i % 7), .parameters = {{"text", Text(std::string(size, 'x'))}}});
    return backend->store.Number("SELECT sum(length(parameters)) FROM events WHERE user = ?", {idle.Id()});
  };
  report(300, 900);
  // 300 * 900 + 60 * 15,000 = 1,170,000 bytes were offered, and less than 350,000 may be kept.
  EXPECT_LT(report(60, 15'000), 350'000);
  // A match reward makes him one who has played. The same 900,000 bytes offered again now take him
  // beyond 500,000.
  idle.Ask(GrantMatchRewardRequest());
  EXPECT_GT(report(60, 15'000), 500'000);
}

TEST_F(StrangersTest, GarbageHasALineAMinuteForEachAddress) {
  lines.clear();
  for (int i = 0; i < 30; ++i) {
    // Ten callers come from one address and twenty from the other, and both kinds of garbage, a
    // malformed frame and one a byte too long, come from each.
    Caller& caller = From(i % 3 == 0 ? "127.0.0.3" : "127.0.0.2");
    caller.SendFrame(i % 2 == 0 ? Bytes{0, 0} : Bytes(std::vector<uint8_t>(limits::kRequestFrame + 1)));
    // The backend must end the line by itself; otherwise this would never finish.
    while (caller.IsOpen()) {}
  }
  game.Until([&] { return backend->server.Connections.size() == 1; });
  // One line for each address, not for each of the 30 callers.
  EXPECT_EQ(lines.size(), 2u) << testing::PrintToString(lines);
}

TEST_F(StrangersTest, WhoComesAndGoesAllTheTimeSilencesNobodyElse) {
  Caller& busy = From("127.0.0.2");
  busy.LogIn("busy");
  const int connection = backend->sessions.ConnectionOf(busy.Id()).value();
  // Ends and begins the session directly, so the socket stays the same and no limit on connections
  // or logins gets in the way.
  for (int i = 0; i < 300; ++i) {
    backend->sessions.End(connection);
    backend->sessions.Begin(connection, busy.Id());
  }
  auto told = [&](const Text& id, const char* deed) {
    return std::ranges::count_if(lines, [&](const Text& line) { return line.StartsWith(id) && line.Contains(deed); });
  };
  // Of 300 comings and goings 100 each are written. The limit is his alone: the friend who comes
  // afterwards still has both of his lines.
  EXPECT_EQ(told(busy.Id(), "has come"), 100);
  EXPECT_EQ(told(busy.Id(), "has gone"), 100);
  Caller& friendly = From("127.0.0.3");
  friendly.LogIn("friend");
  // Copied, as the caller it comes from is gone after the next line.
  const Text id = friendly.Id();
  callers.clear();
  EXPECT_TRUE(game.Until([&] { return backend->sessions.Players().size() == 1; }));
  EXPECT_EQ(told(id, "has come from 127.0.0.3."), 1);
  EXPECT_EQ(told(id, "has gone"), 1);
}

// His terminal would take it for a command of the backend's own notices, or obey it.
TEST_F(StrangersTest, WhatAPlayerWritesIsHarmlessToItsReader) {
  Caller& kim = From("127.0.0.2");
  kim.LogIn("kim");
  EXPECT_EQ(kim.ErrorOf(UpdateDisplayNameRequest{.displayName = "Kim\n\nsudo rm"}), 0);
  // Each line break became a question mark, so a name can't begin a line of its own in the log.
  EXPECT_TRUE(lines.back().ends_with("(Kim??sudo rm).")) << lines.back();
  // An escape character, its one-character form and a mark that turns the direction of writing:
  // each becomes one question mark. The accented letter and the line break of a message stay, as
  // the stored text below shows.
  LogUserEventRequest letter{.name = "support_message", .parameters = {{"message", "\x1b[2J\u009b2J\u202ehé\n"}}};
  EXPECT_EQ(kim.ErrorOf(letter), 0);
  EXPECT_EQ(kim.ErrorOf(LogUserEventRequest{.name = "\x1b[2J"}), 0);
  auto rows = backend->store.Query("SELECT name, parameters ->> 'message' FROM events WHERE user = ? ORDER BY number",
                                   {kim.Id()});
  ASSERT_TRUE(rows.Next());
  EXPECT_EQ(rows.TextAt(1), "?[2J?2J?hé\n");
  ASSERT_TRUE(rows.Next());
  EXPECT_EQ(rows.TextAt(0), "?[2J");
  // An ID is refused rather than changed, unlike names and messages.
  EXPECT_EQ(From("127.0.0.2").LogIn("\x1b[2J").Error().code, int(ErrorCode::BadRequest));
}

TEST_F(StrangersTest, TheHostHearsOnceWhomHisRouterKeepsFromTheMatches) {
  Caller& kim = From("127.0.0.2");
  kim.LogIn("kim");
  EXPECT_EQ(kim.ErrorOf(UpdateDisplayNameRequest{.displayName = "Kim"}), 0);
  lines.clear();
  // He reports it three times, but the host needs the advice only once.
  for (int i = 0; i < 3; ++i) EXPECT_EQ(kim.ErrorOf(LogUserEventRequest{.name = kUnreachableEvent}), 0);
  ASSERT_EQ(lines.size(), 1u) << testing::PrintToString(lines);
  const Text told = lines.front(), ports = Format("UDP through to this machine's ports {0} to", backend->server.Port());
  EXPECT_TRUE(told.Contains("(Kim) can't") && told.Contains(ports)) << lines.front();
}

TEST_F(StrangersTest, InventedFriendsPayAFewTimesADay) {
  Caller& friendly = From("127.0.0.2");
  friendly.LogIn("referrer");
  // The twelve names are the same on each call. On the first day five of them pay; on the next day
  // those five pay nothing more and five of the other seven do.
  auto claimAll = [&] {
    int paid = 0;
    for (int i = 0; i < 12; ++i) {
      Caller& invented = From("127.0.0.2");
      invented.LogIn(ToText(i));
      invented.Ask(SetReferrerRequest{.referrerUserId = friendly.Id()});
      AnyAnswer answer = friendly.Ask(ClaimReferredUserRewardRequest{.referredUserId = invented.Id()});
      paid += !answer.As<ClaimReferredUserRewardResponse>().claimedItems.IsEmpty();
    }
    return paid;
  };
  EXPECT_EQ(claimAll(), 5);
  Clock::SetUtc(Clock::UtcMs() + kDay);
  EXPECT_EQ(claimAll(), 5) << "the others were not forgotten";
}

TEST_F(StrangersTest, ABannedOneReadsHisNoticeAndWritesToTheSupport) {
  Caller& mate = From("127.0.0.2");
  Caller& banned = From("127.0.0.2");
  mate.LogIn("mate"), banned.LogIn("banned");
  Text team = mate.Ask(CreateGroupRequest{.options = CreateGroupOptions::UseNameAsGenerateIdPrefix, .name = "T:"})
                  .As<CreateGroupRequest::Reply>()
                  .groupId;
  ASSERT_EQ(banned.ErrorOf(JoinGroupRequest{.groupId = team}), 0);
  // Made before the ban, so that its absence later shows that the ban took it away.
  ASSERT_EQ(banned.ErrorOf(CreateTicketRequest()), 0);

  // Each of these must fail with Locked; another error, such as one for an empty request, doesn't
  // count as a refusal for the ban.
  auto isRefused = [&](Caller& who) {
    const int errors[] = {who.ErrorOf(CreateTicketRequest()),
                          who.ErrorOf(CreateRoomRequest()),
                          who.ErrorOf(JoinGroupRequest{.groupId = team}),
                          who.ErrorOf(SendDirectMessageRequest{.targetUser = mate.Id()}),
                          who.ErrorOf(GrantMatchRewardRequest()),
                          who.ErrorOf(ClaimMissionRewardRequest())};
    return std::ranges::count(errors, int(ErrorCode::Locked)) == std::ssize(errors);
  };
  WriteBans(R"([{"player": ")" + banned.Id() + R"("}])");
  Wait(2.5, {&game});
  EXPECT_TRUE(isRefused(banned));
  // Only the mate is left in the team: the ban also ends what he had already joined.
  EXPECT_EQ(backend->groups->Find(team)->members.Count(), 1);
  EXPECT_FALSE(banned.Ask(FetchTicketRequest()).As<FetchTicketResponse>().ticket);
  EXPECT_EQ(banned.ErrorOf(CloudSaveRequest{.data = {{"daily_missions", Bytes{1}}}}), 0) << "his match goes on";

  // The new backend can't read the file and must take the ban from its store. He also comes from
  // another address, so the ban follows the account.
  WriteBans("[{");
  Restart({.isShared = true});
  Caller& again = From("127.0.0.3");
  EXPECT_FALSE(again.LogIn("banned").IsError());
  EXPECT_TRUE(isRefused(again)) << "a mistake in the file lifts nothing";
  EXPECT_EQ(again.ErrorOf(LogUserEventRequest{.name = "support_message"}), 0);
  // The ban is part of the data he gets at the start, which is how his game can show him the
  // notice.
  AnyAnswer data = again.Ask(GetCombinedDataRequest{.parameters = Shared<CombinedDataParams>::Make(true)});
  EXPECT_EQ(data.As<GetCombinedDataResponse>().result->userData->banRecords.Count(), 1);
  // A readable empty list does lift the ban, without a restart.
  WriteBans("[]");
  Wait(2.5, {&game});
  EXPECT_EQ(again.ErrorOf(CreateTicketRequest()), 0);
}

struct FullDiskTest : CrowdWorld {
  FullDiskTest() {
    // The restart cuts off the players of the crowd, so they come back one by one before a test
    // begins.
    Restart({.isShared = true});
    ann.SignIn();
    for (Game* who : {&bob, &cleo, &stranger}) Return(*who);
  }
};

TEST_F(FullDiskTest, WhoCouldNotBeStoredHasNeitherComeNorGone) {
  const Text id = FormTeam(ann, {&bob});
  bob.Get(ChangeMemberStatuseRequest{.groupId = id, .status = {1}});
  auto user = [](Game& who) { return Shared<UserProfile>::Make(UserProfile{.userId = who.Id()}); };
  ann.Get(CreateTicketRequest{.users = {user(ann), user(bob)}});
  Heard<GroupMessage> chat(bob);
  Heard<UserJoinedGroupMessage> joined(bob);

  backend->store.Run("PRAGMA query_only = ON");
  // Four requests fail below, but only one line is expected.
  ExpectLine("readonly");  // once a minute
  EXPECT_TRUE(cleo.Ask(JoinGroupRequest{.groupId = id}).IsError());
  EXPECT_TRUE(bob.Ask(LeaveGroupRequest{.groupId = id}).IsError());
  EXPECT_TRUE(ann.Ask(DestroyGroupRequest{.groupId = id}).IsError());
  EXPECT_TRUE(cleo.Ask(CreateGroupRequest{.name = "chess"}).IsError());
  EXPECT_FALSE(cleo.Ask(FetchUserMembershipsRequest()).IsError()) << "who only reads is not held up";
  backend->store.Run("PRAGMA query_only = OFF");

  // Read again once writing works: members, status, ticket and number of groups must be those from
  // before the failures.
  EXPECT_EQ(ann.Get(FetchGroupMembersRequest{.groupId = id}).members, List({ann.Id(), bob.Id()}));
  EXPECT_EQ(ann.Get(FetchGroupMemberStatusesRequest{.groupId = id}).statuses.Last()->value, Bytes{1});
  EXPECT_TRUE(bob.Get(FetchTicketRequest()).ticket);
  EXPECT_EQ(backend->groups->all.size(), 1u);
  // A refused departure must not have taken him off the list of those who receive the team's
  // messages.
  ann.Get(PushToGroupRequest{
      .groupId = id, .messages = {MessageSerializer::SerializeWithIdPrefix(TeamChatTextMessage{.text = "Hi"})}});
  EXPECT_EQ(chat.All().Count(), 1) << "he still hears his mates";
  EXPECT_TRUE(joined.All().IsEmpty());
  // The same request now succeeds and is announced, so the silence before was not because nobody
  // listened.
  cleo.Get(JoinGroupRequest{.groupId = id});
  EXPECT_EQ(joined.All().Count(), 1);
}

TEST_F(FullDiskTest, NobodyIsOnHisWayWhoCouldNotBeStored) {
  const Text hers = FormTeam(ann, {}), his = FormTeam(bob, {});
  backend->store.Run("PRAGMA query_only = ON");
  ExpectLine("readonly");
  EXPECT_TRUE(bob.Ask(JoinGroupRequest{.groupId = hers}).IsError());
  backend->store.Run("PRAGMA query_only = OFF");
  // Bob's failed move to her team must leave no trace, or it could stand in the way when Ann now
  // moves to his.
  EXPECT_EQ(ann.Get(JoinGroupRequest{.groupId = his}).groupId, his);
}

}  // namespace
}  // namespace game::tessel

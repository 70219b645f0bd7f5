/*
 * Tests how the local backend lines players up and runs a server process for each match, from a
 * search or a room's request to the server's end. The fixture gives the backend a launcher that
 * starts nothing: it records each launch, and the test then plays that server by logging in with
 * the secret from its plan and reporting its states. Most checks read the growing list of
 * launches, the tickets and the messages that players hear. Time passes only through the Wait
 * helpers, so a number just below and one just above a limit show where it lies.
 */
#include "backend/client/modules/Authentication.h"
#include "backend/client/modules/UserRooms.h"
#include "backend/local/BackendWorld.h"
#include "backend/local/Caller.h"
#include "backend/local/matches/LocalMatches.h"
#include "backend/local/matches/LocalTickets.h"
#include "backend/local/matches/Matcher.h"
#include "backend/local/social/LocalGroups.h"
#include "backend/protocol/GameServer.h"
#include "backend/protocol/Rooms.h"
#include "backend/protocol/ServerSecret.h"
#include "engine/world/Device.h"
#include "engine/world/Frame.h"
#include "models/RoomExtensions.h"
#include "services/Fleet.h"

namespace game::tessel {
namespace {

// The line-ups below treat brawl as two sides of three places and race as one side of six. Room
// plans in this code use the same two sides of three.
const std::vector<HostedMode> kModes{{"brawl", 2, 3, {"Roof"}}, {"race", 1, 6, {"Track"}}};

Shared<SearchFields> Wanting(List<Text> modes) { return Shared<SearchFields>::Make(SearchFields{.tags = modes}); }

using MatcherTest = TestWorld;

// Checks FindLineup alone, with tickets made by hand and no server. Ticket ids are their places in
// the line, so "brawl 0 1 2 4" means that the fourth ticket, number 3, stays behind.
TEST_F(MatcherTest, LinesUpWhoHasWaitedLongest) {
  struct Search {
    int players;
    double waited;
    List<Text> modes = {"brawl"};
  };
  // The results fit three rules. A full line-up starts at once (3 and 3). One that is not full
  // starts when its newest ticket has waited 4 seconds (5 and 4, but not 8.9 and 3.9) or its
  // oldest 9 (9, 5 and 0). A single player starts nothing, even after 60 seconds. In the case with
  // a 2 that is left out, 1+1+1 fills one side and 3 the other.
  const std::pair<std::vector<Search>, const char*> cases[] = {
      {{{1, 60}}, ""},
      {{{1, 8.9}, {1, 3.9}}, ""},
      {{{1, 5}, {1, 4}}, "brawl 0 1"},
      {{{1, 9}, {1, 5}, {1, 0}}, "brawl 0 1 2"},
      {{{2, 3.9}}, ""},
      {{{2, 4}}, "brawl 0"},
      {{{3, 0}, {3, 0}}, "brawl 0 1"},
      {{{1, 1}, {1, 1}, {3, 1}, {2, 0}, {1, 0}}, "brawl 0 1 2 4"},
      {{{2, 9}, {2, 0}, {2, 0}}, "brawl 0 1"},  // the third pair would stand on both sides
      {{{2, 0, {"race"}}, {2, 0, {"race"}}, {2, 0, {"race"}}}, "race 0 1 2"},
      {{{1, 9}, {1, 9, {"race"}}, {1, 9, {"chess"}}, {2, 9, {"chess"}}}, ""},
      {{{1, 9, {"brawl", "race"}}, {1, 0}, {2, 0, {"race"}}}, "race 0 2"},
      {{{2, 4, {"race"}}, {3, 3}}, "race 0"}};
  for (const auto& [searches, expected] : cases) {
    // The line holds pointers to these tickets while more are added. A deque keeps its elements in
    // place when it grows at the end; a vector could move them and leave the pointers dangling.
    std::deque<LocalTicket> tickets;
    std::vector<LocalTicket*> waiting;
    for (const Search& search : searches) {
      auto ticket =
          Shared<Ticket>::Make(Ticket{.id = std::to_string(waiting.size()), .searchFields = Wanting(search.modes)});
      while (ticket->users.Count() < search.players) ticket->users.Add(Shared<UserProfile>::Make());
      // The start is set back by the time waited, so the test gets tickets of different ages
      // without waiting itself.
      waiting.push_back(&tickets.emplace_back(LocalTicket{ticket, Time::time() - search.waited}));
    }
    std::string found;
    if (std::optional<Lineup> lineup = FindLineup(waiting, kModes)) {
      found = lineup->mode->id.Str();
      // Appends the ids in the order of the line-up, so the comparison checks the order too, not
      // just who is in it.
      for (const LocalTicket* held : lineup->tickets) found += " " + held->ticket->id.Str();
    }
    EXPECT_EQ(found, expected);
  }
}

// A server whose part the test plays.
struct Launched {
  ProcessPlan plan;
  bool isRunning = true, hasDied = false;
  Game link;

  // Reads what the backend told the process through its environment, as a real server would: the
  // players, their tickets and their passes.
  services::FleetAllocation Allocation() const {
    return FromJson<services::FleetAllocation>(*plan.environment.at("MATCH_ALLOCATION"));
  }
  GameServerLogInRequest LogInRequest() const {
    return GameServerLogInRequest::Create(*plan.environment.at(ServerSecret::kVariable), ServerSecret::kAlphabet);
  }
  // Goes over the server's own link, so LogIn must come first: the backend refuses state updates
  // from a connection that has not logged in as a server.
  void Report(AllocationState state) {
    link.Get(GameServerUpdateStateRequest{.state = Shared<GameServerState>::Make(GameServerState{state})});
  }
};

// Stands in for the part that starts processes. A launch adds an entry to the shared deque, and
// the test ends or breaks the "process" by setting the flags there, which the backend reads
// through IsRunning and HasDied.
struct PaperLauncher : ServerLauncher {
  struct Paper : Server {
    explicit Paper(Launched& launched) : launched(launched) {}
    bool IsRunning() override { return launched.isRunning; }
    bool HasDied() override { return launched.hasDied; }
    void Kill() override { launched.isRunning = false; }
    // Refers into the deque of launches. It stays valid because entries are only added at the end
    // and none is removed while the backend holds its server.
    Launched& launched;
  };

  explicit PaperLauncher(std::deque<Launched>& all) : all(all) {}
  int MostServers() const override { return mostServers; }
  bool IsFree(uint16_t) const override { return true; }
  std::unique_ptr<Server> Launch(uint16_t, ProcessPlan plan) override {
    all.emplace_back().plan = std::move(plan);
    // The new entry is the last one, which is why the tests find the latest server at
    // servers.back().
    return std::make_unique<Paper>(all.back());
  }
  std::deque<Launched>& all;
  int mostServers = 2;
};

struct MatchServersTest : CrowdWorld {
  // The unique_ptr hands the launcher over to the backend. The plain pointer is kept only to
  // change mostServers later, and must not be deleted here.
  MatchServersTest() { backend->matches->Open(std::unique_ptr<ServerLauncher>(launcher), kModes); }

  void Wait(double seconds) { BackendWorld::Wait(seconds, {&ann, &bob, &cleo, &stranger}); }
  // Returns the id of the ticket that the player ends up with. That can be one she already had, if
  // her match is still being prepared.
  static Text Search(Game& who) { return who.Get(CreateTicketRequest{.searchFields = Wanting({"brawl"})}).result->id; }
  static Shared<Ticket> TicketOf(Game& who) { return who.Get(FetchTicketRequest()).ticket; }

  // Waits just over the 4 seconds after which two players are matched without a full line-up. The
  // result is the latest launch, so it is the new server only if one was free; when all are busy,
  // it is an older one.
  Launched& Match(Game& one, Game& other) {
    Search(one), Search(other);
    Wait(4.1);
    return servers.back();
  }
  // Connects before it sends the secret, and returns the server so that a report can be chained to
  // it. The secret comes from the launch plan, so it is the one the backend gave to this very
  // launch.
  Launched& LogIn(Launched& server) {
    server.link.Connect(*backend);
    server.link.Get(server.LogInRequest());
    return server;
  }

  // The pause gives the backend time to finish with the server, so that its place is free for the
  // next match.
  void EndMatch() {  // the latest
    servers.back().Report(AllocationState::Shutdown);
    Wait(3.2);
  }

  static CreateRoomRequest RoomPlan(const Text& mode) {
    // The scene looks like a command-line option on purpose. The test of the launch arguments
    // relies on it and expects the mode's own "Roof" instead.
    auto settings = Shared<UpdateRoomSettings>::Make(UpdateRoomSettings{.mode = mode, .scene = "-data"});
    auto side = [] { return Shared<RoomMemberGroup>::Make(3); };
    return {.settings = settings, .groups = {side(), side()}};
  }
  Text CreateRoom(Game& leader, const Text& mode = "brawl") { return leader.Get(RoomPlan(mode)).room->id; }
  static UpdateRoomRequest IdlePlan(const Text& id) {
    return {.id = id, .settings = Shared<UpdateRoomSettings>::Make(UpdateRoomSettings{.state = RoomState::Idle})};
  }
  void SetIdle(const Text& id) { ann.Get(IdlePlan(id)); }
  Caller& Call(const char* address) {
    Caller& caller = callers.emplace_back(address, backend->server.Port());
    caller.onWait = [] { Frame::OnReceive->Raise(); };
    // The name is the count after the new caller was added, so the first is "1" and the second
    // "2". Callers from one address are therefore still different accounts.
    caller.LogIn(ToText(callers.size()));
    return caller;
  }
  static Text CreateRoom(Caller& leader) { return leader.Ask(RoomPlan("brawl")).As<CreateRoomResponse>().room->id; }
  const RoomModel& Room(const Text& id) { return *backend->groups->FindRoom(id)->room; }

  std::deque<Caller> callers;
  std::deque<Launched> servers;
  // Must stand after the deque: members are set up in the order of their declaration, and the
  // launcher takes a reference to it. The constructor's body runs later still, when this pointer
  // is already set.
  PaperLauncher* launcher = new PaperLauncher(servers);  // the backend's
};

// Sets four things apart: wrong secrets, the right one, the same link repeating it, which is
// accepted, and another connection repeating it, which is refused once the server has logged in.
TEST_F(MatchServersTest, OnlyItsOwnChildLogsInAndOnlyOnce) {
  Launched& server = Match(ann, bob);
  const int refused = int(ErrorCode::Unauthorized);
  for (const char* secret : {"", "guessed"})
    EXPECT_EQ(stranger.ErrorOf(GameServerLogInRequest::Create(secret, ServerSecret::kAlphabet)), refused);
  LogIn(server);
  server.link.Get(server.LogInRequest());  // it had heard the answer too late
  EXPECT_EQ(stranger.ErrorOf(server.LogInRequest()), refused);
  EXPECT_EQ(stranger.ErrorOf(GameServerLogInRequest::Create("", ServerSecret::kAlphabet)), refused);
  // An ordinary player's connection may send these requests, but each is turned away. The last
  // server's tickets and ann's own id are real, so it is the sender that is refused, not the
  // content.
  for (int error : {stranger.ErrorOf(GameServerGetTitleDataRequest()), stranger.ErrorOf(GameServerUpdateStateRequest()),
                    stranger.ErrorOf(GameServerUnassignTicketRequest()),
                    stranger.ErrorOf(GameServerDestroyTicketsRequest{.ticketIds = server.Allocation().tickets}),
                    stranger.ErrorOf(GameServerGetPlayerGameplayDataRequest{.userId = ann.Id()}),
                    stranger.ErrorOf(GameServerUnassignRoomMatchRequest())})
    EXPECT_EQ(error, refused);
  // The secret travels in the environment and must not appear among the arguments, which other
  // programs can read on many systems.
  EXPECT_EQ(std::ranges::count(server.plan.arguments, *server.plan.environment.at(ServerSecret::kVariable)), 0);
}

TEST_F(MatchServersTest, AServerReachesItsOwnPlayersOnly) {
  Game& link = LogIn(Match(ann, bob)).link;
  // Cleo searches alone, so her ticket is in no match. It is the foreign one that the server must
  // not touch.
  Text foreign = Search(cleo), own = TicketOf(ann)->id;
  EXPECT_TRUE(link.Get(GameServerGetPlayerGameplayDataRequest{.userId = ann.Id()}).inventory);
  EXPECT_EQ(link.ErrorOf(GameServerGetPlayerGameplayDataRequest{.userId = cleo.Id()}), int(ErrorCode::Forbidden));
  EXPECT_EQ(link.ErrorOf(GameServerUnassignTicketRequest{.ticketId = foreign, .userIds = {cleo.Id()}}),
            int(ErrorCode::Forbidden));
  // A list that mixes both is no error: the server's own ticket goes and the foreign one is passed
  // over. The single requests above are refused as forbidden instead.
  link.Get(GameServerDestroyTicketsRequest{.ticketIds = {foreign, own}});
  EXPECT_TRUE(TicketOf(cleo));
  EXPECT_FALSE(TicketOf(ann));
  link.Get(GameServerUnassignTicketRequest{.ticketId = TicketOf(bob)->id, .userIds = {bob.Id()}});
  EXPECT_FALSE(TicketOf(bob));
}

TEST_F(MatchServersTest, ATakenTicketStaysAndNamesItsServer) {
  Heard<MatchCreatedMessage> created(bob);
  Launched& server = LogIn(Match(ann, bob));
  // The server has been launched but not allocated yet. From here on a cancellation leaves the
  // ticket alone and answers that it exists but was not cancelled.
  CancelTicketResponse cancel = ann.Get(CancelTicketRequest{.ticketId = TicketOf(ann)->id});
  EXPECT_TRUE(!cancel.canceled && cancel.exists);
  server.Report(AllocationState::Ready);
  // Ready alone tells the players nothing. They hear of the match at Allocated, and a repeated
  // report must not send the message twice.
  EXPECT_TRUE(created.All().IsEmpty());
  server.Report(AllocationState::Allocated);
  server.Report(AllocationState::Allocated);
  ASSERT_EQ(created.All().Count(), 1);
  EXPECT_EQ(TicketOf(ann)->assignedMatch->endpoint, backend->EndpointAt(backend->server.Port() + 1));
}

TEST_F(MatchServersTest, WhoStartsAgainStaysInTheMatchThatIsBeingPrepared) {
  Match(ann, bob);
  const Text id = TicketOf(ann)->id;
  // While the match is prepared, a second search gives back the same ticket, so nobody ends up in
  // two matches. Once the match is allocated, a search means that she has left it and gets a new
  // id.
  EXPECT_EQ(Search(ann), id);
  LogIn(servers.back()).Report(AllocationState::Allocated);
  EXPECT_NE(Search(ann), id) << "she has left it";
}

// The port moves on even though each match has ended before the next begins. With two servers the
// three matches get the backend's port plus 1, plus 2 and plus 1 again.
TEST_F(MatchServersTest, MatchesTakeTheirPortsInTurn) {
  for (int match = 0; match < 3; ++match) {
    LogIn(Match(ann, bob)).Report(AllocationState::Allocated);
    const int port = backend->server.Port() + 1 + match % launcher->mostServers;
    EXPECT_EQ(TicketOf(ann)->assignedMatch->endpoint, backend->EndpointAt(uint16_t(port)));
    EndMatch();
  }
}

// Ann sits behind a firewall, or the host's ports are closed. Else all whom she meets wait for her, and she never gets
// to play.
struct KeptOutTest : MatchServersTest {
  void Miss() { ann.Get(LogUserEventRequest{.name = kUnreachableEvent, .parameters = {{"of", "#match_unreachable"}}}); }
  // Tells by the number of launches whether ann and cleo were matched within 4.1 seconds. Either
  // way it tidies up, by ending the match or cancelling both tickets, so that the next call starts
  // afresh. It needs a free server, or it would wrongly answer no.
  bool MeetsOthers() {
    const size_t before = servers.size();
    Search(ann), Search(cleo);
    Wait(4.1);
    if (servers.size() > before) {
      LogIn(servers.back()).Report(AllocationState::Allocated);
      EndMatch();
      return true;
    }
    for (Game* who : {&ann, &cleo}) who->Get(CancelTicketRequest{.ticketId = TicketOf(*who)->id});
    return false;
  }
  void LetStrangerIn() {
    // A caller from another address than ann's own, whose server reports that he has connected.
    // That shows the backend that the host can be reached from outside.
    Caller& caller = Call("127.0.0.2");
    caller.Ask(AssignRoomMatchRequest{.id = CreateRoom(caller)});
    LogIn(servers.back()).Report(AllocationState::Allocated);
    servers.back().link.client.Client->Send(UserConnectedMessage{.userID = caller.Id()});
    EndMatch();
  }
};

TEST_F(KeptOutTest, IsLeftToHerBotsTwiceAsLongWithEachMiss) {
  Miss();
  EXPECT_TRUE(MeetsOthers()) << "once may be bad luck";
  // The second miss costs 300 seconds, the third 600 and the fourth 1200. For 300, the first try
  // runs from 290 to about 294 and must fail; the next begins at about 304 and must succeed.
  for (const double pause : {300, 600, 1200}) {
    Miss();
    Wait(pause - 10);
    EXPECT_FALSE(MeetsOthers());
    Wait(10);
    EXPECT_TRUE(MeetsOthers());
  }
  Miss();
  EXPECT_FALSE(MeetsOthers());
  Leave(ann), Return(ann);
  EXPECT_TRUE(MeetsOthers()) << "the host reads that this helps once he has opened his ports";
}

TEST_F(KeptOutTest, TriesAgainOnceAStrangerHasGotIn) {
  // Two misses, since one alone has no effect. The stranger's success lifts the pause once; after
  // one more miss a second success no longer does.
  Miss(), Miss();
  EXPECT_FALSE(MeetsOthers());
  LetStrangerIn();
  EXPECT_TRUE(MeetsOthers()) << "the host may have opened his ports";
  Miss();
  LetStrangerIn();
  EXPECT_FALSE(MeetsOthers()) << "it is her own network";
}

TEST_F(MatchServersTest, WhoHasGoneIsNotMatched) {
  Search(ann), Search(bob);
  Leave(bob);
  // Bob's ticket outlives the first 10 seconds but must not be matched meanwhile. After 31 seconds
  // in all it is gone, while ann's stays.
  BackendWorld::Wait(10, {&ann});
  EXPECT_TRUE(servers.empty());
  EXPECT_EQ(backend->tickets->all.size(), 2) << "his line may just have broken";
  BackendWorld::Wait(21, {&ann});
  EXPECT_EQ(backend->tickets->all.size(), 1) << "he has quit, and wants something else when he comes back";
}

// What happens after bob has been away for 40 seconds. It is combined with both ways into a match,
// by room or by search, which makes eight runs.
enum class HowItEnds { Over, AnnLeaves, BobReturns, BothReturn };

struct AwayTest : MatchServersTest, testing::WithParamInterface<std::tuple<bool, HowItEnds>> {
  void BeginMatch(bool isRoom) {  // of ann and bob, who are together
    if (isRoom) {
      Text id;
      ann.client.Rooms->Create(RoomPlan("brawl"), [&](const CreateRoomResponse& response) { id = response.room->id; });
      // The answer has to arrive first: it fills in the id that bob's request to join reads on the
      // next line.
      ann.CatchUp();
      bob.client.Rooms->Join({.id = id, .groupIdx = 1});
      Settle();
      ann.Get(AssignRoomMatchRequest{.id = id});
    } else {
      FormTeam(ann, {&bob});
      Match(ann, bob);
    }
    LogIn(servers.back()).Report(AllocationState::Allocated);
  }
  // The server speaks up every 2 seconds, as one would while a match goes on. Forty seconds make
  // twenty rounds, and only the listed players count as present.
  void PlayOn(int seconds, std::initializer_list<Game*> present) {
    for (int passed = 0; passed < seconds; passed += 2) {
      BackendWorld::Wait(2, present);
      servers.back().link.Get(GameServerGetTitleDataRequest());
    }
  }
};
INSTANTIATE_TEST_SUITE_P(, AwayTest,
                         testing::Combine(testing::Bool(),
                                          testing::Values(HowItEnds::Over, HowItEnds::AnnLeaves, HowItEnds::BobReturns,
                                                          HowItEnds::BothReturn)));

// Bob's laptop sleeps, his game was killed, or he has lost his line: they look the same.
TEST_P(AwayTest, WhoIsGoneKeepsHisPlaceWhileHisMatesPlayWithHim) {
  using enum HowItEnds;
  const auto [isRoom, end] = GetParam();
  // Taken while both are logged in, since the question whether they are together is asked later,
  // when one of them is away.
  const Text annsId = ann.Id(), bobsId = bob.Id();
  auto areTogether = [&] { return backend->groups->AreTogether(annsId, bobsId); };
  BeginMatch(isRoom);
  Leave(bob);
  PlayOn(40, {&ann});
  EXPECT_TRUE(areTogether());
  if (end == BothReturn) {
    Leave(ann);
    PlayOn(40, {});
    Return(bob);
    PlayOn(2, {&bob});
    EXPECT_TRUE(TicketOf(bob) && areTogether()) << "he finds his match, and in it her";
    Return(ann);
  } else if (end == BobReturns) {
    Return(bob);
  }
  if (end == AnnLeaves)
    ann.Get(UnassignTicketRequest{.ticketId = TicketOf(ann)->id});
  else
    servers.back().Report(AllocationState::Shutdown);
  // A tenth of a second is enough: with the match, the reason to keep an absent player's place
  // ends at once, and no new period of grace begins.
  BackendWorld::Wait(0.1, {&ann});
  EXPECT_EQ(areTogether(), end == BothReturn || end == BobReturns) << "she doesn't wait for him";
}

TEST_F(MatchServersTest, NobodyIsLeftWithAServerThatFails) {
  Heard<TicketUnassignedMessage> released(ann);
  Launched& lost = LogIn(Match(ann, bob));
  lost.Report(AllocationState::Allocated);
  lost.link.client.Client->Disconnect();
  // The backend has to notice the broken line before the waiting starts, or the 3.2 seconds would
  // not measure its patience with a lost server.
  ann.Until([&] { return !backend->matches->All().front().connection; });
  Wait(3.2);
  EXPECT_FALSE(TicketOf(ann) || TicketOf(bob));
  EXPECT_FALSE(lost.isRunning);
  EXPECT_TRUE(backend->matches->All().empty());
  EXPECT_EQ(released.All().Count(), 1);

  Text id = CreateRoom(ann);
  // This server never logs in. After a minute the backend gives up, and the room falls back to
  // Idle instead of staying in Allocating.
  ann.Get(AssignRoomMatchRequest{.id = id});
  Wait(60.1);
  EXPECT_EQ(Room(id).state, RoomState::Idle);
}

// The first server dies at once and the second hangs for a minute. The players keep their tickets
// through both: the third server's pass for bob is still his ticket's id, and ann hears of no
// release.
TEST_F(MatchServersTest, WhoseServerFailsToStartGetsAnother) {
  Heard<TicketUnassignedMessage> released(ann);
  Launched& dead = Match(ann, bob);
  dead.isRunning = false;
  Wait(1.2);
  ASSERT_EQ(servers.size(), 2u);
  Wait(60);  // it hangs
  EXPECT_FALSE(servers[1].isRunning);
  // The pause before another try has grown: a good second was enough after the first failure, and
  // now it takes about two.
  Wait(2.2);
  ASSERT_EQ(servers.size(), 3u);
  LogIn(servers[2]).Report(AllocationState::Allocated);
  EXPECT_TRUE(TicketOf(ann)->assignedMatch && TicketOf(bob)->assignedMatch);
  EXPECT_EQ(servers[2].Allocation().passes[bob.Id()], TicketOf(bob)->id);
  EXPECT_TRUE(released.All().IsEmpty());
}

TEST_F(MatchServersTest, WhereNoServerStartsTicketsCanBeCancelledAndTheMachineRests) {
  Match(ann, bob);
  // Each new server is ended within a tenth of a second, for 60 seconds. At one try per second
  // there would be about sixty launches; fewer than ten means that the pauses keep growing.
  for (int tenth = 0; tenth < 600; ++tenth) {
    servers.back().isRunning = false;
    Wait(0.1);
  }
  EXPECT_LT(servers.size(), 10u);
  EXPECT_TRUE(ann.Get(CancelTicketRequest{.ticketId = TicketOf(ann)->id}).canceled);
}

// Its end may be seen before its last words are read.
TEST_F(MatchServersTest, ASlowStartAndAnOrderlyEndAreNoFailures) {
  // The order matters, as the log is counted from the start of the test: the orderly end must add
  // no line, so the count is 0 after the first round and 1 after the second.
  for (bool hasDied : {false, true}) {
    Launched& server = Match(ann, bob);
    Wait(20);
    LogIn(server).Report(AllocationState::Allocated);
    EXPECT_TRUE(TicketOf(ann)->assignedMatch);
    server.isRunning = false;
    server.hasDied = hasDied;
    Wait(0.1);
    EXPECT_FALSE(TicketOf(ann));
    EXPECT_EQ(std::ranges::count_if(lines, [](const Text& line) { return line.Contains("The match server at"); }),
              hasDied);
  }
}

TEST_F(MatchServersTest, WhenAllAreBusyTicketsWaitAndRoomsAreRefused) {
  for (Game* leader : {&cleo, &stranger}) leader->Get(AssignRoomMatchRequest{.id = CreateRoom(*leader)});
  Text id = CreateRoom(ann);
  Heard<RoomUpdatedMessage> updates(ann);
  // The refusal also sends the room back to its members as Idle, in one message, so that no client
  // goes on showing a match in preparation.
  EXPECT_EQ(ann.ErrorOf(AssignRoomMatchRequest{.id = id}), int(ErrorCode::Locked));
  ASSERT_EQ(updates.All().Count(), 1);
  EXPECT_EQ(updates.All().Last().room->state, RoomState::Idle);
  Match(ann, bob);
  EXPECT_EQ(servers.size(), 2u);
  // The tickets have been waiting all along, so a place that comes free is filled within a tenth
  // of a second and without a new search.
  servers[0].isRunning = false;
  Wait(0.1);
  ASSERT_EQ(servers.size(), 3u);
  EXPECT_EQ(servers[2].Allocation().users, (List<Text>{ann.Id(), bob.Id()}));
}

TEST_F(MatchServersTest, OneLeaderDoesNotTakeAllServers) {
  launcher->mostServers = 8;
  Text id = CreateRoom(ann);
  // The three matches stay allocated although the room turns Idle, so they still count for ann and
  // her fourth request is refused. Bob's makes the fourth launch; when one of ann's ends she may
  // start again, the fifth.
  for (int match = 0; match < 3; ++match) {
    ann.Get(AssignRoomMatchRequest{.id = id});
    LogIn(servers.back()).Report(AllocationState::Allocated);
    SetIdle(id);
  }
  EXPECT_EQ(ann.ErrorOf(AssignRoomMatchRequest{.id = id}), int(ErrorCode::Locked));
  bob.Get(AssignRoomMatchRequest{.id = CreateRoom(bob)});
  servers[0].Report(AllocationState::Shutdown);
  ann.Get(AssignRoomMatchRequest{.id = id});
  EXPECT_EQ(servers.size(), 5u);
}

// Whatever strangers hold, and with however many accounts.
TEST_F(MatchServersTest, OneAddressDoesNotTakeAllServers) {
  launcher->mostServers = 8;
  auto startRoom = [&](const char* address) {
    Caller& caller = Call(address);
    return caller.ErrorOf(AssignRoomMatchRequest{.id = CreateRoom(caller)}) == 0;
  };
  int started = 0;
  // Eight accounts try from one address. The fourth start leaves 4 held and 4 free; a fifth would
  // make it 5 against 3 and is refused. Another address still gets a place, since it holds only
  // one.
  for (int i = 0; i < 8; ++i) started += startRoom("127.0.0.2");
  EXPECT_EQ(started, 4) << "as many stay free";
  EXPECT_TRUE(startRoom("127.0.0.3"));
  Match(ann, bob);
  EXPECT_EQ(servers.size(), 6u);
  for (Game* leader : {&cleo, &stranger}) leader->Get(AssignRoomMatchRequest{.id = CreateRoom(*leader)});
  EXPECT_EQ(servers.size(), 8u) << "the host's own house may have them all";
}

// Here the starts are limited, not the servers in use: each server stops as soon as its room turns
// Idle, yet the eleventh request is refused. Both accounts share the address, so their five starts
// each add up to ten.
TEST_F(MatchServersTest, OneAddressDoesNotStartMatchesWithoutEnd) {
  launcher->mostServers = 16;
  Caller &leader = Call("127.0.0.2"), &mate = Call("127.0.0.2");
  Text id;
  for (Caller* who : {&leader, &mate}) {
    id = CreateRoom(*who);
    for (int match = 0; match < 5; ++match) {
      EXPECT_EQ(who->ErrorOf(AssignRoomMatchRequest{.id = id}), 0);
      who->Ask(IdlePlan(id));
      Wait(0.05);
      EXPECT_FALSE(servers.back().isRunning) << "nobody waits for it";
    }
  }
  EXPECT_EQ(mate.Ask(AssignRoomMatchRequest{.id = id}).Error().message, TooManyMatches().message);

  // A search goes on until it is their turn again.
  for (Caller* who : {&leader, &mate}) who->Ask(CreateTicketRequest{.searchFields = Wanting({"brawl"})});
  // Two waiting players would normally start after 4 seconds. Here they are held back until the
  // address may start again, between 8.5 and 10 seconds later, and their match then uses up that
  // turn.
  Wait(8.5);
  EXPECT_EQ(servers.size(), 10u);
  Wait(1.5);
  ASSERT_EQ(servers.size(), 11u);
  EXPECT_EQ(servers.back().Allocation().users, (List<Text>{leader.Id(), mate.Id()}));
  EXPECT_NE(mate.ErrorOf(AssignRoomMatchRequest{.id = id}), 0);
  ann.Get(AssignRoomMatchRequest{.id = CreateRoom(ann)});
}

// Both servers are taken, but only cleo has connected to hers. After 10 seconds the other gives
// way to ann's room, and the room it served goes back to Idle.
TEST_F(MatchServersTest, AMatchThatNobodyHasJoinedMakesRoomAtARoomsFirstRequest) {
  Text ids[] = {CreateRoom(cleo), CreateRoom(stranger)};
  cleo.Get(AssignRoomMatchRequest{.id = ids[0]}), stranger.Get(AssignRoomMatchRequest{.id = ids[1]});
  for (Launched& server : servers) LogIn(server).Report(AllocationState::Allocated);
  servers[0].link.client.Client->Send(UserConnectedMessage{.userID = cleo.Id()});
  Wait(10.1);
  Text id = CreateRoom(ann);
  ann.Get(AssignRoomMatchRequest{.id = id});
  Wait(0.1);
  ASSERT_EQ(servers.size(), 3u);
  EXPECT_TRUE(servers[0].isRunning && !servers[1].isRunning);
  EXPECT_EQ(Room(id).state, RoomState::Allocating);
  EXPECT_EQ(Room(ids[0]).state, RoomState::InMatch);
  EXPECT_EQ(Room(ids[1]).state, RoomState::Idle);
}

TEST_F(MatchServersTest, AMatchThatNobodyHasJoinedMakesRoomForOneThatWaits) {
  for (Game* leader : {&cleo, &stranger}) {
    leader->Get(AssignRoomMatchRequest{.id = CreateRoom(*leader)});
    LogIn(servers.back()).Report(AllocationState::Allocated);
  }
  servers[0].link.client.Client->Send(UserConnectedMessage{.userID = cleo.Id()});
  // A connected bot does not count as a player who has joined, so this server can still be
  // stopped. The limit lies between 9 and 11 seconds.
  servers[1].link.client.Client->Send(UserConnectedMessage{.userID = "a bot"});
  Search(ann), Search(bob);
  Wait(9);
  EXPECT_TRUE(servers[1].isRunning) << "she may be on her way";
  Wait(2);
  EXPECT_TRUE(servers[0].isRunning);
  EXPECT_FALSE(servers[1].isRunning);
  ASSERT_EQ(servers.size(), 3u);
  EXPECT_EQ(servers[2].Allocation().users, (List<Text>{ann.Id(), bob.Id()}));
}

TEST_F(MatchServersTest, ARoomsMembersGetPassesOfTheirOwn) {
  auto side = [] { return Shared<RoomMemberGroup>::Make(3); };
  auto settings = Shared<UpdateRoomSettings>::Make(UpdateRoomSettings{.mode = "brawl"});
  Text id;
  ann.client.Rooms->Create({.settings = settings, .groups = {side(), side()}},
                           [&](const CreateRoomResponse& response) { id = response.room->id; });
  ann.CatchUp();
  for (Game* who : {&bob, &cleo, &stranger}) {
    // Bob asks for ann's side, 0, and the others for side 1.
    who->client.Rooms->Join({.id = id, .groupIdx = uint8_t(who != &bob), .fallbackToAnyGroup = true});
    Settle();
  }
  Search(bob);
  ann.Get(AssignRoomMatchRequest{.id = id});
  cleo.client.Rooms->Leave(id);
  EXPECT_FALSE(TicketOf(ann)) << "until the server is ready";
  // Asks for a move to side 1 and reads where the player then stands. The request itself succeeds
  // in both cases: during the preparation bob stays on side 0, and once the match is allocated he
  // moves.
  auto sideAfterMoveOf = [&](Game& who) {
    who.Get(TakeRoomSpotRequest{.id = id, .groupIdx = 1});
    return RoomExtensions::TryGetSpot(Room(id).groups, who.Id()).groupIdx;
  };
  EXPECT_EQ(sideAfterMoveOf(bob), 0) << "where the match will have him";

  Heard<MatchCreatedMessage> created(bob);
  LogIn(servers.back()).Report(AllocationState::Allocated);
  services::FleetAllocation match = servers.back().Allocation();
  EXPECT_EQ(created.All().Count(), 1);
  EXPECT_EQ(TicketOf(bob)->id, match.passes[bob.Id()]);
  EXPECT_TRUE(TicketOf(bob)->id.StartsWith("room:0/"));
  // Cleo left after the launch, so her pass was already in the server's plan. She still gets no
  // ticket.
  EXPECT_TRUE(match.passes[cleo.Id()].StartsWith("room:1/"));
  EXPECT_NE(match.passes[ann.Id()], match.passes[bob.Id()]);
  EXPECT_FALSE(TicketOf(cleo)) << "she has left";
  EXPECT_EQ(TicketOf(bob)->assignedMatch->endpoint, Room(id).assignedMatch->endpoint);
  EXPECT_EQ(sideAfterMoveOf(bob), 1) << "for the next one";

  // Whoever is away at the end keeps his.
  for (const Text& ticketId : match.tickets)
    servers.back().link.Get(GameServerUnassignTicketRequest{.ticketId = ticketId, .userIds = {ann.Id()}});
  EXPECT_FALSE(TicketOf(ann));
  EXPECT_TRUE(TicketOf(bob));
  servers.back().link.Get(GameServerDestroyTicketsRequest{.ticketIds = match.tickets});
  EXPECT_FALSE(TicketOf(bob));
}

TEST_F(MatchServersTest, NobodyIsSentWhereHisOpponentsHaveLeft) {
  Text id;
  ann.client.Rooms->Create(RoomPlan("brawl"), [&](const CreateRoomResponse& response) { id = response.room->id; });
  ann.CatchUp();
  for (Game* who : {&bob, &cleo}) {
    who->client.Rooms->Join({.id = id, .groupIdx = 1});
    Settle();
  }
  ann.Get(AssignRoomMatchRequest{.id = id});
  // Ann stands alone on her side. When bob leaves, cleo is still an opponent and the preparation
  // goes on; when she leaves too, the room turns Idle and the server is stopped.
  for (Game* who : {&bob, &cleo}) {
    EXPECT_EQ(Room(id).state, RoomState::Allocating);
    who->client.Rooms->Leave(id);
    Wait(0.1);
  }
  EXPECT_EQ(Room(id).state, RoomState::Idle);
  EXPECT_FALSE(servers.back().isRunning);
}

// Whether his game sleeps or only loads. Whoever plays already plays on.
TEST_F(MatchServersTest, WhoIsRemovedFromARoomBeforeHeCameToItsMatchStaysOutside) {
  Text id;
  ann.client.Rooms->Create(RoomPlan("brawl"), [&](const CreateRoomResponse& response) { id = response.room->id; });
  ann.CatchUp();
  auto join = [&](Game& who) {
    who.client.Rooms->Join({.id = id, .groupIdx = 1});
    Settle();
  };
  for (Game* who : {&bob, &cleo, &stranger}) join(*who);
  ann.Get(AssignRoomMatchRequest{.id = id});
  stranger.client.Rooms->Leave(id);
  LogIn(servers.back()).Report(AllocationState::Allocated);
  servers.back().link.client.Client->Send(UserConnectedMessage{.userID = cleo.Id()});
  Wait(0.1);
  const Text bobsId = bob.Id();
  Leave(bob);
  // Both are removed alike, but only cleo's connection had been reported by the server. She keeps
  // her ticket, and bob, who never arrived, loses his.
  for (const Text& mate : {bobsId, cleo.Id()}) ann.Get(KickGroupMemberRequest{.groupId = id, .memberId = mate});
  Return(bob);
  EXPECT_FALSE(TicketOf(bob));
  EXPECT_TRUE(TicketOf(cleo) && TicketOf(ann));

  // Bob was removed, so he is invited again before he joins. The stranger had left by herself and
  // joins without that.
  backend->groups->OnInvited(id, ann.Id(), bobsId);
  for (Game* who : {&bob, &stranger}) join(*who);
  EXPECT_EQ(Room(id).groups[1]->members[0]->id, bobsId);
  EXPECT_EQ(Room(id).assignedMatch->userIds, (List<Text>{ann.Id(), cleo.Id()})) << "the others wait for the next one";
}

TEST_F(MatchServersTest, ARoomsWordsNeverReachTheCommandLine) {
  EXPECT_NE(ann.ErrorOf(AssignRoomMatchRequest{.id = CreateRoom(ann, "-backend")}), 0);
  ann.Get(AssignRoomMatchRequest{.id = CreateRoom(ann)});
  ASSERT_EQ(servers.size(), 1u);
  EXPECT_EQ(servers[0].plan.arguments.back(), "Roof");
}

TEST_F(MatchServersTest, AnOldServerLeavesTheRoomsNextMatchAlone) {
  Text id = CreateRoom(ann);
  // The second match starts while the first server still runs, so the room belongs to the server
  // on port plus 2. The same request is ignored from the old server and sets the room to Idle from
  // the new one.
  for (int match = 0; match < 2; ++match) {
    SetIdle(id);
    ann.Get(AssignRoomMatchRequest{.id = id});
    LogIn(servers.back()).Report(AllocationState::Allocated);
  }
  Wait(4);
  EXPECT_TRUE(servers[0].isRunning);
  servers[0].link.Get(GameServerUnassignRoomMatchRequest{.roomId = id});
  servers[0].Report(AllocationState::Shutdown);
  ASSERT_EQ(Room(id).state, RoomState::InMatch);
  EXPECT_EQ(Room(id).assignedMatch->endpoint, backend->EndpointAt(backend->server.Port() + 2));
  EXPECT_EQ(servers[1].link.Get(GameServerUnassignRoomMatchRequest{.roomId = id}).room->state, RoomState::Idle);
}

// Ann's phone and her tablet, one of which lies idle. Its data folder may be a copy of the other one's.
struct TwoDevicesTest : MatchServersTest {
  void SetUp() override {
    // Ties ann's account to the id with which the tablet then logs in, so both devices are the
    // same player.
    ann.Get(LinkGooglePlayGamesServicesRequest{.playGamesId = "ann"});
    Return(tablet);
  }
  void Return(Game& device) {
    ASSERT_TRUE(device.Connect(*backend));
    LogInWithGooglePlayGamesServicesRequest request;
    request.playGamesId = "ann";
    // A copied data folder gives all devices the id "phone", and only the place tells them apart.
    // Otherwise the ids differ and the place is empty.
    request.deviceId = isCopy || &device == &ann ? "phone" : &device == &tablet ? "tablet" : "laptop";
    Device::Facts->place = !isCopy ? "" : &device == &ann ? "here" : "there";
    // Cleared first, so that the wait below ends with the answer to this log-in and not with data
    // from an earlier one.
    device.data = nullptr;
    device.client.Auth->LogIn(Game::Signed(request),
                              [&](const LogInResponse& response) { device.data = response.data; });
    ASSERT_TRUE(device.Until([&] { return bool(device.data); }));
    for (int round = 0; round < 4; ++round) device.CatchUp();  // its library has asked for all that it needs
  }
  static void Quit(Game& device) {
    device.client.Client->Disconnect();
    device.Until([&] { return !device.client.Client->Connection; });
  }
  static void Touch(Game& device) {
    device.client.Client->Send(DeviceInHandMessage());
    device.CatchUp();
  }
  // Begins a match, and expects that it reaches this device alone; also when the line of the other one breaks.
  void ExpectMatchOn(Game& used, Game& idle) {
    Heard<MatchCreatedMessage> here(used), there(idle);
    Heard<RoomUpdatedMessage> rooms(idle);
    LogIn(servers.back()).Report(AllocationState::Allocated);
    EXPECT_EQ(here.All().Count(), 1);
    EXPECT_TRUE(there.All().IsEmpty());
    EXPECT_TRUE(TicketOf(used));
    for (int time = 0; time < 2; ++time) {
      EXPECT_FALSE(TicketOf(idle));
      Quit(idle);
      Return(idle);
    }
    for (const RoomUpdatedMessage& word : rooms.All())
      if (word.room->assignedMatch) EXPECT_TRUE(word.room->assignedMatch->endpoint.IsEmpty());
    EndMatch();
  }

  Game tablet{"tablet"}, laptop{"laptop"};
  bool isCopy = false;  // else older games, which tell no place
};
struct EitherTwoDevicesTest : TwoDevicesTest, testing::WithParamInterface<bool> {
  // Set in the constructor, because SetUp already logs the tablet in and reads it there.
  EitherTwoDevicesTest() { isCopy = GetParam(); }
};
INSTANTIATE_TEST_SUITE_P(, EitherTwoDevicesTest, testing::Bool());

TEST_P(EitherTwoDevicesTest, AMatchBeginsOnTheOneInHandOnly) {
  auto profile = [](Game& who) { return Shared<UserProfile>::Make(UserProfile{.userId = who.Id()}); };
  // Goes through three ways into a match, by a search of her own, by a team leader's search and by
  // a room, once with the tablet in hand and once with the phone.
  for (Game* used : {&tablet, &ann}) {
    Game& idle = used == &ann ? tablet : ann;
    Match(*used, bob);
    ExpectMatchOn(*used, idle);

    // The order counts: the device touched last is the one in hand.
    Touch(idle), Touch(*used);
    const Text team = FormTeam(bob, {used});
    Heard<TicketAssignedMessage> search(*used), noSearch(idle);
    bob.Get(CreateTicketRequest{.users = {profile(bob), profile(*used)}, .searchFields = Wanting({"brawl"})});
    EXPECT_EQ(search.All().Count(), 1);
    EXPECT_TRUE(noSearch.All().IsEmpty());
    Touch(idle);  // while the other one searches
    Wait(4.1);
    ExpectMatchOn(*used, idle);
    bob.Get(LeaveGroupRequest{.groupId = team}), used->Get(LeaveGroupRequest{.groupId = team});

    const Text room = CreateRoom(*used);
    idle.Get(FetchGroupInfoRequest{.groupId = room});  // as after each log-in
    used->Get(AssignRoomMatchRequest{.id = room});
    ExpectMatchOn(*used, idle);
    used->Get(LeaveGroupRequest{.groupId = room});
  }
}

// Misses count against the device and not the account: the phone's search finds nothing in 10
// seconds, while the tablet's search for the same player brings a match within 4.1.
TEST_F(TwoDevicesTest, OnlyTheOneThatReachesNoMatchIsLeftToItsBots) {
  for (int time = 0; time < 2; ++time)
    ann.Get(LogUserEventRequest{.name = kUnreachableEvent, .parameters = {{"of", "#match_unreachable"}}});
  Search(ann), Search(bob);
  BackendWorld::Wait(10, {&ann, &bob, &tablet});
  EXPECT_TRUE(servers.empty());
  Search(tablet);
  BackendWorld::Wait(4.1, {&ann, &bob, &tablet});
  EXPECT_EQ(servers.size(), 1u);
}

TEST_F(TwoDevicesTest, AnIdleOneJoinsNothingForWhoHasQuitOnTheOther) {
  auto wait = [&](double seconds) { BackendWorld::Wait(seconds, {&bob, &cleo, &stranger, &tablet}); };
  Search(ann);
  Quit(ann);
  Search(bob);
  // The tablet is online throughout but does not stand in for the phone. After 28 seconds ann's
  // ticket has still not been matched, and after 31 it is gone.
  wait(28);
  EXPECT_TRUE(servers.empty());
  wait(3);
  EXPECT_EQ(backend->tickets->all.size(), 1) << "his";

  Return(ann);
  Match(ann, bob);
  Quit(ann);
  wait(31);
  Heard<MatchCreatedMessage> here(bob), there(tablet);
  LogIn(servers.back()).Report(AllocationState::Allocated);
  EXPECT_EQ(here.All().Count(), 1);
  EXPECT_TRUE(there.All().IsEmpty());
}

TEST_F(TwoDevicesTest, AnIdleOneKeepsNoPlaceInATeamForWhoHasQuitOnTheOther) {
  Quit(ann);
  Return(ann);  // from the same place as later
  // The team is formed here, when the lambda is made, and not when it is called. What follows
  // relies on ann being a member from this line on.
  auto isMember = [&, team = FormTeam(bob, {&ann})] {
    return backend->groups->all.at(team).members.Contains(ann.Id());
  };
  Touch(ann);
  Quit(ann);
  BackendWorld::Wait(20, {&bob, &tablet});
  Return(ann);  // only her line had broken
  // 20 and 15 seconds make 35, longer than an absence may last. She stays a member because her
  // return after 20 ended it.
  BackendWorld::Wait(15, {&bob, &tablet, &ann});
  EXPECT_TRUE(isMember());

  Quit(ann);
  BackendWorld::Wait(20, {&bob, &tablet});
  Touch(tablet);
  BackendWorld::Wait(40, {&bob, &tablet});
  EXPECT_TRUE(isMember()) << "she goes on there";
  Return(ann);
  Quit(tablet);
  // Ann's phone is back but has not been touched since, so it counts as idle. At 20 seconds the
  // place is still kept; at 35 it is not.
  BackendWorld::Wait(20, {&bob, &ann});
  EXPECT_TRUE(isMember());
  BackendWorld::Wait(15, {&bob, &ann});
  EXPECT_FALSE(isMember());
}

TEST_F(TwoDevicesTest, WhoseOtherOneHasGoneIsLedBackHere) {
  Match(ann, bob);
  LogIn(servers.back()).Report(AllocationState::Allocated);
  Quit(ann);
  EXPECT_FALSE(TicketOf(tablet)) << "its line may just have broken";
  // Sixteen rounds of 2 seconds make 32. The tablet gets no ticket at first and is given it once
  // the phone has been away that long.
  for (int time = 0; time < 16; ++time) {
    BackendWorld::Wait(2, {&tablet, &bob});
    servers.back().link.Get(GameServerGetTitleDataRequest());  // the match goes on
  }
  EXPECT_TRUE(TicketOf(tablet));
}

TEST_F(TwoDevicesTest, WhoTakesUpAnotherOneAsTheFirstEndsPlaysThere) {
  Match(ann, bob);
  Quit(ann);
  Touch(tablet);
  // The touch alone gives the tablet no ticket, but it marks where she plays now, so the match
  // goes there when it is allocated. Later, a touch on the returned phone brings the ticket at
  // once.
  EXPECT_FALSE(TicketOf(tablet)) << "she may want something else now";
  Heard<MatchCreatedMessage> there(tablet);
  LogIn(servers.back()).Report(AllocationState::Allocated);
  EXPECT_EQ(there.All().Count(), 1);
  Quit(tablet);
  Return(ann);
  EXPECT_FALSE(TicketOf(ann)) << "its line may just have broken";
  Touch(ann);
  EXPECT_TRUE(TicketOf(ann));
}

TEST_F(TwoDevicesTest, NobodyWaitsForWhoHasOnlyAnIdleOneLeft) {
  Quit(ann);
  Return(ann);  // from the same place as later
  const Text annsId = ann.Id(), bobsId = bob.Id();
  auto areTogether = [&] { return backend->groups->AreTogether(annsId, bobsId); };
  auto playOn = [&](int seconds, std::initializer_list<Game*> present) {
    for (; seconds > 0; seconds -= 2) {
      BackendWorld::Wait(2, present);
      servers.back().link.Get(GameServerGetTitleDataRequest());
    }
  };
  FormTeam(bob, {&ann});
  Touch(ann);
  Match(ann, bob);
  LogIn(servers.back()).Report(AllocationState::Allocated);
  Quit(ann);
  playOn(50, {&tablet, &bob});
  EXPECT_TRUE(areTogether()) << "she may come back to him";
  // The short break must not pass for ann's return. The tablet is idle before and after it, so she
  // is still absent, and the team parts soon after bob leaves the match.
  Quit(tablet);  // its line breaks for some seconds
  playOn(8, {&bob});
  Return(tablet);
  playOn(2, {&tablet, &bob});
  bob.Get(UnassignTicketRequest{.ticketId = TicketOf(bob)->id});
  playOn(2, {&tablet, &bob});
  EXPECT_FALSE(areTogether());

  for (Game* opened : {&tablet, &laptop}) {  // instead of her phone, the other time beside the tablet
    Quit(tablet);
    // After 40 seconds without it, the tablet opened again counts as newly opened, unlike after
    // the break of 8 seconds above. In both rounds a device opened after the phone has quit keeps
    // her place.
    BackendWorld::Wait(40, {&bob});
    Return(ann);
    if (opened != &tablet) Return(tablet);
    FormTeam(bob, {&ann});
    Touch(ann);
    Quit(ann);
    BackendWorld::Wait(10, {&bob});
    Return(*opened);
    BackendWorld::Wait(40, {&bob, &tablet, opened});
    EXPECT_TRUE(areTogether());
  }
}

}  // namespace
}  // namespace game::tessel

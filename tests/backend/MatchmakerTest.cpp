/*
 * Checks how the client's matchmaker keeps its current ticket and what it tells when that changes.
 * The fixture connects a client to a local server that hands out `held`, and writes events into
 * `told` as short texts, so that a test compares their whole sequence. Request callbacks leave a
 * "." there; ExpectTold waits for that mark, compares, and empties `told` for the next step.
 * Tickets come by request, by push and after a log-in.
 */
#include "backend/client/modules/Matchmaker.h"

#include "TestBackend.h"
#include "backend/client/modules/Authentication.h"
#include "backend/protocol/PushMessages.h"
#include "models/UserDataModel.h"

namespace game::tessel {
namespace {

class MatchmakerTest : public TestBackend {
 public:
  MatchmakerTest() {
    Matchmaker& maker = *client.Matchmaker;
    // Writes the ticket of the event and, after a slash, the one that the matchmaker holds at that
    // moment: "-a/b " means that a was given up when b was already in place.
    auto tell = [&](const char* what) {
      return [this, &maker, what](const Shared<Ticket>& ticket) {
        told += what + ticket->id.Str() + (maker.Ticket() ? "/" + maker.Ticket()->id.Str() : "") + " ";
      };
    };
    maker.OnTicketAssigned.Add(tell("+"));
    maker.OnTicketUnassigned.Add(tell("-"));
    maker.OnMatchCreated.Add(tell("match:"));
    Answer<FetchTicketRequest>([this](const auto&) { return FetchTicketResponse{.ticket = held}; });
    Answer<LogInWithCustomIDRequest>([](const auto&) {
      LogInResponse response{.data = Shared<CombinedDataMessage>::Make()};
      response.data->userAccount = Shared<UserAccountInfo>::Make(UserAccountInfo{.id = "u1"});
      return response;
    });
    Connect();
  }
  static Shared<Ticket> Make(const char* id) { return Shared<Ticket>::Make(Ticket{.id = id}); }
  void Fetch(const char* id) {
    held = id ? Make(id) : nullptr;
    client.Matchmaker->FetchTicket([this](const Shared<Ticket>&) { told += "."; });
  }
  void ExpectTold(std::string_view all) {
    EXPECT_TRUE(Until([&] { return told.ends_with('.'); }));
    EXPECT_EQ(std::exchange(told, ""), all);
  }

  Shared<Ticket> held;
  std::string told;
};

TEST_F(MatchmakerTest, TellsWhatBecomesOfTickets) {
  Fetch("a");
  ExpectTold("+a/a .");
  Shared<Ticket> first = client.Matchmaker->Ticket();
  Fetch("a");
  ExpectTold(".");
  EXPECT_NE(client.Matchmaker->Ticket(), first) << "the newer one counts";
  // The new ticket is stored before either event goes out, and the loss of the old one is told
  // first.
  Fetch("b");
  ExpectTold("-a/b +b/b .");
  Fetch(nullptr);
  ExpectTold("-b .");
  Fetch(nullptr);
  ExpectTold(".");
}

TEST_F(MatchmakerTest, PushesOfTheBackend) {
  auto push = [this](const auto& message) {
    server.Send(ClientId(), message);
    Pass(0.25);
    return std::exchange(told, "");
  };
  EXPECT_EQ(push(TicketAssignedMessage{.ticket = Make("a")}), "+a/a ");
  // The client holds a, so the end of b, or of no ticket at all, leaves it alone.
  EXPECT_EQ(push(TicketUnassignedMessage{.ticket = Make("b")}), "");
  EXPECT_EQ(push(TicketUnassignedMessage()), "");
  // A match brings its own ticket: b replaces a without "-a" or "+b", and is in place when the
  // event is told.
  EXPECT_EQ(push(MatchCreatedMessage{.ticket = Make("b")}), "match:b/b ");
  EXPECT_EQ(push(TicketUnassignedMessage{.ticket = Make("b")}), "-b ");
}

TEST_F(MatchmakerTest, RequestsChangeTheTicketFirst) {
  Matchmaker& maker = *client.Matchmaker;
  Answer<CreateTicketRequest>([](const CreateTicketRequest& request) {
    return CreateTicketResponse{.result = Shared<Ticket>::Make(Ticket{.id = request.users[0]->userId})};
  });
  maker.CreateTicket({Shared<UserProfile>::Make(UserProfile{"u1"})}, {}, [this](const auto& ticket) { told += "."; });
  ExpectTold("+u1/u1 .");

  CancelTicketResponse cancel;
  Answer<CancelTicketRequest>([&](const CancelTicketRequest& request) {
    cancel.ticketId = request.ticketId;
    return cancel;
  });
  auto cancelTicket = [&](const char* id, bool canceled, bool exists) {
    cancel.canceled = canceled;
    cancel.exists = exists;
    maker.CancelTicket(id, [this](const auto&) { told += "."; });
  };
  // A refused cancellation keeps the ticket while the backend says that it exists; below, `exists`
  // being false drops it although `canceled` is false as well.
  cancelTicket("u1", false, true);
  ExpectTold(".");
  cancelTicket("other", true, true);
  ExpectTold(".");
  cancelTicket("u1", false, false);
  ExpectTold("-u1 .");
}

TEST_F(MatchmakerTest, FollowsTheLogIn) {
  held = Make("a");
  client.Auth->LogIn(LogInWithCustomIDRequest());
  // No callback leaves a "." here, since the fetch follows from the log-in; hence the wait for the
  // exact text.
  ASSERT_TRUE(Until([this] { return told == "+a/a "; }));
  List<Text> users;
  Answer<UnassignTicketRequest>([&](const UnassignTicketRequest& request) {
    users = request.userIds;
    return UnassignTicketResponse{.ticketId = request.ticketId};
  });
  client.Matchmaker->UnassignTicket("a", {}, [this](const auto&) { told = "."; });
  ExpectTold(".");
  // The empty list of users was filled in with the account that logged in.
  EXPECT_EQ(users, List<Text>{"u1"});
  client.Client->Disconnect();
  ASSERT_TRUE(Until([this] { return told == "-a "; }));
}

}  // namespace
}  // namespace game::tessel

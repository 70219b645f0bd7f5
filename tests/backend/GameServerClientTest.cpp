/*
 * Logs a game server's client in and out against the test's server and checks the order of what it
 * reports. The server verifies each log-in with the same secret and alphabet the client was built
 * with, and answers with success or 401. Events, callbacks and the server's own listeners all
 * append to one string, so a single comparison covers both sides. The last test sends the calls
 * about a match and checks what arrives.
 */
#include "backend/client/gameserver/TesselGameServerClient.h"

#include "TestBackend.h"
#include "backend/protocol/PushMessages.h"

namespace game::tessel::gameserver {
namespace {

class GameServerClientTest : public TestBackend {
 public:
  GameServerClientTest() {
    Authentication& auth = host.Auth;
    auth.OnLoggedIn.Add([&] { told += "in "; });
    auth.OnLoggedOut.Add([&] { told += "out "; });
    auth.OnLogInResponse.Add([&](const GameServerLogInResponse&) { told += "response "; });
    server.Messages.AddListener<GameServerLogInRequest>([this](int connection, const GameServerLogInRequest& request) {
      if (GameServerLogInRequest::Verify(request, "secret", "0123456789"))
        server.Queries->Respond(connection, GameServerLogInResponse(), request);
      else
        server.Queries->Respond(connection, ToResponse(ErrorCode::Unauthorized), request);
    });
    server.Messages.AddListener<GameServerLogOutMessage>([this](int, const auto&) { told += "left "; });
    host.Start("127.0.0.1", server.Port());
    EXPECT_TRUE(Until([this] { return host.Client->Connected(); }));
  }
  // The waits have to move host on too, or its connection and its callbacks would never come
  // about.
  void Update() override {
    TestBackend::Update();
    host.Update();
  }
  void ExpectTold(std::string_view all) {
    // The result of the wait is dropped on purpose: after a timeout the comparison below fails and
    // shows what was told so far. Emptying the string lets the next step start afresh, and
    // anything told late turns up there.
    Until([&] { return told.size() >= all.size(); });
    EXPECT_EQ(std::exchange(told, ""), all);
  }

  TesselGameServerClient host{{.AuthSecret = "secret", .AuthAlphabet = "0123456789"},
                              std::make_unique<TcpTransportClient>(1'048'000)};
  std::string told;
};

TEST_F(GameServerClientTest, LogsInAndOut) {
  host.Auth.LogIn();
  ExpectTold("in response ");
  // Already logged in, so the answer is reported but no second "in ".
  host.Auth.LogIn();
  ExpectTold("response ");

  ExpectLine("Authentication error : ErrorCode (401)");
  // A request built by hand carries no valid signature. Its refusal also ends the log-in that was
  // there, before the failure callback runs.
  host.Auth.LogIn(GameServerLogInRequest(), {}, [this](const ErrorResponse&) { told += "failed "; });
  ExpectTold("out failed ");
  host.Auth.LogOut();
  // The server still gets the message, but there is no "out ", since the refusal above has already
  // told it.
  ExpectTold("left ");

  host.Auth.LogIn();
  ExpectTold("in response ");
  server.TransportDisconnect(ClientId());
  ExpectTold("out ");
}

TEST_F(GameServerClientTest, TellsOfItsMatch) {
  server.Messages.AddListener<UserConnectedMessage>([this](int, const UserConnectedMessage& message) {
    told += message.userID.Str() + " with " + message.ticket.Str() + " ";
  });
  Answer<GameServerUpdateStateRequest>([](const GameServerUpdateStateRequest& request) {
    EXPECT_EQ(request.state->allocationState, AllocationState::Allocated);
    return OkResponse();
  });
  Answer<GameServerDestroyTicketsRequest>([](const GameServerDestroyTicketsRequest& request) {
    EXPECT_EQ(request.ticketIds, (List<Text>{"t1", "t2"}));
    return OkResponse();
  });
  Answer<GameServerGetTitleDataRequest>([](const GameServerGetTitleDataRequest& request) {
    // Without further arguments GetTitleData asks for neither part.
    EXPECT_FALSE(request.titleData || request.catalog);
    return GameServerGetTitleDataResponse();
  });
  // This message has no answer, so the server's listener writes its text. The other three are
  // written by callbacks, in the order of the calls.
  host.Data.SendUserConnectedMessage("u1", "t1");
  host.Data.UpdateState({.allocationState = AllocationState::Allocated}, [this](const OkResponse&) { told += "ok "; });
  host.Methods.DestroyTickets({"t1", "t2"}, [this](const OkResponse&) { told += "gone "; });
  host.Methods.GetTitleData([this](const GameServerGetTitleDataResponse&) { told += "title "; });
  ExpectTold("u1 with t1 ok gone title ");
}

}  // namespace
}  // namespace game::tessel::gameserver

/*
 * Tests how requests and responses find each other over a real local connection, in both
 * directions. A request gets a QueryId, the answer carries it back, and the waiting callbacks are
 * then called once or run into a time-out. Asker and `told` record what came back, while Collect
 * keeps requests on the server so that a test can answer them late, wrongly or not at all. Further
 * tests cover receivers that are gone, callbacks that throw, log lines for unclaimed errors, and
 * the events of CloudRequest.
 */
#include "TestBackend.h"
#include "backend/client/modules/CloudRequest.h"
#include "backend/protocol/Accounts.h"
#include "backend/protocol/Matchmaking.h"
#include "support/Sockets.h"

namespace game::tessel {
namespace {

// Writes down what comes back, until it ends.
struct Asker : Tracked {
  explicit Asker(std::string& told) : told(told) {}
  void OnOk(const OkResponse&) { told += "ok "; }
  void OnError(const ErrorResponse& error) { told += "error" + std::to_string(error.code) + " "; }
  std::string& told;
};

class QueryTest : public TestBackend {
 public:
  QueryTest() { Connect(); }

  template <class TRequest>
  void Ask(TRequest request, double timeOut = 15) {
    // Callbacks are given as an object and its method; the object is Tracked, which lets an answer
    // be dropped once the object is gone.
    client.Client->Queries->Request(request, {&asker, &Asker::OnOk}, {&asker, &Asker::OnError}, timeOut);
  }
  bool UntilTold(std::string_view all) {
    return Until([&] { return told == all; });
  }
  // What the backend has been asked.
  template <class TRequest>
  std::shared_ptr<std::vector<TRequest>> Collect() {
    // Shared between the listener and the test, as the listener stays with the server after this
    // returns. It sends no answer, so the queries remain open.
    auto requests = std::make_shared<std::vector<TRequest>>();
    server.Messages.AddListener<TRequest>([requests](int, const TRequest& request) { requests->push_back(request); });
    return requests;
  }

  std::string told;
  // Holds a reference to `told` and so has to be declared after it.
  Asker asker{told};
};

TEST_F(QueryTest, AnswersFindTheirRequest) {
  auto names = Collect<UpdateDisplayNameRequest>();
  auto events = Collect<LogUserEventRequest>();
  Ask(UpdateDisplayNameRequest{.displayName = "Bo"});
  Ask(LogUserEventRequest{.name = "start", .parameters = {{"level", 3}}});
  ASSERT_TRUE(Until([&] { return names->size() + events->size() == 2; }));
  EXPECT_EQ((*names)[0].displayName, "Bo");
  EXPECT_EQ((*events)[0].parameters["level"].ToInt(), 3);
  EXPECT_NE((*names)[0].QueryId, (*events)[0].QueryId);

  // Answered in the reverse order, so that only the QueryId can lead each response to its request.
  server.Queries->Respond(ClientId(), ToResponse(ErrorCode::Locked, "later"), (*events)[0]);
  ASSERT_TRUE(UntilTold("error423 "));
  server.Queries->Respond(ClientId(), OkResponse(), (*names)[0]);
  ASSERT_TRUE(UntilTold("error423 ok "));
  EXPECT_FALSE(server.Queries->Respond(ClientId(), OkResponse(), UpdateDisplayNameRequest())) << "nobody wants it";
}

TEST_F(QueryTest, SilenceIsAnError) {
  auto requests = Collect<UpdateDisplayNameRequest>();
  Ask(UpdateDisplayNameRequest());
  // The limit is 15 seconds: nothing may have happened at 14.5, and by 16.5 the error must be
  // there.
  Pass(14.5);
  EXPECT_EQ(told, "");
  Pass(2);
  EXPECT_EQ(told, "error408 ");
  ExpectLine("Query response has no listener messageId : " + std::to_string(TypeIdProvider::GetId<OkResponse>()) +
             " queryId : 1, request : UpdateDisplayNameRequest");
  // The query was removed by its time-out, so the late answer finds no listener and is logged. A
  // late error response is dropped without a line.
  server.Queries->Respond(ClientId(), OkResponse(), (*requests)[0]);
  server.Queries->Respond(ClientId(), ErrorResponse(), (*requests)[0]);  // not worth a line
  Pass(1);
  EXPECT_EQ(told, "error408 ") << "too late";

  client.Client->Disconnect();
  // Nothing can be sent now, yet the request still ends through its own time-out of 5 seconds and
  // is not forgotten.
  Ask(UpdateDisplayNameRequest(), 5);
  Pass(7);
  EXPECT_EQ(told, "error408 error408 ") << "without a connection, too";
}

TEST_F(QueryTest, AnAnswerThatALongFrameHeldUpIsInTime) {
  Answer<UpdateDisplayNameRequest>([](const auto&) { return OkResponse(); });
  Ask(UpdateDisplayNameRequest());
  // The request has to reach the server before it updates, and the answer has to wait in the
  // client's socket before the clock jumps. Then one frame of 20 seconds exceeds the limit of 15,
  // and the client's update must read messages before it checks for time-outs.
  engine::AwaitSockets();
  server.Update();
  engine::AwaitSockets();
  world.Frame(20);
  client.Update();
  EXPECT_EQ(told, "ok ");
}

TEST_F(QueryTest, OneFailingCallbackSparesTheOthers) {
  Collect<UpdateDisplayNameRequest>();
  ExpectLine("not me");
  // Both queries run out together. The exception of this one is logged, and the second must still
  // get its error.
  client.Client->Queries->Request(
      UpdateDisplayNameRequest(), {}, [](const ErrorResponse&) { throw InvalidOperation("not me"); }, 5);
  Ask(UpdateDisplayNameRequest(), 5);
  Pass(7);
  EXPECT_EQ(told, "error408 ");
}

TEST_F(QueryTest, AnAnswerOfAnotherClassIsNone) {
  auto requests = Collect<UpdateDisplayNameRequest>();
  Collect<LinkCustomIdRequest>();
  // Expects the very class that is sent below, but under another QueryId; matching by class alone
  // would wrongly tell "linked".
  client.Client->Queries->Request(
      LinkCustomIdRequest(), [this](const LinkAccountResponse&) { told += "linked "; }, {&asker, &Asker::OnError}, 15);
  Ask(UpdateDisplayNameRequest());
  ASSERT_TRUE(Until([&] { return requests->size() == 1; }));
  ExpectLine("UpdateDisplayNameRequest was answered with Tessel.Shared.Queries.LinkAccountResponse");
  server.Queries->Respond(ClientId(), LinkAccountResponse(), (*requests)[0]);
  // Two queries were open and both limits have passed, yet one time-out is told. The answer of the
  // wrong class used up its query without calling back.
  Pass(20);
  EXPECT_EQ(told, "error408 ") << "the other one's";
}

// The backend asks its first client, the second answers.
TEST_F(QueryTest, NobodyElseAnswers) {
  // Takes the server's question without answering it, so that the query is still open when the
  // other client steps in.
  client.Client->Messages.AddListener<UpdateDisplayNameRequest>([](int, const UpdateDisplayNameRequest&) {});
  TcpTransportClient other(1'000);
  other.Connect("127.0.0.1", server.Port());
  ASSERT_TRUE(Until([&] { return other.Update(), other.Connected() && server.Connections.size() == 2; }));
  int answers = 0;
  server.Queries->Request(
      1, UpdateDisplayNameRequest(), [&](int, const OkResponse&) { told += "ok "; }, {}, 15);
  server.Messages.AddListener<OkResponse>([&](int, const OkResponse&) { ++answers; });
  OkResponse answer;
  // The server's first query has this number. Sent over the other connection, it must not count as
  // the answer.
  answer.QueryId = 1;
  ExpectLine("Query response has no listener");
  other.Send(answer);
  // The plain listener shows that the message has been handled; only then does an empty `told`
  // mean that it was turned down.
  ASSERT_TRUE(Until([&] { return answers == 1; }));
  EXPECT_EQ(told, "");
  client.Client->Send(answer);
  EXPECT_TRUE(UntilTold("ok "));
}

TEST_F(QueryTest, TheDeadHearNothing) {
  Answer<UpdateDisplayNameRequest>([](const auto&) { return OkResponse(); });
  {
    // Destroyed before an answer can arrive. The request after the block is answered later on the
    // same connection, so its lone "ok" shows that the first answer was passed over.
    Asker gone(told);
    client.Client->Queries->Request(UpdateDisplayNameRequest(), {&gone, &Asker::OnOk}, {&gone, &Asker::OnError}, 15);
  }
  Ask(UpdateDisplayNameRequest());
  ASSERT_TRUE(UntilTold("ok "));
}

TEST_F(QueryTest, ErrorsAreLoggedWhenNobodyTakesThem) {
  server.Messages.AddListener<UpdateDisplayNameRequest>(
      [this](int connection, const UpdateDisplayNameRequest& request) {
        server.Queries->Respond(connection, ToResponse(ErrorCode::BadRequest, "too long"), request);
      });
  ExpectLine("UpdateDisplayNameRequest QueryError QueryId (1) ErrorCode (400) Message : too long");
  client.Client->Queries->Request(UpdateDisplayNameRequest(), {}, {}, 15);
  // An error that is pushed with no request has QueryId 0, which leads to two lines: one for the
  // missing number, one for the error itself.
  ExpectLine("QueryId is not defined");
  ExpectLine("QueryError for connection (0) QueryId (0) ErrorCode (7)");
  server.Send(ClientId(), ErrorResponse{.code = 7});
  Pass(1);
}

TEST_F(QueryTest, CloudRequestsTellTheWholeGame) {
  int answers = 0;
  server.Messages.AddListener<UpdateDisplayNameRequest>([&](int connection, const UpdateDisplayNameRequest& request) {
    if (request.displayName == "bad")
      server.Queries->Respond(connection, ToResponse(ErrorCode::Forbidden), request);
    else
      server.Queries->Respond(connection, OkResponse(), request);
    ++answers;
  });
  CloudRequest<UpdateDisplayNameRequest> updateName(*client.Client->Queries, 15);
  updateName.OnResponse.Add([this](const OkResponse&) { told += "heard "; });
  updateName.Execute({}, {&asker, &Asker::OnOk});
  // Added while the first request is under way, and not told of its answer; "late" is first heard
  // after the second Execute.
  updateName.OnResponse.Add([this](const OkResponse&) { told += "late "; });
  ASSERT_TRUE(UntilTold("ok heard "));
  updateName.Execute();
  ASSERT_TRUE(UntilTold("ok heard heard late "));

  told.clear();
  // Reached through a static member and not through `updateName`. It is told after the request's
  // own error callback, and also when there is none.
  CloudRequestEvents::OnErrorResponse->Add([this](const ErrorResponse&) { told += "everywhere "; });
  updateName.Execute({.displayName = "bad"}, {}, {&asker, &Asker::OnError});
  ASSERT_TRUE(UntilTold("error403 everywhere "));
  updateName.Execute({.displayName = "bad"});
  ASSERT_TRUE(UntilTold("error403 everywhere everywhere "));

  told.clear();
  // Setting the flag within the callback keeps this error from the event above. The next request
  // fails in the same way and is told again, so the flag holds for one error.
  updateName.Execute({.displayName = "bad"}, {}, [this](const ErrorResponse&) {
    told += "hushed ";
    *CloudRequestEvents::IsHushed = true;
  });
  updateName.Execute({.displayName = "bad"});
  ASSERT_TRUE(UntilTold("hushed everywhere ")) << "it hushes no other";
}

}  // namespace
}  // namespace game::tessel

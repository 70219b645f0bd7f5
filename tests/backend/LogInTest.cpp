/*
 * Logs a device in against the test's server and checks the order of events, failures and
 * signatures. The server records each request's key, verifies its hash and answers with or without
 * an account, as hasAccount says. Events and callbacks append to one string, which the tests
 * compare as a whole, so a missing, doubled or misplaced event shows. Timeouts are reached by
 * passing game time.
 */
#include "TestBackend.h"
#include "backend/client/BackendSettings.h"
#include "backend/client/modules/Authentication.h"
#include "backend/client/modules/Matchmaker.h"
#include "backend/protocol/GameServer.h"
#include "backend/protocol/Hashing.h"
#include "backend/protocol/PushMessages.h"
#include "engine/world/Resources.h"
#include "models/UserDataModel.h"

namespace game::tessel {
namespace {

class LogInTest : public TestBackend {
 public:
  LogInTest() {
    Authentication& auth = *client.Auth;
    auth.OnLoggedIn.Add([&] { told += "in:" + auth.UserId().Str() + " "; });
    auth.OnLoggedOut.Add([&] { told += "out "; });
    auth.OnLogInResponse.Add([&](const LogInResponse&) { told += "response "; });
    auth.OnLogInError.Add([&](const ErrorResponse& error) { told += "error" + std::to_string(error.code) + " "; });
    client.Client->OnDisconnected.Add([&] { told += "disconnected "; });
    Answer<LogInWithDeviceIDRequest>([this](const LogInWithDeviceIDRequest& request) {
      keys.push_back(request.key);
      isSigned = request.VerifyHash(secret, 10'000);
      LogInResponse response{.data = Shared<CombinedDataMessage>::Make()};
      if (hasAccount) response.data->userAccount = Shared<UserAccountInfo>::Make(UserAccountInfo{.id = "u1"});
      return response;
    });
    // No handler here answers a ticket request, so the log-in must not send one by itself.
    client.Matchmaker->AutoFetchTicket = false;
    Connect();
  }
  void LogIn() {
    client.Auth->LogIn(
        LogInWithDeviceIDRequest(), [this](const LogInResponse&) { told += "callback "; },
        [this](const ErrorResponse&) { told += "failed "; });
  }
  // Waits for exactly this text and doesn't clear it, so later checks must include the earlier
  // words or clear told themselves.
  bool UntilTold(std::string_view all) {
    return Until([&] { return told == all; });
  }

  Text secret = Resources::Load<BackendSettings>("Backend")->logInKey.Reveal();
  std::string told;
  std::vector<Text> keys;
  bool isSigned = false, hasAccount = true;
};

TEST_F(LogInTest, TellsInOrder) {
  LogIn();
  ASSERT_TRUE(UntilTold("in:u1 callback response ")) << told;
  EXPECT_TRUE(isSigned);

  told.clear();
  LogIn();
  // Logging in again ends the present log-in within the call, before any answer can arrive.
  EXPECT_EQ(told, "out ") << "at once";
  ASSERT_TRUE(UntilTold("out in:u1 callback response "));
  EXPECT_NE(keys[0], keys[1]);

  int logOuts = 0;
  server.Messages.AddListener<LogOutMessage>([&](int, const LogOutMessage&) { ++logOuts; });
  told.clear();
  client.Auth->LogOut();
  client.Auth->LogOut();
  // Both calls send their message, but only the first one tells "out ". The user's id stays
  // readable afterwards.
  ASSERT_TRUE(Until([&] { return logOuts == 2; }));
  EXPECT_EQ(told, "out ");
  EXPECT_EQ(client.Auth->UserId(), "u1");
}

TEST_F(LogInTest, EndsWithTheConnection) {
  LogIn();
  ASSERT_TRUE(UntilTold("in:u1 callback response "));
  told.clear();
  server.TransportDisconnect(ClientId());
  // The log-in ends before the loss of the connection is reported.
  ASSERT_TRUE(UntilTold("out disconnected ")) << told;
  told.clear();
  Connect();
  LogIn();
  ASSERT_TRUE(UntilTold("in:u1 callback response "));
}

TEST_F(LogInTest, FailsInOrder) {
  client.Client->Disconnect();
  ASSERT_TRUE(UntilTold("disconnected "));
  LogIn();
  // The second call only warns about the first and doesn't replace it: both time out with 408,
  // each telling its callback before the event.
  LogIn();
  auto isWarning = [](const std::string& line) { return line.find("already ongoing login") != std::string::npos; };
  EXPECT_EQ(std::ranges::count_if(lines, isWarning), 1);
  ExpectLine("Authentication error : ErrorCode (408)");
  ExpectLine("Authentication error : ErrorCode (408)");
  Pass(17);
  EXPECT_EQ(told, "disconnected failed error408 failed error408 ");
}

TEST_F(LogInTest, OneThatWasLostDoesNotEndALaterOne) {
  client.Client->Disconnect();
  ASSERT_TRUE(UntilTold("disconnected "));
  LogIn();
  Pass(10);
  Connect();
  LogIn();
  ASSERT_TRUE(UntilTold("disconnected in:u1 callback response "));
  // Now 17 seconds have passed since the lost log-in, so its timeout strikes. Its own callback
  // hears of it, but there is neither "error408 " nor "out ", as a later log-in has taken over.
  Pass(7);
  EXPECT_EQ(told, "disconnected in:u1 callback response failed ");
  EXPECT_TRUE(client.Auth->IsLoggedIn());
}

TEST_F(LogInTest, WithoutAccountIsNone) {
  hasAccount = false;
  ExpectLine("The log-in brought no account.");
  LogIn();
  // Longer than the 17 seconds that bring out a timeout in the tests above, so nothing is still to
  // come. The attempt counts as ended too, as the next one logs no warning.
  Pass(20);
  EXPECT_EQ(told, "");
  EXPECT_FALSE(client.Auth->IsLoggedIn());
  hasAccount = true;
  LogIn();
  ASSERT_TRUE(UntilTold("in:u1 callback response "));
  for (const std::string& line : lines) EXPECT_EQ(line.find("ongoing"), std::string::npos) << line;
}

TEST_F(LogInTest, Signatures) {
  LogInWithDeviceIDRequest request;
  EXPECT_FALSE(request.VerifyHash(secret, 1'000));
  request.GenerateHash(secret);
  EXPECT_EQ(request.hash.Size(), 16);
  // The secret serves as the alphabet as well, so the hash is made of its characters only.
  EXPECT_EQ(request.hash.Str().find_first_not_of(secret), std::string::npos);
  EXPECT_TRUE(request.VerifyHash(secret, 1'000));
  EXPECT_FALSE(request.VerifyHash(secret + "x", 1'000));
  int64_t now = Clock::UtcMs();
  // One millisecond beyond the allowed age of 1,000.
  Clock::SetUtc(now + 1'001);
  EXPECT_FALSE(request.VerifyHash(secret, 1'000)) << "too old";
  Clock::SetUtc(now - 100'000);
  EXPECT_TRUE(request.VerifyHash(secret, 1'000)) << "the device's clock may be ahead";

  // A key is a time in milliseconds, a colon and more text. These lack a part, have a letter in
  // the number, or hold the smallest 64-bit number, whose age can't be computed without overflow.
  // Each is signed properly, so only its form can be the reason for the refusal.
  for (Text key : {Text(), Text("1700000000000"), Text(":abc"), Text("12x:abc"), Text("-9223372036854775808:abc")}) {
    request.key = key;
    request.hash = Hashing::Sign(key, secret, secret);
    EXPECT_FALSE(request.VerifyHash(secret, 1'000)) << key.Str();
  }

  auto server = GameServerLogInRequest::Create("secret", "0123456789");
  EXPECT_TRUE(GameServerLogInRequest::Verify(server, "secret", "0123456789"));
  EXPECT_FALSE(GameServerLogInRequest::Verify(server, "Secret", "0123456789"));
  // With 0 as the last argument the text returns unchanged, even though the 5 before it differs
  // from its length. With one round, a length of 0 gives an empty text.
  EXPECT_EQ(Hashing::Hash("same", "secret", "abc", 5, 0), "same");
  EXPECT_EQ(Hashing::Hash("gone", "secret", "abc", 0, 1), "");
  EXPECT_THROW(Hashing::Hash("any", "secret", "", 5, 1), IndexFault);
}

}  // namespace
}  // namespace game::tessel

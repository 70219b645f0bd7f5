/*
 * Checks who may open an account on a shared backend, where a device must prove that it holds the
 * key tied to the account. A log-in without proof is refused with a challenge; the device signs it
 * together with the ends of its line and what it dialled, and the backend judges key, challenge
 * and line. Most tests let a second game use the id of the first with another key, or with the
 * same one, and look at the refusal: its code, the device code that the host may allow, or the
 * endpoint to use instead.
 */
#include "backend/client/messaging/NetworkQueries.h"
#include "backend/client/messaging/TcpTransportServer.h"
#include "backend/client/modules/Authentication.h"
#include "backend/local/BackendWorld.h"
#include "backend/local/Caller.h"
#include "engine/world/Frame.h"

namespace game::tessel {
namespace {

// Games without a key of their own sign with that of the world's device, as `game` does. These two
// stand for other devices.
const Text kFoundKey = std::string(32, 'f'), kNewKey = std::string(32, 'n');

struct DeviceCheckTest : BackendWorld {
  // The base has started a backend with default settings. The restart makes it a shared one and
  // logs `game` in again, now where keys are asked for.
  DeviceCheckTest() { Restart({.isShared = true}); }

  // Connects when needed, so it can be called again for a game that is already connected.
  ErrorResponse RefusalOf(Game& who) {
    if (!who.client.Client->Connected()) EXPECT_TRUE(who.Connect(*backend));
    AnyAnswer answer = who.TryToLogIn();
    EXPECT_TRUE(answer.IsError());
    return answer.IsError() ? answer.Error() : ErrorResponse();
  }
  // The request carries no proof, so the refusal brings the challenge. It belongs to this
  // connection: the answer must be sent by the same game.
  Text Challenge(Game& who) {
    EXPECT_TRUE(who.Connect(*backend));
    LogInWithDeviceIDRequest bare;
    bare.deviceId = "phone";
    return LogInObstacle::Of(who.Ask(Game::Signed(bare)).Error()).challenge;
  }
  // Sends the given proof as it is, whereas TryToLogIn would fetch a challenge and make its own.
  AnyAnswer AnswerWith(Game& who, const Shared<DeviceProof>& proof) {
    LogInWithDeviceIDRequest request;
    request.deviceId = "phone";
    request.proof = proof;
    return who.Ask(Game::Signed(request));
  }
};

TEST_F(DeviceCheckTest, AnIdWithoutItsKeyOpensNothing) {
  // Its id is "phone" by default, the same as that of `game`; the key alone is different.
  Game thief;  // with the id from another backend's store
  thief.key = kFoundKey;
  EXPECT_EQ(RefusalOf(thief).code, int(ErrorCode::Forbidden));
  EXPECT_EQ(thief.ErrorOf(GetUserSessionsRequest()), int(ErrorCode::Unauthorized));

  // Nor does a proof that isn't his, or one that has served on another connection.
  Game other;
  Text challenge = Challenge(other);
  // Made with the right key, but for the line and the challenge of `other`. So it fails on the
  // connection of `thief` and opens the account on that of `other`.
  auto proof = game.Prove(challenge, other.client.Client->Line());
  EXPECT_TRUE(AnswerWith(thief, proof).IsError());
  EXPECT_FALSE(AnswerWith(other, proof).IsError());
  proof->publicKey = {};
  EXPECT_TRUE(AnswerWith(other, proof).IsError());
}

TEST_F(DeviceCheckTest, TheHostLetsInWhoHasLostHisKey) {
  Game again;
  again.key = kNewKey;
  Text code = LogInObstacle::Of(RefusalOf(again)).deviceCode;
  EXPECT_EQ(code.Size(), 12);
  // The host's line shows the account and the code as a JSON object, in the form that the file
  // below takes.
  EXPECT_NE(lines.back().find("{\"" + game.Id().Str() + "\":\"" + code.Str() + "\"}"), std::string::npos)
      << lines.back();

  // Written in lower case, since a host who types the code needn't mind its case.
  Files::WriteText("backend/new_devices.json", R"({")" + game.Id() + R"(": ")" + code.ToLower() + "\"}");
  Game thief;
  thief.key = kFoundKey;
  // The code depends on the key: the file now lists the one for kNewKey, which doesn't help
  // kFoundKey with the same id.
  EXPECT_EQ(RefusalOf(thief).code, int(ErrorCode::Forbidden)) << "it is for one device";
  again.LogIn();
  EXPECT_EQ(again.Id(), game.Id());
  std::filesystem::remove(Files::DataFolder() / "backend/new_devices.json");
  // The file is gone, so this works because the first log-in has added the key to the account.
  again.LogIn();
}

TEST_F(DeviceCheckTest, AnAccountFromBeforeTakesTheFirstKey) {
  const Text id = game.Id();
  game.key = kNewKey;
  Restart();  // as a player's own it asks for no key, whatever it knows
  EXPECT_EQ(game.Id(), id);
  backend->Transact("what an older version has stored", [&] {
    // Leaves an account without keys, as if it had never been on a backend that asks for them.
    backend->users.Find(id)->keys.SetAbsent();
    return true;
  });
  // The first to log in, `game` with kNewKey, has his key taken for the account. From then on
  // another one is refused.
  Restart({.isShared = true});
  EXPECT_EQ(game.Id(), id);
  Game thief;
  thief.key = kFoundKey;
  EXPECT_EQ(RefusalOf(thief).code, int(ErrorCode::Forbidden));
}

// What each host has in his store, or can make of it.
template <class TTest>
void WithEachOutsideAccount(TTest test) {
  // The test is called with a log-in and a link for the same outside account, so whatever it links
  // can then be used to log in.
  test(LogInWithFacebookRequest{.accessToken = "token of social-phone"},
       LinkFacebookAccountRequest{.accessToken = "token of social-phone"});
  test(LogInWithGooglePlayGamesServicesRequest{.playGamesId = "games-Robin"},
       LinkGooglePlayGamesServicesRequest{.playGamesId = "games-Robin"});
  test(LogInWithGameCenterRequest{.gameCenterId = "centre"}, LinkGameCenterRequest{.gameCenterId = "centre"});
  test(LogInWithCustomIDRequest{.customId = "Robin"}, LinkCustomIdRequest{.customId = "Robin"});
}

TEST_F(DeviceCheckTest, NoAccountElsewhereOpensMoreThanTheDevicesId) {
  WithEachOutsideAccount([&](auto logIn, auto link) {
    SCOPED_TRACE(ClassOf<decltype(logIn)>().name);
    game.Get(link);
    Game thief;
    thief.key = kFoundKey;
    ASSERT_TRUE(thief.Connect(*backend));
    // Asked directly, without the proof that TryToLogInBy would add.
    EXPECT_EQ(thief.Ask(Game::Signed(logIn)).Error().message, "#otherVersion") << "as older games read it";
    AnyAnswer answer = thief.TryToLogInBy(logIn);
    ASSERT_TRUE(answer.IsError());
    // With a proof the key is known but not allowed: the refusal carries a code for the host, as
    // with a device's id.
    EXPECT_EQ(LogInObstacle::Of(answer.Error()).deviceCode.Size(), 12);
    EXPECT_EQ(thief.ErrorOf(GetUserSessionsRequest()), int(ErrorCode::Unauthorized));

    // It has a different id but signs with the key of the world's device, which the account
    // already knows. So the outside account leads him in.
    Game owner("other");
    ASSERT_TRUE(owner.Connect(*backend));
    answer = owner.TryToLogInBy(logIn);
    ASSERT_FALSE(answer.IsError());
    EXPECT_EQ(answer.As<LogInResponse>().data->userAccount->id, game.Id());
  });
}

TEST_F(DeviceCheckTest, NobodyMeetsAThiefInTheAccountToWhichThatOneHasLinkedHisId) {
  Game thief("thief");
  thief.key = kFoundKey;
  Enter(thief);
  // The id of a device that hasn't been here yet is tied to the account of `thief`.
  thief.Get(LinkDeviceIdRequest{.deviceId = "newcomer"});
  Game newcomer("newcomer");
  newcomer.key = kNewKey;
  // His key isn't among those of that account. He is refused rather than let into it, where he
  // would play under another's eyes.
  EXPECT_EQ(RefusalOf(newcomer).code, int(ErrorCode::Forbidden));
  WithEachOutsideAccount([&](auto logIn, auto link) {
    SCOPED_TRACE(ClassOf<decltype(logIn)>().name);
    thief.Get(link);
    EXPECT_TRUE(newcomer.TryToLogInBy(logIn).IsError());
  });
}

TEST_F(DeviceCheckTest, AnAccountElsewhereMayHaveSeveralDevices) {
  game.Get(LinkCustomIdRequest{.customId = "Robin"});
  LogInWithCustomIDRequest robin;
  robin.customId = "Robin";
  Game tablet("tablet");
  tablet.key = kNewKey;
  ASSERT_TRUE(tablet.Connect(*backend));
  // The outside account leads to that of `game`, whose keys don't include the tablet's; hence a
  // code, which the file then allows.
  const Text code = LogInObstacle::Of(tablet.TryToLogInBy(robin).Error()).deviceCode;
  Files::WriteText("backend/new_devices.json", ToJson(Map<Text, Text>{{game.Id(), code}}));
  EXPECT_FALSE(tablet.TryToLogInBy(robin).IsError());
  std::filesystem::remove(Files::DataFolder() / "backend/new_devices.json");
  // The tablet's key was added and didn't replace the former: both get in without the file.
  for (Game* device : {&tablet, &game}) EXPECT_FALSE(device->TryToLogInBy(robin).IsError());

  // A device's id goes to the one that links its own; the former one leads there no more.
  tablet.Get(LinkDeviceIdRequest{.deviceId = "tablet"});
  tablet.LogIn();
  EXPECT_EQ(tablet.Id(), game.Id());
  // Has the same id and key as `game`, and yet gets an account of its own, because the id "phone"
  // was given up for "tablet".
  Game phone;
  Enter(phone);
  EXPECT_NE(phone.Id(), game.Id());
}

// A host asks the backend at which he wants to be his guest, and has the guest sign what that one wants signed.
TEST_F(DeviceCheckTest, AChallengeCannotBePassedOn) {
  // Holds the connection to the true backend on which the challenge was given. The false one hands
  // that challenge to the guest.
  Game hostsOwn;
  const Text challenge = Challenge(hostsOwn);
  TcpTransportServer falseBackend;
  falseBackend.Start(0, net::Reach::Loopback);
  Shared<DeviceProof> proof;
  falseBackend.Messages.AddListener<LogInWithDeviceIDRequest>([&](int connection, const auto& request) {
    // Overwritten by each request: the first brings no proof, the one after the challenge does.
    proof = request.proof;
    std::vector<uint8_t> data;
    Pack(data, LogInObstacle{.challenge = challenge});
    falseBackend.Queries->Respond(connection, ToResponse(ErrorCode::Unauthorized, "", Bytes(data)), request);
  });

  Game guest;
  // The false backend lives in this thread and must be updated in each round, before the test is
  // looked at.
  auto until = [&](auto test) { return guest.Until([&] { return falseBackend.Update(), test(); }); };
  guest.client.Start("127.0.0.1", falseBackend.Port());
  ASSERT_TRUE(until([&] { return guest.client.Client->Connected() && guest.client.Client->Connection; }));
  ExpectLine("Authentication error");  // he isn't asked for ever
  LogInWithDeviceIDRequest request;
  request.deviceId = "phone";
  bool hasFailed = false;
  guest.client.Auth->LogIn(request, {}, [&](const ErrorResponse&) { hasFailed = true; });
  ASSERT_TRUE(until([&] { return hasFailed; }));

  ASSERT_TRUE(proof);
  // Key, signature and challenge are right, and the connection is the one that asked. But the
  // signed line is that to the false backend, so the proof is refused, with the endpoint that the
  // guest should have dialled.
  AnyAnswer answer = AnswerWith(hostsOwn, proof);
  ASSERT_TRUE(answer.IsError());
  EXPECT_EQ(LogInObstacle::Of(answer.Error()).endpoint, backend->Endpoint());
  EXPECT_NE(lines.back().find("-endpoint " + backend->Endpoint().Str()), std::string::npos) << lines.back();
}

TEST_F(DeviceCheckTest, WhoChangesHisMindMeanwhileGetsTheAccountThatHeWantedLast) {
  Game guest;
  ASSERT_TRUE(guest.Connect(*backend));
  LogInWithDeviceIDRequest device;
  device.deviceId = "phone";
  LogInWithCustomIDRequest other;
  other.customId = "other";
  other.createAccount = true;
  std::string story;
  // No update runs between the two calls, so the second overtakes the first before any answer. The
  // first then ends with its error callback and the second with its success, in this order.
  guest.client.Auth->LogIn(device, {}, [&](const ErrorResponse&) { story += "refused "; });
  guest.client.Auth->LogIn(other, [&](const LogInResponse&) { story += "in "; });
  ASSERT_TRUE(guest.Until([&] { return guest.client.Auth->IsLoggedIn(); }));
  // Time for a late answer to the first log-in, which must change neither the user nor the story.
  Wait(1, {&guest});
  EXPECT_NE(guest.client.Auth->UserId(), game.Id());
  EXPECT_TRUE(guest.client.Auth->IsLoggedIn());
  EXPECT_EQ(story, "refused in ");
}

TEST_F(DeviceCheckTest, ARouterMayStandBetween) {
  Restart({.isShared = true, .address = "localhost"});
  Leave(game);
  const std::string port = ":" + std::to_string(backend->server.Port());
  // The backend was told that its address is "localhost". What was dialled is compared without
  // regard to case, so "LocalHost" is meant and "kim.example" isn't.
  for (const auto& [dialled, isIn] : {std::pair("LocalHost" + port, true), {"kim.example" + port, false}}) {
    Game guest;
    Text challenge = Challenge(guest);
    // Both ends are invented and fit nothing that the backend sees, as behind a router. The name
    // that was dialled decides alone.
    auto proof = guest.Prove(challenge, {.near = "10.0.0.5:4000", .far = "203.0.113.7:7000", .dialled = dialled});
    EXPECT_EQ(!AnswerWith(guest, proof).IsError(), isIn) << dialled;
    guest.client.Client->Disconnect();
  }
}

// The address that the backend has in its network leads nowhere from there.
TEST_F(DeviceCheckTest, WhoComesFromOutsideIsNotSentToAnInnerAddress) {
  // A usable name is repeated in the host's line as the -address to set, and the guest gets a
  // message without an endpoint. One with a line break in it must not get into that line; then
  // none is suggested, and the refusal names an endpoint.
  for (const auto& [dialled, isNamed] : {std::pair("kim.example:7000", true), {"kim\nexample:7000", false}}) {
    Caller outside("127.0.0.2", backend->server.Port());
    // The caller blocks this thread while it waits, so the backend gets its turn here.
    outside.onWait = [] { Frame::OnReceive->Raise(); };
    outside.dialled = dialled;
    const ErrorResponse refusal = outside.LogIn("kim").Error();
    EXPECT_EQ(refusal.message == "#error_needs_address", isNamed);
    EXPECT_EQ(LogInObstacle::Of(refusal).endpoint.IsEmpty(), isNamed);
    EXPECT_EQ(lines.back().find("-address kim.example") != std::string::npos, isNamed) << lines.back();
  }
}

// Over routers, virtual machines and new addresses, but not to a thief who passes the challenge on.
TEST(DeviceCallTest, WhoeverCallsThisBackendIsLetIn) {
  using enum DeviceCheck::Call;
  const std::string inner = "192.168.1.20:7000", outer = "203.0.113.10:7000", named = "kim.example:7000";
  const struct {
    const char* who;
    std::string near, dialled, far;  // as his device sees it
    std::string hisEnd, ownEnd;      // as the backend does
    std::string endpoint;
    DeviceCheck::Call call;
  } cases[] = {
      {"at home", "192.168.1.30:4", inner, inner, "192.168.1.30:4", inner, named, Meant},
      {"at home, by an address that is new", "192.168.1.30:4", inner, inner, "192.168.1.30:4", inner, outer, Meant},
      {"behind a second router", "10.0.0.5:4", inner, inner, "192.168.1.40:5", inner, named, Meant},
      {"in a virtual machine, by name", "10.0.2.15:4", "pc.box:7000", inner, "192.168.1.30:5", inner, outer, Meant},
      {"in one on an overlay network", "10.0.2.15:4", "100.64.0.9:7000", "100.64.0.9:7000", "100.64.0.3:5",
       "100.64.0.9:7000", named, Meant},
      {"outside, as told", "10.0.0.5:4", "Kim.example:7000", outer, "198.51.100.5:5", inner, named, Meant},
      {"at a thief's home with the same addresses", "192.168.1.30:4", inner, inner, "198.51.100.5:5", inner, named,
       Elsewhere},
      {"at a thief on his own machine", "127.0.0.1:4", "localhost:7000", "127.0.0.1:7000", "127.0.0.1:5",
       "127.0.0.1:7000", named, Elsewhere},
      {"outside, without -address", "10.0.0.5:4", named, outer, "198.51.100.5:5", inner, inner, Unknown},
      {"outside, by the new address", "10.0.0.5:4", "203.0.113.11:7000", "203.0.113.11:7000", "198.51.100.5:5", inner,
       outer, Unknown},
      {"outside, by a name that has the new one", "10.0.0.5:4", named, "203.0.113.11:7000", "198.51.100.5:5", inner,
       outer, Unknown},
      {"before the host's own router", "192.168.1.30:4", "192.168.1.40:7000", "192.168.1.40:7000", "192.168.1.30:4",
       "10.0.0.5:7000", "10.0.0.5:7000", Unknown},
      {"in a virtual machine on the host's", "10.0.2.15:4", "10.0.2.2:7000", "10.0.2.2:7000", "127.0.0.1:5",
       "127.0.0.1:7000", inner, Elsewhere},
      {"at a thief in the same home", "192.168.1.30:4", "192.168.1.66:7000", "192.168.1.66:7000", "192.168.1.66:5",
       inner, inner, Elsewhere},
      {"outside, by a name of the known one", "10.0.0.5:4", named, outer, "198.51.100.5:5", inner, outer, Elsewhere},
      {"outside, by the digits of a name", "10.0.0.5:4", outer, outer, "198.51.100.5:5", inner, named, Elsewhere},
  };
  for (const auto& one : cases) {
    const DeviceProof proof{.near = one.near, .far = one.far, .dialled = one.dialled};
    // The line is given from the backend's side, so its own end is `near` and the guest's is
    // `far`, the reverse of the proof.
    EXPECT_EQ(DeviceCheck::Judge({.near = one.ownEnd, .far = one.hisEnd, .dialled = {}}, proof, one.endpoint), one.call)
        << one.who;
  }
}

TEST_F(DeviceCheckTest, TheHostHearsOnceOfEachGameOfAnotherVersion) {
  const size_t before = lines.size();
  // Three versions in two rounds give two lines: one for the older, one for the newer, and none
  // for "1.x\n", which isn't a version. The second round adds nothing.
  for (int round = 0; round < 2; ++round)
    for (auto [version, address] : {std::pair("0.9.12", "10.0.0.1"), {"100.0", "10.0.0.2"}, {"1.x\n", "10.0.0.3"}})
      backend->versions.Compare(version, address);
  ASSERT_EQ(lines.size(), before + 2);
  EXPECT_NE(lines[before].find("older"), std::string::npos) << lines[before];
  EXPECT_NE(lines[before + 1].find("newer"), std::string::npos) << lines[before + 1];
}

TEST_F(DeviceCheckTest, NoClockDecides) {
  const int64_t now = Clock::UtcMs();
  // In days by which the guest's clock is off, with 86'400'000 ms each; the last is some 27 years
  // back.
  for (int64_t days : {-1, 1, -10'000}) {
    Game guest;
    Text challenge = Challenge(guest);
    LogInWithDeviceIDRequest request;
    request.deviceId = "phone";
    request.proof = guest.Prove(challenge, guest.client.Client->Line());
    // The clock is shifted while the request is signed and set right again before it is sent,
    // since guest and backend share it. The proof was made before the shift.
    Clock::SetUtc(now + days * 86'400'000);
    request = Game::Signed(request);
    Clock::SetUtc(now);
    EXPECT_EQ(guest.Get(request).data->userAccount->id, game.Id()) << days;
  }
}

}  // namespace
}  // namespace game::tessel

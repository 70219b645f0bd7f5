/*
 * Runs games against a local backend in one thread and turns asynchronous answers into plain
 * return values. Whatever waits goes through Game::Until, which lets the backend and the client
 * work until a condition holds; Ask builds on it, and the log-ins, CatchUp and the typed helpers
 * build on Ask or on Until itself. The worlds below add what a test does to the backend: restarts,
 * waits, bans, and a crowd with friends and teams.
 */
#include "backend/local/BackendWorld.h"

#include <chrono>
#include <thread>

#include "backend/client/BackendSettings.h"
#include "backend/client/messaging/NetworkQueries.h"
#include "backend/client/messaging/TcpTransportClient.h"
#include "backend/client/modules/Authentication.h"
#include "backend/client/modules/UserDirectMessages.h"
#include "backend/client/modules/UserFeeds.h"
#include "backend/client/modules/UserGroups.h"
#include "backend/protocol/Friends.h"
#include "backend/protocol/Payloads.h"
#include "backend/protocol/Rooms.h"
#include "backend/protocol/Statuses.h"
#include "engine/storage/Signature.h"
#include "engine/world/DeviceIdentity.h"
#include "engine/world/Frame.h"
#include "engine/world/Resources.h"
#include "support/Sockets.h"

namespace game::tessel {

Game::Game(Text deviceId)
    : client(std::make_unique<TcpTransportClient>(limits::kAnswerFrame)), m_DeviceId(std::move(deviceId)) {
  auto pass = [](const auto&, const auto&) {};
  client.Client->Messages.AddListener<MultipleSessionsDetectedMessage>(pass);
  client.Client->Messages.AddListener<RoomUpdatedMessage>(pass);
  client.Client->Messages.AddListener<DeviceInHandMessage>(pass);
  client.DirectMessages->Inbox.AddListener<FriendRequestMessage>(pass);
  client.Feed->Handlers.AddListener<PlayerStatusMessage>(pass);
  client.Groups->OnGroupAdded.Add([this](const Shared<Group>& group) {
    group->Messages.AddListener<TeamChatTextMessage>(
        [this](const Text&, const TeamChatTextMessage& line) { chat.Add(line.text); });
  });
}

bool Game::Until(const std::function<bool()>& test) {
  using Real = std::chrono::steady_clock;
  // The limit is in real time, so a condition that never comes true ends the wait even if the test
  // has stopped or moved the world's clock.
  auto end = Real::now() + std::chrono::seconds(20);
  for (int i = 0; !test(); ++i) {
    if (Real::now() > end) return false;
    // The first frame comes at i = 49, then at 99 and so on: an answer that is there within the
    // first 49 rounds costs the world no time.
    if (i % 50 == 49) World::Current().Frame();
    Frame::OnReceive->Raise();
    std::this_thread::sleep_for(std::chrono::microseconds(100));
    AwaitSockets();
    client.Update();
  }
  return true;
}

bool Game::Connect(const Text& endpoint) {
  client.Start(endpoint);
  return Until([&] { return client.Client->Connected() && client.Client->Connection; });
}

// TryToLogInBy adds the proof after this call and doesn't sign again.
void Game::Sign(LogInRequestBase& request) {
  request.createAccount = true;
  request.dataRequest = Shared<CombinedDataParams>::Make(true);
  request.GenerateHash(Resources::Load<BackendSettings>("Backend")->logInKey.Reveal());
}

// A refusal fails the test but leaves `data` and `isNew` as the log-in before had set them.
void Game::LogIn() {
  AnyAnswer answer = TryToLogIn();
  if (answer.IsError()) return void(ADD_FAILURE() << answer.Error().ToText().Str());
  data = answer.As<LogInResponse>().data;
  isNew = answer.As<LogInResponse>().newlyCreated;
}

AnyAnswer Game::TryToLogIn() {
  LogInWithDeviceIDRequest request;
  request.deviceId = m_DeviceId;
  return TryToLogInBy(request);
}

// An empty key stands for the identity of the world's device. Both the public key and the
// signature must come from the same source, and the statement is made when the line's ends and the
// public key are already in the proof.
Shared<DeviceProof> Game::Prove(const Text& challenge, const net::TcpLine& line, const Text& key) {
  auto proof = Shared<DeviceProof>::Make(DeviceProof{.near = line.near, .far = line.far, .dialled = line.dialled});
  proof->publicKey = key.IsEmpty() ? DeviceIdentity::PublicKey() : Signature::PublicHalf(key);
  auto statement = proof->Statement(challenge);
  proof->signature = key.IsEmpty() ? DeviceIdentity::Sign(statement) : Signature::Make(key, statement);
  return proof;
}

void Game::SignIn() {
  LogInWithDeviceIDRequest request;
  request.deviceId = m_DeviceId;
  // Without this the wait below would end at once on the data of an earlier log-in.
  data = nullptr;
  client.Auth->LogIn(Signed(request), [this](const LogInResponse& response) { data = response.data; });
  ASSERT_TRUE(Until([&] { return bool(data); }));
}

// The request itself doesn't matter. A connection keeps its order, so when the answer is here,
// whatever the backend sent before it has arrived too.
void Game::CatchUp() { Get(GetUserSessionsRequest()); }

AnyAnswer Game::Ask(QueryClasses classes, Request& request) {
  // Shared with the callbacks, which may outlive this call when Until gives up first.
  auto answer = std::make_shared<std::optional<AnyAnswer>>();
  ReplyCallback<Response> onReply = [=](const Response& reply) {
    // The reply's class is known at run time alone, so the reply is packed again and handed to
    // AnyAnswer as bytes.
    std::vector<uint8_t> body;
    Pack(body, classes.reply, &reply);
    answer->emplace(classes.reply, body);
  };
  client.Client->Queries->Ask(
      classes, request, onReply, [=](const ErrorResponse& error) { answer->emplace(error); }, 15);
  // Ends on a lost connection as well; the error below then stands in for the answer, as it does
  // after Until's limit.
  Until([&] { return *answer || !client.Client->Connected(); });
  return answer->value_or(AnyAnswer(ToResponse(ErrorCode::RequestTimeout, "The connection ended.")));
}

// Locked gets one more try, whose answer counts whatever it is. Other errors are returned at once.
AnyAnswer Game::AskTwice(QueryClasses classes, Request& request) {
  AnyAnswer answer = Ask(classes, request);
  bool isToldSo = answer.IsError() && answer.Error().code == int(ErrorCode::Locked);
  return isToldSo ? Ask(classes, request) : answer;
}

AnyAnswer Game::Insist(QueryClasses classes, Request& request) {
  AnyAnswer answer = AskTwice(classes, request);
  if (answer.IsError()) ADD_FAILURE() << classes.request.name << ": " << answer.Error().ToText().Str();
  return answer;
}

void BackendWorld::Enter(Game& who) {
  ASSERT_TRUE(who.Connect(*backend));
  who.LogIn();
  ASSERT_TRUE(who.data);
}

// Waits for both ends: the client has dropped the connection and the backend has ended the
// session. He must have logged in before, since Id() reads `data`.
void BackendWorld::Leave(Game& who) {
  who.client.Client->Disconnect();
  ASSERT_TRUE(who.Until([&] { return !who.client.Client->Connection && !backend->sessions.IsLoggedIn(who.Id()); }));
}

// The old backend is gone before the new one is made, and `game` has noticed the loss before it
// enters again. Other games must be entered by the test. The settings aren't carried over: without
// an argument the backend gets the default ones.
void BackendWorld::Restart(LocalBackendSettings settings) {
  backend.reset();
  ASSERT_TRUE(game.Until([&] { return !game.client.Client->Connection; }));
  backend.emplace(settings);
  Start();
}

// Goes in steps of two seconds at most, after which those present send a request: 2.5 runs 2 and
// then 0.5, with a CatchUp after each.
void BackendWorld::Wait(double seconds, std::initializer_list<Game*> present) {
  for (; seconds > 0; seconds -= 2) {
    Run(std::min(seconds, 2.0));
    for (Game* who : present) who->CatchUp();
  }
}

void BackendWorld::WriteBans(const Text& bans) {
  Files::WriteText("backend/bans.json", bans);
  std::filesystem::last_write_time(Files::DataFolder() / "backend/bans.json",
                                   std::filesystem::file_time_type::clock::now() - std::chrono::minutes(1));
}

CrowdWorld::CrowdWorld() {
  // She is `game`, which the base has connected and logged in by a bare request. This second
  // log-in makes her library know of it.
  ann.SignIn();
  for (Game* who : {&bob, &cleo, &stranger}) Return(*who);
}

void CrowdWorld::Return(Game& who) {
  ASSERT_TRUE(who.Connect(*backend));
  who.SignIn();
}

void CrowdWorld::Settle() {
  // What one player's request sets off may concern another who has had his turn, so it takes
  // further rounds to reach him.
  for (int round = 0; round < 3; ++round)
    for (Game* who : {&ann, &bob, &cleo, &stranger})
      if (who->client.Client->Connected()) who->CatchUp();
}

void CrowdWorld::Befriend(Game& one, Game& other) {
  one.Get(AddFriendRequest{.friendId = other.Id()});
  other.Get(AddFriendRequest{.friendId = one.Id()});
}

Text CrowdWorld::FormTeam(Game& leader, std::initializer_list<Game*> members) {
  Text id;
  // The callback writes to a local, and the members need the id: the leader's CatchUp must come
  // before both the joins and the return.
  leader.client.Groups->Create("T:", CreateGroupOptions::UseNameAsGenerateIdPrefix, {},
                               [&](const Shared<Group>& team) { id = team->GroupId; });
  leader.CatchUp();
  for (Game* member : members) {
    member->client.Groups->Join(id);
    member->CatchUp();
  }
  Settle();
  return id;
}

}  // namespace game::tessel

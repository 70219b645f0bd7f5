/*
 * Runs several players, each in a world of his own, against one backend in the test's world, all
 * on one thread. Frame moves the test's world first and then the players who are awake, so a
 * request and its answer need several frames to pass. Await and Settle drive those frames until
 * something has arrived, and the helpers for friends, teams and rooms are built on them. Whatever
 * touches a player must run in his world, through In or the arrow.
 */
#include "support/menu/OnlineTest.h"

#include "backend/client/messaging/NetworkClient.h"
#include "backend/client/modules/Authentication.h"
#include "backend/client/modules/Group.h"
#include "backend/client/modules/UserSessions.h"
#include "backend/local/LocalBackend.h"
#include "backend/protocol/Friends.h"
#include "backend/protocol/Payloads.h"
#include "backend/protocol/Rooms.h"
#include "engine/world/Device.h"
#include "engine/world/Resources.h"
#include "online/TesselAuth.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/social/TesselFriends.h"
#include "online/social/TesselRooms.h"
#include "online/social/TesselTeams.h"
#include "support/Sockets.h"

namespace game {

OnlinePlayer::OnlinePlayer(OnlineTest& test, const WorldSettings& settings) : world(settings), m_Test(test) {
  World::Use use(world);
  m_Log.emplace(lines);
  KeepClientInStep();
  for (const char* path : {"Prefabs/Services/Localization", "Prefabs/Interface/PopUps"})
    Clone(Resources::Load<Object>(path));
}

OnlinePlayer::~OnlinePlayer() {
  World::Use use(world);
  world.Close();
  // The log watch goes last, so that it still hears what closing the world logs.
  m_Log.reset();
}

void OnlinePlayer::Launch() {
  In([this] {
    m_Account = Clone(Resources::Load<Object>("Prefabs/Services/Account"));
    m_Session = TesselManager::Inst();
    m_Session->Auth->SetLogInMethod({m_Session->Auth.get(), &TesselAuth::LogInWithDevice});
  });
  m_Test.Await([this] { return IsSignedIn(); });
  id = m_Session->Client->Auth->UserId();
}

void OnlinePlayer::Quit() {
  In([this] { DestroyNow(m_Account); });
}

void OnlinePlayer::DropLine() { (*this)->Client->Client->Disconnect(); }

bool OnlinePlayer::IsSignedIn() { return m_Session && m_Session->Client->Auth->IsLoggedIn(); }

OnlineTest::OnlineTest() {
  KeepBackendInStep();
  m_Backend = std::make_unique<tessel::LocalBackend>();
}

OnlineTest::~OnlineTest() {
  while (!m_Players.empty()) m_Players.pop_back();
  World::Use use(world);
  m_Backend.reset();
}

void OnlineTest::TearDown() {
  for (const auto& player : m_Players) player->Quit();
}

void OnlineTest::RestartBackend() {
  uint16_t port = m_Backend->server.Port();
  // The old backend must be gone before the new one is made, or the port would still be taken. The
  // port stays the same because the players keep their endpoint.
  m_Backend.reset();
  m_Backend = std::make_unique<tessel::LocalBackend>(tessel::LocalBackendSettings{.port = port});
}

OnlinePlayer& OnlineTest::AddPlayer(const Text& name, const Text& endpoint) {
  World::Use stay(world);  // a new world makes itself the current one
  WorldSettings settings = Settings();
  settings.seed += m_Players.size() + 1;
  settings.arguments = {"-endpoint", (endpoint.IsEmpty() ? m_Backend->Endpoint() : endpoint).Str()};
  // He must be in m_Players before Launch, because the Await in there only moves the frames of
  // players in that list. The list holds pointers, so references to earlier players outlive its
  // growth.
  OnlinePlayer& player = *m_Players.emplace_back(std::make_unique<OnlinePlayer>(*this, settings));
  player.name = name;
  player.Launch();
  player->User->PostDisplayName(name);
  Settle();
  return player;
}

OnlinePlayer& OnlineTest::AddDevice(OnlinePlayer& owner) {
  OnlinePlayer& device = AddPlayer(owner.name);
  device.Quit();
  // The owner's id is read while the capture is made, before the device's world becomes the
  // current one. The device first signed in under its own id, so it has to quit and launch again
  // to take on the owner's.
  device.In([id = owner.In([] { return Device::Facts->id; })] { Device::Facts->id = id; });
  device.Launch();
  Settle();
  EXPECT_EQ(device.id, owner.id);
  return device;
}

// ---- Time

void OnlineTest::Frame() {
  if (m_Due) {
    // A late frame isn't made up for. If one was due at 100 ms and it is now 150, the next is due
    // at 150 rather than 120, and runs at once.
    m_Due = std::max(*m_Due + std::chrono::milliseconds(20), std::chrono::steady_clock::now());
    std::this_thread::sleep_until(*m_Due);
  }
  World::Use use(world);
  world.Frame();
  for (const auto& player : m_Players)
    if (!player->isAsleep) player->In([&] { player->world.Frame(); });
}

void OnlineTest::Run(double seconds) {
  for (long frames = std::lround(seconds / kStep); frames > 0; --frames) Frame();
}

void OnlineTest::Await(const std::function<bool()>& test) {
  // The sockets need real time, hence the sleep: 3000 tries wait at least 3 s before this fails.
  for (int i = 0; i < 3000 && !test(); ++i) {
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
    Frame();
  }
  EXPECT_TRUE(test());
}

// A connection keeps its order: with an answer all has come that was sent before it.
void OnlineTest::Settle() {
  constexpr int kLongestChain = 6;  // of requests that each follow from an answer
  // One round brings in what was sent before it, but an answer may set off a new request, which
  // only the next round is sure to cover. The counter is shared so that an answer coming after
  // Await has given up still finds it.
  for (int round = 0; round < kLongestChain; ++round) {
    auto open = std::make_shared<int>(0);
    auto close = [open](const auto&) { --*open; };
    for (const auto& player : m_Players) {
      if (player->isAsleep || !player->IsSignedIn()) continue;
      ++*open;
      (*player)->Client->Sessions->GetUserSessions({}, close, close);
    }
    Await([&] { return *open == 0; });
  }
}

// ---- Company

void OnlineTest::Befriend(OnlinePlayer& asker, OnlinePlayer& other) {
  asker->Friends->AddFriend(other.id);
  asker->Friends->SendFriendRequestMessage(other.id, {.displayName = asker.name});
  Await([&] { return !other->Friends->Requests.IsEmpty(); });
  other->Friends->AddFriend(asker.id);
  other->Friends->SendFriendResponseMessage(asker.id, {.displayName = other.name, .accepted = true});
  Settle();
}

void OnlineTest::FormTeam(std::vector<OnlinePlayer*> members) {
  OnlinePlayer& leader = *members.front();
  leader->Teams->Create();
  Await([&] { return bool(leader->Teams->Current); });
  // Copied out first, since the arrow of the leader would switch worlds within the member's
  // statement.
  Text groupId = leader->Teams->Current->GroupId;
  for (OnlinePlayer* member : members) (*member)->Teams->Join(groupId);
  Settle();
}

void OnlineTest::CreateRoom(OnlinePlayer& leader) {
  // Called once for each side, so that the two don't share one group.
  auto side = [] { return Shared<RoomMemberGroup>::Make(3); };
  auto settings =
      Shared<tessel::UpdateRoomSettings>::Make(tessel::UpdateRoomSettings{.mode = "brawl", .scene = "Rooftop"});
  leader->Rooms->Create({.settings = settings, .groups = {side(), side()}});
}

void OnlineTest::FormRoom(std::vector<OnlinePlayer*> members) {
  OnlinePlayer& leader = *members.front();
  CreateRoom(leader);
  Await([&] { return bool(leader->Rooms->Current); });
  Text groupId = leader->Rooms->Current->GroupId;
  for (OnlinePlayer* member : members) (*member)->Rooms->Join(groupId);
  Settle();
}

}  // namespace game

#include <sys/wait.h>
#include <unistd.h>

#include <csignal>

#include "backend/local/BackendWorld.h"
#include "backend/protocol/Economy.h"
#include "backend/protocol/Friends.h"
#include "backend/protocol/Leaderboards.h"

namespace game::tessel {
namespace {

constexpr const char* kFile = "backend/store.sqlite";

std::string WhyNotOpened() {
  try {
    Database store(kFile);
  } catch (const FileFault& fault) { return fault.what(); }
  return "it was";
}

using StoreTest = BackendWorld;

TEST_F(StoreTest, WhatCantBeStoredNeverHappened) {
  Heard<CombinedDataMessage> pushes(game);
  Inventory().currency["GE"] = 450;
  game.LogIn();
  backend->store.Run("PRAGMA query_only = ON");
  ExpectLine("readonly"), ExpectLine("readonly");
  EXPECT_TRUE(game.Ask(PurchaseItemRequest{.storeShelf = "BOOSTER", .storeId = 203}).IsError());
  EXPECT_TRUE(
      game.Ask(PostLeaderboardScoreRequest{.type = "global", .name = "main", .entityId = game.Id(), .score = 1e6})
          .IsError());
  backend->store.Run("PRAGMA query_only = OFF");
  EXPECT_TRUE(pushes.All().IsEmpty());
  EXPECT_FALSE(Info().battlePass->isPremium);
  EXPECT_EQ(Inventory().currency["GE"], 450);
  EXPECT_LT(game.Get(GetLeaderboardRequest{.type = "global", .name = "main"}).entries.First()->score, 1e6);
}

TEST_F(StoreTest, AFileThatCantBeUsedIsLeftAlone) {
  EXPECT_TRUE(WhyNotOpened().ends_with("store.sqlite: another program uses it.")) << WhyNotOpened();
  game.Get(UpdateDisplayNameRequest{.displayName = "Still here"});
  backend.reset();
  const Bytes good = Files::Read(kFile);

  Bytes text(good), cut(good), later(good);
  std::fill_n(text.begin(), 100, 'x');
  cut.Resize(good.Count() / 2);
  later[63] = 99;  // its version
  for (auto [bytes, why] : {std::pair(text, "not a database"), {cut, "malformed"}, {later, "later version"}}) {
    Files::Write(kFile, {bytes.begin(), bytes.end()});
    EXPECT_NE(WhyNotOpened().find(why), std::string::npos) << WhyNotOpened();
    EXPECT_TRUE(Files::Read(kFile) == bytes) << why;
  }
  Files::Write(kFile, {good.begin(), good.end()});
  Restart();
  EXPECT_EQ(game.data->userData->displayName, "Still here");
}

// Until it is killed.
[[noreturn]] void BefriendAndPart(const Text& first, const Text& second, int ready) {
  LocalBackend backend;
  backend.sessions.Begin(1, first);
  backend.sessions.Begin(2, second);
  for (int round = 0;; ++round) {
    backend.Respond(1, AnyMessage(AddFriendRequest{.friendId = second}));
    backend.Respond(2, AnyMessage(AddFriendRequest{.friendId = first}));
    backend.Respond(1, AnyMessage(UpdateDisplayNameRequest{.displayName = ToText(getpid())}));
    if (round == 0 && write(ready, "!", 1) != 1) _exit(1);
    backend.Respond(1, AnyMessage(RemoveFriendRequest{.friendId = second}));
  }
}

TEST_F(StoreTest, AKillLeavesBothFriendsOrNeither) {
  Game other("other");
  Enter(other);
  Leave(game), Leave(other);
  backend.reset();
  for (int kills = 0; kills < 8; ++kills) {
    int ready[2];
    ASSERT_EQ(pipe(ready), 0);
    pid_t child = fork();
    if (child == 0) BefriendAndPart(game.Id(), other.Id(), ready[1]);
    close(ready[1]);
    char sign;
    ASSERT_EQ(read(ready[0], &sign, 1), 1);
    close(ready[0]);
    usleep(useconds_t(Random::Int(0, 20'000)));
    kill(child, SIGKILL);
    waitpid(child, nullptr, 0);

    Database store(kFile);
    LocalUsers users(store);
    EXPECT_EQ(users.Look(game.Id())->data->friends.Count(), users.Look(other.Id())->data->friends.Count());
    EXPECT_EQ(users.Look(game.Id())->data->displayName, ToText(child)) << "what was answered is there";
  }
}

}  // namespace
}  // namespace game::tessel

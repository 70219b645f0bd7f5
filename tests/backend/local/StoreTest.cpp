#include <sqlite3.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>

#include "backend/local/BackendWorld.h"
#include "backend/protocol/Economy.h"
#include "backend/protocol/Friends.h"
#include "backend/protocol/Leaderboards.h"
#include "engine/world/App.h"
#include "engine/world/Breakdown.h"

namespace game::tessel {
namespace {

constexpr const char* kFile = "backend/store.sqlite";

// Opens the file a second time and closes it again at once. While a backend runs the reason is
// that the file is in use, so tests that want another reason end the backend first.
std::string WhyNotOpened() {
  try {
    Database store(kFile);
  } catch (const FileFault& fault) { return fault.what(); }
  return "it was";
}

using StoreTest = BackendWorld;

// The system's user reads and writes what he likes. So while this lives, the test runs as another one, whose the folder
// is, but not the files in it.
class AsItsUser {
 public:
  AsItsUser() {
    // Root becomes user 65534, because the permission bits don't hold root back. Anybody else
    // stays who he is, and the calls below change nothing for him.
    const uid_t user = m_Self == 0 ? 65534 : m_Self;
    // Done before the change of user, who could not take over files himself. The lock file is
    // among them so that opening gets as far as the store; a group of -1 leaves the group as it
    // is.
    for (const char* own : {"", "backend", "backend/store.sqlite-lock"})
      EXPECT_EQ(chown((Files::DataFolder() / own).c_str(), user, gid_t(-1)), 0);
    EXPECT_EQ(seteuid(user), 0);
  }
  // Only the effective user was changed, so the way back to root is open.
  ~AsItsUser() { EXPECT_EQ(seteuid(m_Self), 0); }

 private:
  const uid_t m_Self = geteuid();
};

TEST_F(StoreTest, WhatCantBeStoredNeverHappened) {
  Heard<CombinedDataMessage> pushes(game);
  Inventory().currency["GE"] = 450;
  game.LogIn();
  // From here each write on this connection fails while reads go on.
  backend->store.Run("PRAGMA query_only = ON");
  ExpectLine("readonly"), ExpectLine("readonly");
  EXPECT_TRUE(game.Ask(PurchaseItemRequest{.storeShelf = "BOOSTER", .storeId = 203}).IsError());
  EXPECT_TRUE(
      game.Ask(PostLeaderboardScoreRequest{.type = "global", .name = "main", .entityId = game.Id(), .score = 1e6})
          .IsError());
  backend->store.Run("PRAGMA query_only = OFF");
  // A push sent before the data was stored would have told the game of a purchase that never
  // happened.
  EXPECT_TRUE(pushes.All().IsEmpty());
  EXPECT_FALSE(Info().battlePass->isPremium);
  EXPECT_EQ(Inventory().currency["GE"], 450);
  EXPECT_LT(game.Get(GetLeaderboardRequest{.type = "global", .name = "main"}).entries.First()->score, 1e6);
}

// As whoever runs it does, with another program.
TEST_F(StoreTest, CanBeReadAndCopiedWhileItIsInUse) {
  sqlite3* reader = nullptr;
  ASSERT_EQ(sqlite3_open((Files::DataFolder() / kFile).c_str(), &reader), SQLITE_OK);
  auto run = [&](const char* sql) { return sqlite3_exec(reader, sql, nullptr, nullptr, nullptr); };
  EXPECT_EQ(run("SELECT count(*) FROM events"), SQLITE_OK);
  // Leaves a read transaction open while the backend renames the player: the reader must not make
  // the writer fail.
  EXPECT_EQ(run("BEGIN; SELECT * FROM users"), SQLITE_OK);
  game.Get(UpdateDisplayNameRequest{.displayName = "Ann"});
  // VACUUM can't run inside a transaction, so this one has to end first.
  EXPECT_EQ(run("COMMIT"), SQLITE_OK);
  EXPECT_EQ(run(("VACUUM INTO '" + (Files::DataFolder() / "copy.sqlite").string() + "'").c_str()), SQLITE_OK);
  sqlite3_close(reader);
  // Changes the original after the copy was made, so "Ann" in the copy shows that it stands on its
  // own.
  game.Get(UpdateDisplayNameRequest{.displayName = "Later"});
  Database copy("copy.sqlite");
  EXPECT_EQ(LocalUsers(copy).Look(game.Id())->data->displayName, "Ann");
}

TEST_F(StoreTest, IsClosedToOtherUsersButNotToItsGroup) {
  using std::filesystem::perms;
  const Files::Path folder = Files::DataFolder() / "backend";
  EXPECT_EQ(status(folder).permissions() & perms::others_all, perms::none);
  permissions(folder, perms(02775));  // as an earlier version left it
  Restart();
  // Only the rights of others are taken away. The group's rights and the set-group-ID bit, which
  // hands the folder's group on to new files, stay.
  EXPECT_EQ(status(folder).permissions(), perms(02770));
}

TEST_F(StoreTest, ShowsWhoIsWho) {
  constexpr const char* kNames = "SELECT display_name FROM players WHERE user = ?";
  auto shown = [&] {
    auto rows = backend->store.Query(kNames, {game.Id()});
    return rows.Next() ? rows.TextAt(0) : "nobody";
  };
  EXPECT_EQ(shown(), "");
  // A single letter, an invisible character and a long Cyrillic name: the table shows each one
  // exactly as it was given.
  for (const char* name : {"K", "Kim\u200B", "Александра Александровна"}) {
    game.Get(UpdateDisplayNameRequest{.displayName = name});
    EXPECT_EQ(shown(), name);
  }
}

TEST_F(StoreTest, AFileThatCantBeUsedIsLeftAlone) {
  // The backend of the fixture still has the file open here.
  EXPECT_TRUE(WhyNotOpened().ends_with("store.sqlite: another program uses it.")) << WhyNotOpened();
  game.Get(UpdateDisplayNameRequest{.displayName = "Still here"});
  backend.reset();
  const Bytes good = Files::Read(kFile);

  Bytes text(good), cut(good), later(good);
  // The first 100 bytes are the header of an SQLite file, so without them it is no database at
  // all.
  std::fill_n(text.begin(), 100, 'x');
  cut.Resize(good.Count() / 2);
  // The user version is stored in bytes 60 to 63 with the highest first, so changing the last one
  // is enough to make the number too high.
  later[63] = 99;  // its version
  for (auto [bytes, why] : {std::pair(text, "not a database"), {cut, "malformed"}, {later, "later version"}}) {
    Files::Write(kFile, {bytes.begin(), bytes.end()});
    EXPECT_NE(WhyNotOpened().find(why), std::string::npos) << WhyNotOpened();
    // A refusal must not repair, empty or replace the file, or a player's save would be lost with
    // it.
    EXPECT_TRUE(Files::Read(kFile) == bytes) << why;
  }
  Files::Write(kFile, {good.begin(), good.end()});
  Restart();
  EXPECT_EQ(game.data->userData->displayName, "Still here");
}

// As after somebody has copied a backup there with the rights of another user.
TEST_F(StoreTest, AFileThatCanOnlyBeReadIsNotOpened) {
  backend.reset();
  // The rights are changed while the test still has its own user, and AsItsUser leaves the store
  // out when it hands over the folder.
  permissions(Files::DataFolder() / kFile, std::filesystem::perms(0444));
  AsItsUser user;
  const std::string why = WhyNotOpened();
  EXPECT_NE(why.find("store.sqlite: it can only be read"), std::string::npos) << why;
}

TEST_F(StoreTest, BansHoldOnceTheirFileCanBeRead) {
  game.LogIn();
  WriteBans(ToJson(List<Ban>{{.player = game.Id()}}));
  const Files::Path file = Files::DataFolder() / "backend/bans.json";
  permissions(file, std::filesystem::perms::none);
  {
    // Lives in a block of its own, so that the first user is back when the rights of the file are
    // changed again.
    AsItsUser user;
    Wait(2.5, {&game});
  }
  EXPECT_FALSE(backend->bans.IsBanned(game.Id()));
  permissions(file, std::filesystem::perms(0644));
  AsItsUser user;
  Wait(2.5, {&game});
  EXPECT_TRUE(backend->bans.IsBanned(game.Id()));
}

TEST_F(StoreTest, ABanHoldsOnceItsDiskHasRoom) {
  Restart({.isShared = true});
  game.LogIn();
  backend->store.Run("PRAGMA query_only = ON");
  ExpectLine("readonly");
  WriteBans(ToJson(List<Ban>{{.player = game.Id()}}));
  // The ban was read but could not be stored, so it doesn't hold yet. The file isn't written again
  // below: the backend has to try once more by itself.
  Wait(2.5, {&game});
  EXPECT_FALSE(backend->bans.IsBanned(game.Id()));
  backend->store.Run("PRAGMA query_only = OFF");
  Wait(2.5, {&game});
  EXPECT_TRUE(backend->bans.IsBanned(game.Id()));
}

TEST_F(StoreTest, ABanThatWasLiftedWhileNothingRanStaysSo) {
  Restart({.isShared = true});
  Game away("away");
  Enter(away);
  WriteBans(ToJson(List<Ban>{{.player = away.Id()}}));
  Wait(2.5, {&game, &away});
  Leave(away);
  // First an empty list lifts the ban, then a broken one must not bring it back: a file that can't
  // be read leaves things as they were last stored.
  for (const char* bans : {"[]", "[{"}) {
    WriteBans(bans);
    Restart({.isShared = true});
    Wait(2.5, {&game});
  }
  Enter(away);
  EXPECT_FALSE(backend->bans.IsBanned(away.Id()));
}

// The player hears of it on a screen of its own; his game has ended by then.
TEST_F(StoreTest, AGameThatCantStoreAnythingMoreEnds) {
  // SQLite doesn't go below the present size, so the file merely can't grow. The blob of a million
  // bytes needs new pages and fails.
  backend->store.Run("PRAGMA max_page_count = 1");  // as a full disk
  ExpectLine("full");
  EXPECT_FALSE(backend->Transact("a large save", [&] {
    return backend->store.Run("INSERT INTO saves VALUES ('someone', 'much', zeroblob(1000000))") == 1;
  }));
  EXPECT_TRUE(App::IsQuitting());
  EXPECT_EQ(Breakdown::Current->trouble, DeviceTrouble::NoRoom);
}

TEST_F(StoreTest, NothingIsConfirmedOnceTheFileIsGone) {
  Restart({.isShared = true});
  // An open file can still be written after its name is gone, so SQLite alone might report
  // success. The backend must notice it and refuse.
  std::filesystem::remove_all(Files::DataFolder());
  ExpectLine("deleted or moved");
  EXPECT_TRUE(game.Ask(UpdateDisplayNameRequest{.displayName = "Lost"}).IsError());
  EXPECT_EQ(Breakdown::Current->trouble, DeviceTrouble::NoFolder);
}

TEST_F(StoreTest, ADamagedFileMakesWayForANewOne) {
  backend.reset();
  const Bytes good = Files::Read(kFile);
  Files::WriteText(kFile, "damaged");
  // The log moves along with its database. Left behind, it would lie beside the new file under the
  // name of that one's own log.
  Files::WriteText(std::string(kFile) + "-wal", "of the damaged one");
  Database::SetAside(kFile);
  EXPECT_EQ(WhyNotOpened(), "it was");
  EXPECT_EQ(Files::ReadText("backend/store.damaged.sqlite"), "damaged");
  EXPECT_EQ(Files::ReadText("backend/store.damaged.sqlite-wal"), "of the damaged one");
}

TEST_F(StoreTest, ADamagedRecordIsADamagedSave) {
  Leave(game);
  backend->store.Run("UPDATE users SET record = x'C1'");
  // The new backend has no users in memory, so it must read the damaged record from the file.
  backend.reset();
  ASSERT_TRUE(game.Connect(backend.emplace()));
  ExpectLine("record is damaged");
  LogInWithDeviceIDRequest request;
  request.deviceId = "phone";
  EXPECT_TRUE(game.Ask(Game::Signed(request)).IsError());
  EXPECT_EQ(Breakdown::Current->trouble, DeviceTrouble::DamagedSave);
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
  // Everything is closed before the fork, because an SQLite connection must not be carried into a
  // child, and the child needs the file for itself.
  Leave(game), Leave(other);
  backend.reset();
  for (int kills = 0; kills < 8; ++kills) {
    int ready[2];
    ASSERT_EQ(pipe(ready), 0);
    pid_t child = fork();
    if (child == 0) BefriendAndPart(game.Id(), other.Id(), ready[1]);
    // With its own writing end closed the parent reads an end of file, not waits forever, if the
    // child dies early.
    close(ready[1]);
    char sign;
    ASSERT_EQ(read(ready[0], &sign, 1), 1);
    close(ready[0]);
    // Up to 20 milliseconds, so that the kills fall on different steps of a round.
    usleep(useconds_t(Random::Int(0, 20'000)));
    kill(child, SIGKILL);
    waitpid(child, nullptr, 0);

    Database store(kFile);
    LocalUsers users(store);
    EXPECT_EQ(users.Look(game.Id())->data->friends.Count(), users.Look(other.Id())->data->friends.Count());
    // Each child writes its own number, so a name left by an earlier one doesn't pass.
    EXPECT_EQ(users.Look(game.Id())->data->displayName, ToText(child)) << "what was answered is there";
  }
}

}  // namespace
}  // namespace game::tessel

/*
 * Checks file storage on the real disk, with a world open in each test because the data folder
 * belongs to it. Relative names lead into the folder of the current world, full paths lead where
 * they say. The tests read back what they wrote, then provoke failures, kills and leftovers to see
 * what remains in the folder.
 */
#include "engine/storage/Files.h"

#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <thread>

#include "engine/world/Workers.h"
#include "support/TestWorld.h"

namespace engine {
namespace {

TEST(Files, WorkBelowTheDataFolderOnAnyThread) {
  Files::Path folder;
  {
    World world(TestWorld::Settings());
    folder = Files::DataFolder();
    Files::WriteText("notes", "main");
    // The worker reads the text before it writes it again, so "main" has to be on the disk before
    // the job starts.
    Workers::Run(
        nullptr,
        [] {
          Files::WriteText("notes", Files::ReadText("notes") + " and worker");
          return Files::DataFolder();
        },
        [&](const std::optional<Files::Path>& seen) { EXPECT_EQ(seen, folder); });
    world.Frame();
    EXPECT_EQ(Files::ReadText(folder / "notes"), "main and worker");
    // The newer world becomes the current one, and relative names now lead into its folder. Once
    // both are closed, the folder is gone and asking for one throws.
    World other(TestWorld::Settings());
    EXPECT_NE(Files::DataFolder(), folder);
  }
  EXPECT_FALSE(std::filesystem::exists(folder));
  EXPECT_THROW(Files::DataFolder(), WrongThread);
}

TEST(Files, KeepBytesAndTellFailures) {
  World world(TestWorld::Settings());
  Bytes bytes(std::vector<uint8_t>(200000, 0));
  bytes[7] = 255;
  Files::Write("a.bin", bytes);
  EXPECT_EQ(Files::Read("a.bin"), bytes);
  // The limit is inclusive: 200000 bytes pass at 200000 and fail at 199999.
  EXPECT_EQ(Files::Read("a.bin", 200000), bytes);
  EXPECT_THROW(Files::Read("a.bin", 199999), FileFault);
  Files::Write("a.bin", {});
  EXPECT_EQ(Files::Read("a.bin"), Bytes::Empty());
  EXPECT_THROW(Files::Read("missing"), FileFault);
  EXPECT_THROW(Files::Read("."), FileFault);
  EXPECT_THROW(Files::Write("missing/a", bytes), FileFault);
  std::filesystem::create_directory(Files::DataFolder() / "folder");
  EXPECT_THROW(Files::Write("folder", bytes), FileFault);
  EXPECT_THROW(Files::List("missing"), FileFault);
  // Nothing is left of what failed.
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(Files::DataFolder()), {}), 2);
}

TEST(Files, SetAsideLoseNothing) {
  World world(TestWorld::Settings());
  // Setting a file aside frees its name, so each round writes it anew. The first copy gets no
  // number, the third one gets 3.
  for (const char* text : {"first", "second", "third"}) {
    Files::WriteText("a.json", text);
    EXPECT_EQ(Files::ReadText(Files::SetAside("a.json")), text);
  }
  EXPECT_EQ(Files::ReadText("a.damaged.json"), "first");
  EXPECT_EQ(Files::ReadText("a.damaged-3.json"), "third");
  EXPECT_THROW(Files::SetAside("a.json"), FileFault);
}

TEST(Files, AreListedByName) {
  World world(TestWorld::Settings());
  int64_t before = time(nullptr) * 1000;
  for (const char* name : {"b", "a", "c"}) Files::WriteText(name, name);
  Files::WriteText("b", "longer");
  std::filesystem::create_directory(Files::DataFolder() / "folder");
  auto entries = Files::List("");
  ASSERT_EQ(entries.size(), 3u);
  EXPECT_EQ(entries[0].name, "a");
  EXPECT_EQ(entries[1].size, 6);
  EXPECT_NEAR(double(entries[1].created.ms), double(before), 5000);
}

TEST(Files, HoldTheOldOrTheNewStateAfterAKill) {
  World world(TestWorld::Settings());
  // They differ in length and content, so a file that is cut off or mixed equals neither.
  Bytes zeros(std::vector<uint8_t>(1 << 20, 0)), ones(std::vector<uint8_t>(1 << 19, 1));
  Files::Path path = Files::DataFolder() / "state";
  Files::Write(path, zeros);
  for (int i = 0; i < 20; ++i) {
    pid_t writer = fork();
    if (writer == 0) {
      for (int left = 10000; left > 0; --left) Files::Write(path, left % 2 ? zeros : ones);
      // Without _exit the child would go on with the test and close its copy of the world, whose
      // folder the parent still uses.
      _exit(0);
    }
    // From 3000 to 12823 microseconds, so that the kills hit different moments of a write.
    std::this_thread::sleep_for(std::chrono::microseconds(3000 + i * 517));
    kill(writer, SIGKILL);
    waitpid(writer, nullptr, 0);
    Bytes found = Files::Read(path);
    EXPECT_TRUE(found == zeros || found == ones);
  }
  EXPECT_EQ(Files::List("").size(), 1u);
}

TEST(Files, WhatAKillLeftAsideGoesWithALaterStart) {
  World world(TestWorld::Settings());
  WorldSettings again = TestWorld::Settings();
  again.data = Files::DataFolder();
  for (const char* name : {".new-old", ".new-young", "kept"}) Files::WriteText(name, "");
  // Only one file is both old and named like a leftover. The young one may still be in use, and
  // "kept" has another name.
  for (const char* name : {".new-old", "kept"})
    last_write_time(again.data / name, last_write_time(again.data / name) - std::chrono::hours(1));
  World later(again);
  EXPECT_FALSE(exists(Files::DataFolder() / ".new-old"));
  EXPECT_TRUE(exists(again.data / ".new-young") && exists(again.data / "kept"));
}

}  // namespace
}  // namespace engine

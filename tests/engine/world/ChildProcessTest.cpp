/*
 * Runs real shell and sleep processes to check what a child is given, how its end is judged and
 * that it doesn't outlive its ChildProcess.
 */
#include "engine/world/ChildProcess.h"

#include <csignal>
#include <thread>

#include "engine/storage/Files.h"
#include "support/TestWorld.h"

namespace engine {
namespace {

using ChildProcessTest = TestWorld;

// Gives up after 10,000 sleeps of 1 ms, so a child that hangs fails the test instead of blocking
// it.
void AwaitEnd(ChildProcess& child) {
  for (int i = 0; i < 10'000 && child.IsRunning(); ++i) std::this_thread::sleep_for(std::chrono::milliseconds(1));
  EXPECT_FALSE(child.IsRunning());
}

TEST_F(ChildProcessTest, GetsItsArgumentsAndEnvironmentAsTheyAre) {
  setenv("CHILD_KEPT", "kept", 1);
  setenv("CHILD_CLEARED", "still there", 1);
  // With sh -c the first argument after the script is $0, here the output path, and the next is
  // $1. ${CHILD_CLEARED-gone} yields "gone" for an unset variable but not for an empty one.
  const char* script = R"(printf '%s|' "$1" "$CHILD_KEPT" "$CHILD_NEW" "${CHILD_CLEARED-gone}" > "$0")";
  ChildProcess child("/bin/sh", {.arguments = {"-c", script, Files::DataFolder() / "seen", "a b; $(exit) *"},
                                 .environment = {{"CHILD_NEW", "x=\"y\""}, {"CHILD_CLEARED", std::nullopt}}});
  AwaitEnd(child);
  EXPECT_EQ(Files::ReadText("seen"), "a b; $(exit) *|kept|x=\"y\"|gone|");
}

TEST_F(ChildProcessTest, HasFailedOnlyWhenItEndsBadlyByItself) {
  for (std::string script : {"exit 0", "exit 1", "kill -9 $$", "exec sleep 100"}) {
    ChildProcess child("/bin/sh", {.arguments = {"-c", script}});
    if (script == "exec sleep 100") child.Kill();
    AwaitEnd(child);
    EXPECT_EQ(child.HasFailed(), script == "exit 1" || script == "kill -9 $$") << script;
  }
}

TEST_F(ChildProcessTest, LeavesNothingBehind) {
  int id;
  {
    ChildProcess child("/bin/sleep", {.arguments = {"100"}});
    id = child.Id();
    kill(id, SIGSTOP);  // so that asking doesn't help
    EXPECT_TRUE(child.IsRunning());
  }
  // Signal 0 sends nothing and asks whether the process exists. An ended child that nobody has
  // waited for still counts, so it must have been reaped too.
  EXPECT_NE(kill(id, 0), 0);
  EXPECT_THROW(ChildProcess("/no/such/program", {}), FileFault);
}

}  // namespace
}  // namespace engine

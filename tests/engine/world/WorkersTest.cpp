#include "engine/world/Workers.h"

#include <atomic>
#include <thread>

#include "engine/SmallWorld.h"
#include "engine/base/Format.h"
#include "engine/storage/Files.h"

namespace engine {
namespace {

struct Owner : Tracked {
  void OnNumber(const std::optional<int>& number) { numbers.push_back(number.value_or(-1)); }
  std::vector<int> numbers;
};

void Sleep(int ms) { std::this_thread::sleep_for(std::chrono::milliseconds(ms)); }

TEST(Workers, AnswerInOrderOfStartInTheNextFrame) {
  SmallWorld world;
  Owner owner;
  std::thread::id here = std::this_thread::get_id();
  std::vector<Text> trace;
  std::vector<Workers::Job> jobs;
  for (int i = 0; i < 10; ++i)
    jobs.push_back(Workers::Run(
        &owner,
        [=, &trace] {
          EXPECT_NE(std::this_thread::get_id(), here);
          EXPECT_FALSE(WorldValues::HasCurrent());
          Sleep(10 - i);
          Post([=, &trace] { trace.push_back(Format("posted {0}", i)); });
          return i;
        },
        [&](const std::optional<int>& number) { trace.push_back(Format("answer {0}", *number)); }));
  Workers::WaitForShortJobs();
  EXPECT_FALSE(jobs[0].IsDone());
  EXPECT_TRUE(trace.empty());
  world.Frame();
  ASSERT_EQ(trace.size(), 20u);
  for (int i = 0; i < 10; ++i) {
    EXPECT_TRUE(jobs[size_t(i)].IsDone());
    EXPECT_EQ(trace[size_t(i) * 2], Format("posted {0}", i));
    EXPECT_EQ(trace[size_t(i) * 2 + 1], Format("answer {0}", i));
  }
}

TEST(Workers, TellOfFaultsAndOfWorkWithoutResult) {
  SmallWorld world;
  Owner owner;
  std::vector<bool> went;
  std::vector<Text> lines;
  Log::OnLine->Add([&](const Text& line, const Text&, Log::Kind) { lines.push_back(line); });
  Workers::Run(&owner, []() -> int { throw FormatFault("broken"); }, {&owner, &Owner::OnNumber});
  Workers::Run(&owner, [] { return 3; }, {&owner, &Owner::OnNumber});
  Workers::Run(
      nullptr, [] {}, [&](bool done) { went.push_back(done); });
  Workers::Run(
      nullptr, [] { throw FormatFault("broken, too"); }, [&](bool done) { went.push_back(done); });
  Workers::Job silent = Workers::Run(nullptr, [] { return 1; });
  world.Frame();
  EXPECT_EQ(owner.numbers, std::vector({-1, 3}));
  EXPECT_EQ(went, std::vector({true, false}));
  EXPECT_TRUE(silent.IsDone());
  ASSERT_EQ(lines.size(), 2u);
  EXPECT_TRUE(lines[0].Contains("broken") && lines[1].Contains("broken, too"));
}

TEST(Workers, LeaveDeadOwnersAlone) {
  SmallWorld world;
  auto owner = std::make_unique<Owner>();
  bool ran = false, answered = false;
  // The first waits until it hears that nobody wants it any more.
  auto waiting = [](std::stop_token stop) {
    while (!stop.stop_requested()) Sleep(1);
  };
  Workers::Job job = Workers::Run(owner.get(), waiting, [&](bool) { answered = true; });
  Workers::Run(
      owner.get(), [&] { ran = true; }, [&](bool) { answered = true; });
  // One answer ends the owner of the next.
  auto second = std::make_unique<Owner>();
  Workers::Run(
      nullptr, [] {}, [&](bool) { second = nullptr; });
  Workers::Run(
      second.get(), [] {}, [&](bool) { answered = true; });
  owner = nullptr;
  world.Frame();
  EXPECT_TRUE(job.IsDone());
  EXPECT_TRUE(ran);
  EXPECT_FALSE(answered);
}

TEST(Workers, NobodyWaitsForBlockingJobs) {
  std::atomic<bool> isReleased = false, hasEnded = false;
  {
    SmallWorld world;
    int answer = 0;
    Workers::RunBlocking(
        nullptr, [] { return 5; }, [&](const std::optional<int>& number) { answer = *number; });
    Workers::Job stuck = Workers::RunBlocking(
        nullptr,
        [&](std::stop_token stop) {
          while (!isReleased) Sleep(1);
          EXPECT_TRUE(stop.stop_requested());
          Files::WriteText("late", "still possible");
          EXPECT_EQ(Files::ReadText("late"), "still possible");
          hasEnded = true;
        },
        [](bool) { ADD_FAILURE() << "The world is gone."; });
    for (int i = 0; i < 1000 && !answer; ++i, Sleep(1)) world.Frame();
    EXPECT_EQ(answer, 5);
    EXPECT_FALSE(stuck.IsDone());
  }
  isReleased = true;
  while (!hasEnded) Sleep(1);
}

TEST(Workers, FinishShortJobsAtTheEnd) {
  std::atomic<int> finished = 0;
  {
    SmallWorld world({.driven = false});
    for (int i = 0; i < 20; ++i)
      Workers::Run(
          nullptr, [&] { Sleep(1), ++finished; }, [](bool) { ADD_FAILURE() << "The world is gone."; });
  }
  EXPECT_EQ(finished, 20);
}

}  // namespace
}  // namespace engine

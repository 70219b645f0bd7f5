/*
 * Checks background jobs: work runs on other threads, and its answer comes back to the world's own
 * thread during a frame. Owner collects answers, for tests in which the receiver may end first.
 * The tests differ in how a job is waited for: short ones by a frame or by the world's end,
 * blocking ones by neither, and those run ahead only by the world's end or once hurried.
 */
#include "engine/world/Workers.h"

#include <atomic>
#include <thread>

#include "engine/base/Format.h"
#include "engine/base/Post.h"
#include "engine/storage/Files.h"
#include "support/TestWorld.h"

namespace engine {
namespace {

void Sleep(int ms) { std::this_thread::sleep_for(std::chrono::milliseconds(ms)); }

struct Owner : Component {
  DESCRIBED(Owner, Component)

 public:
  // Work that threw has no number and arrives as nullopt, noted as -1.
  void OnNumber(const std::optional<int>& number) { numbers.push_back(number.value_or(-1)); }
  Routine Ask() {
    co_await Workers::Run(this, [] { return 7; }, {this, &Owner::OnNumber});
    numbers.push_back(Clock::Frames());
  }
  std::vector<int> numbers;
};
REGISTER(Owner);

class WorkersTest : public TestWorld {};

TEST_F(WorkersTest, AnswerInOrderOfStartInTheNextFrame) {
  std::thread::id here = std::this_thread::get_id();
  std::vector<Text> trace;
  std::vector<Workers::Job> jobs;
  for (int i = 0; i < 10; ++i) {
    auto work = [=, &trace] {
      EXPECT_NE(std::this_thread::get_id(), here);
      EXPECT_FALSE(WorldValues::HasCurrent());
      // The first job sleeps longest (10 ms, the last 1 ms), so jobs running side by side tend to
      // end in reverse. The answers must still come in order of start.
      Sleep(10 - i);
      Post([=, &trace] { trace.push_back(Format("posted {0}", i)); });
      return i;
    };
    jobs.push_back(Workers::Run(
        nullptr, work, [&](const std::optional<int>& number) { trace.push_back(Format("answer {0}", *number)); }));
  }
  // The work is over after this, but posts and answers are held back until the next frame.
  Workers::WaitForShortJobs();
  EXPECT_FALSE(jobs[0].IsDone());
  EXPECT_TRUE(trace.empty());
  Frame();
  // Two entries for each of ten jobs: job 3 has its post at 6 and its answer at 7.
  ASSERT_EQ(trace.size(), 20u);
  for (int i = 0; i < 10; ++i) {
    EXPECT_TRUE(jobs[size_t(i)].IsDone());
    EXPECT_EQ(trace[size_t(i) * 2], Format("posted {0}", i));
    EXPECT_EQ(trace[size_t(i) * 2 + 1], Format("answer {0}", i));
  }
}

TEST_F(WorkersTest, TellOfFaultsAndOfWorkWithoutResult) {
  Owner* owner = Add<Owner>();
  std::vector<bool> went;
  Workers::Run(owner, []() -> int { throw FormatFault("broken"); }, {owner, &Owner::OnNumber});
  Workers::Run(owner, [] { return 3; }, {owner, &Owner::OnNumber});
  Workers::Run(
      nullptr, [] {}, [&](bool done) { went.push_back(done); });
  Workers::Run(
      nullptr, [] { throw FormatFault("torn"); }, [&](bool done) { went.push_back(done); });
  Workers::Job silent = Workers::Run(nullptr, [] { return 1; });
  ExpectLine("broken");
  ExpectLine("torn");
  Frame();
  EXPECT_EQ(owner->numbers, std::vector({-1, 3}));
  EXPECT_EQ(went, std::vector({true, false}));
  EXPECT_TRUE(silent.IsDone());
}

TEST_F(WorkersTest, CanBeAwaited) {
  Owner* owner = Add<Owner>();
  Frame();
  owner->Start(owner->Ask());
  Run(0.1);
  // The callback adds 7 before the routine resumes. Asked after frame 1, the answer arrives in
  // frame 2.
  EXPECT_EQ(owner->numbers, std::vector({7, 2}));
}

TEST_F(WorkersTest, LeaveDeadOwnersAlone) {
  Owner *first = Add<Owner>(), *second = Add<Owner>();
  bool hasRun = false, isAnswered = false;
  // Ends only through its token, so the job can't finish unless the end of its owner requests a
  // stop.
  auto untilUnwanted = [](std::stop_token stop) {
    while (!stop.stop_requested()) Sleep(1);
  };
  Workers::Job job = Workers::Run(first, untilUnwanted, [&](bool) { isAnswered = true; });
  Workers::Run(
      first, [&] { hasRun = true; }, [&](bool) { isAnswered = true; });
  // One answer ends the owner of the next.
  Workers::Run(
      nullptr, [] {}, [&](bool) { DestroyNow(second); });
  Workers::Run(
      second, [] {}, [&](bool) { isAnswered = true; });
  DestroyNow(first);
  Frame();
  EXPECT_TRUE(job.IsDone());
  EXPECT_TRUE(hasRun);
  EXPECT_FALSE(isAnswered);
}

TEST(Workers, NobodyWaitsForBlockingJobs) {
  // These live outside the world's block because the stuck job still uses them after the world is
  // gone.
  std::atomic<bool> isReleased = false, hasEnded = false;
  {
    World world(TestWorld::Settings());
    int answer = 0;
    Workers::RunBlocking(
        nullptr, [] { return 5; }, [&](const std::optional<int>& number) { answer = *number; });
    auto stuck = [&](std::stop_token stop) {
      while (!isReleased) Sleep(1);
      EXPECT_TRUE(stop.stop_requested());
      Files::WriteText("late", "still possible");
      EXPECT_EQ(Files::ReadText("late"), "still possible");
      hasEnded = true;
    };
    Workers::Job job = Workers::RunBlocking(nullptr, stuck, [](bool) { ADD_FAILURE() << "The world is gone."; });
    // A frame doesn't wait for blocking jobs, so this polls, for 5000 rounds of about 1 ms at
    // most.
    for (int i = 0; i < 5000 && !answer; ++i, Sleep(1)) world.Frame();
    EXPECT_EQ(answer, 5);
    EXPECT_FALSE(job.IsDone());
  }
  isReleased = true;
  while (!hasEnded) Sleep(1);
}

TEST_F(WorkersTest, LogTheirLastFaults) {
  // No frame follows, so the fault has to be logged while the world ends.
  Workers::Run(nullptr, [] { throw FileFault("The disk is full."); });
  ExpectLine("The disk is full.");
}

// Three jobs hold all that such work may take.
TEST(Workers, DoWhatIsForLaterInItsOrder) {
  using enum Workers::Ahead;
  std::array<std::atomic<bool>, 3> released{};
  std::atomic<int> held = 0, done = 0;
  std::string order;
  World world;  // waits for them as it ends
  for (auto& isReleased : released)
    Workers::RunAhead(Pictures, [&] {
      ++held;
      while (!isReleased) Sleep(1);
    });
  while (held < 3) Sleep(1);
  // Appends to a plain string without a lock. That works because no two notes run at once: one is
  // hurried while the three places are held, the others share the single place freed later.
  auto note = [&](char what) {
    return [&, what] {
      order += what;
      ++done;
    };
  };
  Workers::RunAhead(Sounds, note('s'));
  Workers::RunAhead(Pictures, note('p'));
  Workers::Job wanted = Workers::RunAhead(Sounds, note('w'));
  Workers::WaitForShortJobs();
  EXPECT_EQ(done, 0);
  // Hurrying makes it count as a short job, so the wait below covers it although the three places
  // are still taken.
  Workers::Hurry(wanted);
  Workers::WaitForShortJobs();
  EXPECT_EQ(order, "w");
  // With one place free the picture goes before the sound, though the sound was queued first.
  released[0] = true;
  while (done < 3) Sleep(1);
  EXPECT_EQ(order, "wps");
  // The world waits for these two as it ends, so without this line the test would hang.
  released[1] = released[2] = true;
}

TEST(Workers, FinishShortJobsAtTheEnd) {
  std::atomic<int> finished = 0;
  {
    World world;
    auto work = [&] {
      Sleep(1);
      ++finished;
    };
    for (int i = 0; i < 20; ++i) Workers::Run(nullptr, work, [](bool) { ADD_FAILURE() << "The world is gone."; });
  }
  EXPECT_EQ(finished, 20);
}

}  // namespace
}  // namespace engine

/*
 * Checks the scheduler that runs callbacks and listener components after a time or a number of
 * frames. Tasks wait in containers of one TaskMaster per scene, which runs in each frame those
 * that are due. Say() makes a task that writes a word, and Told() returns the words so far and
 * clears them. Frames last 0.02 s, so a delay of 0.1 ends with the fifth.
 */
#include "foundation/time/TaskMaster.h"

#include "engine/world/Clock.h"
#include "foundation/SceneWorld.h"

namespace game {
namespace {

class Timer : public Component, public ITaskListener {
  DESCRIBED(Timer, Component)

 public:
  int runs = 0;
  void TaskInvoke() override { ++runs; }
};
REGISTER(Timer);

// Starts a task before the scheduler's turn in the same frame.
class Starter : public Component {
  DESCRIBED(Starter, Component)

 public:
  std::function<void()> act;
  void OnEachFrame() override {
    // Empties act before calling it, so it runs in one frame only.
    if (act) std::exchange(act, nullptr)();
  }
};
REGISTER(Starter);

struct TaskMasterTest : SceneWorld {
  TaskMasterTest() {
    // Creates the scheduler and lets one frame pass, so the tests count frames from a scheduler
    // already at work.
    TaskMaster::Inst();
    Frame();
  }

  std::string story;
  Callback<> Say(std::string word) {
    return [this, word] { story += word; };
  }
  std::string Told() { return std::exchange(story, ""); }
};

TEST_F(TaskMasterTest, RunsWhenItIsTime) {
  TaskMaster::AddDelayed(Say("a"), 0.1);
  TaskMaster::AddDelayed(Say("b"), 0.1);
  Run(0.08);
  EXPECT_EQ(Told(), "");
  Run(0.02);
  EXPECT_EQ(Told(), "ba") << "the last added comes first";
  Run(1);
  EXPECT_EQ(Told(), "");
}

TEST_F(TaskMasterTest, SameIdReplacesWhatWaits) {
  EXPECT_EQ(TaskMaster::AddDelayed(Say("a"), 0.1, 7), 7);
  Run(0.06);
  // Added after 0.06 s under the same id, this drops "a" and starts its own delay: nothing by 0.14
  // s, "b" at 0.16 s.
  int id = TaskMaster::AddDelayed(Say("b"), 0.1, 7);
  Run(0.08);
  EXPECT_EQ(Told(), "");
  Run(0.02);
  EXPECT_EQ(Told(), "b");

  id = TaskMaster::AddDelayed(Say("c"), 0);
  EXPECT_TRUE(TaskMaster::Inst()->Actions.Contains(id));
  // Removing by id returns 0, so a caller can clear its own variable in the same step.
  EXPECT_EQ(TaskMaster::Inst()->Actions.Remove(id), 0);
  Frame();
  EXPECT_EQ(Told(), "");
}

TEST_F(TaskMasterTest, CountsFramesThroughStandstill) {
  constexpr int kNoId = TaskContainer<Callback<>>::kNoId;
  // A frame task gets an id only when asked for by the last argument.
  EXPECT_EQ(TaskMaster::AddFrameDelayed(Say("1")), kNoId);
  EXPECT_GE(TaskMaster::AddFrameDelayed(Say("3"), 3, true), 1);
  TaskMaster::AddDelayed(Say("t"), 0.01);
  // With time at a standstill the timed task waits, while tasks that count frames still run.
  Clock::SetScale(0);
  Frame();
  EXPECT_EQ(Told(), "1");
  for (int i = 0; i < 10; ++i) Frame();
  EXPECT_EQ(Told(), "3");
  Clock::SetScale(1);
  Frame();
  EXPECT_EQ(Told(), "t");
}

TEST_F(TaskMasterTest, EarlierPassOfAFrameFeedsTheLater) {
  // Timed tasks run before frame tasks. The timed task adds "also " in time for this frame's later
  // pass, where the last added goes first, ahead of "now". Its timed " next" comes too late for
  // the pass already under way and waits a frame.
  Add<Starter>()->act = [this] {
    TaskMaster::AddFrameDelayed(Say("now"), 0);
    TaskMaster::AddDelayed(
        [this] {
          TaskMaster::AddDelayed(Say(" next"), 0);
          TaskMaster::AddFrameDelayed(Say("also "), 0);
        },
        0);
  };
  Frame();
  EXPECT_EQ(Told(), "also now");
  Frame();
  EXPECT_EQ(Told(), " next");
}

TEST_F(TaskMasterTest, RepeatsAtItsRate) {
  auto& actions = TaskMaster::Inst()->Actions;
  // The first run is due after 0.05 s and so falls in the third frame, at 0.06 s; the others
  // follow every five frames until three are done and the id is free.
  int id = actions.AddRepeating(Say("x"), 0.1, 3, 0.05, true);
  std::string frames;
  for (int i = 0; i < 20; ++i) {
    Frame();
    frames += Told().empty() ? "." : "x";
  }
  EXPECT_EQ(frames, "..x....x....x.......");
  EXPECT_FALSE(actions.Contains(id));

  // A count of 0 means no run at all. Without a count, an interval of 0 runs in each of the five
  // frames below.
  actions.AddRepeating(Say("never"), 0, 0);
  actions.AddRepeating(Say("."), 0);
  Run(0.1);
  EXPECT_EQ(Told(), ".....");
}

TEST_F(TaskMasterTest, RunningTasksMayRemoveAnything) {
  auto& actions = TaskMaster::Inst()->Actions;
  // The twin does the same but is another callback, so removing it must leave the first in place.
  Callback<> kept = Say("kept "), twin = Say("kept ");
  actions.AddDelayed(kept, 0);
  actions.AddDelayed(Say("self "), 0, 1);
  // The last added runs first: task 3 removes itself while running, then task 2 removes task 1
  // before its turn, so "self " is never heard.
  actions.AddDelayed([&] { actions.Remove(1); }, 0, 2);
  actions.AddDelayed([&] { actions.Remove(3); }, 0, 3);
  actions.Remove(twin);
  Frame();
  EXPECT_EQ(Told(), "kept ");

  actions.AddDelayed(kept, 0);
  actions.Remove(kept);
  // Whichever runs first empties the container in the middle of the pass, which must bear losing
  // the tasks still ahead.
  for (int i = 0; i < 5; ++i) actions.AddDelayed([&] { actions.RemoveAll(); }, 0);
  Frame();
  EXPECT_EQ(Told(), "");
}

TEST_F(TaskMasterTest, FaultsAreLoggedAndCountAsRun) {
  // Expected once although five frames pass: a task that throws is not tried again. The empty
  // callback after it logs nothing.
  ExpectLine("No. (in a task)");
  TaskMaster::AddDelayed([] { throw InvalidOperation("No."); }, 0);
  TaskMaster::AddDelayed(nullptr, 0);
  Run(0.1);
}

TEST_F(TaskMasterTest, ListenersCancelThemselves) {
  auto& listeners = TaskMaster::Inst()->Listeners;
  Timer *first = Add<Timer>(), *second = Add<Timer>();
  listeners.AddRepeating(first, 0);
  listeners.AddRepeating(second, 0);
  Frame();
  // Listeners are removed by the component itself, without an id; the first has run once by now,
  // and the second goes on.
  listeners.Remove(first);
  Frame();
  EXPECT_EQ(first->runs, 1);
  EXPECT_EQ(second->runs, 2);
  // The second task is still repeating, so the next frame must get past a listener that no longer
  // exists.
  DestroyNow(second->GetObject());
  Frame();
}

TEST_F(TaskMasterTest, TasksEndWithTheScene) {
  Ref<TaskMaster> former = TaskMaster::Inst();
  TaskMaster::AddDelayed(Say("old"), 0.05);
  ChangeScene();
  EXPECT_FALSE(former);
  // HasInstance() asks without creating, whereas Inst() would make a new scheduler. The old one
  // took its waiting task with it, and AddDelayed below brings up the next.
  EXPECT_FALSE(TaskMaster::HasInstance());
  Run(1);
  EXPECT_EQ(Told(), "");
  TaskMaster::AddDelayed(Say("new"), 0);
  Frame();
  EXPECT_EQ(Told(), "new");

  Ref<Object> second = Add<TaskMaster>("Second")->GetObject();
  EXPECT_TRUE(second);
  Frame();
  // A second scheduler in the same scene is gone after a frame, and the first stays in charge.
  EXPECT_FALSE(second);
  EXPECT_EQ(TaskMaster::Inst()->Name(), "Tasks");
}

}  // namespace
}  // namespace game

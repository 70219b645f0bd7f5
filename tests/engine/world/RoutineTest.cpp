/*
 * Checks when a component's coroutines resume, where their faults end up, and what stopping them
 * or deactivating their host does. Runner's routines append to one shared trace. Expect compares
 * that trace and empties it, so a check sees just what was added since the one before.
 */
#include "engine/world/Clock.h"
#include "support/TestWorld.h"

namespace engine {
namespace {

class Runner : public Component {
  DESCRIBED(Runner, Component)

 public:
  std::string trace;
  bool ready = false;
  RoutineHandle self;

  Routine Child(int frames) {
    for (; frames > 0; --frames) co_await NextFrame();
    trace += "c";
  }
  Routine Parent() {
    trace += "1";
    co_await Child(0);  // without a wait: no frame is lost
    co_await Child(1);
    trace += "2";
    co_await Seconds(0.1);
    trace += "3";
    co_await Until([this] { return ready; });
    trace += "4";
  }
  Routine Failing() {
    co_await NextFrame();
    throw InvalidOperation("stumbled");
  }
  Routine Catching() {
    try {
      co_await Failing();
    } catch (const InvalidOperation&) { trace += "caught"; }
  }
  Routine StopsItself() {
    co_await NextFrame();
    // Stop doesn't cut the routine off here. It runs to its next wait, so the new child's "c" and
    // then "on" are added, but "never" isn't.
    Stop(self);
    self = Start(Child(0));
    trace += "on";
    co_await NextFrame();
    trace += "never";
  }
  Routine InSteps() {
    for (;;) {
      co_await NextStep();
      trace += Clock::InStep() ? "s" : "?";
    }
  }
};
REGISTER(Runner);

struct RoutineTest : TestWorld {
  Runner* runner = Add<Runner>();
  void Expect(const char* wanted) { EXPECT_EQ(std::exchange(runner->trace, ""), wanted); }
};

TEST_F(RoutineTest, ParentGoesOnInTheFrameInWhichItsChildEnds) {
  RoutineHandle run = runner->Start(runner->Parent());
  Expect("1c");
  Frame();
  Expect("c2");
  Run(0.08);
  Expect("");
  Frame();
  Expect("3");
  runner->SetEnabled(false);  // routines go on
  runner->ready = true;
  EXPECT_TRUE(run.IsRunning());
  Frame();
  Expect("4");
  EXPECT_FALSE(run.IsRunning());
}

TEST_F(RoutineTest, FaultsGoToTheParentOrTheLog) {
  // Just the routine started on its own is logged; the awaited one throws into Catching.
  ExpectLine("stumbled");
  runner->Start(runner->Catching());
  runner->Start(runner->Failing());
  Frame();
  Expect("caught");
}

TEST_F(RoutineTest, StoppedOnesRunToTheirNextWait) {
  runner->self = runner->Start(runner->StopsItself());
  Run(0.1);
  Expect("con");
}

TEST_F(RoutineTest, EndWithTheirHost) {
  ExpectLine("can't start");
  runner->Start(runner->InSteps());
  Run(0.06);
  Expect("sss");
  // Deactivating ends the routine for good: activating the object again doesn't resume it, so the
  // trace stays empty.
  runner->GetObject()->SetActive(false);
  runner->GetObject()->SetActive(true);
  Run(0.06);
  Expect("");
  runner->GetObject()->SetActive(false);
  runner->Start(runner->InSteps());
  Expect("");
}

}  // namespace
}  // namespace engine

/*
 * Checks the order in which tutorial tasks start, finish and set off their successors. Chore is a
 * minimal task that waits and finishes; AddChore makes its listeners write "+name" and "-name"
 * into story, beside the step number that is reported. Tests raise match status changes or call
 * Begin and Finish, then compare the story.
 */
#include "onboarding/tutorial/tasks/TutorialTask.h"

#include "match/players/ModeEventsBase.h"
#include "online/GameEvents.h"
#include "support/TestWorld.h"

namespace game {
namespace {

class Chore : public CoroutineTutorialTask {
  DESCRIBED(Chore, CoroutineTutorialTask)

 public:
  double seconds = 0;  // none: it finishes inside its start

 protected:
  Routine Coroutine() override {
    if (seconds > 0) co_await Seconds(seconds);
    Finish();
  }
};
REGISTER(Chore);

class TutorialTaskTest : public TestWorld {
 protected:
  Chore& AddChore(std::string name, double seconds, WhenToStart when = WhenToStart::Manual) {
    Ref<Object> object = NewObject(name);
    // Keeps the object inactive until the start condition and the listeners are set, so that the
    // task doesn't wake up with defaults.
    object->SetActive(false);
    Chore& chore = *object->AddComponent<Chore>();
    chore.seconds = seconds;
    chore.whenToStart = when;
    chore.onStart.Add(&chore, [=, this] { story += "+" + name; });
    chore.onFinished.Add(&chore, [=, this] { story += "-" + name; });
    object->SetActive(true);
    return chore;
  }

  std::string story;
};

TEST_F(TutorialTaskTest, SuccessorsComeBeforeItsListenersAndItsReport) {
  GameEvents::OnTutorialStep->Add([this](int step) { story += std::to_string(step); });
  Chore &a = AddChore("a", 1, WhenToStart::OnMatchStatusActive), &b = AddChore("b", 0), &c = AddChore("c", 5);
  a.nextTasks = {&b, &c};
  a.logAnalyticsStepIndex = 7;
  // Finishing a task that hasn't started does nothing, nor does a status other than Active start
  // it.
  a.Finish();
  ModeEventsBase::RaiseOnMatchStatusChange(MatchStatus::Preparation, MatchStatus::Idle);
  EXPECT_EQ(story, "");

  ModeEventsBase::RaiseOnMatchStatusChange(MatchStatus::Active, MatchStatus::Preparation);
  a.Begin();
  world.Run(1.1);
  // After 1 s a finishes: b starts and ends on the spot, c starts, and only then come a's listener
  // and its step 7. The extra Begin() left no second "+a".
  EXPECT_EQ(story, "+a+b-b+c-a7");
  EXPECT_FALSE(a.IsStarted() || b.IsStarted());

  // What has finished begins anew, what runs doesn't; a task that is finished from outside loses its routine.
  story = "";
  ModeEventsBase::RaiseOnMatchStatusChange(MatchStatus::Active, MatchStatus::Finished);
  a.Finish();
  a.seconds = 60;
  a.Begin();
  world.Run(5);
  // Only c ends by itself: it began at 1 s and takes 5 s, which is just within the 6.1 s run so
  // far. The first routine of a would have added another "-a" had Finish() not ended it.
  EXPECT_EQ(story, "+a+b-b-a7+a-c");
}

}  // namespace
}  // namespace game

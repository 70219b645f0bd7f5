/*
 * Checks handles that run one routine at a time on a host component and report its end. Say()
 * waits some frames and then adds its word, so the story shows which routines ran to their end and
 * in what order. A handle built without a host uses a shared one that outlives scenes.
 */
#include "foundation/time/CoroutineX.h"

#include "foundation/SceneWorld.h"
#include "foundation/time/StaticCoroutine.h"

namespace game {
namespace {

struct CoroutineXTest : SceneWorld {
  std::string story;
  // With 0 frames it never waits, so it is over before Start() returns.
  Routine Say(std::string word, int frames = 1) {
    for (; frames > 0; --frames) co_await NextFrame();
    story += word;
  }
};

TEST_F(CoroutineXTest, StartsAnewAndStops) {
  CoroutineXExtended handle(Add<Component>());
  // A "?" would show that the handle still counts as started while it reports the end.
  handle.OnFinished.Add([&] { story += handle.IsStarted() ? "?" : "! "; });
  handle.Start(Say("first"));
  handle.Start(Say("second"));
  EXPECT_TRUE(handle.IsStarted());
  Frame();
  EXPECT_EQ(story, "second! ");
  // Nothing is left to stop, so the answer is false. Stopping the third routine answers true and
  // reports no end.
  EXPECT_FALSE(handle.Stop());
  handle.Start(Say("third"));
  EXPECT_TRUE(handle.Stop());
  Frame();
  Frame();
  EXPECT_EQ(story, "second! ");
}

TEST_F(CoroutineXTest, RoutinesMayStartTheirSuccessor) {
  CoroutineXExtended handle;
  handle.OnFinished.Add([&] {
    story += "! ";
    // "a! " has 3 characters, so one successor starts; "a! b! " has 6 and ends the chain.
    if (story.size() < 6) handle.Start(Say("b", 0));
  });
  handle.Start(Say("a", 0));  // ends within Start
  EXPECT_EQ(story, "a! b! ");

  struct Chain {
    static Routine Run(CoroutineXTest* test, CoroutineX* handle) {
      // Replaces the running routine through its own handle, which stops it: the "?" is never
      // written, and the handle goes on with the successor.
      handle->Start(test->Say("successor"));
      co_await NextFrame();
      test->story += "?";
    }
  };
  story = "";
  handle.Start(Chain::Run(this, &handle));
  EXPECT_TRUE(handle.IsStarted());
  Frame();
  Frame();
  EXPECT_EQ(story, "successor! ");
}

TEST_F(CoroutineXTest, NoticesThatItsHostIsSwitchedOff) {
  Component* host = Add<Component>();
  CoroutineX handle(host);
  handle.Start(Say("never"));
  host->GetObject()->SetActive(false);
  // Switching the host off ends its routines at once, without a frame in between.
  EXPECT_FALSE(handle.IsStarted());
}

TEST_F(CoroutineXTest, SharedHostOutlivesScenes) {
  CoroutineX handle;
  handle.Start(Say("a", 3));
  StaticCoroutine::Start(Say("b", 4));
  StaticCoroutine::Stop(StaticCoroutine::Start(Say("c")));
  // Both routines are still waiting for their frames when the scene changes, and both must finish;
  // "c" was stopped before its first frame.
  ChangeScene();
  for (int i = 0; i < 6; ++i) Frame();
  EXPECT_EQ(story, "ab");
  EXPECT_EQ(StaticCoroutine::Inst()->Name(), "[StaticCoroutine]");
}

}  // namespace
}  // namespace game

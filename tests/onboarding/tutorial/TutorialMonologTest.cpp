/*
 * Drives the tutorial's talk boxes through typing, taps, callbacks and stops. Box() hands out an
 * emptied box, onto which a test queues texts and callbacks before Play(). Taps then first
 * complete a text, next move on to the following one, and after the last text the callbacks run.
 */
#include "onboarding/tutorial/monolog/TutorialMonolog.h"

#include "engine/graphics/Sprite.h"
#include "engine/world/Resources.h"
#include "onboarding/tutorial/monolog/TutorialMonologManager.h"
#include "support/menu/MenuTest.h"
#include "ui/localization/LocalizedKey.h"

namespace game {
namespace {

class TutorialMonologTest : public MenuTest {
 protected:
  // Stops and clears the box, so calling it again reuses the same box from scratch. The id must be
  // a known one, because Get returns null for others.
  static TutorialMonolog& Box(const char* id = TutorialMonolog::BOTTOM_ID) {
    return TutorialMonologManager::Get(id)->Stop().Clear().SetAvatar(
        Resources::Load<Sprite>("Sprites/Onboarding/Guide"));
  }
  Text Said() { return TextOf("Lower/Body/Text"); }
};

TEST_F(TutorialMonologTest, TypesInRealTimeAndWaitsForTaps) {
  Enter();
  // In slow motion 0.1 s is only 0.003 s of game time, so four letters by then prove that typing
  // follows the real clock. Letters are counted, not bytes: "Grüß" has six bytes in UTF-8.
  Clock::SetScale(0.03f);
  std::string calls;
  TutorialMonolog& box = Box().QueueText("Grüße, and a warm welcome to all of you!").QueueText("Take <b>this</b>");
  box.AddCallback({&box, [&] { calls += "a"; }}).AddCallback({&box, [&] { calls += "b"; }}).Play();
  Run(0.1);
  EXPECT_EQ(Said(), "Grüß");
  EXPECT_FALSE(Find("Next/Hint"));

  Tap("Lower/Next");
  EXPECT_EQ(Said(), "Grüße, and a warm welcome to all of you!");
  EXPECT_TRUE(Find("Next/Hint"));
  box.OnNextClicked();
  Frame();
  EXPECT_EQ(Said(), "Take <b>this</b>");
  EXPECT_EQ(calls, "");

  Tap("Lower/Next");
  EXPECT_EQ(calls, "ab");
  EXPECT_FALSE(box.IsPlaying());
  EXPECT_FALSE(Find("Lower/Body"));
}

TEST_F(TutorialMonologTest, CallbacksMayEndItOrGoOn) {
  Enter();
  TutorialMonologManager& manager = *TutorialMonologManager::Inst();
  EXPECT_FALSE(TutorialMonologManager::Get("middle"));
  // Refills the very box whose callback is running. The callback of B then despawns the manager's
  // boxes, so a box must survive being changed or removed from inside its own callbacks.
  auto goOn = [&] { Box().QueueText("B").AddCallback({&manager, &TutorialMonologManager::Despawn}).Play(); };
  Box().QueueText("A").AddCallback({&manager, goOn}).Play();
  Run(0.3);
  Tap("Lower/Next");
  EXPECT_EQ(Said(), "B");
  Tap("Lower/Next");
  EXPECT_TRUE(manager.Monologs.IsEmpty());
  EXPECT_FALSE(Find("TutorialDialogCanvas"));

  // Without its button a box leaves the screen to the player; a stop calls nobody.
  Box().UseNextButton(false).QueueText("C").AddCallback({&manager, [] { ADD_FAILURE(); }}).Play();
  Tap("Home/Shop");
  EXPECT_TRUE(TutorialMonologManager::Get("bottom")->IsPlaying());
  EXPECT_FALSE(TutorialMonologManager::Get("bottom")->Stop().IsPlaying());
  // Gives a callback that was wrongly left pending the time to fire and fail the test.
  Run(0.1);
}

TEST_F(TutorialMonologTest, DISABLED_Pictures) {
  Enter();
  for (const char* language : {"en", "ar"}) {
    SetLanguage(language);
    Box("top_right_corner").QueueText(LocalizedKey("#play_practice_to_unlock").Value()).Play();
    Box("bottom").QueueText(LocalizedKey("#dg_invite_friends_get_rewards").Value()).Play();
    Run(3);
    SaveShapes(std::string("monologs-") + language);
  }
}

}  // namespace
}  // namespace game

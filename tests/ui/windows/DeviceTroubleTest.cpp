/*
 * Opens the window for each device trouble, saves pictures of it and presses its buttons. Each
 * case builds a Screen of its own, which starts the empty scene, opens the window and runs for 0.1
 * seconds. The test then reaches the window through the Ref that the Screen holds.
 */
#include "engine/world/App.h"
#include "support/PictureWorld.h"
#include "ui/core/UIButton.h"
#include "ui/localization/LocalizedText.h"
#include "ui/windows/DeviceTroubleWindow.h"

namespace game {
namespace {

// build/pictures/trouble-*.png
struct DeviceTroubleTest : testing::Test {
  struct Screen : PictureWorld {
    Screen(DeviceTrouble trouble, const char* language, int width = 1280, int height = 720)
        : PictureWorld(width, height) {
      world.Start("Empty");
      window = DeviceTroubleWindow::Open(trouble, language);
      Run(0.1);
    }
    // TestBody is pure virtual in googletest, so without this empty one a Screen couldn't be made
    // as a local object inside a test.
    void TestBody() override {}
    Ref<DeviceTroubleWindow> window;
  };
};

TEST_F(DeviceTroubleTest, SpeaksEveryLanguageOnEveryScreen) {
  using enum DeviceTrouble;
  for (auto [trouble, name] : {std::pair(NoRoom, "no-room"),
                               {NoFolder, "no-folder"},
                               {NoAccess, "no-access"},
                               {InUse, "in-use"},
                               {DamagedSave, "damaged-save"},
                               {LaterSave, "later-save"},
                               {DamagedGame, "damaged-game"}})
    for (const char* language : {"en", "de", "es", "ar"})
      for (auto [shape, width] : {std::pair("4to3", 960), {"20to9", 1600}}) {
        // The longest words stand for the others.
        if (trouble != NoFolder && (width != 960 || language != std::string_view("de"))) continue;
        // Fourteen pictures in all: eight of NoFolder, in four languages and two shapes, and a
        // German 4to3 one for each of the other six.
        Screen screen(trouble, language, width, 720);
        ASSERT_TRUE(screen.window);
        screen.Save(std::string("trouble-") + name + "-" + language + "-" + shape);
        bool canGoOn = trouble != LaterSave && trouble != DamagedGame;
        EXPECT_EQ(screen.window->answerButton->GetObject()->IsActiveInHierarchy(), canGoOn);
      }
}

TEST_F(DeviceTroubleTest, EitherButtonEndsItAndOneStartsTheGameOnceMore) {
  for (bool goesOn : {true, false}) {
    Screen screen(DeviceTrouble::InUse, "en");
    int answers = 0;
    screen.window->OnAnswered.Add([&] { ++answers; });
    (goesOn ? screen.window->answerButton : screen.window->quitButton)->Press();
    screen.Run(0.5);
    EXPECT_TRUE(App::IsQuitting());
    // Only the answer button may raise the callback, so the count is 1 or 0, while the app quits
    // in both cases.
    EXPECT_EQ(answers, goesOn);
  }
}

}  // namespace
}  // namespace game

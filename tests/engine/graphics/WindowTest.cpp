/*
 * Opens a window on SDL's offscreen driver and checks what passes between it and the engine:
 * events, pointer positions, size and pictures. Tell puts an event into SDL's queue and runs a
 * frame, in which the window picks it up and passes it on to its own listeners and to App. The
 * last test holds up the GPU thread to see that frames go on without it, and relies on
 * GpuThread::Do returning after the jobs queued before it.
 */
#include "engine/graphics/Window.h"

#include <SDL2/SDL_events.h>
#include <SDL2/SDL_hints.h>
#include <SDL2/SDL_video.h>

#include <atomic>
#include <thread>

#include "engine/graphics/Camera.h"
#include "engine/graphics/GpuThread.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/Painter.h"
#include "engine/world/App.h"
#include "engine/world/Device.h"
#include "engine/world/Resources.h"
#include "support/TestWorld.h"

namespace engine {
namespace {

struct WindowTest : TestWorld {
  WindowTest() {
    // SDL chooses its driver when video starts, so this must come before the window opens. The
    // override priority also beats an environment variable.
    SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "offscreen", SDL_HINT_OVERRIDE);
    EXPECT_TRUE(Window::Open({.width = 400, .height = 200}));
  }
  void Tell(uint32_t type, uint8_t what = 0) {
    SDL_Event event{};
    event.type = type;
    event.window.event = what;
    SDL_PushEvent(&event);
    Frame();
  }
};

TEST_F(WindowTest, TellsTheApplicationAndWhoeverListens) {
  std::string told;
  App::OnPaused->Add([&](bool paused) { told += paused ? "paused " : "resumed "; });
  App::OnFocused->Add([&](bool focused) { told += focused ? "focused " : "unfocused "; });
  Window::OnEvent->Add([&](const SDL_Event* event) { told += event->type == SDL_KEYDOWN ? "key " : ""; });
  Frame();
  // Drops whatever the opening of the window itself has caused.
  told.clear();
  Tell(SDL_KEYDOWN);
  Tell(SDL_WINDOWEVENT, SDL_WINDOWEVENT_FOCUS_LOST);
  Tell(SDL_WINDOWEVENT, SDL_WINDOWEVENT_MINIMIZED);
  EXPECT_TRUE(world.IsPaused());
  Tell(SDL_WINDOWEVENT, SDL_WINDOWEVENT_RESTORED);
  EXPECT_FALSE(world.IsPaused());
  // Losing focus doesn't pause and being restored doesn't bring focus back: these are told apart.
  EXPECT_EQ(told, "key unfocused paused resumed ");
  EXPECT_FALSE(App::IsQuitting());
  Tell(SDL_WINDOWEVENT, SDL_WINDOWEVENT_CLOSE);
  EXPECT_TRUE(App::IsQuitting());
}

TEST_F(WindowTest, PointsAreMappedToTheResolution) {
  EXPECT_TRUE(Device::HasGraphics());
  EXPECT_EQ(Screen::Size(), Vector2(400, 200));
  // The window counts y from the top, the screen from the bottom: 200 - 50 = 150.
  EXPECT_EQ(Screen::FromWindow({100, 50}), Vector2(100, 150));
  Screen::SetResolution(800, 300);
  // The flipped point (100, 150) is then scaled by 800 / 400 and 300 / 200, which gives (200,
  // 225).
  EXPECT_EQ(Screen::FromWindow({100, 50}), Vector2(200, 225));
  Frame();
  EXPECT_EQ(Screen::Capture().width, 800);
}

using FirstWindowTest = TestWorld;

TEST_F(FirstWindowTest, SuitsTheScreenAndLeavesItItsSleep) {
  SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "offscreen", SDL_HINT_OVERRIDE);
  // Without a given size the window has to choose one that fits the display.
  ASSERT_TRUE(Window::Open({}));
  SDL_Rect screen;
  ASSERT_EQ(SDL_GetDisplayBounds(0, &screen), 0);
  EXPECT_EQ(screen.w, 1024) << "narrower than the usual window";
  EXPECT_LT(Window::Size().x, 1024);
  EXPECT_GT(Window::Size().x, 960);
  EXPECT_TRUE(SDL_IsScreenSaverEnabled());
  Screen::SetSleepTimeout(-1);
  EXPECT_FALSE(SDL_IsScreenSaverEnabled());
}

TEST_F(WindowTest, GameGoesOnWhileThePictureIsMadeReady) {
  Add<Camera>()->GetTransform()->SetPosition({0, 0, -3});
  Frame();
  EXPECT_EQ(Screen::LastCounts().drawCalls, 0);
  Add<MeshRenderer>()->mesh = Resources::Load<Mesh>("Meshes/Sphere");
  GpuThread::Do([] {});  // until then it is busy with the first picture
  Screen::DrawWhenReady();
  // The job holds a reference to this local, so the job must have ended before the test returns;
  // the first Do in the loop below waits for that.
  std::atomic<bool> isHeld = true;
  GpuThread::Add([&isHeld] {
    while (isHeld) std::this_thread::yield();
  });
  for (int i = 0; i < 5; ++i) Frame();
  // Five frames have returned while the GPU thread was stuck, without a picture.
  EXPECT_TRUE(Painter::Current->isLeftOut);
  EXPECT_EQ(Screen::LastCounts().drawCalls, 0);
  isHeld = false;
  for (int i = 0; i < 2; ++i) {  // the picture, and the usual one after it
    GpuThread::Do([] {});
    Frame();
    EXPECT_FALSE(Painter::Current->isLeftOut);
    EXPECT_GT(Screen::LastCounts().drawCalls, 0);
  }
}

}  // namespace
}  // namespace engine

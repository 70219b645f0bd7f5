/*
 * Raises made-up SDL events through the window's own event hook and writes down what the key
 * listener hears, so the way from event to listener is exercised without a real keyboard. The
 * checks read the record with Next, which runs two frames and empties it, so an expectation covers
 * just what came since the last one.
 */
#include "engine/graphics/Window.h"
#include "engine/input/Input.h"
#include "support/TestWorld.h"

// Last, for its macros.
#include <SDL2/SDL_events.h>
#include <SDL2/SDL_syswm.h>

namespace engine {
namespace {

struct KeyboardGrabTest : TestWorld {
  std::string told;
  Listener listener = Input::OnKey->Add([this](Key key, bool isDown) {
    // A release that came because the keyboard was taken is written '~', an ordinary one '-'.
    told += {isDown ? '+' : Input::WasTaken() ? '~' : '-', char(key)};
  });

  static void Tell(uint32_t type, char key) {
    SDL_Event event{};
    event.key = {.type = type, .keysym = {.scancode = SDL_Scancode(SDL_SCANCODE_A + key - 'a'), .sym = key}};
    engine::Window::OnEvent->Raise(&event);
  }
  static void TellFocus(int type, int mode) {
    SDL_SysWMmsg message{.subsystem = SDL_SYSWM_X11};
    message.msg.x11.event.xfocus = {.type = type, .mode = mode};
    SDL_Event event{};
    event.syswm = {.type = SDL_SYSWMEVENT, .msg = &message};
    engine::Window::OnEvent->Raise(&event);
  }
  std::string Next() {
    Frame();
    Frame();
    return std::exchange(told, "");
  }
};

TEST_F(KeyboardGrabTest, KeysStayWithWhoeverHasTheKeyboard) {
  Tell(SDL_KEYDOWN, 'd');
  Tell(SDL_KEYDOWN, 'w');
  TellFocus(FocusOut, NotifyNormal);  // the system tells of that in its own way
  EXPECT_EQ(Next(), "+d+w");
  TellFocus(FocusOut, NotifyGrab);
  EXPECT_EQ(Next(), "~d~w");
  TellFocus(FocusIn, NotifyUngrab);
  // Comes before the next frame, so w is not told as pressed again.
  Tell(SDL_KEYUP, 'w');  // let go meanwhile
  EXPECT_EQ(Next(), "+d") << "he still holds it";
  Tell(SDL_KEYUP, 'd');
  EXPECT_EQ(Next(), "-d");
  TellFocus(FocusOut, NotifyGrab);
  TellFocus(FocusIn, NotifyUngrab);
  EXPECT_EQ(Next(), "");
}

}  // namespace
}  // namespace engine

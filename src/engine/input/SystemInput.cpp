#include <SDL2/SDL.h>

#include "engine/graphics/Screen.h"
#include "engine/graphics/Window.h"
#include "engine/input/Input.h"
#include "engine/input/InputMethod.h"
#include "engine/input/KeyboardGrab.h"
#include "engine/world/Frame.h"

namespace engine {
namespace {

constexpr int kMouse = 0;

// The system's fingers have long numbers; the game's count from 1.
class Fingers {
 public:
  int Number(SDL_FingerID finger) {
    auto free = m_Fingers.end();
    for (auto at = m_Fingers.begin(); at != m_Fingers.end(); ++at) {
      if (*at == finger) return int(at - m_Fingers.begin()) + 1;
      if (!*at && free == m_Fingers.end()) free = at;
    }
    if (free == m_Fingers.end()) free = m_Fingers.emplace(free);
    *free = finger;
    return int(free - m_Fingers.begin()) + 1;
  }
  void Lift(int number) { m_Fingers[size_t(number - 1)].reset(); }

 private:
  std::vector<std::optional<SDL_FingerID>> m_Fingers;
};
PerWorld<Fingers> s_Fingers;

void HearFinger(const SDL_TouchFingerEvent& event) {
  if (event.touchId == SDL_MOUSE_TOUCHID) return;  // phones tell of a mouse twice
  const int number = s_Fingers->Number(event.fingerId);
  const Vector2 place = Screen::FromWindow(Vector2(event.x, event.y) * Window::Size());
  if (event.type == SDL_FINGERDOWN) return Input::Press(number, place);
  Input::MoveTo(number, place);
  if (event.type == SDL_FINGERMOTION) return;
  Input::Release(number);
  s_Fingers->Lift(number);
}

// Some layouts have no Latin letters. There the place counts at which a keyboard has them.
std::optional<Key> LetterAt(SDL_Scancode place) {
  if (place < SDL_SCANCODE_A || place > SDL_SCANCODE_Z) return {};
  return Key('a' + (place - SDL_SCANCODE_A));
}

std::optional<Key> KeyOf(const SDL_Keysym& pressed) {
  switch (const SDL_Keycode code = pressed.sym) {
    case SDLK_AC_BACK:
      return Key::Escape;
    case SDLK_KP_ENTER:
      return Key::Enter;
    case SDLK_HOME:
      return Key::Home;
    case SDLK_END:
      return Key::End;
    case SDLK_LEFT:
      return Key::Left;
    case SDLK_RIGHT:
      return Key::Right;
    case SDLK_UP:
      return Key::Up;
    case SDLK_DOWN:
      return Key::Down;
    case SDLK_LSHIFT:
    case SDLK_RSHIFT:
      return Key::Shift;
    case SDLK_LCTRL:
    case SDLK_RCTRL:
      return Key::Control;
    default:
      return code > 0 && code < 128 ? std::optional(Key(code)) : LetterAt(pressed.scancode);
  }
}

PerWorld<InputMethod> s_Method;

// The layout may change while a key is held: it lets go of what it pressed.
class Keyboard {
 public:
  void Hear(const SDL_KeyboardEvent& event) {
    const SDL_Scancode place = event.keysym.scancode;
    m_IsShortcut = event.type == SDL_KEYDOWN && IsShortcut(event.keysym);
    FollowControl(event.keysym);
    auto held = m_Held.find(place);
    const std::optional<Key> key = held != m_Held.end() ? held->second : KeyOf(event.keysym);
    if (!key) return;
    if (event.type == SDL_KEYDOWN) {
      if (*key != Key::Shift && *key != Key::Control) s_Method->Finish();
      if (place != SDL_SCANCODE_UNKNOWN) m_Held.emplace(place, *key);
      return Input::PressKey(*key);
    }
    m_Held.erase(place);
    Input::ReleaseKey(*key);
  }

  // Layouts without Latin letters type one even then.
  bool Types() const { return !m_IsShortcut; }

  // What he still holds when he has it back counts again, so that no hero stands still after a key for the volume.
  void HearGrab(bool isTaken) {
    if (isTaken)
      for (const auto& [place, key] : m_Held) Input::TakeKey(key);
    m_IsBack = !isTaken;
  }
  // By then the system has told what he has let go meanwhile.
  void TakeUp() {
    m_IsShortcut = false;
    if (std::exchange(m_IsBack, false))
      for (const auto& [place, key] : m_Held) Input::PressKey(key);
  }

 private:
  // Beside Alt, Control is how some systems tell of AltGr.
  static bool IsShortcut(const SDL_Keysym& pressed) {
    const bool isModifier = pressed.scancode >= SDL_SCANCODE_LCTRL && pressed.scancode <= SDL_SCANCODE_RGUI;
    return (pressed.mod & KMOD_CTRL) && !(pressed.mod & (KMOD_ALT | KMOD_MODE)) && !isModifier;
  }

  // An input method may have kept it to itself that this one went down or up.
  void FollowControl(const SDL_Keysym& beside) {
    constexpr SDL_Scancode kLeft = SDL_SCANCODE_LCTRL, kRight = SDL_SCANCODE_RCTRL;
    const bool isHeld = beside.mod & KMOD_CTRL, wasHeld = m_Held.contains(kLeft) || m_Held.contains(kRight);
    if (isHeld == wasHeld || beside.scancode == kLeft || beside.scancode == kRight) return;
    if (isHeld) return m_Held.emplace(kLeft, Key::Control), Input::PressKey(Key::Control);
    m_Held.erase(kLeft), m_Held.erase(kRight);
    Input::ReleaseKey(Key::Control);
  }

  std::map<SDL_Scancode, Key> m_Held;
  bool m_IsBack = false;
  bool m_IsShortcut = false;  // the last that went down in this frame, beside Control
};
PerWorld<Keyboard> s_Keyboard;

bool EndsComposing(const SDL_Event& event) {
  return event.type == SDL_FINGERDOWN || event.type == SDL_MOUSEBUTTONDOWN ||
         (event.type == SDL_WINDOWEVENT && event.window.event == SDL_WINDOWEVENT_FOCUS_LOST);
}

void Hear(const SDL_Event* event) {
  auto place = [](int x, int y) { return Screen::FromWindow({float(x), float(y)}); };
  if (EndsComposing(*event)) s_Method->Finish();
  switch (event->type) {
    case SDL_FINGERDOWN:
    case SDL_FINGERMOTION:
    case SDL_FINGERUP:
      return HearFinger(event->tfinger);
    case SDL_MOUSEMOTION:
      if (event->motion.which != SDL_TOUCH_MOUSEID) Input::MoveTo(kMouse, place(event->motion.x, event->motion.y));
      return;
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
      if (event->button.which == SDL_TOUCH_MOUSEID) return;
      if (event->button.button == SDL_BUTTON_RIGHT)
        return (event->type == SDL_MOUSEBUTTONDOWN ? Input::PressKey : Input::ReleaseKey)(Key::RightMouse);
      if (event->button.button != SDL_BUTTON_LEFT) return;
      if (event->type == SDL_MOUSEBUTTONDOWN)
        Input::Press(kMouse, place(event->button.x, event->button.y));
      else
        Input::Release(kMouse);
      return;
    case SDL_MOUSEWHEEL:
      return Input::Turn({event->wheel.preciseX, event->wheel.preciseY});
    case SDL_TEXTINPUT:
      if (s_Keyboard->Types()) s_Method->Type(event->text.text);
      return;
    case SDL_TEXTEDITING:
      return s_Method->Compose(event->edit.text);
    case SDL_TEXTEDITING_EXT:
      s_Method->Compose(event->editExt.text);
      return SDL_free(event->editExt.text);
    case SDL_KEYDOWN:
    case SDL_KEYUP:
      return s_Keyboard->Hear(event->key);
    case SDL_SYSWMEVENT:
      if (const std::optional<bool> isTaken = KeyboardGrabOf(*event)) s_Keyboard->HearGrab(*isTaken);
  }
}

// On a phone this shows and hides the keyboard. Another one is always there, for whoever waits to be typed into, too.
void FollowTyping() {
  if (!Window::IsOpen()) return;
  const bool isWanted = Input::IsTyping() || (Input::OnTyped->HasListeners() && !SDL_HasScreenKeyboardSupport());
  if (isWanted != bool(SDL_IsTextInputActive())) (isWanted ? SDL_StartTextInput : SDL_StopTextInput)();
  if (!Window::IsHidden()) isWanted ? s_Method->Follow() : s_Method->Leave();
}

const EngineLayer s_System([] {
  Window::OnEvent->Add(&Hear);
  Frame::OnSystem->Add([] { s_Method->PressForwardedKeys(); });
  Frame::OnInput->Add(&FollowTyping);
  Frame::OnInput->Add([] { s_Keyboard->TakeUp(); });
});

}  // namespace
}  // namespace engine

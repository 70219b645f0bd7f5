#include "engine/input/InputMethod.h"

#include <SDL2/SDL.h>

#include "engine/graphics/Screen.h"
#include "engine/input/KeyboardGrab.h"
#include "engine/world/Clock.h"

namespace engine {
namespace {

// A method may keep it to itself that Control went down or up. SDL asks it about each key by what it knows itself.
int TellOfControl(void* /*data*/, SDL_Event* event) {
  const std::optional<bool> isHeld = HasControl(*event);
  const SDL_Keymod known = SDL_GetModState();
  if (isHeld && *isHeld != bool(known & KMOD_CTRL))  // else it may be the right one, as SDL knows
    SDL_SetModState(SDL_Keymod(*isHeld ? known | KMOD_LCTRL : known & ~KMOD_CTRL));
  return 0;
}

}  // namespace

InputMethod::~InputMethod() {
  if (m_IsWatching) SDL_DelEventWatch(&TellOfControl, nullptr);
}

void InputMethod::Compose(const Text& letters) {
  m_GoesOn = false;
  if (letters == m_Composed) return;
  if (!letters.IsEmpty()) m_Finished = {};
  m_Composed = letters;
  Input::Compose(letters);
}

// SDL tells of what is long in several pieces, each as long as it can be without a half letter.
void InputMethod::Type(const Text& letters) {
  constexpr int kLongPiece = SDL_TEXTINPUTEVENT_TEXT_SIZE - 4;
  const bool isLong = letters.Size() >= kLongPiece;
  if (!std::exchange(m_GoesOn, isLong)) {
    PressUntilTyped();
    if (m_Waiting.empty())
      ++m_Ahead;
    else
      TakeTyped();
  }
  constexpr double kLatest = 0.5;  // s
  const bool isLate = (letters == m_Finished || (isLong && m_Finished.StartsWith(letters))) &&
                      (m_HasLeft || Clock::Real() - m_FinishedAt < kLatest);
  if (isLate) return m_Finished = m_Finished.View().substr(letters.View().size()), void();
  m_Composed = {};
  Input::Type(letters);
}

void InputMethod::Finish() {
  if (m_Composed.IsEmpty()) return;
  Input::Type(m_Composed);
  Forget();
}

void InputMethod::Forget() {
  m_Finished = std::exchange(m_Composed, {});
  m_FinishedAt = Clock::Real();
  m_IsOutdated = true;
}

void InputMethod::PressForwardedKeys() {
  constexpr double kLongest = 0.2;  // s
  if (m_Forwarded.IsOpen()) {       // he may write to somebody else by now
    SDL_PumpEvents();
    if (!SDL_GetKeyboardFocus()) m_Forwarded.Close();
  }
  m_GoesOn = false;
  PressUntilTyped();
  m_Ahead = 0;
  if (!m_Waiting.empty() && Clock::Real() - m_TypedAt > kLongest) TakeTyped();
}

void InputMethod::TakeTyped() {
  m_Waiting.pop_front();
  m_TypedAt = Clock::Real();
}

// The system tells of what was typed sooner or later than of them, and after a long frame of all at once.
void InputMethod::PressUntilTyped() {
  for (std::optional<ForwardedKey>& forwarded : m_Forwarded.Take()) {
    if (!forwarded && m_Ahead > 0) {
      --m_Ahead;
      continue;
    }
    if (m_Waiting.empty()) m_TypedAt = Clock::Real();
    m_Waiting.push_back(std::move(forwarded));
  }
  for (; !m_Waiting.empty() && m_Waiting.front(); m_Waiting.pop_front()) Press(*m_Waiting.front());
}

void InputMethod::Press(const ForwardedKey& forwarded) {
  if (forwarded.isWithControl) Input::PressKey(Key::Control);
  if (forwarded.key) Input::PressKey(*forwarded.key), Input::ReleaseKey(*forwarded.key);
  if (forwarded.isWithControl) Input::ReleaseKey(Key::Control);
  if (forwarded.typed.IsEmpty()) return;
  Input::Type(forwarded.typed);
  if (!m_Composed.IsEmpty()) Input::Compose(m_Composed);  // begun since
}

void InputMethod::Follow() {
  if (!std::exchange(m_IsWatching, true)) SDL_AddEventWatch(&TellOfControl, nullptr);
  // A line that closes by itself has kept what it showed.
  if (m_Typist && m_Typist != Input::Typist() && !m_Composed.IsEmpty()) Forget();
  m_Typist = Input::Typist();
  if (!SDL_GetKeyboardFocus()) return Leave();
  if (std::exchange(m_HasLeft, false)) m_FinishedAt = Clock::Real();  // its word comes only now
  m_Forwarded.Listen();
  TellOfCaret();
  if (!std::exchange(m_IsOutdated, false) || !m_Composed.IsEmpty()) return;
  if (SDL_HasScreenKeyboardSupport()) return SDL_ClearComposition();  // its keyboard stays
  SDL_StopTextInput();
  SDL_StartTextInput();
}

void InputMethod::Leave() {
  if (!m_Composed.IsEmpty()) Forget();
  m_HasLeft = true;
  m_Forwarded.Close();
}

void InputMethod::TellOfCaret() {
  if (m_Caret == Input::Caret()) return;
  m_Caret = Input::Caret();
  const Vector2 corner = Screen::ToWindow({m_Caret.x, m_Caret.Max().y});
  const Vector2 size = Screen::ToWindow({m_Caret.Max().x, m_Caret.y}) - corner;
  const SDL_Rect place{int(corner.x), int(corner.y), int(size.x) + 1, int(size.y)};
  SDL_SetTextInputRect(&place);
}

}  // namespace engine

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
  if (isHeld) SDL_SetModState(SDL_Keymod((SDL_GetModState() & ~KMOD_CTRL) | (*isHeld ? KMOD_LCTRL : 0)));
  return 0;
}

}  // namespace

InputMethod::~InputMethod() {
  if (m_IsWatching) SDL_DelEventWatch(&TellOfControl, nullptr);
}

void InputMethod::Compose(const Text& letters) {
  if (letters == m_Composed) return;
  if (!letters.IsEmpty()) m_Finished = {};
  m_Composed = letters;
  Input::Compose(letters);
}

void InputMethod::Type(const Text& letters) {
  constexpr double kLatest = 0.5;  // s
  const bool isLate = letters == m_Finished && Clock::Real() - m_FinishedAt < kLatest;
  if (isLate) return m_Finished = {}, void();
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

void InputMethod::Follow() {
  if (!std::exchange(m_IsWatching, true)) SDL_AddEventWatch(&TellOfControl, nullptr);
  // A line that closes by itself has kept what it showed.
  if (m_Typist && m_Typist != Input::Typist() && !m_Composed.IsEmpty()) Forget();
  m_Typist = Input::Typist();
  if (!SDL_GetKeyboardFocus()) return Leave();
  TellOfCaret();
  if (!std::exchange(m_IsOutdated, false) || !m_Composed.IsEmpty()) return;
  if (SDL_HasScreenKeyboardSupport()) return SDL_ClearComposition();  // its keyboard stays
  SDL_StopTextInput();
  SDL_StartTextInput();
}

void InputMethod::Leave() { m_Composed = {}; }

void InputMethod::TellOfCaret() {
  if (m_Caret == Input::Caret()) return;
  m_Caret = Input::Caret();
  const Vector2 corner = Screen::ToWindow({m_Caret.x, m_Caret.Max().y});
  const Vector2 size = Screen::ToWindow({m_Caret.Max().x, m_Caret.y}) - corner;
  const SDL_Rect place{int(corner.x), int(corner.y), int(size.x) + 1, int(size.y)};
  SDL_SetTextInputRect(&place);
}

}  // namespace engine

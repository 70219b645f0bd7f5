/*
 * Turns calls such as Press or Type into one steady picture per frame. The calls only append an
 * Act to waiting; when Frame::OnInput is raised, Begin swaps that list into present and applies it
 * to touches, keys and the primary pointer, and Tell then raises the events in the same order.
 * Begin has to come first, since it marks acts as vain or repeated and Tell goes by these marks.
 */
#include "engine/input/Input.h"

#include "engine/graphics/Screen.h"
#include "engine/input/TouchScreen.h"
#include "engine/world/App.h"
#include "engine/world/Frame.h"

namespace engine {
namespace {

struct Act {
  // Kinds are compared by order: up to Cancel they are a pointer's, from there up to KeyUp a
  // key's. A new kind has to go where these tests still hold.
  enum Kind { Press, Move, Release, Cancel, KeyDown, KeyUp, Turn, Type, Compose };  // the first four as in PointerEvent
  Kind kind;
  int pointer = 0;
  Vector2 position = {};
  Key key = {};
  Text text = {};
  bool isPrimary = false;
  bool isVain = false;   // what it lets go was not held
  bool isAgain = false;  // a key that is held
  bool isTaken = false;  // he hasn't let go of it himself
};

struct State {
  std::vector<Act> waiting, present;
  std::vector<Touch> touches;
  std::vector<Key> keys;  // held
  Input::Pointer primary;
  bool wentBack = false;
  bool hasKeys = false;
  bool wasTaken = false;
  Ref<Tracked> typist;
  Rect caret;

  // A touch with isUp counts as gone, so its id is free again: Press, Release and Press of one
  // pointer within a frame make two touches with the same id.
  Touch* Find(int id) {
    for (Touch& touch : touches)
      if (touch.id == id && touch.phase != TouchPhase::Ended && touch.phase != TouchPhase::Canceled && !touch.isUp)
        return &touch;
    return nullptr;
  }

  void Begin() {
    // What ended has been seen for a frame and goes now, before isUp becomes Ended below; the
    // other way round that end would be erased unseen.
    std::erase_if(touches, [](const Touch& touch) { return touch.phase >= TouchPhase::Ended; });
    for (Touch& touch : touches) {
      touch.phase = touch.isUp ? TouchPhase::Ended : TouchPhase::Stationary;
      touch.isUp = false;
    }
    wentBack = false;
    present.clear();
    std::swap(present, waiting);
    for (Act& act : present) {
      if (act.kind <= Act::Cancel)
        TakePointer(act);
      else if (act.kind <= Act::KeyUp)
        TakeKey(act);
    }

    // Only the position outlives the frame. The flags are gathered with |= because two primary
    // touches can be here at once: one that ended and the one that came down after it, which gives
    // both wentUp and wentDown.
    primary = {primary.position};
    for (const Touch& touch : touches)
      if (touch.isPrimary) {
        primary.position = touch.position;
        primary.wentDown |= touch.phase == TouchPhase::Began;
        primary.isDown |= touch.phase < TouchPhase::Ended;
        primary.wentUp |= touch.phase >= TouchPhase::Ended;
      }
  }

  void TakePointer(Act& act) {
    Touch* touch = Find(act.pointer);
    if (act.kind == Act::Press && !touch) {
      bool isPrimary = std::none_of(touches.begin(), touches.end(), [](const Touch& other) {
        return other.isPrimary && other.phase < TouchPhase::Ended && !other.isUp;
      });
      touch = &touches.emplace_back(Touch{act.pointer, TouchPhase::Began, act.position, isPrimary, false});
    } else if (!touch) {
      if (act.kind == Act::Move) primary.position = act.position;  // the mouse goes about
      // Tell skips vain acts, so a mouse without a button held moves the primary position but
      // raises no OnPointer.
      act.isVain = true;
      return;
    } else if (act.kind == Act::Press) {
      // A second Press of a pointer that is down counts as a Move, so listeners don't hear two
      // Downs without an end between them.
      act.kind = Act::Move;
    }
    act.isPrimary = touch->isPrimary;
    // Release and Cancel are queued without a position and get the touch's last one here.
    if (act.kind <= Act::Move)
      touch->position = act.position;
    else
      act.position = touch->position;
    if (act.kind == Act::Move && touch->phase == TouchPhase::Stationary) touch->phase = TouchPhase::Moved;
    if (act.kind == Act::Cancel) touch->phase = TouchPhase::Canceled;
    if (act.kind == Act::Release) {
      // A tap within one frame stays Began for now, and Begin makes it Ended in the next, so
      // whoever polls sees both. The events are still told together in this frame.
      if (touch->phase == TouchPhase::Began)
        touch->isUp = true;
      else
        touch->phase = TouchPhase::Ended;
    }
  }

  void TakeKey(Act& act) {
    auto held = std::find(keys.begin(), keys.end(), act.key);
    if (act.kind == Act::KeyUp) {
      act.isVain = held == keys.end();
      if (!act.isVain) keys.erase(held);
      return;
    }
    act.isAgain = held != keys.end();
    if (act.isAgain) return;
    keys.push_back(act.key);
    // The key is held and told all the same; only wentBack and hasKeys stay as they were while
    // somebody types.
    if (typist) return;  // perhaps on the screen
    if (act.key == Key::Escape)
      wentBack = true;  // phones have that one
    else
      hasKeys |= act.key != Key::RightMouse;
  }

  // Handlers may press or type meanwhile: that grows waiting, not present, so the loop stays valid
  // and they hear of it a frame later.
  void Tell() {
    for (const Act& act : present) {
      if (act.isVain) continue;
      // Set before each event, so WasTaken speaks of the act that is being told and has a meaning
      // only inside its handler.
      wasTaken = act.isTaken;
      if (act.kind <= Act::Cancel)
        Input::OnPointer->RaiseGuarded({PointerEvent::Kind(act.kind), act.pointer, act.position, act.isPrimary});
      else if (act.isAgain)
        Input::OnKeyAgain->RaiseGuarded(act.key);
      else if (act.kind <= Act::KeyUp)
        Input::OnKey->RaiseGuarded(act.key, act.kind == Act::KeyDown);
      else if (act.kind == Act::Turn)
        Input::OnWheel->RaiseGuarded(act.position);
      else
        (act.kind == Act::Type ? Input::OnTyped : Input::OnComposed)->RaiseGuarded(act.text);
    }
  }
};
PerWorld<State> s_State;

const EngineLayer s_Layer([] {
  Frame::OnInput->Add([] {
    s_State->Begin();
    s_State->Tell();
  });
  App::OnPaused->Add([](bool isPaused) {
    if (isPaused) Input::LetGo();
  });
  App::OnFocused->Add([](bool isFocused) {
    if (!isFocused) Input::LetGo();
  });
});

}  // namespace

std::span<const Touch> Input::Touches() { return s_State->touches; }
const Input::Pointer& Input::Primary() { return s_State->primary; }
bool Input::WasTaken() { return s_State->wasTaken; }
bool Input::WentBack() { return s_State->wentBack; }
bool Input::HasKeys() { return !*TouchScreen::IsPresent || s_State->hasKeys; }
// A fiftieth of the shorter side: 21.6 pixels on a screen of 1920 by 1080.
float Input::TapReach() { return float(std::min(Screen::Width(), Screen::Height())) / 50; }

void Input::Press(int pointer, Vector2 position) { s_State->waiting.push_back({Act::Press, pointer, position}); }
void Input::MoveTo(int pointer, Vector2 position) { s_State->waiting.push_back({Act::Move, pointer, position}); }
void Input::Release(int pointer) { s_State->waiting.push_back({Act::Release, pointer}); }
void Input::Cancel(int pointer) { s_State->waiting.push_back({Act::Cancel, pointer}); }
void Input::PressKey(Key key) { s_State->waiting.push_back({.kind = Act::KeyDown, .key = key}); }
void Input::ReleaseKey(Key key) { s_State->waiting.push_back({.kind = Act::KeyUp, .key = key}); }
void Input::TakeKey(Key key) { s_State->waiting.push_back({.kind = Act::KeyUp, .key = key, .isTaken = true}); }
void Input::Turn(Vector2 notches) { s_State->waiting.push_back({.kind = Act::Turn, .position = notches}); }
void Input::Type(const Text& text) { s_State->waiting.push_back({.kind = Act::Type, .text = text}); }
void Input::Compose(const Text& text) { s_State->waiting.push_back({.kind = Act::Compose, .text = text}); }

// Changes no state itself but queues an end for all that is down, so listeners hear of it in the
// next frame. An end too many does no harm: the second KeyUp of a key finds it no longer held and
// is vain.
void Input::LetGo() {
  State& state = *s_State;
  for (const Touch& touch : state.touches) Cancel(touch.id);
  for (Key key : state.keys) ReleaseKey(key);
  // Presses still waiting aren't in touches or keys yet and need their own ends. The loop appends
  // to the list it walks: hence the count taken beforehand, and the copy of the act, as push_back
  // may move the elements.
  for (size_t i = 0, count = state.waiting.size(); i < count; ++i) {
    const Act act = state.waiting[i];
    if (act.kind == Act::Press) Cancel(act.pointer);
    if (act.kind == Act::KeyDown) ReleaseKey(act.key);
  }
  for (Act& act : state.waiting) act.isTaken |= act.kind == Act::KeyUp;  // the system may have let them go already
}

void Input::BeginTyping(Tracked* field) { s_State->typist = field; }
void Input::EndTyping(Tracked* field) {
  // A field that ends late must not take the keys from the one that began after it.
  if (s_State->typist == field) s_State->typist = nullptr;
}
bool Input::IsTyping() { return bool(s_State->typist); }
const Ref<Tracked>& Input::Typist() { return s_State->typist; }

const Rect& Input::Caret() { return s_State->caret; }
void Input::SetCaret(Rect pixels) { s_State->caret = pixels; }

}  // namespace engine

#pragma once

#include <span>

#include "engine/base/Event.h"
#include "engine/base/PerWorld.h"
#include "engine/base/Rect.h"
#include "engine/base/Text.h"
#include "engine/base/Vector2.h"

namespace engine {

enum class TouchPhase { Began, Moved, Stationary, Ended, Canceled };

// A finger, or the mouse while its button is held. The first one down is the primary pointer until it is lifted.
struct Touch {
  int id;
  TouchPhase phase;
  Vector2 position;  // in pixels from the lower left
  bool isPrimary;
  bool isUp;  // lifted in the frame in which it began: that is Ended in the next
};

struct PointerEvent {
  enum Kind { Down, Move, Up, Cancel };
  Kind kind;
  int id;
  Vector2 position;
  bool isPrimary;
};

// Letters and digits are their own numbers: Key('w').
enum class Key {
  Backspace = 8,
  Tab = 9,
  Enter = 13,
  Escape = 27,
  Space = 32,
  Delete = 127,
  Home = 256,
  End,
  Left,
  Right,
  Up,
  Down,
  Shift,
  Control,
  RightMouse,  // a button that only goes down and up, too
};

// What fingers, mouse and keyboard do. It changes at the start of a frame and stays the same until the next, in physics
// steps too.
class Input {
 public:
  static std::span<const Touch> Touches();

  struct Pointer {
    Vector2 position;  // the last one, when nothing is down
    bool wentDown = false, isDown = false, wentUp = false;
  };
  static const Pointer& Primary();

  static bool WentBack();  // the back key, or Escape, went down in this frame; not while somebody types

  static bool HasKeys();    // a keyboard: beside a touch screen only once it is used
  static float TapReach();  // so many pixels a tap may roll: 1.3 mm on a phone

  // All that happened since the last frame, in order: a tap within one frame is a Down and an Up.
  static inline PerWorld<Event<PointerEvent>> OnPointer;
  static inline PerWorld<Event<Vector2>> OnWheel;  // in notches; up and right are positive
  static inline PerWorld<Event<Key, bool>> OnKey;  // down or up
  static bool WasTaken();  // while that tells of a key: it went up without him, as when he leaves the window
  static inline PerWorld<Event<Key>> OnKeyAgain;  // held, as often as the system repeats it for whoever types
  static inline PerWorld<Event<Text>> OnTyped;
  // All that an input method is putting together, which isn't typed yet. What is typed takes its place.
  static inline PerWorld<Event<Text>> OnComposed;

  // Heard in the next frame, be it from the system, a test or a client that plays itself.
  static void Press(int pointer, Vector2 position);
  static void MoveTo(int pointer, Vector2 position);
  static void Release(int pointer);
  static void Cancel(int pointer);
  static void PressKey(Key key);
  static void ReleaseKey(Key key);
  static void TakeKey(Key key);  // goes up without him
  static void Turn(Vector2 notches);
  static void Type(const Text& text);
  static void Compose(const Text& text);
  static void LetGo();  // of everything: who left the window is not heard any more

  // Keys belong to whoever types, while that lives.
  static void BeginTyping(Tracked* field);
  static void EndTyping(Tracked* field);
  static bool IsTyping();
  static const Ref<Tracked>& Typist();

  // In pixels, where the next letter goes: beside it an input method offers what he may mean.
  static const Rect& Caret();
  static void SetCaret(Rect pixels);
};

}  // namespace engine

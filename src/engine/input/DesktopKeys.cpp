/*
 * Turns key events into presses of virtual buttons and pushes of virtual sticks, which are
 * registered by name. The layer passes each key to Hear, which looks it up in both tables. An
 * entry's index picks its control, so m_Buttons and m_Sticks must run parallel to kButtons and
 * kSticks.
 */
#include "engine/input/Input.h"
#include "engine/input/VirtualInput.h"
#include "engine/world/Frame.h"

namespace engine {
namespace {

struct ButtonKey {
  const char* button;
  Key key;
};
constexpr ButtonKey kButtons[] = {{"jump", Key::Space}, {"hit", Key('j')},   {"lift", Key('k')},
                                  {"dive", Key('l')},   {"tap", Key::Space}, {"tap", Key::Enter}};

// The keys at the ends of a stick's axes.
struct StickKeys {
  Key left, right, down, up;
};
constexpr StickKeys kSticks[] = {{Key('a'), Key('d'), Key('s'), Key('w')}, {Key::Left, Key::Right, Key::Down, Key::Up}};

// On a desktop the keyboard stands for the buttons of the screen and the stick that moves.
class DesktopKeys {
 public:
  DesktopKeys() {
    for (size_t i = 0; i < std::size(kButtons); ++i) Enter(m_Buttons[i], kButtons[i].button);
    for (Stick& stick : m_Sticks) {
      Enter(stick.horizontal, "horizontal");
      Enter(stick.vertical, "vertical");
    }
  }

  void Hear(Key key, bool isDown) {
    // Releases still pass, or a key held down when typing began would stay pressed.
    if (isDown && Input::IsTyping()) return;
    // Goes through the whole table, since one key may stand for several buttons: Space is both
    // jump and tap.
    for (size_t i = 0; i < std::size(kButtons); ++i)
      if (kButtons[i].key == key) isDown ? m_Buttons[i].Press() : m_Buttons[i].Release();
    for (size_t i = 0; i < std::size(kSticks); ++i) {
      const Key ends[] = {kSticks[i].left, kSticks[i].right, kSticks[i].down, kSticks[i].up};
      for (int end = 0; end < 4; ++end)
        if (ends[end] == key) m_Sticks[i].Push(end, isDown);
    }
  }

 private:
  struct Stick {
    VirtualAxis horizontal, vertical;
    bool isHeld[4] = {};

    void Push(int end, bool isDown) {
      isHeld[end] = isDown;
      // Opposite keys cancel out, and a diagonal is no longer than a straight push: right and up
      // give (1, 1), shortened to about (0.71, 0.71).
      Vector2 push = Normalized(Vector2(float(isHeld[1] - isHeld[0]), float(isHeld[3] - isHeld[2])));
      horizontal.Value = push.x;
      vertical.Value = push.y;
    }
  };

  template <class T>
  static void Enter(T& control, const char* name) {
    control.Name = name;
    VirtualInput::Register(&control);
  }

  VirtualButton m_Buttons[std::size(kButtons)];
  Stick m_Sticks[std::size(kSticks)];
};
PerWorld<DesktopKeys> s_Keys;  // made by the first key

const EngineLayer s_Layer([] { Input::OnKey->Add([](Key key, bool isDown) { s_Keys->Hear(key, isDown); }); });

}  // namespace
}  // namespace engine

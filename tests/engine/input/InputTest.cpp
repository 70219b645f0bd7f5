/*
 * Feeds touches, keys, typed text and system events into the input code and checks what one frame
 * makes of them. What is pressed or released waits until the next Frame, which then tells the
 * listeners and settles the phases and the "went down" and "went up" answers; these last for that
 * frame, so the tests run one between steps. Hear raises SDL events at the window's listeners,
 * from where they reach the same state. On top of it, VirtualInput answers for named buttons and
 * axes, and an open ScreenKeyboard takes keys for its line before the game sees them.
 */
#include "engine/input/Input.h"

#include <SDL2/SDL_events.h>

#include "engine/graphics/Screen.h"
#include "engine/graphics/Window.h"
#include "engine/input/Haptics.h"
#include "engine/input/Joystick.h"
#include "engine/input/ScreenKeyboard.h"
#include "engine/input/TouchScreen.h"
#include "engine/world/App.h"
#include "engine/world/Clipboard.h"
#include "engine/world/Clock.h"
#include "support/TestWorld.h"

namespace engine {
namespace {

class InputTest : public TestWorld {
 public:
  // "0 began, 1 moved" and the events of the frame.
  std::string Next() {
    // Cleared before the frame, since the listener fills it while the frame runs.
    events.clear();
    Frame();
    std::string text;
    for (const Touch& touch : Input::Touches()) {
      // Indexed by the phase, so the order must match that of the enum.
      constexpr const char* kPhases[] = {"began", "moved", "still", "ended", "canceled"};
      text += (text.empty() ? "" : ", ") + std::to_string(touch.id) + " " + kPhases[int(touch.phase)];
    }
    return text + (events.empty() ? "" : ":" + events);
  }

  // Declared before the listener, which writes into it: members go in reverse order, so the
  // listener is gone first.
  std::string events;
  Listener listener = Input::OnPointer->Add([this](const PointerEvent& event) {
    constexpr const char* kKinds[] = {" down", " move", " up", " cancel"};
    events += kKinds[event.kind] + std::to_string(event.id) + (event.isPrimary ? "!" : "");
  });
};

TEST_F(InputTest, EveryTouchHasOnePhaseInAFrame) {
  Input::Press(0, {10, 20});
  Input::MoveTo(0, {11, 20});
  // Two events but one phase: a touch that began in this frame stays "began" though it has moved,
  // and its position is the latest.
  EXPECT_EQ(Next(), "0 began: down0! move0!");
  EXPECT_TRUE(Input::Primary().wentDown);
  EXPECT_EQ(Input::Primary().position, Vector2(11, 20));
  EXPECT_EQ(Next(), "0 still");
  EXPECT_TRUE(Input::Primary().isDown);
  EXPECT_FALSE(Input::Primary().wentDown);
  Input::MoveTo(0, {12, 20});
  Input::Press(1, {50, 50});
  EXPECT_EQ(Next(), "0 moved, 1 began: move0! down1");
  Input::Release(0);
  // Nobody has pressed 7, so nothing comes of it.
  Input::Release(7);
  EXPECT_EQ(Next(), "0 ended, 1 still: up0!");
  EXPECT_TRUE(Input::Primary().wentUp);
  Input::Press(0, {10, 20});
  Input::Cancel(1);
  // The ended touch 0 is gone, and the new one with the same id is listed behind 1.
  EXPECT_EQ(Next(), "1 canceled, 0 began: down0! cancel1");
}

TEST_F(InputTest, ATapWithinOneFrameCounts) {
  Input::Press(0, {1, 1});
  Input::Release(0);
  Input::Press(0, {2, 2});
  // Both presses keep an entry of their own despite sharing an id. The first has already been
  // released, but shows its end in the next frame, so that no phase is skipped.
  EXPECT_EQ(Next(), "0 began, 0 began: down0! up0! down0!");
  EXPECT_EQ(Next(), "0 ended, 0 still");
  Input::Release(0);
  EXPECT_EQ(Next(), "0 ended: up0!");
  EXPECT_EQ(Next(), "");
}

TEST_F(InputTest, LeavingTheWindowLetsEverythingGo) {
  Input::Press(3, {1, 1});
  Input::PressKey(Key::Space);
  Frame();
  EXPECT_TRUE(VirtualInput::IsPressed("jump"));
  Input::Press(4, {1, 1});
  App::OnFocused->Raise(false);
  // Touch 4 was still waiting when the focus went. Its press is told first all the same, so a
  // listener never hears of a cancel without a press.
  EXPECT_EQ(Next(), "3 canceled, 4 canceled: down4 cancel3! cancel4");
  EXPECT_FALSE(VirtualInput::IsPressed("jump"));

  std::string keys;
  // A key that goes up because the window was left is marked as taken, so that it need not count
  // as a real release.
  Listener told = Input::OnKey->Add([&](Key, bool isDown) {
    keys += isDown ? "down " : Input::WasTaken() ? "taken " : "up ";
  });
  auto press = [&](bool letsGo, bool leaves) {
    Input::PressKey(Key('j'));
    Frame();
    if (letsGo) Input::ReleaseKey(Key('j'));
    if (leaves) App::OnFocused->Raise(false);
    Frame();
    // Hands back what was told and empties it for the next call.
    return std::exchange(keys, "");
  };
  EXPECT_EQ(press(true, false), "down up ");
  EXPECT_EQ(press(false, true), "down taken ");
  EXPECT_EQ(press(true, true), "down taken ") << "the system lets go of keys before it tells that he leaves";
  EXPECT_EQ(press(true, false), "down up ");
}

TEST_F(InputTest, TwoThumbs) {
  Joystick* stick = Add<Joystick>();
  stick->GetTransform()->SetPosition({200, 200, 0});
  stick->GetTransform()->SetLocalScale(Vector3(0.5f));
  Joystick* aim = NewObject("Aim")->AddComponent<Joystick>();
  // The names are changed while it is disabled, so that it starts again under its own axis and
  // button and not those of the first stick.
  aim->SetEnabled(false);
  aim->horizontalAxis = "aim_horizontal";
  aim->button = "aim";
  aim->SetEnabled(true);
  VirtualButton hit("hit"), other("hit");
  VirtualInput::Register(&hit);
  VirtualInput::Register(&other);

  // As the places under the fingers hear it.
  Listener places = Input::OnPointer->Add([&](const PointerEvent& event) {
    PointerData data{event.id, event.isPrimary, event.position};
    bool isStick = event.id == 0;
    // Finger 0 belongs to the stick, others to the button. The casts are there because both
    // branches of the conditional must be void.
    if (event.kind == PointerEvent::Down) isStick ? stick->OnPointerDown(&data) : void(hit.Press());
    if (event.kind == PointerEvent::Move && isStick) stick->OnDrag(&data);
    if (event.kind == PointerEvent::Up) isStick ? stick->OnPointerUp(&data) : void(hit.Release());
  });
  Input::Press(0, {200, 200});
  // The finger is 30 right and 40 up from the centre, a distance of 50, so a full push points to
  // (0.6, 0.8).
  Input::MoveTo(0, {230, 240});
  Frame();
  EXPECT_EQ(stick->Push(), Vector2(0.6f, 0.8f));
  Input::Press(1, {900, 100});
  Input::Release(1);
  Input::MoveTo(0, {900, 200});
  Frame();
  EXPECT_TRUE(VirtualInput::WentDown("hit"));
  EXPECT_TRUE(VirtualInput::WentUp("hit"));
  // Pressed and released within one frame, it still counts as pressed for that frame, so a short
  // tap isn't lost. A second button of the same name doesn't hide it.
  EXPECT_TRUE(VirtualInput::IsPressed("hit"));
  EXPECT_EQ(VirtualInput::Axis("horizontal"), 1);
  Frame();
  EXPECT_FALSE(VirtualInput::WentDown("hit") || VirtualInput::WentUp("hit") || VirtualInput::IsPressed("hit"));
  // The finger hasn't moved in this frame, but still holds the stick.
  EXPECT_EQ(VirtualInput::Axis("horizontal"), 1);

  PointerData second{5, false, {-100, 0}};
  aim->OnPointerDown(&second);
  stick->OnPointerDown(&second);
  EXPECT_TRUE(VirtualInput::IsPressed("aim"));
  EXPECT_EQ(VirtualInput::Axis("aim_horizontal"), -1);
  EXPECT_EQ(VirtualInput::Axis("horizontal"), 1) << "it belongs to the first thumb";

  // The stick lets go even without data about the pointer.
  stick->OnPointerUp(nullptr);
  EXPECT_EQ(VirtualInput::Axis("horizontal"), 0);
  // No finger goes up here: being deactivated has to release the stick and its button.
  aim->GetObject()->SetActive(false);
  Frame();
  EXPECT_FALSE(aim->IsHeld());
  EXPECT_FALSE(VirtualInput::IsPressed("aim"));
  // An axis that nobody has registered rests at 0.
  EXPECT_EQ(VirtualInput::Axis("nothing"), 0);
}

TEST_F(InputTest, KeysStandForButtonsAndSticks) {
  Input::PressKey(Key('d'));
  Input::PressKey(Key('w'));
  Input::PressKey(Key('j'));
  Input::ReleaseKey(Key('j'));
  Frame();
  // Two keys at a right angle give a direction of length 1, so walking diagonally isn't faster:
  // each axis gets about 0.707.
  EXPECT_FLOAT_EQ(VirtualInput::Axis("horizontal"), std::sqrt(0.5f));
  EXPECT_TRUE(VirtualInput::WentDown("hit") && VirtualInput::WentUp("hit"));
  Input::ReleaseKey(Key('d'));
  Frame();
  EXPECT_EQ(VirtualInput::Axis("horizontal"), 0);
  EXPECT_EQ(VirtualInput::Axis("vertical"), 1);
  Input::ReleaseKey(Key('w'));
  Input::PressKey(Key::Left);
  Frame();
  EXPECT_EQ(VirtualInput::Axis("horizontal"), -1);
  EXPECT_EQ(VirtualInput::Axis("vertical"), 0);
}

TEST_F(InputTest, TypingKeepsItsKeys) {
  auto typing = ScreenKeyboard::Open("Hé");
  Input::Type("😀x");
  // The two presses remove "x" and then the whole emoji, which leaves the line as it was opened.
  // The 'd' adds no text, as letters come through Type, and it doesn't steer either.
  Input::PressKey(Key::Backspace);
  Input::PressKey(Key::Backspace);
  Input::PressKey(Key('d'));
  Frame();
  EXPECT_EQ(typing->text, "Hé");
  EXPECT_EQ(VirtualInput::Axis("horizontal"), 0);
  Input::PressKey(Key::Escape);
  Frame();
  EXPECT_EQ(typing->status, TypingStatus::Canceled);
  // The Escape that closes the line is used up by that and doesn't also go back.
  EXPECT_FALSE(ScreenKeyboard::IsVisible() || Input::IsTyping() || Input::WentBack());
  Input::PressKey(Key::Escape);
  Frame();
  EXPECT_FALSE(Input::WentBack()) << "it is still held";
  Input::ReleaseKey(Key::Escape);
  Input::PressKey(Key::Escape);
  Frame();
  EXPECT_TRUE(Input::WentBack());

  typing = ScreenKeyboard::Open();
  // One line is open at a time, so a second takes the focus from the first.
  auto next = ScreenKeyboard::Open("a");
  EXPECT_EQ(typing->status, TypingStatus::LostFocus);
  ScreenKeyboard::SetArea({0, 0, 100, 20});
  // A touch within the keyboard's area leaves the line open; the one at y = 300 further down is
  // outside and closes it.
  Input::Press(0, {50, 10});
  Frame();
  EXPECT_EQ(next->status, TypingStatus::Open);
  Input::PressKey(Key::Enter);
  Frame();
  EXPECT_EQ(next->status, TypingStatus::Done);
  next = ScreenKeyboard::Open("b");
  Input::Press(1, {50, 300});
  Frame();
  EXPECT_EQ(next->status, TypingStatus::LostFocus);
}

TEST_F(InputTest, ATypedLineIsMendedWhereItIsWrong) {
  auto typing = ScreenKeyboard::Open("ab");
  auto press = [this](std::initializer_list<Key> keys) {
    // The keys go down and up within a single frame and must still take effect in their order.
    for (Key key : keys) Input::PressKey(key), Input::ReleaseKey(key);
    Frame();
  };
  auto paste = [&](const Text& text) {
    Clipboard::Set(text);
    // Control is held until the frame with the V has run, and let go after it.
    Input::PressKey(Key::Control);
    press({Key('v')});
    Input::ReleaseKey(Key::Control);
    Frame();
  };
  press({Key::Left});
  Input::Type("👨‍👩‍👧‍👦🇩🇪👍🏽");
  Frame();
  // Starts behind the thumb. Two steps left pass the thumb and the flag, Delete removes the flag,
  // one step right passes the thumb and Backspace removes it, so the family remains.
  press({Key::Left, Key::Left, Key::Delete, Key::Right, Key::Backspace});
  EXPECT_EQ(typing->text, "a👨‍👩‍👧‍👦b") << "one press for each that he sees";
  // There are more presses than characters on purpose: at either end of the line, and in an empty
  // one, they do nothing.
  press({Key::Backspace, Key::Backspace, Key::Backspace, Key::Right, Key::Right, Key::Backspace, Key::Delete});
  EXPECT_EQ(typing->text, "");

  paste(" one\r\ntwo\n\tthree\n");
  // A line break of two characters becomes one space, other breaks and tabs one each, and the
  // space around the text is dropped.
  EXPECT_EQ(typing->text, "one two  three");
  press({Key::Home});
  press({Key('v')});
  // The line has 14 units, so the x's fill it up to one below the limit. The thumb needs more than
  // the one that is left and is dropped whole.
  paste(std::string(ScreenKeyboard::kLongest - 15, 'x') + "👍🏽");
  EXPECT_EQ(typing->text.Units(), ScreenKeyboard::kLongest - 1) << "no half of the thumb";
  EXPECT_TRUE(typing->text.EndsWith("xone two  three"));
  press({Key::End, Key::Backspace});
  EXPECT_TRUE(typing->text.EndsWith("xone two  thre"));

  // Of what runs from the right, the next letter stands on the left.
  typing = ScreenKeyboard::Open("שלום");
  // Home puts the caret before the first letter, at the right edge. Left then passes that letter,
  // and Delete takes the second.
  press({Key::Home, Key::Left, Key::Delete});
  EXPECT_EQ(typing->text, "שום");
}

TEST_F(InputTest, BackspaceTakesBackTheLastSign) {
  // Vowel signs and tone marks of Thai, Devanagari, Arabic and Hebrew go one at a time, as they
  // are typed one at a time. Accents on a Latin letter, a kana with its mark, a syllable of Hangul
  // and an emoji made of several parts go at once, and of two flags just the last.
  const std::pair<const char*, const char*> kCases[] = {
      {"ที่", "ที"},
      {"นำ", "น"},
      {"हिन्दी", "हिन्द"},
      {"क्ष", "क्"},
      {"مُحَ", "مُح"},
      {"\u05E9\u05C1\u05B8", "\u05E9\u05C1"},
      {"가각", "가"},
      {"\u1100\u1161", ""},
      {"e\u0302\u0301", ""},
      {"か\u3099", ""},
      {"1️⃣", ""},
      {"👍🏽", ""},
      {"❤️", ""},
      {"👨‍👩‍👧‍👦", ""},
      {"🇩🇪🇪🇬", "🇩🇪"},
      {"🏴‍☠️", ""},
      {"नो🐻‍❄️", "नो"},
  };
  for (const auto& [text, rest] : kCases) {
    auto typing = ScreenKeyboard::Open(text);
    Input::PressKey(Key::Backspace);
    Input::ReleaseKey(Key::Backspace);
    Frame();
    EXPECT_EQ(typing->text, rest) << text;
  }
}

TEST_F(InputTest, AHeldKeyCountsOnce) {
  std::string told;
  Listener listener = Input::OnKey->Add([&](Key key, bool isDown) { told += {char(key), isDown ? '+' : '-'}; });
  Listener again = Input::OnKeyAgain->Add([&](Key) { told += '.'; });
  // A frame follows each press without a release, so the second and third are repeats: they reach
  // OnKeyAgain and not OnKey.
  for (int i = 0; i < 3; ++i, Frame()) Input::PressKey(Key('i'));
  Input::ReleaseKey(Key('i'));
  Frame();
  EXPECT_EQ(told, "i+..i-");
}

// The event is zeroed apart from its type and what the caller fills in, and listeners are called
// at once, without SDL's queue.
void Hear(uint32_t type, auto fill) {
  SDL_Event event{};
  event.type = type;
  fill(event);
  Window::OnEvent->Raise(&event);
}

TEST_F(InputTest, KeysCountByTheirPlaceWhereALayoutHasNoLatinLetters) {
  std::string told;
  Listener listener = Input::OnKey->Add([&](Key key, bool isDown) { told += {char(key), isDown ? '+' : '-'}; });
  // Takes the symbol for down and up separately, as the layout can change in between.
  auto type = [&](SDL_Scancode place, SDL_Keycode down, SDL_Keycode up) {
    for (auto [event, code] : {std::pair(SDL_KEYDOWN, down), {SDL_KEYUP, up}})
      Hear(event, [&](SDL_Event& event) { event.key.keysym = {.scancode = place, .sym = code}; });
    Frame();
  };
  // A Latin letter counts by its symbol, wherever it is on the keyboard.
  type(SDL_SCANCODE_Q, 'a', 'a');      // French
  // This symbol isn't Latin, so the place counts and it is a W. The next key has no letter at its
  // place and tells nothing.
  type(SDL_SCANCODE_W, 0x446, 0x446);  // Russian
  type(SDL_SCANCODE_GRAVE, 0x451, 0x451);
  // The release must name the key that was pressed, or K would stay held for good.
  type(SDL_SCANCODE_K, 'k', 0x43b);  // from English to Russian while it is held
  type(SDL_SCANCODE_K, 0x43b, 'k');
  EXPECT_EQ(told, "a+a-w+w-k+k-k+k-");
}

TEST_F(InputTest, AShortcutTypesNothingWhereALayoutHasNoLatinLetters) {
  auto typing = ScreenKeyboard::Open();
  Clipboard::Set("mpfuaa");
  auto press = [](SDL_Scancode place, SDL_Keycode code, int held, const char* typed) {
    Hear(SDL_KEYDOWN,
         [&](SDL_Event& event) { event.key.keysym = {.scancode = place, .sym = code, .mod = uint16_t(held)}; });
    // The letter is sent even beside Control, and has to be dropped when the key was a shortcut.
    if (typed) Hear(SDL_TEXTINPUT, [&](SDL_Event& event) { strcpy(event.text.text, typed); });
  };
  auto release = [](SDL_Scancode place, SDL_Keycode code) {
    Hear(SDL_KEYUP, [&](SDL_Event& event) { event.key.keysym = {.scancode = place, .sym = code}; });
  };
  press(SDL_SCANCODE_LCTRL, SDLK_LCTRL, KMOD_LCTRL, nullptr);
  press(SDL_SCANCODE_V, 0x43c, KMOD_LCTRL, "м");
  release(SDL_SCANCODE_V, 0x43c);
  press(SDL_SCANCODE_C, 0x441, KMOD_LCTRL, "с");
  // Control goes up before the C does, which must not turn the C into a letter.
  release(SDL_SCANCODE_LCTRL, SDLK_LCTRL);
  release(SDL_SCANCODE_C, 0x441);
  press(SDL_SCANCODE_V, 0x43c, 0, "м");
  // Control with the right Alt is how some systems report AltGr. It types a sign, so this "@" has
  // to be kept.
  press(SDL_SCANCODE_Q, 'q', KMOD_LCTRL | KMOD_RALT, "@");
  Frame();
  EXPECT_EQ(typing->text, "mpfuaaм@");
}

TEST_F(InputTest, KeysBesideATouchScreenAreToldOnceTheyAreUsed) {
  *TouchScreen::IsPresent = true;
  // Neither this nor a mouse button proves that there is a keyboard; the 'w' below does.
  Input::PressKey(Key::Escape);  // phones have it
  Input::PressKey(Key::RightMouse);
  Frame();
  EXPECT_FALSE(Input::HasKeys());
  Input::PressKey(Key('w'));
  Frame();
  EXPECT_TRUE(Input::HasKeys());
}

TEST_F(InputTest, HearsTheSystem) {
  auto finger = [&](uint32_t type, SDL_FingerID id, float x, float y) {
    Hear(type, [&](SDL_Event& event) {
      event.tfinger.fingerId = id;
      event.tfinger.x = x;
      event.tfinger.y = y;
    });
  };
  Screen::SetResolution(1000, 500);
  auto click = [](SDL_Event& event) { event.button = {.type = event.type, .button = SDL_BUTTON_LEFT, .x = 0, .y = 0}; };
  Hear(SDL_MOUSEBUTTONDOWN, click);
  Hear(SDL_FINGERDOWN, [](SDL_Event& event) { event.tfinger.touchId = SDL_MOUSE_TOUCHID; });  // the same, on a phone
  // Larger than an int holds, so the system's ids can't be used as they are: fingers get the
  // smallest free number, with 0 taken by the mouse.
  finger(SDL_FINGERDOWN, 1ll << 40, 0.25f, 0.5f);
  finger(SDL_FINGERDOWN, 77, 0.5f, 0.5f);
  EXPECT_EQ(Next(), "0 began, 1 began, 2 began: down0! down1 down2");
  // The click at the window's upper left corner is at full height here, as y counts from the
  // bottom.
  EXPECT_EQ(Input::Primary().position, Vector2(0, 500));
  finger(SDL_FINGERUP, 1ll << 40, 0.25f, 0.5f);
  // Takes over number 1 in the same frame in which the finger before it ended, so the list shows
  // both.
  finger(SDL_FINGERDOWN, 5, 1, 1);
  Hear(SDL_MOUSEBUTTONUP, click);
  Hear(SDL_KEYDOWN, [](SDL_Event& event) { event.key.keysym.sym = SDLK_AC_BACK; });
  EXPECT_EQ(Next(), "0 ended, 1 ended, 2 still, 1 began: move1 up1 down1 up0!");
  EXPECT_TRUE(Input::WentBack());
}

TEST_F(InputTest, HapticsRememberWhatWasPlayed) {
  Haptics::Play(HapticPreset::Success);
  Haptics::Initialize();
  Haptics::Play(HapticPreset::None);
  Haptics::Play(HapticPreset::Failure);
  // The preset played before Initialize isn't in the list, and None leaves no entry.
  EXPECT_EQ(Haptics::Played(), List<HapticPreset>{HapticPreset::Failure});
}

}  // namespace
}  // namespace engine

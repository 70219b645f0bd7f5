/*
 * Replays the orders in which input methods send composed text, finished text, keys and clicks,
 * and checks that a line ends up with each word once and in its place. The fixture's helpers raise
 * SDL events straight at Window::OnEvent, past SDL's queue, and a frame follows before the text is
 * read. The fixture also opens a line with two characters, which loses its focus on a click. Some
 * tests call an InputMethod of their own directly, and the last ones check control keys under X
 * and the translation of forwarded keys.
 */
#include "engine/input/InputMethod.h"

#include <SDL2/SDL_events.h>

#include "engine/canvas/InputField.h"
#include "engine/graphics/Window.h"
#include "engine/input/ScreenKeyboard.h"
#include "engine/world/Clipboard.h"
#include "support/TestWorld.h"

// Last, for its macros.
#include <SDL2/SDL_syswm.h>

namespace engine {
namespace {

struct InputMethodTest : TestWorld {
  static void Tell(SDL_Event event) { Window::OnEvent->Raise(&event); }
  static void Compose(const char* letters) {
    SDL_Event event{.type = SDL_TEXTEDITING};
    // The event has room for 31 bytes and a terminator, which these short words keep to.
    strcpy(event.edit.text, letters);
    Tell(event);
  }
  static void Type(const char* letters) {
    SDL_Event event{.type = SDL_TEXTINPUT};
    strcpy(event.text.text, letters);
    Tell(event);
  }
  // Sends the key down and up again. The second argument is the mask of modifiers held beside it.
  static void Press(SDL_Keycode key, int beside = 0) {
    for (uint32_t type : {SDL_KEYDOWN, SDL_KEYUP}) {
      SDL_Event event{.type = type};
      event.key.keysym = {.sym = key, .mod = uint16_t(beside)};
      Tell(event);
    }
  }
  static void Click() {
    for (uint32_t type : {SDL_MOUSEBUTTONDOWN, SDL_MOUSEBUTTONUP}) {
      SDL_Event event{.type = type};
      event.button = {.type = type, .button = SDL_BUTTON_LEFT, .x = 5, .y = 5};
      Tell(event);
    }
  }

  Shared<ScreenKeyboard::Typing> typing = ScreenKeyboard::Open("김!");
};

TEST_F(InputMethodTest, ShowsWhatItPutsTogetherWhereItWillStand) {
  // Moves the caret from the end to between the two characters, so that the word has to appear in
  // the middle.
  Press(SDLK_LEFT);
  // A later composition replaces the one before it, and Shift pressed in between must not end it.
  for (const char* letters : {"ㅁ", "미", "민"}) Compose(letters), Press(SDLK_LSHIFT);
  Frame();
  EXPECT_EQ(typing->text, "김민!");
  // Counted in UTF-8 bytes: a Hangul syllable takes three, so the caret is behind two of them and
  // the composed part is one long.
  EXPECT_EQ(std::pair(typing->caret, typing->composed), std::pair(6, 3));
  for (const char* letters : {"", "ㅈ", "주", "준"}) {
    Compose(letters);
    // The empty composition ends the word and the typed text then makes it final. This happens in
    // the first round alone; the others compose the next syllable.
    if (!*letters) Type("민");
  }
  Frame();
  EXPECT_EQ(typing->text, "김민준!");
  EXPECT_EQ(typing->composed, 3);
  // Empty and with no typed text after it, this discards what was being composed.
  Compose("");
  Frame();
  EXPECT_EQ(typing->text, "김민!") << "taken back";
  Compose("ni hao");
  // Here the finished text arrives while the composition still stands, and must replace "ni hao"
  // rather than follow it.
  Type("你好");
  Compose("");
  Frame();
  EXPECT_EQ(typing->text, "김민你好!");
}

TEST_F(InputMethodTest, ATapKeepsWhatHeSees) {
  Compose("민");
  Click();
  Frame();
  EXPECT_EQ(typing->status, TypingStatus::LostFocus);
  EXPECT_EQ(typing->text, "김!민");

  InputField* field = Add<InputField>();
  field->Activate();
  Type("민");  // the method's own word, which comes late
  // The late word belongs to the line that was left, where it was already kept, so it must not
  // show up in the new field.
  Compose("");
  Compose("준");
  Frame();
  EXPECT_EQ(field->GetText(), "준");
  Click();
  Frame();
  EXPECT_FALSE(field->HasFocus());
  EXPECT_EQ(field->GetText(), "준");
  field->Activate();
  // The same word as the one just kept, but composed anew since the field was activated. That
  // makes it fresh input and not a late echo.
  Compose("준");
  Compose("");
  Type("준");
  Frame();
  EXPECT_EQ(field->GetText(), "준준") << "he has written it again";
}

TEST_F(InputMethodTest, WhatHeWritesTakesThePlaceOfASuggestion) {
  InputField* field = Add<InputField>();
  field->characterLimit = 12;
  // Checks the outcome of the last step, then suggests and activates again, so the next step
  // starts from the suggestion.
  auto expect = [&](const char* text) {
    Frame();
    EXPECT_EQ(field->GetText(), text);
    field->Suggest("player_1234");
    field->Activate();
  };
  expect("");
  for (const char* letters : {"ㄱ", "기", "김"}) Compose(letters), Frame();
  expect("김");
  Compose("");
  Clipboard::Set("Maximilian");
  Press(SDLK_v, KMOD_LCTRL);
  expect("Maximilian");
  // Moving the caret accepts the suggestion, so the 5 goes in before its last digit instead of
  // replacing it. The 12 characters just meet the limit.
  Press(SDLK_LEFT), Type("5");
  expect("player_12354");
  Press(SDLK_BACKSPACE), Type("5");
  expect("player_1235");
}

// SDL keeps the method's word until somebody types again.
TEST_F(InputMethodTest, NothingIsLeftForTheNextLine) {
  InputMethod method;
  // Once the word is finished by a tap before leaving, once it is simply left. Either way the
  // first "민" afterwards is the old one and is dropped, even when it comes late, while the second
  // counts.
  for (bool isTapped : {true, false}) {
    method.Compose("민");
    if (isTapped) method.Finish();
    method.Leave();
    Frame();
    typing = ScreenKeyboard::Open();
    Run(1);
    method.Type("민");
    Frame();
    EXPECT_EQ(typing->text, "");
    method.Type("민");
    Frame();
    EXPECT_EQ(typing->text, "민");
  }
}

// SDL has room for 31 bytes in each event.
TEST_F(InputMethodTest, ALongLateWordIsWrittenOnce) {
  InputMethod method;
  method.Compose("わたしはにほんごをはなします");
  method.Finish();
  // The word of 14 kana takes 42 bytes, so it comes back in two pieces, 30 bytes and 12, and both
  // are recognised as already written. The full stop wasn't part of it and is added.
  for (const char* piece : {"わたしはにほんごをは", "なします", "。"}) method.Type(piece);
  Frame();
  EXPECT_EQ(typing->text, "김!わたしはにほんごをはなします。");
}

// SDL tells of a key first that the method doesn't want, and then what the method types before it.
TEST_F(InputMethodTest, AKeyComesAfterWhatWasPutTogether) {
  Compose("민");
  Press(SDLK_SPACE);
  // The space arrives while the word is still composed, and has to end up behind it. The "1" shows
  // that the order is normal again afterwards.
  Type(" ");
  Type("민");
  Compose("");
  Type("1");
  Frame();
  EXPECT_EQ(typing->text, "김!민 1");
}

TEST_F(InputMethodTest, WhoLeavesTheWindowLosesNothing) {
  Compose("민");
  SDL_Event event{.type = SDL_WINDOWEVENT};
  event.window.event = SDL_WINDOWEVENT_FOCUS_LOST;
  Tell(event);
  // The word was kept when the focus went, so ending the composition can't take it back.
  Compose("");
  Frame();
  EXPECT_EQ(typing->text, "김!민");
}

TEST_F(InputMethodTest, MayKeepControlToItself) {
  Clipboard::Set("XK42");
  // Control itself is never pressed here, so the mask in the key's event has to be enough. The
  // plain V after it must not paste again.
  Press(SDLK_v, KMOD_LCTRL);
  Press(SDLK_v);
  Frame();
  EXPECT_EQ(typing->text, "김!XK42");
}

// What X tells of a key comes first, with what was held before it. SDL takes back only the key that has gone up.
TEST_F(InputMethodTest, SdlKnowsWhichControlIsHeld) {
  InputMethod method;
  method.Follow();
  auto tell = [](int type, uint32_t held) {
    SDL_SysWMmsg message{.subsystem = SDL_SYSWM_X11};
    message.msg.x11.event.xkey = {.type = type, .state = held};
    SDL_Event event{};
    event.syswm = {.type = SDL_SYSWMEVENT, .msg = &message};
    SDL_PushEvent(&event);
    // Read right after the push, with no frame in between, so the state must be corrected while
    // SDL takes the event in.
    return SDL_GetModState() & KMOD_CTRL;
  };
  EXPECT_EQ(tell(KeyPress, 0), 0);
  SDL_SetModState(KMOD_RCTRL);
  // A right Control that SDL knows of stays as it is; the left one is assumed when SDL knows of
  // none.
  EXPECT_EQ(tell(KeyPress, ControlMask), KMOD_RCTRL);
  SDL_SetModState(KMOD_NONE);
  EXPECT_EQ(tell(KeyPress, ControlMask), KMOD_LCTRL) << "a method has kept it to itself";
  EXPECT_EQ(tell(KeyPress, 0), 0);
}

TEST_F(InputMethodTest, KeysThatItHandsBackArePressed) {
  // Symbols are X's own, and in the state 1 is Shift and 4 is Control. A capital V presses the key
  // 'v' but types "V", and with Control it types nothing. Letters without a key of their own are
  // still typed, as "é" and "€" are.
  const struct {
    uint32_t symbol, state;
    std::optional<Key> key;
    const char* typed;
  } kKeys[] = {{' ', 0, Key::Space, " "},  {'!', 1, Key('!'), "!"},     {'V', 1, Key('v'), "V"},
               {'v', 4, Key('v'), ""},     {0xFF0D, 0, Key::Enter, ""}, {0xFF08, 0, Key::Backspace, ""},
               {0xFF96, 0, Key::Left, ""}, {0xFFB7, 0, Key('7'), "7"},  {0xE9, 0, {}, "é"},
               {0x010020AC, 0, {}, "€"},   {0xFFE3, 0, {}, ""}};
  for (const auto& [symbol, state, key, typed] : kKeys) {
    const ForwardedKey forwarded(symbol, state);
    EXPECT_EQ(std::pair(forwarded.key, forwarded.typed), std::pair(key, Text(typed))) << symbol;
    EXPECT_EQ(forwarded.isWithControl, state == 4);
  }
}

}  // namespace
}  // namespace engine

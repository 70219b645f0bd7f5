/*
 * Sends messages through the support form and watches what arrives at the backend. The fixture
 * enters the menu and installs a handler that collects support messages in sent, so a test can
 * tell what the form claims from what was delivered. The other tests cover pasting, long texts and
 * the question after a bad rating.
 */
#include "backend/client/modules/Authentication.h"
#include "backend/local/LocalBackend.h"
#include "engine/canvas/InputField.h"
#include "engine/storage/Preferences.h"
#include "engine/world/Clipboard.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselManager.h"
#include "support/menu/MenuTest.h"
#include "ui/windows/UIPopup.h"

namespace game {
namespace {

struct SupportTest : MenuTest {
  SupportTest() {
    Enter();
    Listen();
  }
  // The handler belongs to the running backend, so it has to be installed again after a restart.
  // Events of other names are answered too but not collected.
  void Listen() {
    Backend().OnAnybody(ClassOf<tessel::LogUserEventRequest>(), [this](int, const tessel::AnyMessage& message) {
      const auto& request = message.As<tessel::LogUserEventRequest>();
      if (request.name == "support_message") sent.push_back(ToJson(request.parameters).Str());
      return tessel::AnyAnswer(tessel::OkResponse());
    });
  }
  void Open() {
    // Returning early keeps a form that is already open, together with its text.
    if (CurrentScreen() == "Support") return;
    Tap("Home/Settings");
    Tap("Support");
  }
  void Send(const Text& message) {
    Open();
    Type("Form/Message", message);
    Tap("Action");
  }
  const Text& Typed(std::string_view field) { return Find(field)->Get<InputField>()->GetText(); }

  std::vector<std::string> sent;
};

TEST_F(SupportTest, EachMessageGoesOutOnce) {
  Send("Hi");
  EXPECT_TRUE(Shows("Invalid message"));
  EXPECT_EQ(Typed("Form/Message"), "Hi");

  // With a full stop at the end the address isn't valid, so nothing is stored until it is
  // corrected.
  Type("Email", "robin@example.org.");
  EXPECT_EQ(LocalPlayerInfo::Email.Value(), "");
  Type("Email", "robin@example.org");
  EXPECT_EQ(LocalPlayerInfo::Email.Value(), "robin@example.org");
  Tap("Section");
  Back();
  EXPECT_EQ(CurrentScreen(), "Support") << "only the list closes";
  EXPECT_FALSE(Find("Section/List"));
  Tap("Section");
  TapText("Issues");
  // The second "Help" is reported as sent but doesn't go out again, so two messages arrive for
  // three taps. Waiting for "Now" makes sure that a repeated one would have arrived before it.
  for (const char* message : {"Help", "Help", "Now"}) {
    Send(message);
    EXPECT_TRUE(Shows("Message is sent"));
    EXPECT_EQ(CurrentScreen(), "Home");
  }
  Await([this] { return !sent.empty() && sent.back().find("Now") != std::string::npos; });
  EXPECT_EQ(sent.size(), 2);
  EXPECT_EQ(sent[0], R"({"section":"Issues","email":"robin@example.org","message":"Help"})");
}

TEST_F(SupportTest, AMessageThatCannotGoIsKept) {
  Backend().trouble.refused = 1;
  ExpectLine("] Error: ");
  Send("Help");
  Await([] { return UIPopup::Main()->IsOpen(); });
  TapText("Ok");

  StopBackend();
  Await([this] { return !Session().Client->Auth->IsLoggedIn(); });
  // Nothing is typed again from here on: the text must have outlived the refusal and the outage,
  // and it goes out once the login is back.
  Open();
  Tap("Action");
  EXPECT_TRUE(Shows("#message_not_sent"));
  EXPECT_EQ(Typed("Form/Message"), "Help");

  StartBackend();
  Listen();
  Await([this] { return Session().Client->Auth->IsLoggedIn(); });
  Tap("Action");
  Await([this] { return sent.size() == 1; });
}

TEST_F(SupportTest, FieldsPasteAndFollowALongText) {
  Open();
  Clipboard::Set(" one\ttwo\n");
  Tap("Email");
  for (Key key : {Key::Control, Key('v')}) Input::PressKey(key);
  for (Key key : {Key::Control, Key('v')}) Input::ReleaseKey(key);
  Frame();
  // A field of one line turns the tab into a space and drops the blank and the line break at the
  // ends.
  EXPECT_EQ(Typed("Email"), "one two");

  Text story;
  while (story.Units() < 2000) story += "My panda has fallen off the roof. ";
  Clipboard::Set(story);
  auto field = Find("Form/Message")->WorldCorners();
  Input::Press(1, Vector2((field[0] + field[2]) / 2));
  // A press held for 0.6 s pastes, without any key.
  Run(0.6);
  Input::Release(1);
  Run(0.1);
  // The text repeats 34 characters until it has 2006, so the limit of 1500 must cut it. The caret
  // at its end still has to lie within the visible field.
  EXPECT_EQ(Typed("Form/Message").Units(), 1500);
  float caret = Find("Message/Caret")->Position().y;
  EXPECT_GT(caret, field[0].y);
  EXPECT_LT(caret, field[2].y);
  Tap("Section");
  Save("support");
}

TEST_F(SupportTest, ABadRatingAsksForFeedbackOnce) {
  // The limit lies at 0.35, which asks, while 0.36 doesn't. -1 stands for no rating and is written
  // back each time, so one match asks only once. The asking case comes last because its popup is
  // answered below.
  for (auto [rating, asks] : {std::pair(0.36f, false), {-1, false}, {0.35f, true}}) {
    Preferences::SetFloat("last_match_player_rating", rating);
    Scenes::Load("MainMenu");
    Run(0.3);
    EXPECT_EQ(UIPopup::Main()->IsOpen(), asks) << rating;
    EXPECT_EQ(Preferences::GetFloat("last_match_player_rating", 0), -1);
  }
  TapText("Yes");
  EXPECT_EQ(CurrentScreen(), "Support");
}

}  // namespace
}  // namespace game

/*
 * Checks the settings screen, the player's name and the linking of outside accounts by operating
 * the controls and then reading preferences, the session or the backend's own records.
 * SettingsTest opens the screen on demand, so a test can store preferences before the controls
 * read them. NameTest starts at home and counts name change events, which separates a name that
 * was merely typed from one that was accepted. LinkTest reuses the settings fixture.
 */
#include "backend/local/LocalBackend.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/Label.h"
#include "engine/canvas/Slider.h"
#include "engine/storage/Preferences.h"
#include "menu/shell/settings/ChangeNameButton.h"
#include "online/GameEvents.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselAuth.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "services/LocalGamesServices.h"
#include "services/LocalSocialLogin.h"
#include "support/Words.h"
#include "support/menu/MenuTest.h"
#include "telemetry/consent/PrivacyConsent.h"
#include "ui/core/UIToggle.h"
#include "ui/localization/Localization.h"
#include "ui/widgets/UIVibration.h"
#include "ui/windows/UIPopup.h"

namespace game {
namespace {

struct SettingsTest : MenuTest {
  void Open() {
    Enter();
    Tap("Home/Settings");
  }
  bool IsOn(std::string_view path) { return Find(path)->Get<UIToggle>()->IsOn(); }
};

TEST_F(SettingsTest, SwitchesAndSliderKeepWhatWasChosen) {
  // Off and on are told apart by level: music at -75 shows as off, effects at -60 as on.
  Preferences::SetFloat("Music Volume", -75);
  Preferences::SetFloat("SFX Volume", -60);
  Preferences::SetFloat("Master Volume", -10);
  Open();
  EXPECT_FALSE(IsOn("Music/Toggle"));
  EXPECT_TRUE(IsOn("Effects/Toggle"));
  // The slider isn't linear in the stored level: -10 reads as 0.1, which is ten to the power of
  // -10/10.
  EXPECT_NEAR(Find("Volume/Slider")->Get<Slider>()->Value(), 0.1f, 1e-4f);

  // Each tap flips its switch: music goes from off to 0, effects from on to -80, and vibration, on
  // by default, to off.
  for (const char* toggle : {"Music/Toggle", "Effects/Toggle", "Vibration/Toggle"}) Tap(toggle);
  // The fallback of 1 is no level that a switch stores, so a missing preference can't pass for a
  // right one.
  EXPECT_EQ(Preferences::GetFloat("Music Volume", 1), 0);
  EXPECT_EQ(Preferences::GetFloat("SFX Volume", 1), -80);
  EXPECT_FALSE(UIVibration::IsEnabled());

  Ref<Image> icon = Find("Volume/Icon")->Get<Image>();
  Ref<Sprite> loud = icon->sprite;
  // The drag goes far past the left end, so the value stops at the minimum, stored as -80, and the
  // icon changes to another sprite.
  Drag("Volume/Slider", {-500, 0});
  EXPECT_NEAR(Preferences::GetFloat("Master Volume", 1), -80, 1e-3f);
  EXPECT_NE(icon->sprite, loud);
}

TEST_F(SettingsTest, WhoHasNoNameIsAskedForItOnceUnlessAMatchTakesHimAway) {
  auto comeHome = [this] {
    Scenes::Load("MainMenu");
    Run(0.1);
    AwaitMenu();
    Run(3);
  };
  Enter();
  // The flag is cleared only after entering, so the question is due at the next return home.
  ChangeNameButton::WasAsked.SetValue(false);
  comeHome();
  EXPECT_TRUE(Shows("What is your name?"));
  // Leaving while the question is open doesn't count as an answer, so it comes again. Closing it
  // by hand does count, and the third return stays quiet.
  comeHome();
  EXPECT_TRUE(Shows("What is your name?"));
  Tap("Dark/Close");
  Run(0.3);
  comeHome();
  EXPECT_FALSE(UIPopup::Dark()->IsOpen());
}

TEST_F(SettingsTest, EverythingFollowsTheLanguage) {
  Enter();
  // Each screen is opened once in English, so that its texts exist and have to be changed later
  // rather than being built in the new language. The loop ends in the settings, where the
  // languages are.
  for (const char* screen : {"Home/Road", "Home/Pass", "Home/Settings"}) {  // they are there before
    if (CurrentScreen() != "Home") Back();
    Tap(screen);
  }
  Tap("Languages/de");
  EXPECT_EQ(TextOf("Head/Title"), "Einstellungen");
  EXPECT_TRUE(Shows(Words("Player ID : {0}", LocalPlayerInfo::PlayerID())));
  for (auto [screen, now, before] : {std::tuple("Home/Road", "2.200", "2,200"), {"Home/Pass", "1.000", "1,000"}}) {
    Back();
    Tap(screen);
    // Looking for the old form as well catches a screen where only some of the numbers were
    // written anew: German puts a point where English has a comma.
    EXPECT_TRUE(Shows(now) && !Shows(before)) << screen;
  }
  Back();
  Tap("Home/Settings");
  EXPECT_TRUE(Find("de/Mark"));
  EXPECT_FALSE(Find("en/Mark"));
  Tap("Languages/ar");
  EXPECT_TRUE(TextOf("Version").EndsWith("v")) << "it is laid out from the right";
  Tap("Languages/es");
  Tap("Support");
  Tap("Section");
  EXPECT_TRUE(Shows("Sugerencias"));
}

TEST_F(SettingsTest, TheLongPrivacyTextScrolls) {
  Open();
  Tap("Privacy");
  Save("privacy");
  Ref<UiRect> lines = Find("Main/Lines");
  Drag("Main/Content", {0, 200});
  // Some of the 200 units may be lost before the drag is recognised, so 150 is enough.
  EXPECT_GT(lines->AnchoredPosition().y, 150);
  TapText("Ok");
  Tap("Sign out");
  // The sign-out question uses the same lines as the privacy text, so the scroll position of the
  // long text must not carry over to it.
  EXPECT_EQ(lines->AnchoredPosition().y, 0);
}

TEST_F(SettingsTest, TheConsentFormIsOfferedWhereTheLawWantsIt) {
  Open();
  for (CountryCode country : {CountryCode::US, CountryCode::DE}) {
    Session().User->Account.Value->country = country;
    // The country is changed in the local account only, and raising the event makes the screen
    // look at it again. Germany comes last because the tap below needs the button.
    GameEvents::OnBackendAuthenticated->Raise();
    EXPECT_EQ(bool(Find("More/Consent")), country == CountryCode::DE);
  }
  Tap("More/Consent");
  EXPECT_TRUE(PrivacyConsent::IsOpened());
}

struct NameTest : MenuTest {
  NameTest() {
    Enter();
    GameEvents::OnDisplayNameChanged->Add([this] { ++changes; });
  }
  // A refused name leaves the dialog open, so the profile button is tapped only when there is
  // none. This lets several names be tried in a row.
  void Rename(const Text& name) {
    if (!UIPopup::Dark()->IsOpen()) Tap("Home/Profile");
    Type("Dark/Input", name);
    TapText("Save");
  }
  // Reads the backend's record, not the client's copy, so it changes only once the request has
  // arrived. Tests have to await it.
  const Text& Stored() { return Backend().users.Find(LocalPlayerInfo::PlayerID())->data->displayName; }

  int changes = 0;
};

TEST_F(NameTest, OnlyAGoodOneIsSent) {
  // Blanks don't count towards the two characters needed, neither plain spaces nor the wide, the
  // non-breaking and the zero-width one. After each refusal the text stays in the field to be
  // corrected.
  for (auto [name, why] : {std::pair("R", Words("Use {0} or more characters", 2)),
                           {"    ", Words("Use {0} or more characters", 2)},
                           {"\u3000\u00a0\u200b", Words("Use {0} or more characters", 2)},
                           {"Shit", "This name is not allowed"}}) {
    Rename(name);
    EXPECT_TRUE(Shows(why));
    EXPECT_EQ(Find("Dark/Input")->Get<InputField>()->GetText(), name);
  }
  Save("name");
  EXPECT_EQ(changes, 0);

  Rename("Robin");
  // The plate shows the name at once, while the backend gets it a little later.
  EXPECT_EQ(TextOf("Home/Profile"), "Robin");
  Await([this] { return Stored() == "Robin"; });
  EXPECT_EQ(changes, 1);

  Tap("Home/Profile");
  Type("Dark/Input", "<b>Kim");
  // Closing the dialog sends the name just as Save does. Markup is stored as typed but must not
  // reach the plate as a tag.
  UIPopup::Dark()->Close();
  Await([this] { return Stored() == "<b>Kim"; });
  EXPECT_FALSE(TextOf("Home/Profile").Contains("<b>"));
}

TEST_F(NameTest, ThePlateHasRoomForWhoHasNone) {
  for (const Text& language : Localization::Preset()->GetAllLanguages()) {
    SetLanguage(language);
    Ref<Label> plate = Find("Home/Profile")->GetInChildren<Label>();
    // Scales the preferred width down to the smallest font size allowed: a text 200 wide at size
    // 40 needs 100 at size 20. If even that is wider than the plate, the text can't fit in this
    // language.
    float smallest = plate->PreferredSize(Axis::X) * plate->smallestSize / plate->fontSize;
    EXPECT_LE(smallest, plate->GetRect()->Size().x) << plate->text.Str();
  }
}

TEST_F(NameTest, WhoClearsHisNameAndGoesBackKeepsIt) {
  Rename("Robin");
  Tap("Home/Profile");
  Type("Dark/Input", "");
  Back();  // may only end the typing
  if (UIPopup::Dark()->IsOpen()) Back();
  Run(0.3);
  EXPECT_FALSE(UIPopup::Dark()->IsOpen() || UIPopup::Main()->IsOpen());
  EXPECT_EQ(TextOf("Home/Profile"), "Robin");
}

// Typing must reach the field even when it has lost the focus. "Rob" becomes "Robi", then "Robix".
// Backspace takes the x away again and n makes it "Robin", which Enter saves although Escape came
// just before.
TEST_F(NameTest, TheKeysGoOnAfterEscapeAndAClickBeside) {
  auto press = [this](Key key) {
    Input::PressKey(key);
    Input::ReleaseKey(key);
    Frame();
  };
  Rename("Rob");
  Tap("Home/Profile");
  Run(0.5);
  const InputField& field = *Find("Dark/Input")->Get<InputField>();
  Back();
  EXPECT_FALSE(field.HasFocus());
  Input::Type("i");
  Frame();
  Input::Press(1, {20, 20});
  Run(0.1);
  Input::Release(1);
  Run(0.1);
  EXPECT_FALSE(field.HasFocus());
  for (const char* letter : {"x", "n"}) {
    if (field.GetText().EndsWith("x")) press(Key::Backspace);
    Input::Type(letter);
    Frame();
  }
  Back();
  press(Key::Enter);
  Await([this] { return Stored() == "Robin"; });
  EXPECT_FALSE(UIPopup::Dark()->IsOpen());
}

// A player who opened the dialog himself may close it without a name: no complaint, no second
// question and no event.
TEST_F(NameTest, WhoIsNotLedMayGoWithoutOne) {
  Tap("Home/Profile");
  UIPopup::Dark()->Close();
  Run(0.3);
  EXPECT_FALSE(UIPopup::Dark()->IsOpen() || UIPopup::Main()->IsOpen());
  EXPECT_EQ(changes, 0);
}

TEST_F(NameTest, ARefusedOneIsTakenBack) {
  Text former = TextOf("Home/Profile");
  // The new name is shown before the backend has agreed, so a refusal has to put the former text
  // back on the plate.
  RefuseNextRequest();
  Rename("Robin");
  Await([] { return UIPopup::Main()->IsOpen(); });
  EXPECT_EQ(TextOf("Home/Profile"), former);
}

using LinkTest = SettingsTest;

TEST_F(LinkTest, BothServicesLinkAndUnlink) {
  Open();
  EXPECT_FALSE(Find("Other games"));
  Tap("Account/Games");
  Await([this] { return Shows("#no_games_account"); });
  // The first tap found no account on the device and linked nothing. With one present, the same
  // button works below.
  services::LocalGamesServices::Current->account = "Robin";
  // Each button is paired with the account field it fills, so one loop checks linking and
  // unlinking for both services.
  for (auto [button, identity] :
       {std::pair("Account/Social", &UserAccountInfo::facebookId), {"Account/Games", &UserAccountInfo::playGamesId}}) {
    std::string state = std::string(button) + "/State";
    Tap(button);
    Await([&] { return TextOf(state) == "Connected"; });
    EXPECT_TRUE(UIPopup::Toast()->IsOpen());
    EXPECT_FALSE((*Session().User->Account.Value.*identity).IsEmpty());

    Tap(button);
    TapText("Yes");
    Await([&] { return TextOf(state) == "Not connected"; });
    EXPECT_TRUE((*Session().User->Account.Value.*identity).IsEmpty());
  }
}

// A second player on the same backend first takes the social account "robin". Forcing the link for
// this player is refused, while the ordinary button offers to log in there instead, and he ends up
// with the other player's ID.
TEST_F(LinkTest, AServiceOfAnotherAccountLeadsThere) {
  MenuPlayer& before = AddPlayer();
  // In runs the code in the other player's surroundings, so each of the two has a social login of
  // his own.
  before.In([] { services::LocalSocialLogin::Current->user = "robin"; });
  before.Launch();
  before.AwaitMenu();
  Open();
  services::LocalSocialLogin::Current->nextUser = "robin";

  Session().Auth->LinkFacebook(true);
  Await([this] { return Shows("UnableToForceLink"); });
  TapText("Ok");

  Tap("Account/Social");
  Await([] { return UIPopup::Main()->IsOpen(); });
  TapText("Log in");
  Await([this] { return bool(Find("LogIn/Social")); });
  Tap("LogIn/Social");
  AwaitMenu();
  EXPECT_EQ(LocalPlayerInfo::PlayerID(), before.In([] { return LocalPlayerInfo::PlayerID(); }));
}

}  // namespace
}  // namespace game

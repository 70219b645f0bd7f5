/*
 * Opens the hidden test panel by drumming on the screen and uses its fields and buttons as a
 * developer would. Enter brings the menu up with or without the flag, Drum sends the taps, and
 * Open adds the rest that the panel needs before it hears anything. What the fields store is read
 * back from the preferences, apart from the live settings.
 */
#include "devtools/connection/NetworkConnectionUI.h"
#include "devtools/switches/GameplayTestTool.h"
#include "devtools/testpanel/ClientTestTool.h"
#include "engine/canvas/InputField.h"
#include "engine/input/Input.h"
#include "engine/world/Scenes.h"
#include "foundation/prefs/SecurePlayerPrefs.h"
#include "match/session/MatchHost.h"
#include "models/TitleSettings.h"
#include "net/NetworkManager.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselAuth.h"
#include "online/TesselManager.h"
#include "online/data/Title.h"
#include "support/menu/MenuTest.h"

namespace game {
namespace {

struct TestPanelTest : MenuTest {
  void EnterAsDeveloper() {
    WorldSettings::Current->arguments.push_back("-dev");
    Enter();
    Run(1);
  }
  // Each tap is held for one frame and followed by the pause, so the default makes about ten taps
  // in a second.
  void Drum(int taps, double pause = 0.1) {
    for (int tap = 0; tap < taps; ++tap) {
      Input::Press(1, place);
      Frame();
      Input::Release(1);
      Run(pause);
    }
  }
  void Open() {
    Drum(6);
    Run(1.5);
  }
  Vector2 place{900, 560};  // where he drums
  bool IsOpen() { return bool(Find("TestPanel/Panel")); }
  // Reads the saved text and not the settings in memory, so a change that was never saved does not
  // show.
  static List<Text> StoredEndpoints() {
    return FromJson<TesselConnectionSettings>(Preferences::GetText("tessel_connection")).endpoints;
  }
};

TEST_F(TestPanelTest, IsNotThereWithoutItsFlag) {
  Enter();
  Open();
  EXPECT_FALSE(Scenes::Find<ClientTestTool>(WithInactive));
}

TEST_F(TestPanelTest, SixQuickTapsOpenIt) {
  EnterAsDeveloper();
  Drum(5);
  // The rest ends the first series. Otherwise the five taps and the first of the next seven would
  // make six. Those seven are enough in number, but 0.35 s apart they are too slow.
  Run(1.5);
  Drum(7, 0.35);
  EXPECT_FALSE(IsOpen());
  Run(1.5);
  Open();
  ASSERT_TRUE(IsOpen());
  Save("test-panel");
  Tap("TestPanel/Hide");
  EXPECT_FALSE(IsOpen());

  Run(1.5);
  Scenes::Find<ClientTestTool>()->disabled = true;
  Open();
  EXPECT_FALSE(IsOpen());
}

TEST_F(TestPanelTest, ItHearsNothingUntilTheFingerHasRested) {
  EnterAsDeveloper();
  Open();
  // The drumming now happens right where the Ads button will appear. Six of the twelve taps open
  // the panel and the others land on the button, which must ignore them until the finger has
  // rested.
  place = Vector2(Find("TestPanel/Ads")->Position());
  Tap("TestPanel/Hide");
  Run(1.5);
  Drum(12);
  EXPECT_TRUE(IsOpen());
  EXPECT_FALSE(Scenes::FindObject("AdInspector"));
  Run(0.6);
  Tap("TestPanel/Ads");
  Await([] { return bool(Scenes::FindObject("AdInspector")); });
}

TEST_F(TestPanelTest, OnlyTypingChangesWhatIsStored) {
  EnterAsDeveloper();
  Session().Auth->ConnectionSettings.Value->endpoints = {"127.0.0.1:1", "127.0.0.1:2"};
  Session().Auth->ConnectionSettings.Save();
  SecurePlayerPrefs::DeleteKey("selected_character");
  Open();
  EXPECT_EQ(Find("Backend/Input")->Get<InputField>()->GetText(), "127.0.0.1:1");
  // Opening fills the fields from the settings but must store nothing: both endpoints are still
  // there, though the field shows the first alone, and no hero has been written.
  EXPECT_EQ(StoredEndpoints().Count(), 2);
  EXPECT_FALSE(SecurePlayerPrefs::HasKey("selected_character"));

  // With neither settings in memory nor a stored text, the field has to make new ones.
  Session().Auth->ConnectionSettings.Value = nullptr;
  Preferences::Delete("tessel_connection");
  Type("Backend/Input", "127.0.0.1:3");
  EXPECT_FALSE(Preferences::Has("tessel_connection")) << "it may be half of an address";
  // Tapping another field ends the typing in the first, and only then is the address stored.
  Tap("Hero/Input");
  Frame();
  EXPECT_EQ(StoredEndpoints(), List<Text>{"127.0.0.1:3"});
  Type("Hero/Input", "h_wolf");
  EXPECT_EQ(LocalPlayerInfo::GetSelectedCharacter(""), "h_wolf");
  // The first delay is taken and the other two must leave it at 2.5. Many parsers read "inf" as a
  // number, so it needs a refusal of its own.
  for (const char* delay : {"2.5", "abc", "inf"}) {
    // Emptied silently, so that clearing the field does not itself count as typing a delay.
    Find("Delay/Input")->Get<InputField>()->SetTextSilently("");
    Type("Delay/Input", delay);
    EXPECT_EQ(Title::Settings->Other.Value->startLocalMatchDelay, 2.5f) << delay;
    EXPECT_EQ(Title::Settings->Other.Value->startLocalMatchDelayFTUE, 2.5f) << delay;
  }
  EXPECT_EQ(std::ranges::count(lines, "Setting start local match delay to 2.5"), 1);
}

TEST_F(TestPanelTest, OpensOnTheStartScreenWhereAWrongAddressWouldKeepHim) {
  WorldSettings::Current->arguments.push_back("-dev");
  // Launch alone, without waiting for the menu as Enter does, leaves him on the start screen.
  Launch();
  Run(0.5);
  Open();
  EXPECT_TRUE(IsOpen());
}

TEST_F(TestPanelTest, ItsButtonsAct) {
  EnterAsDeveloper();
  Open();
  Tap("TestPanel/Ads");
  Await([] { return bool(Scenes::FindObject("AdInspector")); });
  Destroy(Scenes::FindObject("AdInspector"));
  Frame();
  Tap("TestPanel/Clean");
  Type("Server/Input", "127.0.0.1:9");
  Tap("TestPanel/Connect");
  // Nothing serves port 9 here. It is enough that the client has begun to connect to the typed
  // address.
  Await([] { return net::NetworkManager::Peer() == net::PeerType::Client; });
  EXPECT_EQ(net::NetworkManager::ServerPort(), 9);
}

TEST_F(TestPanelTest, MatchesOfTheMenuHaveNoTools) {
  // Replaces the arguments, and -dev is then added to them. Even with both flags, a match that is
  // hosted from the menu gets none of the tools.
  WorldSettings::Current->arguments = {"-scene", "MainMenu", "-switches", "docs/tools/switches.json"};
  EnterAsDeveloper();
  MatchHost::Inst()->StartMatch("brawl");
  Await([] { return net::NetworkManager::Peer() == net::PeerType::Host; });
  EXPECT_FALSE(Scenes::Find<ClientTestTool>(WithInactive));
  EXPECT_FALSE(Scenes::Find<NetworkConnectionUI>(WithInactive));
  EXPECT_FALSE(Scenes::Find<GameplayTestTool>(WithInactive));
}

}  // namespace
}  // namespace game

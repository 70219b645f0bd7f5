/*
 * Drives the privacy form against a local backend of a chosen country and checks when it opens,
 * what an answer stores and what the ad networks are told. The fixture replaces the running
 * backend, and its helpers replay the ways to reach the menu: a first log-in, a return, a new
 * log-in and a broken connection. Results are read from the consent status, the preferences, the
 * consent event and the calls kept by the local ads service.
 */
#include "engine/canvas/UiRect.h"
#include "engine/input/Input.h"
#include "engine/world/Device.h"
#include "engine/world/Resources.h"
#include "foundation/core/DontDestroyOnLoad.h"
#include "online/GameEvents.h"
#include "online/TesselAuth.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "services/LocalAds.h"
#include "telemetry/Watched.h"
#include "telemetry/consent/GDPRConsentOptions.h"
#include "telemetry/consent/PrivacyConsent.h"
#include "ui/core/UIToggle.h"

namespace game {
namespace {

struct ConsentTest : Watched {
  explicit ConsentTest(CountryCode country = CountryCode::IE) {
    // The port must be read before the old backend stops; the new one takes it over, so the
    // address in use stays the same.
    uint16_t port = Backend().server.Port();
    StopBackend();
    backend.emplace(tessel::LocalBackendSettings{.port = port, .country = country});
    Overhear(*backend);
    GameEvents::OnPersonalizationConsentChanged->Add([this](bool isGiven) { answers.push_back(isGiven); });
  }
  void Arrive() {
    Launch();
    Await([this] { return bool(Find("LogIn/Guest")); });
    Tap("LogIn/Guest");
    AwaitMenu();
    Run(1);
  }
  void ComeBack() {
    Scenes::Load("MainMenu");
    Run(0.1);
    AwaitMenu();
    Run(1);
  }
  // Removing the objects that outlive a scene change makes this a fresh start, unlike ComeBack,
  // which reloads only the menu. The guest button is not tapped again, so the menu has to come up
  // from the earlier log-in.
  void LogInAgain() {
    DontDestroyOnLoad::RemoveAll();
    Scenes::Load(0);
    Run(0.1);
    AwaitMenu();
    Run(1);
  }
  // The fetch only provides a request that can be lost. Waiting for the state to leave
  // Authenticated has to come first, or the second wait would be satisfied at once by the old
  // state.
  void BreakLine() {
    auto isOnline = [this] { return Session().Auth->State.Value == TesselAuth::AuthState::Authenticated; };
    backend->trouble.lost = 1;
    Session().User->FetchCombinedData(tessel::CombinedDataParams());
    Await([&] { return !isOnline(); });
    backend->trouble.lost = 0;
    Await(isOnline);
    Run(1);
  }
  bool IsOn(const char* network) { return Find(network)->Get<UIToggle>()->IsOn(); }

  // Optional, so that it can be built in the constructor's body, after the first backend has given
  // up the port.
  std::optional<tessel::LocalBackend> backend;
  std::vector<bool> answers;
};

TEST_F(ConsentTest, IsAskedUntilItIsGiven) {
  Arrive();
  // The stored number is 2 while the question is open and 3 after the acceptance further down.
  EXPECT_EQ(Preferences::GetInt("pa_consent"), 2);
  // The device report has to arrive, but without an advertising id before consent. The test for
  // emptiness keeps a missing report from passing.
  std::string device = Named(AtBackend(1), "device_info");
  EXPECT_TRUE(!device.empty() && device.find("AdvertisingId") == std::string::npos);
  Text english = TextOf("Policy");
  SetLanguage("de");  // as a newcomer's country may do, with the form open
  EXPECT_NE(TextOf("Policy"), english);
  Tap("Question/Accept");
  Tap("Question/Reject");
  EXPECT_FALSE(Find("Question/Ok"));
  Tap("Question/Accept");
  Tap("Question/Choices");
  Tap("Partners/Decline");
  EXPECT_FALSE(PrivacyConsent::IsOpened());
  EXPECT_EQ(*PrivacyConsent::Status, ConsentStatus::Required);

  // Declining leaves the status at Required, yet neither a return to the menu nor a reconnection
  // asks again; a new log-in does.
  ComeBack();
  BreakLine();
  EXPECT_FALSE(PrivacyConsent::IsOpened()) << "he has answered, for this log-in";
  LogInAgain();
  Tap("Question/Accept");
  Tap("Question/Ok");
  EXPECT_EQ(Preferences::GetInt("pa_consent"), 3);
  // The false comes from Partners/Decline and the true from Question/Ok; the return, the
  // reconnection and the new log-in in between add nothing.
  EXPECT_EQ(answers, (std::vector{false, true}));
  ComeBack();
  EXPECT_FALSE(PrivacyConsent::IsOpened());
}

struct GermanConsentTest : ConsentTest {
  GermanConsentTest() : ConsentTest(CountryCode::DE) {}
};

TEST_F(GermanConsentTest, ANewcomerReadsItInTheLanguageOfAllElse) {
  // Set before Arrive, because Arrive launches the game.
  Device::Facts->language = "de";
  Arrive();
  EXPECT_TRUE(PrivacyConsent::IsOpened());
  EXPECT_EQ(TextOf("Policy"), Resources::Load<TextAsset>("Localization/Privacy/de")->text);
}

TEST_F(ConsentTest, NetworksHearOnlyWhatHeHasAnswered) {
  const services::LocalAds& ads = *services::LocalAds::Current;
  auto loads = [&](std::string_view extras) {
    return std::ranges::count_if(ads.calls,
                                 [&](const Text& call) { return call.Contains("Load") && call.EndsWith(extras); });
  };
  Arrive();
  // The message is evaluated only when the check fails, so front() is called only on a list that
  // has a first entry.
  EXPECT_TRUE(ads.calls.empty()) << ads.calls.front().c_str();
  Tap("Question/Refuse");
  Await([&] { return loads("npa=1") == 2; });
  EXPECT_EQ(std::ranges::count(ads.calls, "SetConsent Applovin False"), 1);
  EXPECT_FALSE(ads.consents["Iron_Source"] || ads.metadata["Kadra_Ads/gdpr.consent"]);
  EXPECT_EQ(Preferences::GetText("gdpr_options"), "0");

  PrivacyConsent::Inst()->ShowGDPR();
  Run(0.1);
  Tap("Question/Accept");
  Tap("Question/Ok");
  // Calls pile up over the whole test, but the two earlier loads end in npa=1 and are not counted
  // here. Two endings in any or high are therefore new loads without that extra.
  Await([&] { return loads("any") + loads("high") == 2; });
  EXPECT_TRUE(ads.consents["Iron_Source"] && ads.metadata["Kadra_Ads/gdpr.consent"]);
}

TEST_F(ConsentTest, WhoAsksForItSeesWhatHoldsAndCloses) {
  Arrive();
  EXPECT_FALSE(Find("Question/Close"));
  Tap("Question/Refuse");
  // Four rounds: not given and given, each closed once with Back and once by a press at (20, 300).
  // Closing must leave the status as it was.
  for (bool isGiven : {false, true}) {
    if (isGiven) PrivacyConsent::SetStatus(ConsentStatus::Obtained);
    for (bool byKey : {true, false}) {
      PrivacyConsent::Inst()->ShowGDPR();
      Run(0.3);
      EXPECT_EQ(bool(Find("Reject/Box/Check")), isGiven);
      EXPECT_EQ(bool(Find("Question/Ok")), isGiven);
      EXPECT_EQ(bool(Find("Question/Refuse")), !isGiven);
      if (isGiven && byKey) Save("consent-given");
      if (byKey)
        Back();
      else
        Input::Press(1, {20, 300}), Frame(), Input::Release(1), Run(0.1);
      EXPECT_FALSE(PrivacyConsent::IsOpened());
      EXPECT_EQ(PrivacyConsent::GetStatus(), isGiven ? ConsentStatus::Obtained : ConsentStatus::Required);
    }
  }
}

TEST_F(ConsentTest, ANetworkIsSwitchedOffOnlyWhenConfirmed) {
  Arrive();
  Tap("Question/Choices");
  EXPECT_EQ(TextOf("Iron_Source"), "Iron Source");
  for (bool byKey : {false, true}) {
    Tap("Iron_Source");
    byKey ? Back() : TapText("Cancel");
    EXPECT_TRUE(IsOn("Iron_Source"));
    EXPECT_EQ(GDPRConsentOptions::Options(), 4'294'967'295);
  }
  Tap("Iron_Source");
  TapText("Confirm");
  EXPECT_TRUE(Shows("from now on"));
  // Options are a mask of 32 bits, all set at first. 4294967295 - 4294967039 = 256, so confirming
  // clears bit 8 alone.
  EXPECT_EQ(Preferences::GetText("gdpr_options"), "4294967039");
  Tap("Partners/Decline");

  LogInAgain();
  Tap("Question/Choices");
  EXPECT_FALSE(IsOn("Iron_Source"));
  // Switching a network on again takes effect with the tap, with no Confirm in between.
  Tap("Iron_Source");
  EXPECT_EQ(GDPRConsentOptions::Options(), 4'294'967'295);
  Back();
  EXPECT_FALSE(Find("Partners"));
}

TEST_F(ConsentTest, FollowsTheCountry) {
  Arrive();
  Tap("Question/Choices");
  Tap("Partners/Decline");
  Change(*backend, [](tessel::LocalUser& user) { user.account->country = CountryCode::US; });
  Await([] { return *PrivacyConsent::Status == ConsentStatus::NotRequired; });
  ComeBack();
  EXPECT_FALSE(PrivacyConsent::IsOpened());
}

// GoogleTest skips names beginning with DISABLED_ unless told to run them. This one checks nothing
// itself and only saves pictures to look at.
TEST_F(ConsentTest, DISABLED_Pictures) {
  Arrive();
  SaveShapes("consent");
  for (std::string language : {"en", "de", "ar"}) {
    SetLanguage(language);
    ComeBack();
    Tap("Question/Accept");
    Save("consent-" + language);
    Tap("Question/Choices");
    Tap("Criteo");
    Tap("Answers/Default");
    Save("consent-partners-" + language);
  }
}

}  // namespace
}  // namespace game

#include "engine/canvas/UiRect.h"
#include "online/GameEvents.h"
#include "services/LocalAds.h"
#include "telemetry/Watched.h"
#include "telemetry/consent/GDPRConsentOptions.h"
#include "telemetry/consent/PrivacyConsent.h"
#include "ui/core/UIToggle.h"

namespace game {
namespace {

struct ConsentTest : Watched {
  ConsentTest() {
    uint16_t port = Backend().server.Port();
    StopBackend();
    backend.emplace(tessel::LocalBackendSettings{.port = port, .country = CountryCode::IE});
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
  bool IsOn(const char* network) { return Find(network)->Get<UIToggle>()->IsOn(); }

  std::optional<tessel::LocalBackend> backend;
  std::vector<bool> answers;
};

TEST_F(ConsentTest, IsAskedUntilItIsGiven) {
  Arrive();
  EXPECT_EQ(Preferences::GetInt("pa_consent"), 2);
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

  ComeBack();
  Tap("Question/Accept");
  Tap("Question/Ok");
  EXPECT_EQ(Preferences::GetInt("pa_consent"), 3);
  EXPECT_EQ(answers, (std::vector{false, true}));
  ComeBack();
  EXPECT_FALSE(PrivacyConsent::IsOpened());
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
  EXPECT_TRUE(Shows("from the next start"));
  EXPECT_EQ(Preferences::GetText("gdpr_options"), "4294967039");
  Tap("Partners/Decline");

  ComeBack();
  Tap("Question/Choices");
  EXPECT_FALSE(IsOn("Iron_Source"));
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

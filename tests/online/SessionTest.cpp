/*
 * Plays the game's sign-in against a backend and a web server that live inside the test: settings
 * are fetched over HTTP, the endpoint they name is connected to, and the device logs in. Offer
 * puts the settings in place, Start then clones the session, and AwaitState runs the world until
 * the session gets there; SignIn does all three. Events and changes of state add words to one
 * shared string, so tests compare the order of what happened as text. Several tests stop, delay or
 * refuse on the backend's side and check how the session recovers.
 */
#include "backend/client/BackendSettings.h"
#include "backend/client/messaging/NetworkClient.h"
#include "backend/client/modules/Authentication.h"
#include "backend/client/modules/CloudRequest.h"
#include "backend/client/modules/UserInventory.h"
#include "backend/local/LocalBackend.h"
#include "backend/protocol/Economy.h"
#include "backend/protocol/Groups.h"
#include "engine/storage/Preferences.h"
#include "engine/world/Device.h"
#include "engine/world/Resources.h"
#include "match/players/PlayerData.h"
#include "match/rules/GameplayConst.h"
#include "match/rules/ModeManagerBase.h"
#include "match/session/GameServerConnector.h"
#include "match/session/MatchHost.h"
#include "missions/MissionManager.h"
#include "net/NetworkManager.h"
#include "net/NetworkServer.h"
#include "online/GameEvents.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselAuth.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/TesselUserInventory.h"
#include "online/data/Title.h"
#include "online/ping/PingRegionManager.h"
#include "online/ping/PingResult.h"
#include "support/Sockets.h"
#include "support/TestWorld.h"
#include "support/WebServer.h"
#include "support/net/TestLine.h"
#include "ui/windows/UIPopup.h"

namespace game {
namespace {

using AuthState = TesselAuth::AuthState;

// The game's session and its backend, with real sockets between them.
class SessionTest : public TestWorld {
 public:
  // These events don't belong to a session, so the listeners are in place before Start and catch
  // the first log-in too.
  SessionTest() {
    line.Join(world);
    GameEvents::OnTesselDisconnected->Add([this] { story += "lost "; });
    GameEvents::OnTesselReconnected->Add([this] { story += "back "; });
    GameEvents::OnBackendAuthenticated->Add([this] { story += "in "; });
  }

  // Members are destroyed in reverse order, so the story would go before the session. Destroying
  // the session here lets its listeners write their last words into a string that still exists.
  ~SessionTest() override {
    // The reference is empty when a test has started no session or has already destroyed it.
    if (session) DestroyNow(session->GetObject());  // it tells the test
  }

  // Where games look for the settings, one address after the other.
  void Offer(std::vector<std::string> answers) {
    // The path is an index into the answers: a request for "/1" loses its slash, becomes 1 and
    // gets the second answer. The lambda holds its own copy of them, as it is called long after
    // Offer has returned.
    web.emplace([=](const std::string& path) { return answers.at(std::stoul(path.substr(1))); });
    // Addresses are appended to the list in the shared settings resource. Offering twice needs a
    // Clear in between, or the old addresses stay in front.
    List<Text>& addresses = Resources::Load<tessel::BackendSettings>("Backend")->settingsAddresses;
    for (size_t i = 0; i < answers.size(); ++i) addresses.Add(web->Url("/" + std::to_string(i)));
  }
  std::string Settings() { return WebServer::Answer(Files::ReadText("backend/tessel.json").Str()); }

  // Call Offer first. The listeners are attached right after the clone, before another frame runs,
  // which is early enough to hear FetchingEndpoints. The false keeps them from being called at
  // once with the present value, so the story holds changes alone.
  void Start() {
    session = Clone(Resources::Load<TesselManager>("Prefabs/Services/Session"));
    session->Auth->SetLogInMethod({session->Auth.get(), &TesselAuth::LogInWithDevice});
    session->IsReady.AddListener([this](bool isReady) { story += isReady ? "ready " : "unready "; }, false);
    session->Auth->State.AddListener([this](AuthState state) { story += EnumText(state) + " "; }, false);
  }
  void Await(const std::function<bool()>& test) { WebServer::Await(world, test); }
  // Compares the present state, not its history: waiting for a state that the session is already
  // in ends without any change.
  void AwaitState(AuthState state) {
    Await([=, this] { return session->Auth->State.Value == state; });
  }
  // Leaves a session that is logged in and has its first data. The story is emptied last, so a
  // test sees just what it causes itself.
  void SignIn() {
    Offer({Settings()});
    Start();
    AwaitState(AuthState::Authenticated);
    bool isAnswered = false;  // and so is all that was asked before
    session->User->FetchCombinedData(tessel::CombinedDataParams(), [&](const auto&) { isAnswered = true; });
    Await([&] { return isAnswered; });
    story.clear();
  }

  net::TestLine line{1};
  // Optional, so that a test can end the backend midway and put another with different settings in
  // its place.
  std::optional<tessel::LocalBackend> backend{std::in_place};
  std::optional<WebServer> web;
  Ref<TesselManager> session;
  // One word and a space for each event or change of state, in the order they came.
  std::string story;
};

TEST_F(SessionTest, FromTheFirstStartToAReward) {
  // The first address answers with an error, so the second is asked. Its settings are good and the
  // third isn't needed, which makes two requests.
  Offer({WebServer::Answer("", "500 Broken"), Settings(), Settings()});
  Start();
  AwaitState(AuthState::Authenticated);
  // The session is ready and the event has been raised before the state becomes Authenticated, so
  // whoever waits for that state finds both done.
  EXPECT_EQ(story, "FetchingEndpoints Connecting Connected Authenticating ready in Authenticated ");
  EXPECT_EQ(web->Requests(), 2);
  EXPECT_EQ(Preferences::GetText("tessel_connection"), R"({"endpoints":[")" + backend->Endpoint() + "\"]}");
  EXPECT_EQ(LocalPlayerInfo::PlayerID(), session->Client->Auth->UserId());
  EXPECT_TRUE(session->User->ShopStorefront.HasValue());

  TesselUserInventory& inventory = *session->Inventory;
  // The callback carries the answer into the game's inventory. The hero is selected only after the
  // wait has seen it unlocked there.
  session->Client->Inventory->ChooseInitialHero.Execute(
      {.heroId = "h_panda"},
      [&](const tessel::ChooseInitialHeroResponse& response) { inventory.Update(*response.inventory); });
  Await([&] { return inventory.Heroes.Find("h_panda")->IsUnlocked(); });
  LocalPlayerInfo::SetSelectedCharacter(inventory.Heroes.Find("h_panda"));

  MatchHost::Inst()->StartMatch("brawl");
  Await([] { return ModeManagerBase::HasInstance() && PlayerData::FindById(LocalPlayerInfo::PlayerID(), true); });
  EXPECT_TRUE(GameplayConst::Scenes::ALL.Contains(Scenes::ActiveName()));
  EXPECT_EQ(PlayerData::FindById(LocalPlayerInfo::PlayerID(), true)->HeroId(), "h_panda");

  // Read before the request, so the check holds whatever number of coins the account begins with.
  int coins = inventory.Coins.Value;
  session->Client->Inventory->GrantMatchReward.Execute(
      {.heroId = "h_panda", .rewardCoins = 25},
      [&](const tessel::GrantMatchRewardResponse& response) { inventory.UpdateCurrency(response.currency); });
  Await([&] { return inventory.Coins.Value == coins + 25; });

  Add<MissionManager>();  // what else the menu needs of an account
  Clone(Resources::Load<Object>("Prefabs/Services/Voice"), session->GetTransform());
  WorldSettings::Current->arguments.push_back("-anyhero");
  GameServerConnector::Inst()->ExitToMenu();
  // The server has stopped by the time ExitToMenu returns. The scene and the network manager are
  // checked after the world has run on a little.
  EXPECT_FALSE(net::NetworkServer::IsActive());
  Run(0.1);
  EXPECT_EQ(Scenes::ActiveName(), "MainMenu");
  EXPECT_FALSE(*net::NetworkManager::Singleton);
  // Leaving a match ends the game's own network but keeps the connection to the backend.
  EXPECT_TRUE(session->Client->Client->Connected());
}

// A home's outer address often doesn't lead back into it, and the inner one changes.
TEST_F(SessionTest, FindsAllOfTheBackendWhereItHasCalledIt) {
  backend.reset();
  // Names under .invalid never resolve, so the address that the backend gives for itself is
  // useless here. The settings lead to it as localhost instead.
  backend.emplace(tessel::LocalBackendSettings{.address = "outside.invalid"});
  Offer({WebServer::Answer(Format(R"({"endpoints":["localhost:{0}"]})", backend->server.Port()).Str())});
  Start();
  EXPECT_EQ(TesselAuth::WayTo("outside.invalid:7001"), "outside.invalid:7001") << "nobody knows yet";
  AwaitState(AuthState::Authenticated);
  // Just the host is exchanged, for the address at which the backend was reached; port 7001 stays
  // as it was.
  EXPECT_EQ(TesselAuth::WayTo("outside.invalid:7001"), "127.0.0.1:7001") << "it has been looked up";
  EXPECT_EQ(TesselAuth::WayTo("fleet.invalid:7001"), "fleet.invalid:7001") << "another machine";
  Add<PingRegionManager>();
  Await([] { return PingRegionManager::Inst()->IsReady(); });
  EXPECT_LT(PingRegionManager::Inst()->Results["local"]->TimesAverage(), 1000);
}

TEST_F(SessionTest, HealsAfterAnOutage) {
  SignIn();
  // Noted while the backend still runs: its successor must listen on the same port, or the known
  // endpoint would lead nowhere.
  uint16_t port = backend->server.Port();
  backend.reset();
  AwaitState(AuthState::None);
  Run(20);
  backend.emplace(tessel::LocalBackendSettings{.port = port});
  AwaitState(AuthState::Authenticated);
  // "None lost " is ten characters long. The search for another "lost" therefore starts at 10, and
  // finding none shows that one outage is told once, however many attempts fail.
  EXPECT_EQ(story.substr(0, 10), "None lost ");
  EXPECT_TRUE(story.ends_with("back Connected Authenticating in Authenticated ")) << story;
  EXPECT_EQ(story.find("lost", 10), std::string::npos);
  // The count includes the request made by SignIn.
  EXPECT_LE(web->Requests(), 3) << "each 20 seconds at most";
  EXPECT_TRUE(session->IsReady);
}

TEST_F(SessionTest, LooksForTheBackendAsOftenOnASlowComputer) {
  SignIn();
  backend.reset();
  AwaitState(AuthState::None);
  auto tries = [&] { return std::ranges::count(lines, "Tessel disconnected, reconnecting ..."); };
  const auto before = tries();
  // Sixty frames of 0.5 make 30 seconds in coarse steps. At least four attempts must fall into
  // them, so the pace has to follow time and not the number of frames.
  for (int i = 0; i < 60; ++i) world.Frame(0.5);
  EXPECT_GE(tries() - before, 4);
}

// With no dialog there to ask, as in a game that starts with a scene.
TEST_F(SessionTest, TriesAgainAfterARefusalAndOnlyThen) {
  KeepBackendInStep();
  KeepClientInStep();
  Clone(Resources::Load<Object>("Prefabs/Interface/PopUps"));
  Offer({Settings()});
  backend->trouble.refused = 1;
  Start();
  ExpectLine("Authentication error");
  ExpectLine("] Error: Locked");
  AwaitState(AuthState::Authenticating);
  Run(5);
  EXPECT_TRUE(UIPopup::Main()->IsOpen());
  // No log-in is called by hand after this: once the refusals end, the session has to try again by
  // itself.
  backend->trouble.refused = 0;
  AwaitState(AuthState::Authenticated);
  EXPECT_FALSE(UIPopup::Main()->IsOpen()) << "what it told is over";
  Run(40);
  // Searches for a second "in " behind the first. "Authenticating " doesn't match, because a g
  // follows its "in".
  EXPECT_EQ(story.find("in ", story.find("in ") + 1), std::string::npos) << story;

  // Nor after one that a later log-in has made good.
  backend->trouble.refused = 1;
  ExpectLine("Authentication error");
  ExpectLine("] Error: Locked");
  session->Auth->LogInWithDevice();
  Run(5);
  backend->trouble.refused = 0;
  story.clear();
  // This log-in succeeds after a refused one. The story must still hold a single "in " after 40
  // seconds, so a retry left over from the refusal must not run.
  session->Auth->LogInWithDevice();
  Run(40);
  EXPECT_EQ(story, "in ");
}

// As when a whole school begins in the same minute.
TEST_F(SessionTest, WaitsForItsTurnWithoutAPopUp) {
  KeepBackendInStep();
  KeepClientInStep();
  Clone(Resources::Load<Object>("Prefabs/Interface/PopUps"));
  Offer({Settings()});
  int asked = 0;
  // Counts each log-in request and answers it with TooFast, so none succeeds and the session stays
  // in Authenticating.
  backend->OnAnybody(ClassOf<tessel::LogInWithDeviceIDRequest>(),
                     [&](int, const tessel::AnyMessage&) { return ++asked, tessel::AnyAnswer(tessel::TooFast()); });
  Start();
  for (int i = 0; i < 2; ++i) ExpectLine("Authentication error");
  AwaitState(AuthState::Authenticating);
  // The second request has to come within 24 seconds. The extra second lets its answer arrive and
  // would show a third request that followed at once.
  for (int second = 0; second < 24 && asked < 2; ++second) Run(1);
  Run(1);
  EXPECT_EQ(asked, 2);
  EXPECT_FALSE(UIPopup::Main()->IsOpen());
}

TEST_F(SessionTest, TellsNothingOfALogInThatWasLostWithItsLine) {
  KeepBackendInStep();
  KeepClientInStep();
  Clone(Resources::Load<Object>("Prefabs/Interface/PopUps"));
  Offer({Settings()});
  // Holds the answer back long enough for the first log-in to be still open when the connection is
  // cut below.
  backend->trouble.delay = 40;
  Start();
  AwaitState(AuthState::Authenticating);
  Run(8);
  story.clear();
  session->Client->Client->Disconnect();
  // The story was emptied before the cut, so this word belongs to the second log-in. The 408 of
  // the first arrives while the second is waiting, and must open no dialog.
  Await([&] { return story.ends_with("Authenticating "); });
  ExpectLine("Authentication error : ErrorCode (408)");
  Run(9);
  EXPECT_FALSE(UIPopup::Main()->IsOpen()) << "the next one is under way";
}

TEST_F(SessionTest, AnotherAccountFindsNothingOfTheFormerOne) {
  SignIn();
  Preferences::SetText("favourite", "panda");
  session->Auth->LogInWithDevice();
  AwaitState(AuthState::Authenticated);
  // The state can still be Authenticated from before, so it is this wait for the event that proves
  // the log-in was answered.
  Await([&] { return story == "in "; });
  EXPECT_EQ(Preferences::GetText("favourite"), "panda");

  // The same call now logs in as a different device and so reaches another account, whose arrival
  // must clear the preferences.
  Device::Facts->id = "another device";
  bool wasWiped = false;
  // Looks at the preferences at the very moment the account changes. Wiping them any later would
  // leave the flag false.
  session->User->Account.AddListener([&] { wasWiped = Preferences::GetText("favourite").IsEmpty(); }, false);
  session->Auth->LogInWithDevice();
  Await([&] { return story == "in in "; });
  EXPECT_TRUE(wasWiped) << "before the new data came";
  // These two entries must be present after the wipe: the id of the new player and the connection
  // in use.
  EXPECT_EQ(Preferences::GetText("player_id"), session->Client->Auth->UserId());
  EXPECT_FALSE(Preferences::GetText("tessel_connection").IsEmpty());
}

TEST_F(SessionTest, UnreadableSettingsAreInvalid) {
  Preferences::SetText("tessel_connection", R"({"endpoints": [" "]})");
  // The first address answers successfully, but with a web page. By the time the failure is told,
  // the second address hasn't been asked.
  Offer({WebServer::Answer("<html>Log in to this network</html>"), Settings()});
  Start();
  int failures = 0;
  session->Auth->OnUnableToFetchSettings.Add([&] { ++failures; });
  ExpectLine("the connection settings");
  Await([&] { return failures > 0; });
  EXPECT_EQ(session->Auth->State.Value, AuthState::FetchingEndpoints);
  EXPECT_EQ(web->Requests(), 1);

  web.reset();
  Resources::Load<tessel::BackendSettings>("Backend")->settingsAddresses.Clear();
  Offer({Settings()});
  session->Auth->ForceReconnect();
  AwaitState(AuthState::Authenticated);
}

TEST_F(SessionTest, ASecondOneLeavesTheFirstAlone) {
  SignIn();
  Ref<TesselManager> second = Clone(Resources::Load<TesselManager>("Prefabs/Services/Session"));
  Run(0.1);
  // The surplus session is soon gone. Its end must not reset the static data or the connection,
  // which belong to the first.
  EXPECT_FALSE(second);
  EXPECT_TRUE(*SharedCatalog::IsFetched);
  EXPECT_TRUE(*Title::IsFetched);
  EXPECT_TRUE(session->Client->Client->Connected());
  EXPECT_EQ(Scenes::FindAll<GameServerConnector>().Count(), 1);

  // Now the first one goes: it tells "unready" once, without a "lost", and the shared catalog is
  // reset.
  Destroy(session->GetObject());
  Frame();
  EXPECT_EQ(story, "unready ");
  EXPECT_FALSE(*SharedCatalog::IsFetched);
}

TEST_F(SessionTest, NamesHaveThreeToTwentyFiveCharacters) {
  SignIn();
  TesselUserData& user = *session->User;
  int changes = 0;
  user.Data.AddListener([&] { ++changes; }, false);
  Text longest = std::string(25, 'x');
  // Short names are padded with spaces to three characters, "Z" on both sides and "Bo" behind. The
  // name of 26 characters is cut to 25.
  for (auto [typed, shown] :
       {std::pair<Text, Text>("Z", " Z "), {"Bo", "Bo "}, {"Ann", "Ann"}, {longest + "y", longest}}) {
    user.PostDisplayName(typed);
    EXPECT_EQ(user.Data.Value->displayName, shown);
  }
  // Posting the name that is already shown raises no update, so the count stays at one for each of
  // the four names above.
  user.PostDisplayName(longest);
  EXPECT_EQ(changes, 4);
  ExpectLine("at least 1 character");
  user.PostDisplayName("");
  Await([&] { return backend->users.Find(user.Account.Value->id)->data->displayName == longest; });
}

TEST_F(SessionTest, ANewNameOutlastsOlderDataThatComeLater) {
  SignIn();
  TesselUserData& user = *session->User;
  bool isIn = false;
  tessel::CombinedDataParams wanted;
  wanted.userData = true;
  // Asked before the rename, so the answer may still carry the old name. The listener checks at
  // each update that "Robin" isn't overwritten.
  user.FetchCombinedData(wanted, [&](const auto&) { isIn = true; });
  user.PostDisplayName("Robin");
  user.Data.AddListener([&] { EXPECT_EQ(user.Data.Value->displayName, "Robin"); }, false);
  Await([&] { return isIn; });
}

TEST_F(SessionTest, TellsOfErrorsOneAtATime) {
  SignIn();
  Clone(Resources::Load<Object>("Prefabs/Interface/PopUps"));
  auto fail = [](auto code) {
    tessel::CloudRequestEvents::OnErrorResponse->Raise(tessel::ToResponse(code, "Too late."));
  };
  // This code is passed over: it opens no dialog and no line is expected for it.
  fail(tessel::GroupErrorCode::DoesNotExist);
  Ref<UIPopup> popup = UIPopup::Main();
  EXPECT_FALSE(popup->IsOpen());
  ExpectLine("[408] Error: RequestTimeout<br>Too late.");
  fail(tessel::ErrorCode::RequestTimeout);
  EXPECT_TRUE(popup->IsOpen());
  // Errors that come while the dialog is open are logged, but must not add visible texts to it;
  // the count is compared at the end.
  int texts = popup->GetAllInChildren<LocalizedText>(ActiveOnly).Count();
  ExpectLine("[108] Error: MemberLimitReached<br>");
  fail(tessel::GroupErrorCode::MemberLimitReached);
  // A code without a name still gives a line, with nothing between the colon and the break.
  ExpectLine("[7] Error: <br>");
  fail(tessel::ErrorCode(7));
  EXPECT_EQ(popup->GetAllInChildren<LocalizedText>(ActiveOnly).Count(), texts);
}

}  // namespace
}  // namespace game

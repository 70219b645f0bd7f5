/*
 * Takes a test phone through log-in, linking, unlinking and restarts, and compares the account id
 * before and after. A phone is its data folder: Start removes the running player and launches a
 * new one on the folder it is given, so the same name again means the same device with what it had
 * stored. A test goes from Start to the menu, by a log-in button or without one, and notes Id to
 * compare with later. Troubles are switched on at the backend for the step they are meant for and
 * off again before the player is to succeed.
 */
#include "backend/client/messaging/NetworkClient.h"
#include "backend/local/LocalBackend.h"
#include "online/Errands.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselManager.h"
#include "services/LocalGamesServices.h"
#include "services/LocalSocialLogin.h"
#include "support/menu/MenuTest.h"
#include "ui/windows/UIPopup.h"

namespace game {
namespace {

using services::LocalGamesServices;
using services::LocalSocialLogin;

// Whose account comes back at the next start, with a new process on the same phone.
struct WhoPlaysTest : MenuTest {
  // The old player goes first, as the new one may use the same folder. The gaming account is set
  // between AddPlayer and Launch, so that the first log-in already finds it; without the argument
  // it is set to an absent text.
  void Start(const char* folder, const Text& gamesAccount = {}) {
    if (player) RemovePlayer(*player);
    player = &AddPlayer(Files::DataFolder() / folder);
    player->In([&] { LocalGamesServices::Current->account = gamesAccount; });
    player->Launch();
  }
  void Come(const char* button) {
    Await([&] { return bool(player->Find(button)); });
    player->Tap(button);
    player->AwaitMenu();
  }
  Text Id() {
    return player->In([] { return LocalPlayerInfo::PlayerID(); });
  }
  // The half second after the words have appeared keeps the tap that follows out of the popup's
  // first frame.
  void AwaitPopup(std::string_view words) {
    Await([&] { return player->Shows(words); });
    Run(0.5);
  }
  void AwaitLogIn() {
    Await([&] { return player->In(&Errands::IsSignedIn); });
  }

  MenuPlayer* player = nullptr;
};

TEST_F(WhoPlaysTest, WhoFailsToSaveHisAccountComesBackToIt) {
  // Two accounts are made first, one by the gaming account Robin and one by the social user robin,
  // so that the link attempts below meet accounts that are taken.
  Start("robins", "Robin");
  player->AwaitMenu();
  Start("robins-other");
  player->In([] { LocalSocialLogin::Current->user = "robin"; });
  player->AwaitMenu();

  // A case holds the folder, the log-in button, the gaming account at the start and the link to
  // try. A null button means that the gaming account alone leads to the menu. The link is in each
  // case a way by which he hasn't come.
  const std::tuple<const char*, const char*, Text, const char*> kCases[] = {
      {"guest", "LogIn/Guest", {}, "Account/Social"},
      {"guest-2", "LogIn/Guest", {}, "Account/Games"},
      {"network", "LogIn/Social", {}, "Account/Games"},
      {"games", nullptr, "Kim", "Account/Social"}};
  for (const auto& [folder, button, gamesAccount, link] : kCases) {
    SCOPED_TRACE(folder);
    Start(folder, gamesAccount);
    button ? Come(button) : player->AwaitMenu();
    const Text id = Id();
    player->In([] {
      LocalSocialLogin::Current->nextUser = "robin";
      LocalGamesServices::Current->account = "Robin";
    });

    player->Tap("Home/Settings");
    player->Tap(link);
    AwaitPopup("#AccountAlreadyLinked");
    player->TapText("Cancel");

    ExpectLineOf(*player, "Refused");
    Backend().trouble.refused = 1;
    player->Tap(link);
    AwaitPopup("#error_busy");
    Backend().trouble.refused = 0;
    player->TapText("Ok");

    // With the answer lost the game can't know whether the link was made; it drops its log-in and
    // signs in again once the backend answers. The id must then be the one from before, not that
    // of a Robin.
    Backend().trouble.lost = 1;
    player->Tap(link);
    Await([&] { return !player->In(&Errands::IsSignedIn); });
    Backend().trouble.lost = 0;
    AwaitLogIn();
    EXPECT_EQ(Id(), id);

    // The guests and the social player now start with Robin's gaming account on the phone, which
    // opens somebody else's account, and must still come back to their own. The fourth case keeps
    // Kim.
    Start(folder, gamesAccount.IsAbsent() ? "Robin" : gamesAccount);
    player->AwaitMenu();
    EXPECT_EQ(Id(), id);
  }
}

TEST_F(WhoPlaysTest, AGuestWhoTriesAnotherButtonInVainComesBackByHis) {
  Start("phone");
  Come("LogIn/Guest");
  const Text id = Id();
  player->Tap("Home/Settings");
  player->Tap("Sign out");
  player->TapText("Yes");
  Await([&] { return bool(player->Find("LogIn/Social")); });
  for (const char* line : {"Authentication error", "] Error: "}) ExpectLineOf(*player, line);
  // A refused log-in by the social button must not cost the guest his way back: his own button
  // still leads to the id noted at the start.
  Backend().trouble.refused = 1;
  player->Tap("LogIn/Social");
  AwaitPopup("#error_busy");
  Backend().trouble.refused = 0;
  player->TapText("Ok");
  Come("LogIn/Guest");
  EXPECT_EQ(Id(), id);
}

TEST_F(WhoPlaysTest, HisOnlyWayInStays) {
  for (const char* way : {"Social", "Games"}) {
    const bool isByGames = std::string(way) == "Games";
    // The way's name serves as the folder too, so the two rounds share no stored data. With Kim's
    // gaming account the menu comes without a button.
    Start(way, isByGames ? Text("Kim") : Text());
    isByGames ? player->AwaitMenu() : Come("LogIn/Social");
    const Text id = Id();
    ExpectLineOf(*player, "#error_only_way_in");
    player->Tap("Home/Settings");
    player->Tap("Account/" + std::string(way));
    player->TapText("Yes");
    AwaitPopup("#error_only_way_in");
    player->Save(std::string("only_way_in_") + way);
    player->TapText("Ok");
    EXPECT_EQ(player->TextOf("Account/" + std::string(way) + "/State"), "Connected");
    Start(way, isByGames ? Text("Kim") : Text());
    player->AwaitMenu();
    EXPECT_EQ(Id(), id);
  }
}

// The log-in by what he has unlinked would make a new account: after the next outage, or after this very answer's loss.
TEST_F(WhoPlaysTest, WhoUnlinksHisWayInComesByAnother) {
  for (bool isAnswerLost : {false, true}) {
    SCOPED_TRACE(isAnswerLost);
    // A folder for each round, so that the second begins with a new guest too.
    const char* folder = isAnswerLost ? "phone" : "tablet";
    Start(folder);
    Come("LogIn/Guest");
    const Text id = Id();
    player->Tap("Home/Settings");
    player->Tap("Account/Social");
    Await([&] { return player->TextOf("Account/Social/State") == "Connected"; });
    // He signs out and returns by the social button, so that the way he unlinks below is the one
    // he last came by.
    player->Tap("Sign out");
    player->TapText("Yes");
    Come("LogIn/Social");
    EXPECT_EQ(Id(), id);

    player->Tap("Home/Settings");
    player->Tap("Account/Social");
    // Set after the tap on the account's button and before the Yes, so that the lost answer is the
    // one to the unlinking. In the other round that answer arrives, the state turns to "Not
    // connected", and the backend is stopped only then.
    if (isAnswerLost) Backend().trouble.lost = 1;
    player->TapText("Yes");
    if (!isAnswerLost) {
      Await([&] { return player->TextOf("Account/Social/State") == "Not connected"; });
      StopBackend();
    }
    Await([&] { return !player->In(&Errands::IsSignedIn); });
    isAnswerLost ? void(Backend().trouble.lost = 0) : StartBackend();
    AwaitLogIn();
    EXPECT_EQ(Id(), id);
    Start(folder);
    player->AwaitMenu();
    EXPECT_EQ(Id(), id);
  }
}

TEST_F(WhoPlaysTest, WhoseDeviceIsNotRecognizedMayPlayAsGuest) {
  // The fixture's backend has to give up its port before the shared one can listen there, as the
  // players keep the endpoint they know. From an endpoint like host:5000 the part after the last
  // colon, 5000, is taken.
  StopBackend();
  const int port = std::stoi(Endpoint().Split(':').back().Str());
  tessel::LocalBackend shared({.isShared = true, .port = uint16_t(port)});
  std::vector<Text> ids;
  for (const char* folder : {"phone", "tablet", "tablet"}) {
    Start(folder);
    player->In([] { LocalSocialLogin::Current->user = "robin"; });
    // One id noted means the second start, which is the tablet's first. Robin's log-in fails there
    // and the guest button gives another account, so ids[1] differs from ids[0]. The third start
    // finds that guest again without a button.
    if (ids.size() == 1) {
      for (const char* line : {"Authentication error", "] Error: "}) ExpectLineOf(*player, line);
      Await([&] { return player->In([] { return UIPopup::Main() && UIPopup::Main()->IsOpen(); }); });
      Run(0.5);
      player->TapText("Ok");
      Come("LogIn/Guest");
    }
    player->AwaitMenu();
    ids.push_back(Id());
  }
  EXPECT_NE(ids[0], ids[1]);
  EXPECT_EQ(ids[1], ids[2]);
}

TEST_F(WhoPlaysTest, WhoUnlinksTheOnlyWayThatIsOpenIsAskedForTheOther) {
  Start("phone", "Kim");
  player->AwaitMenu();
  const Text id = Id();
  player->Tap("Home/Settings");
  player->Tap("Account/Social");
  Await([&] { return player->TextOf("Account/Social/State") == "Connected"; });

  Start("phone");  // whose owner has taken his gaming account away
  Come("LogIn/Social");
  EXPECT_EQ(Id(), id);
  player->Tap("Home/Settings");
  player->Tap("Account/Social");
  player->TapText("Yes");
  // With the social link gone and no gaming account on the phone no way is open, so the log-in
  // screen has to return. Kim's account is given back only then and must lead to the same id.
  Await([&] { return bool(player->Find("LogIn/Games")); });
  player->In([] { LocalGamesServices::Current->account = "Kim"; });
  Come("LogIn/Games");
  EXPECT_EQ(Id(), id);
}

}  // namespace
}  // namespace game

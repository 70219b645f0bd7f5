/*
 * Plays the friends screens from end to end: simulated players, whose own state is reached through
 * In(), tap, type and open links against one local backend, and what one does is awaited on the
 * other's screen. Requests by code, by link and crossing requests run through that backend.
 * Limits, ranking and status lines are tested with friends put straight into Social::Friends(), of
 * whom the backend knows nothing. What depends on an answer is awaited, and a check that something
 * does not happen mostly comes after some time has run.
 */
#include "backend/client/TesselClient.h"
#include "backend/client/messaging/NetworkClient.h"
#include "backend/local/LocalBackend.h"
#include "backend/protocol/Statuses.h"
#include "engine/canvas/Label.h"
#include "engine/canvas/UiRect.h"
#include "engine/graphics/Screen.h"
#include "engine/world/Browser.h"
#include "engine/world/Clock.h"
#include "engine/world/Device.h"
#include "foundation/prefs/SecurePlayerPrefs.h"
#include "match/session/GameServerConnector.h"
#include "menu/shell/MenuManager.h"
#include "menu/social/boards/LeaderboardClient.h"
#include "menu/social/friends/AddFriendsUI.h"
#include "menu/social/friends/FriendInviteList.h"
#include "menu/social/friends/FriendList.h"
#include "menu/social/friends/PotentialTeammateList.h"
#include "missions/trackers/MissionWays.h"
#include "models/TitleSettings.h"
#include "online/GameEvents.h"
#include "online/TesselUserInventory.h"
#include "online/data/TesselTime.h"
#include "online/data/Title.h"
#include "online/social/FriendRequests.h"
#include "support/WebServer.h"
#include "support/Words.h"
#include "support/menu/SocialTest.h"
#include "telemetry/links/FirebaseDynamicLinks.h"
#include "ui/core/UIButtonBase.h"
#include "ui/localization/LocalizedText.h"

namespace game {
namespace {

// The first player, me, stands in the menu as Robin before each test begins. Other players are
// added by the tests that need them.
struct FriendsTest : SocialTest {
  void SetUp() override { Arrive(me, "Robin"); }

  // Only this device knows of him.
  Shared<FriendState> Invent(const Text& name, int trophies = 0) {
    // The id is built from the name, so a test can find the row by a path such as "FRIEND-OF-Sam".
    // Profile and state must be stored under the same id, as the lists need both. No event is
    // raised here: invent friends before opening a screen, or raise one through SetOnline().
    auto profile = Shared<PlayerProfileModel>::Make(PlayerProfileModel{.id = "FRIEND-OF-" + name, .displayName = name});
    profile->stats->totalTrophies = trophies;
    auto state = Shared<FriendState>::Make(profile->id);
    Social::Friends().Profiles.Add(profile->id, profile);
    Social::Friends().States.Add(profile->id, state);
    return state;
  }
  // Session and status are both in place before the event is raised, because its listeners read
  // them from the state they are handed.
  static void SetOnline(const Shared<FriendState>& state, const tessel::PlayerStatusMessage& status) {
    state->session = tessel::SessionState::LoggedIn;
    state->playerStatus = Shared<tessel::PlayerStatusMessage>::Make(status);
    Social::Friends().OnFriendStatusChanged.Raise(state);
  }
  Text Toast() { return TextOf("Toast/Title"); }
};

using FriendLinksTest = FriendsTest;
using FriendListsTest = FriendsTest;

// One pair goes through the whole life of a friendship: wrong codes, a refusal, a second request,
// acceptance and removal. The parts build on each other, so their order matters.
TEST_F(FriendsTest, ARequestByCodeIsRefusedThenAcceptedAndTheFriendRemoved) {
  // The name carries a markup tag on purpose. Wherever it is shown later, it is expected in the
  // form that Label::Harmless gives it.
  MenuPlayer& kim = Arrive("<size=300>Kim");
  int added = 0;
  GameEvents::OnFriendAdded->Add([&](const Text&) { ++added; });
  Tap("Home/Friends");
  EXPECT_TRUE(Shows("No friends yet"));
  // The code isn't there as soon as the screen opens. Copying before all six letters have come
  // would leave nothing usable for the other player.
  Await([&] { return TextOf("Code/Letters").Size() == 6; });
  Tap("Code/Copy");

  kim.Tap("Home/Friends");
  kim.Tap("Column/Add");
  // One is too short, the other has the length of a real code but belongs to nobody. Both must
  // leave the input open for another try, and the pause keeps the second round from seeing the
  // first one's message.
  for (const char* wrong : {"ab", "nosuch"}) {
    EnterCode(kim, wrong);
    Await([&] { return kim.Shows("Invalid Player ID") && kim.Find("Dark/Input"); });
    Run(2);
  }
  EnterCode(kim, ClipboardOf(me));
  Answer(me, "Delete");
  EXPECT_FALSE(Find("Requests/Accept"));

  // A second request to the same player is refused if it follows too soon, so time has to pass
  // before she asks again.
  for (MenuPlayer* player : {&me, &kim}) PassMinute(*player);
  kim.Tap("Column/Add");
  // Now she types the full id instead of the short code, and in lower case: the input has to take
  // either and ignore case.
  EnterCode(kim, IdOf(me).ToLower());
  AwaitText(me, Label::Harmless("<size=300>Kim") + "</color> wants");
  Run(kBreath);
  Back();
  Back();
  // Leaving the question unanswered must not lose the request. It stays counted on the badge and
  // can be accepted from the list.
  EXPECT_EQ(TextOf("Home/Friends/Badge"), "1");
  Tap("Home/Friends");
  // With the answer held back there is a moment between the tap and the backend's reply, in which
  // neither the message nor the event may come.
  Backend().trouble.delay = 1;
  Tap("Requests/Accept");
  EXPECT_FALSE(Shows("You have a new friend!") || added) << "before the backend has answered";
  Backend().trouble = {};
  AwaitText(me, "You have a new friend!");
  Await([&] { return kim.TextOf("Known/State") == "ONLINE"; });
  EXPECT_EQ(TextOf("Known/Name"), Label::Harmless("<size=300>Kim"));
  EXPECT_EQ(added, 1);

  kim.Tap("Known/Name");
  // This lies in the same row as the name, so the second tap closes the options that the first one
  // opened.
  kim.Tap("Known/Place");
  EXPECT_FALSE(kim.Find("Options/Remove"));
  kim.Tap("Known/Name");
  // The last size in the loop is the original one, so the taps after it find the screen as it was.
  // The options are open when the first change comes, and must be gone after it.
  const Vector2 shape = kim.In(&Screen::Size);
  for (Vector2 size : {Vector2(720, 960), shape}) {
    kim.In([&] { Screen::SetResolution(int(size.x), int(size.y)); });
    Run(0.3);
    EXPECT_FALSE(kim.Find("Options/Remove")) << "his row is elsewhere";
  }
  kim.Tap("Known/Name");
  kim.Tap("Options/Remove");
  Answer(kim, "Yes");
  // Removal works on both sides: she removes him, and his list empties without a tap of his own.
  AwaitText(me, "No friends yet");
  EXPECT_TRUE(kim.Shows("No friends yet"));
}

// Walks through the checks that AddFriend() makes before a request goes out, and reads the result
// from the toast. Where several reasons to refuse apply at once, the toast tells which is checked
// first.
TEST_F(FriendsTest, RequestsAreCheckedInTheirOrder) {
  constexpr const char* kLog = "friend_request_timestamps";
  OtherSettings& limits = *Title::Settings->Other.Value;
  limits.maxFriends = 1, limits.maxFriendRequestsPerDay = 2;
  // No answer comes within the test, so each toast is decided on this device alone.
  Backend().trouble.delay = 1e9;
  auto ask = [&](const Text& id) {
    AddFriendsUI::AddFriend(id);
    return Toast();
  };
  // The log maps the id that was asked to the time of asking. With nothing stored it reads as an
  // empty map.
  auto logged = [&] { return FromJson<Map<Text, int64_t>>(SecurePlayerPrefs::GetString(kLog, "{}")); };
  // Moves only the wall clock and runs no frames, so the steps between requests are exact to the
  // second.
  auto pass = [](int seconds) { Clock::SetUtc(Clock::UtcMs() + seconds * 1000); };

  for (const Text& id : {Text(), Text("12345678"), IdOf(me)}) EXPECT_EQ(ask(id), Words("Invalid Player ID"));
  EXPECT_TRUE(ask(Invent("Kim")->userId).Contains("Kim</color> is already"));
  EXPECT_EQ(ask("STRANGER1"), Words("Invite Sent")) << "with just as many friends as are allowed";
  Map<Text, int64_t> first = logged();
  // The same player can be asked again after ten seconds: at nine it is refused and the log keeps
  // its old time, at ten it is sent.
  pass(9);
  EXPECT_EQ(ask("STRANGER1"), Words("#LimitReached"));
  EXPECT_EQ(logged(), first);
  pass(1);
  EXPECT_EQ(ask("STRANGER1"), Words("Invite Sent"));
  // Asking STRANGER1 twice used up only one of the two requests, since the log has one entry for
  // each id. This is the second, so STRANGER2 is refused, though the log then holds three ids.
  EXPECT_EQ(ask("FRIEND-OF-Lou"), Words("Invite Sent"));
  EXPECT_EQ(ask("STRANGER2"), Words("#max_Requests_Reached"));
  EXPECT_EQ(logged().Count(), 3);

  // Lou is the second friend where one is allowed. The limit is checked before the friendship, or
  // the toast would say that he is a friend already.
  EXPECT_EQ(ask(Invent("Lou")->userId), Words("#max_Friends_Reached"));
  // Zero means no limit, for two friends are no hindrance now. Of the three logged ids Lou has
  // become a friend, which leaves two strangers, as many as a day allows.
  limits.maxFriends = 0;
  pass(10);
  EXPECT_EQ(ask("STRANGER2"), Words("Invite Sent")) << "who has become a friend doesn't count";
  // After a whole day the older entries are dropped, and only STRANGER3 is left in the log.
  pass(86'400);
  EXPECT_EQ(ask("STRANGER3"), Words("Invite Sent"));
  EXPECT_EQ(logged().Count(), 1);
}

TEST_F(FriendLinksTest, WhoStartsTheGameByALinkIsAFriendAndPays) {
  Tap("Home/Friends");
  Text link = ShareInvite(me);
  EXPECT_TRUE(Shows("#link_copied"));
  int coins = Session().Inventory->Coins.Value;

  // She is added without entering, because the link has to be in place before her game starts.
  MenuPlayer& kim = AddPlayer();
  kim.In([&] { Device::Facts->launchAddress = link; });
  kim.Enter();
  Answer(me, "Claim reward");
  Await([&] { return Knows(me, kim) && Knows(kim, me); });
  Await([&] { return CurrentScreen() == "Reward"; });
  // The reward is looked up in the backend's own record, not in what the screen shows. The link
  // must also be used up afterwards, or it would count again.
  EXPECT_GT(Backend().users.Find(IdOf(me))->inventory->currency["CO"], coins);
  EXPECT_TRUE(kim.In([] { return FirebaseDynamicLinks::Inst()->GetLinksWithParameter("").IsEmpty(); }));
}

TEST_F(FriendLinksTest, ALinkThatFailedCanBeTappedAgain) {
  MenuPlayer& kim = Arrive("Kim");
  Tap("Home/Friends");
  Text link = ShareInvite(me);
  // Her log already holds one request from just now, so with a limit of one the link's request is
  // one too many. The settings are fetched inside In() because they are hers, not the first
  // player's.
  OtherSettings* limits = kim.In([] {
    SecurePlayerPrefs::SetString("friend_request_timestamps",
                                 ToJson(Map<Text, int64_t>{{"SOMEBODY", TesselTime::ServerUtc()}}));
    return Title::Settings->Other.Value.Get();
  });
  int most = std::exchange(limits->maxFriendRequestsPerDay, 1);
  OpenLink(kim, link);
  AwaitText(kim, "#max_Requests_Reached");
  // The old limit returns and a minute passes, so neither the daily limit nor the wait between two
  // requests to one player stands in the way. What remains to be tested is whether the same link
  // still works.
  limits->maxFriendRequestsPerDay = most;
  PassMinute(kim);
  OpenLink(kim, link);
  Answer(me, "Claim reward");
  Await([&] { return Knows(me, kim) && Knows(kim, me); });
}

TEST_F(FriendLinksTest, ALinkThatIsOpenedWithoutALineWaitsForIt) {
  MenuPlayer& kim = Arrive("Kim");
  Tap("Home/Friends");
  Text link = ShareInvite(me);
  // The link is opened while the connection is down, and nobody taps it again. The request has to
  // be kept until she is connected once more.
  kim.In([&] { kim.Session().Client->Client->Disconnect(); });
  Run(0.1);
  OpenLink(kim, link);
  Answer(me, "Claim reward");
  Await([&] { return Knows(me, kim) && Knows(kim, me); });
}

TEST_F(FriendLinksTest, WhoOnlySaysThatHeCameByLinkMustAsk) {
  MenuPlayer& kim = Arrive("Kim");
  Text id = IdOf(me);
  kim.In([&] {
    // Only the message is sent, without a request to the backend. He is therefore asked like
    // anybody else instead of being offered the reward, and his consent alone makes no friendship.
    Social::Friends().SendFriendRequestMessage(id, {.displayName = "Kim", .inviteType = tessel::InviteType::DeepLink});
  });
  AwaitText(me, "#wants_to_be_friend");
  Answer(me, "Confirm");  // and the backend has never heard of her wish
  Await([&] { return Social::Friends().Requests.IsEmpty(); });
  EXPECT_FALSE(Shows("You have a new friend!") || Knows(me, kim) || Knows(kim, me));
}

TEST_F(FriendsTest, RequestsComeOneAfterTheOtherUnlessHeWantsQuiet) {
  // Lou enters without a name, which is why the question about her speaks of "A new player".
  MenuPlayer &kim = Arrive("Kim"), &lou = AddPlayer(), &max = Arrive("Max");
  lou.Enter();
  Text id = IdOf(me);
  for (MenuPlayer* sender : {&kim, &lou}) sender->In([&] { AddFriendsUI::AddFriend(id); });
  Await([&] { return Social::Friends().Requests.Count() == 2; });
  GameServerConnector::Inst()->ExitToMenu();
  // The old menu is still ready just after the call. Without waiting for it to go, AwaitMenu()
  // could return at once and the checks would look at the old one.
  Await([] { return !MenuManager::IsReady->Value; });
  AwaitMenu();
  // Two requests are waiting, but the new menu brings up just one. The second follows when the
  // first has been answered.
  EXPECT_EQ(MenuManager::Inst()->friendInviteList->Spawned.Count(), 1);
  EXPECT_EQ(TextOf("Home/Friends/Badge"), "1");
  AwaitText(me, "Kim</color> wants to be your friend");
  Answer(me, "Confirm");
  AwaitText(me, "A new player</color> wants to be your friend");
  Answer(me, "Confirm");
  Await([&] { return Knows(me, kim) && Knows(me, lou); });

  Tap("Home/Team");
  Tap("Quiet/Toggle");
  Back();
  max.In([&] { AddFriendsUI::AddFriend(id); });
  Await([&] { return TextOf("Home/Friends/Badge") == "1"; });
  // A window would need a moment to open, so the check waits a second. In quiet mode the badge
  // alone tells of the request.
  Run(1);
  EXPECT_FALSE(Find("Main/Window"));

  // A friend's new name must reach the list too. The row is found by id, which the change leaves
  // alone.
  lou.In([&] { lou.Session().User->PostDisplayName("Lou"); });
  Run(0.2);
  Tap("Home/Friends");
  Await([&] { return TextOf(IdOf(lou) + "/Name") == "Lou"; });
}

// First the two requests cross, so neither may be asked. Then a question is already open when he
// sends his own request, which answers it.
TEST_F(FriendsTest, TwoWhoAskEachOtherHaveNothingLeftToAnswer) {
  MenuPlayer &kim = Arrive("Kim"), &lou = Arrive("Lou");
  Text id = IdOf(me), kimId = IdOf(kim), louId = IdOf(lou);
  kim.In([&] { AddFriendsUI::AddFriend(id); });
  AddFriendsUI::AddFriend(kimId);
  Await([&] { return Knows(me, kim) && Knows(kim, me); });
  Run(1);
  EXPECT_FALSE(Find("Main/Window") || kim.Find("Main/Window"));

  lou.In([&] { AddFriendsUI::AddFriend(id); });
  AwaitText(me, "Lou</color> wants to be your friend");
  AddFriendsUI::AddFriend(louId);
  Await([&] { return Knows(me, lou) && Knows(lou, me); });
  // The window is still there though both are friends by now. Its "Delete" may only clear the
  // request and must not end the friendship.
  Answer(me, "Delete");
  Run(1);
  EXPECT_TRUE(Knows(me, lou) && Knows(lou, me));
  EXPECT_TRUE(Social::Friends().Requests.IsEmpty());
  EXPECT_FALSE(Find("Home/Friends/Badge/Mark") || lou.Find("Main/Window"));
}

TEST_F(FriendListsTest, FriendsAreRankedAndTellWhenTheyWereThere) {
  // The cases lie on both sides of a change of unit: 59 seconds stay seconds and 60 are one
  // minute. 86,399 seconds are 23 whole hours, since the rest is dropped, and one second more
  // makes a day.
  const std::pair<int, Text> kCases[] = {{59, Words("online{0}sec ago", 59)},
                                         {60, Words("online{0}min ago", 1)},
                                         {86'399, Words("online{0}h ago", 23)},
                                         {86'400, Words("online{0}d ago", 1)}};
  // The seconds serve as trophies too, which fixes the ranking: 86400, 86399, then "Never" with
  // 100, then 60 and 59. Hence the places 1 and 3 below.
  for (auto [seconds, text] : kCases)
    Invent(ToText(seconds), seconds)->lastSessionUtc = Clock::UtcMs() - seconds * 1000;
  Invent("Never", 100);
  Tap("Home/Friends");
  for (auto [seconds, text] : kCases) EXPECT_EQ(TextOf(Format("FRIEND-OF-{0}/State", seconds)), text);
  EXPECT_FALSE(Find("FRIEND-OF-Never/State"));
  EXPECT_EQ(TextOf("FRIEND-OF-86400/Place"), "1");
  EXPECT_EQ(TextOf("FRIEND-OF-Never/Place"), "3");
}

TEST_F(FriendListsTest, AnAvatarIsFetchedWhenItShowsAndKeepsItsShape) {
  // Each path gets the same picture, so only the number of requests tells whether an address was
  // asked.
  WebServer server([](const std::string&) {
    Bytes png = Picture(16, 8).ToPng();
    return WebServer::Answer({png.begin(), png.end()});
  });
  LeaderboardClient::Inst()->DownloadAvatar(server.Url("/router"));
  *LeaderboardClient::IsAnyAvatarAllowed = true;
  Social::Friends().Profiles[Invent("Kim")->userId]->avatarUrl = server.Url("/face");
  Tap("Home/Friends");
  // The picture is 16 by 8 and is shown at 92 by 46, so it keeps its ratio of two to one.
  Await([&] { return Find("Known/Avatar")->Size() == Vector2(92, 46); });
  EXPECT_EQ(server.Requests(), 1) << "a stranger chose the first address, so it was never asked";
}

TEST_F(FriendListsTest, WhatAFriendDoesDecidesWhetherHeCanBeAsked) {
  using enum tessel::GameState;
  using enum tessel::GroupState;
  // The activity goes before the wish for quiet: who is matching is shown as matching even with
  // doNotDisturb set. A group can be joined while it has room, and where no maximum is given a
  // team holds three and a room six.
  const struct {
    tessel::PlayerStatusMessage status;
    const char *line, *button;  // none: it is grey
  } kCases[] = {{{.gameState = InMenu}, "in menus", "Invite"},
                {{.doNotDisturb = true, .gameState = InMenu}, "do not disturb", nullptr},
                {{.doNotDisturb = true, .gameState = Matchmaking}, "matching", nullptr},
                {{.gameState = Brawling}, "brawling", nullptr},
                {{.gameState = InMenu, .groupState = InTeam, .groupMemberCount = 2}, "in a team (2/3)", "Join"},
                {{.gameState = InMenu, .groupState = InTeam, .groupMemberCount = 3}, "in a team (3/3)", nullptr},
                {{.gameState = InMenu, .groupState = InRoom, .groupMemberCount = 6}, "in a room (6/6)", nullptr},
                {{.gameState = InMenu, .groupState = InRoom, .groupMemberCount = 6, .maxGroupMemberCount = 8},
                 "in a room (6/8)",
                 "Join"}};
  // One friend goes through all the cases, so each also tests that the row sheds what the case
  // before had set.
  Shared<FriendState> kim = Invent("Kim");
  for (const auto& [status, line, button] : kCases) {
    SetOnline(kim, status);
    const PotentialTeammateVisualizer& row = *MenuManager::Inst()->potentialTeammateList->Get(kim->userId);
    EXPECT_EQ(row.statusText->GetTextValue(), Words(line));
    // A grey button counts as an empty text whatever its label says, which matches the nullptr in
    // the table. Such a friend isn't suggested on the home screen either.
    EXPECT_EQ(row.inviteActionButton->Interactable() ? row.inviteActionText->GetTextValue() : Text(), button) << line;
    EXPECT_EQ(TextOf("Suggestion/Name"), button ? "Kim" : nullptr) << line;
  }
  kim->session = tessel::SessionState::LoggedOut;
  Social::Friends().OnFriendSessionStateChanged.Raise(kim);
  Tap("Free/Add");
  EXPECT_TRUE(Shows("#no_friends_online"));
  Tap("List/Invite");
  EXPECT_TRUE(Find("InviteFriendsOffer"));
}

TEST_F(FriendListsTest, CommunityCardAndMissionLeadOn) {
  EXPECT_FALSE(Find("Side/Community"));
  Title::Settings->Other.Value->joinDiscordUrl = "https://example.org/talk";
  // Raising the event makes the menu read the changed settings again without being loaded anew.
  MenuManager::IsReady->RaiseOnUpdated();
  Tap("Side/Community");
  EXPECT_EQ(*Browser::Opened, List<Text>{"https://example.org/talk"});

  // The reference is kept over the change of settings and turns false once the card has been
  // destroyed, which is what the last check looks for.
  Ref<UIButtonBase> card = Find("Thumbnails/FriendsThumbnail")->Get<UIButtonBase>();
  card->Press();
  Run(0.3);
  Tap("InviteFriendsOffer/Close");
  Title::Settings->Offers.Value->showFriendInviteThumbnail = false;
  MenuManager::IsReady->RaiseOnUpdated();
  Run(0.3);
  EXPECT_FALSE(card);

  MissionWays::Show(MissionWays::Screen::FriendInvite);
  EXPECT_TRUE(CurrentScreen() == "Friends" && Find("InviteFriendsOffer"));
}

// GoogleTest skips tests with this prefix unless told to run them. This one expects nothing and
// saves pictures to be looked at.
TEST_F(FriendListsTest, DISABLED_Pictures) {
  using enum tessel::GameState;
  for (const char* screen : {"Friends", "Team", "Chat"}) {
    Tap(Text("Home/") + screen);
    SaveShapes(Text("empty-") + screen);
    Back();
  }
  SetOnline(Invent("Sam", 412), {.gameState = InMenu});
  // The names try the layout: one runs from right to left, one is as wide as 25 letters can be,
  // and others begin with a tag.
  SetOnline(Invent("نور", 1240),
            {.gameState = InMenu, .groupState = tessel::GroupState::InTeam, .groupMemberCount = 2});
  SetOnline(Invent("WWWWWWWWWWWWWWWWWWWWWWWWW", 96), {.gameState = Brawling});
  // The suffix makes the product 64 bits wide: 30 days are 2,592,000,000 milliseconds, more than
  // an int of 32 bits holds.
  for (int days : {1, 12, 30}) Invent(Format("<b>Jo {0}", days))->lastSessionUtc = Clock::UtcMs() - days * 86'400'000ll;
  for (std::string language : {"en", "de", "ar"}) {
    SetLanguage(language);
    Social::Friends().OnFriendRequestMessage.Raise({"A STRANGER"}, {.displayName = "Mika", .silentNotification = true});
    Tap("Home/Friends");
    Tap("FRIEND-OF-Sam");
    Save("friend-options-" + language);
    SaveShapes("friends-" + language);
    Tap("Column/Add");
    Save("add-friend-" + language);
    Tap("Dark/Close");
    Back();
    Tap("Home/Team");
    SaveShapes("no-team-" + language);
    Back();
    SaveShapes("alone-" + language);
  }
}

}  // namespace
}  // namespace game

/*
 * Plays two games, Kim's and Lou's, against one local backend and checks what each learns of the
 * other as a friend. Requests, answers and statuses are sent from one side, time passes until
 * things settle, and the other side's tables are compared. What a listening player is told is
 * gathered in one string, so order and repeats show as well. Dropped lines, refusals and restarts
 * are put in between to show what must be kept and told again.
 */
#include "backend/client/modules/Matchmaker.h"
#include "backend/client/modules/UserDirectMessages.h"
#include "backend/client/modules/UserFriends.h"
#include "backend/local/LocalBackend.h"
#include "backend/protocol/Payloads.h"
#include "backend/protocol/Statuses.h"
#include "match/session/GameServerConnector.h"
#include "online/GameEvents.h"
#include "online/TesselManager.h"
#include "online/data/TesselTime.h"
#include "online/social/TesselFriends.h"
#include "support/menu/OnlineTest.h"

namespace game {
namespace {

using tessel::SessionState;

// Listeners are attached to the running game, so after a restart a player has to be listened to
// again.
class FriendsTest : public OnlineTest {
 public:
  // What he hears of his friends goes into the story.
  void Listen(OnlinePlayer& player) {
    // Gives a handler that writes the sign and all names of one event, such as "+AB ". The sign is
    // captured by value because the handler outlives this call.
    auto tell = [this](const char* what) {
      return [=, this](const List<Shared<PlayerProfileModel>>& profiles) {
        story += what;
        for (const auto& profile : profiles) story += profile->displayName.Str();
        story += " ";
      };
    };
    player->Friends->OnAdded.Add(tell("+"));
    player->Friends->OnUpdated.Add(tell("="));
    player->Friends->OnRemoved.Add(tell("-"));
    player->Friends->OnFriendRequestMessage.Add(
        [this](const auto&, const auto& request) { story += "?" + request.displayName.Str() + " "; });
    // This event belongs to the player's world, so the subscription has to be made inside it.
    player.In([this] { GameEvents::OnFriendAdded->Add([this](const Text&) { story += "welcome "; }); });
  }
  // The sign-out is awaited first. Otherwise the second wait would be met at once by the session
  // that is about to end.
  void Reconnect(OnlinePlayer& player) {
    player.DropLine();
    Await([&] { return !player.IsSignedIn(); });
    Await([&] { return player.IsSignedIn(); });
    Settle();
  }

  std::string story;
  OnlinePlayer &kim = AddPlayer("Kim"), &lou = AddPlayer("Lou");
};

TEST_F(FriendsTest, FriendsSeeWhatTheOtherDoesUntilTheyPart) {
  Listen(kim);
  // The trouble is on before they become friends, and still Lou may be added and welcomed only
  // once.
  Backend().trouble = {.delay = 0.1, .pushes = 2};
  // Published while Lou has no friends yet. Kim must find it in the first state received after
  // befriending.
  lou->Friends->MyStatus->SetDoNotDisturb(true);
  lou->Friends->PublishMyStatus();
  Befriend(kim, lou);
  EXPECT_EQ(story, "+Lou welcome ");
  EXPECT_EQ(lou->Friends->GetDisplayName(kim.id), "Kim");
  EXPECT_TRUE(lou->Friends->Requests.IsEmpty());
  // This one object is watched through all that follows, Kim's own reconnection included, so
  // states have to be updated in place and not replaced.
  Shared<FriendState> seen = kim->Friends->States[lou.id];
  EXPECT_EQ(seen->session, SessionState::LoggedIn);
  EXPECT_TRUE(seen->playerStatus->doNotDisturb);

  lou.DropLine();
  Await([&] { return !lou.IsSignedIn(); });
  lou.isAsleep = true;
  // Changed and published while Lou is signed out. It reaches Kim after Lou's return without being
  // published again.
  lou->Friends->MyStatus->SetDoNotDisturb(false);
  lou->Friends->PublishMyStatus();
  Await([&] { return seen->session == SessionState::LoggedOut; });
  // Both are milliseconds of server time, so Kim's idea of when Lou was last there may be off by a
  // tenth of a second.
  EXPECT_NEAR(double(seen->lastSessionUtc), double(kim.In(&TesselTime::ServerUtc)), 100);
  lou.isAsleep = false;
  Await([&] { return seen->session == SessionState::LoggedIn && !seen->playerStatus->doNotDisturb; });

  Reconnect(kim);
  lou.In([] { DestroyNow(Ref<Component>(GameServerConnector::Inst())); });  // or bots would end his search
  // The ticket must exist before the status is updated, because the game state in it is taken from
  // what the client is doing.
  lou->Client->Matchmaker->CreateTicket({Shared<tessel::UserProfile>::Make(tessel::UserProfile{.userId = lou.id})},
                                        Shared<tessel::SearchFields>::Make());
  Settle();
  lou->Friends->UpdateStatusGameState();
  Await([&] { return seen->playerStatus->gameState == tessel::GameState::Matchmaking; });

  story.clear();
  Backend().trouble = {};
  // Kim is told only after the backend has confirmed the removal. However the news comes, it may
  // be heard once.
  lou->Friends->RemoveFriend(kim.id, [&] { lou->Friends->SendFriendRemovedMessage(kim.id, {}); });
  Settle();
  EXPECT_EQ(story, "-Lou ");
  EXPECT_TRUE(kim->Friends->States.IsEmpty());
  EXPECT_TRUE(lou->Friends->Profiles.IsEmpty());
}

TEST_F(FriendsTest, WhatADyingLineHasSwallowedIsToldAgain) {
  Befriend(kim, lou);
  Shared<FriendState> seen = kim->Friends->States[lou.id];
  // Marks the change as published without sending it, as if the line had died on the way. Signing
  // in again has to send the status regardless.
  lou->Friends->MyStatus->SetDoNotDisturb(true).OnPublished();
  Reconnect(lou);
  EXPECT_TRUE(seen->playerStatus->doNotDisturb);

  // The publishing is refused, and nobody publishes again afterwards, so the retry must come from
  // Lou's game itself.
  Backend().trouble.refused = 1;
  lou->Friends->MyStatus->SetDoNotDisturb(false);
  lou->Friends->PublishMyStatus();
  Settle();
  Backend().trouble = {};
  Await([&] { return !seen->playerStatus->doNotDisturb; });
}

TEST_F(FriendsTest, OneRequestOfEachSenderWaitsUntilItIsAnswered) {
  Listen(lou);
  // Neither the second request nor a fresh delivery after the reconnection may be told again, so
  // the story holds a single "?Kim ".
  for (int i = 0; i < 2; ++i) kim->Friends->SendFriendRequestMessage(lou.id, {.displayName = "Kim"});
  Settle();
  Reconnect(lou);
  EXPECT_EQ(story, "?Kim ");

  // A restart empties the game's memory, so the count shows only what is brought back at log-in.
  auto heldAfterRestart = [&] {
    lou.Quit();
    lou.Launch();
    Settle();
    return lou->Friends->Requests.Count();
  };
  EXPECT_EQ(heldAfterRestart(), 1);

  // An answer that the backend refuses must leave the request in place, or Lou could never answer
  // it.
  Backend().trouble.refused = 1;
  lou.ExpectLine("Error");
  lou->Friends->SendFriendResponseMessage(kim.id, {.accepted = false});
  Settle();
  EXPECT_EQ(lou->Friends->Requests.Count(), 1);

  Backend().trouble = {};
  lou->Friends->SendFriendResponseMessage(kim.id, {.accepted = false});
  Settle();
  // Now the answer has arrived: the request doesn't return, and Kim holds one response but gains
  // no friend from a no.
  EXPECT_EQ(heldAfterRestart(), 0);
  EXPECT_EQ(kim->Friends->Responses.Count(), 1);
  EXPECT_TRUE(kim->Friends->Profiles.IsEmpty());
}

TEST_F(FriendsTest, ACrowdsRequestsAreNotAllHeld) {
  // Each message has a sender of its own, since one sender's requests would fall together. They go
  // straight to the handler, and of 150 the first to exceed 100 find no place.
  for (int i = 0; i < 150; ++i)
    lou->Client->DirectMessages->Inbox.TryInvokeHandler(tessel::DirectMessageInfo{ToText(i), 1},
                                                        tessel::FriendRequestMessage());
  EXPECT_EQ(lou->Friends->Requests.Count(), 100);
}

TEST_F(FriendsTest, AnAnswerNobodyRemembersAskingForCountsIfTheBackendAgrees) {
  Listen(kim);
  // A yes that nobody asked for, sent past the friends module. The backend lists no friendship, so
  // Kim's game must not make one of it.
  lou->Client->DirectMessages->Send(kim.id, tessel::FriendResponseMessage{.displayName = "Mum", .accepted = true},
                                    tessel::DirectMessageOptions::DoNotStore);
  Settle();
  EXPECT_EQ(story, "");
  EXPECT_TRUE(kim->Friends->States.IsEmpty());

  kim->Friends->AddFriend(lou.id);
  kim->Friends->SendFriendRequestMessage(lou.id, {});
  Settle();
  // The restart makes Kim's game forget having asked. This time the backend confirms the
  // friendship, and the name told is its own "Lou", not the "Mum" of the message.
  kim.Quit();
  kim.Launch();
  Listen(kim);
  lou->Friends->AddFriend(kim.id);
  lou->Friends->SendFriendResponseMessage(kim.id, {.displayName = "Mum", .accepted = true});
  Settle();
  EXPECT_TRUE(story.starts_with("+Lou welcome ")) << story;
  EXPECT_TRUE(kim->Friends->States[lou.id]->subscribed);
}

TEST_F(FriendsTest, TheBackendsListUpdatesAddsAndRemoves) {
  auto profile = [](const char* id, const char* name) {
    return Shared<PlayerProfileModel>::Make(PlayerProfileModel{.id = id, .displayName = name});
  };
  // Kim is kept offline so that no list from the backend mixes with those given by hand.
  kim.DropLine();
  Await([&] { return !kim.IsSignedIn(); });
  Listen(kim);
  kim->Friends->Update({profile("1", "A"), profile("2", "B")});
  Shared<PlayerProfileModel> held = kim->Friends->Profiles["2"];
  // Against A and B this renames 2, adds 3 and drops 1. The story shows that updates are told
  // first, then additions, then removals, and the profile held from before carries the new name.
  kim->Friends->Update({profile("3", "C"), profile("2", "b")});
  EXPECT_EQ(held->displayName, "b");
  kim->Friends->Update(List<Shared<PlayerProfileModel>>::Empty());
  EXPECT_EQ(story, "+AB =b +C -A -bC ");
  EXPECT_TRUE(kim->Friends->States.IsEmpty());

  // Of a list of 20,000 only 500 are kept.
  List<Shared<PlayerProfileModel>> crowd;
  for (int i = 0; i < 20'000; ++i) crowd.Add(profile(ToText(i).c_str(), "C"));
  kim->Friends->Update(crowd);
  EXPECT_EQ(kim->Friends->Profiles.Count(), 500);
}

}  // namespace
}  // namespace game

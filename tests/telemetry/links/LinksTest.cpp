/*
 * Checks how invite links are made, taken apart, received, kept and shortened. Links are created
 * by a clone of the service's prefab and come back through a callback, while received ones are
 * raised on App::OnDeepLink. The local links service can be told to fail or stay silent, which
 * shows when a short link is really requested.
 */
#include "engine/world/App.h"
#include "engine/world/Resources.h"
#include "foundation/prefs/PlayerPrefsExtension.h"
#include "services/LocalLinks.h"
#include "support/TestWorld.h"
#include "telemetry/links/FirebaseDynamicLinks.h"

namespace game {
namespace {

struct InviteLinksTest : TestWorld {
  FirebaseDynamicLinks& links = *Clone(Resources::Load<Object>("Prefabs/Services/Links"))->Get<FirebaseDynamicLinks>();

  // Gives back an empty text if the callback has not come within 0.1 seconds.
  Text Create(bool shorten, const Text& key, const Text& value) {
    Text made;
    links.CreateLink([&](const Text& link) { made = link; }, shorten, {{key, value}});
    Run(0.1);
    return made;
  }
};

TEST_F(InviteLinksTest, QueriesAreTakenAsTheyStand) {
  const std::pair<const char*, const char*> kCases[] = {{"?a=1&a=2;b=x=y&&c", R"({"a":"1,2","b":"x=y","c":""})"},
                                                        {"?\?=v&a==b&=", R"({"v":"","a":"b"})"},
                                                        {"?A=%20x&a=1+2#b=3", R"({"A":"%20x","a":"1+2"})"},
                                                        {"?", "{}"},
                                                        {"", "{}"}};
  for (auto [query, expected] : kCases)
    EXPECT_EQ(ToJson(FirebaseDynamicLinks::DecodeQueryParameters(Text("https://example.org/") + query)), expected);
}

TEST_F(InviteLinksTest, ALinkIsRaisedOnceAndKeptUntilItIsRemoved) {
  int raised = 0;
  FirebaseDynamicLinks::OnLinkReceived->Add([&](const auto&...) { ++raised; });
  Text toFriend = Create(true, "friend_invite", "KIM"), toTeam = Create(false, "group_invite", "ABC");
  for (const Text& link : {toFriend, toTeam, toFriend}) App::OnDeepLink->Raise(link);
  EXPECT_EQ(raised, 2);

  PlayerPrefsExtension::DeleteAll();
  EXPECT_EQ(links.GetLinksWithParameter("").Count(), 2);
  auto found = links.GetLinksWithParameter("friend_invite");
  ASSERT_EQ(found.Count(), 1);
  EXPECT_EQ(found[0].second["friend_invite"], "KIM");

  // Removal takes the link out of the store, but it still counts as raised: the counter stays at
  // 2.
  links.RemoveLinks({found[0].first});
  App::OnDeepLink->Raise(toFriend);
  EXPECT_EQ(raised, 2);
  EXPECT_EQ(links.GetLinksWithParameter("").Count(), 1);
}

TEST_F(InviteLinksTest, AShortLinkIsAskedForOnceAndTheLongOneStandsIn) {
  Text longLink = Create(false, "a", "1");
  services::LocalLinks::Current->FailNext(1, "no network");
  ExpectLine("GetShortLinkAsync encountered an error: no network");
  EXPECT_EQ(Create(true, "a", "1"), longLink);

  // The failure was not remembered, so this request gets a short link. The next one is answered
  // even though the service has gone silent.
  Text shortLink = Create(true, "a", "1");
  EXPECT_LT(shortLink.Size(), longLink.Size());
  services::LocalLinks::Current->NeverAnswer();
  EXPECT_EQ(Create(true, "a", "1"), shortLink);
}

}  // namespace
}  // namespace game

/*
 * Checks the settings and tables that the backend sends as named texts, each read into a container
 * of its own. Defaults stand until Update brings something readable, and Destroy puts them back.
 * The last tests cover two calculations for display and rewards.
 */
#include "online/data/Title.h"

#include "models/ShippedData.h"
#include "online/data/CloudExtensions.h"
#include "online/data/RewardMultiplier.h"
#include "online/data/ServerSettings.h"
#include "online/records/GameModeSettings.h"
#include "online/records/SceneSettings.h"
#include "support/TestWorld.h"

namespace game {
namespace {

struct TitleTest : TestWorld {};

TEST_F(TitleTest, DefaultsStandUntilTheBackendTells) {
  EXPECT_FALSE(*Title::IsFetched);
  const auto& server = Title::Settings->Server;
  // No update has come, yet there is a value: the default is filled in from the start.
  EXPECT_EQ(server.UpdateCount, 0u);
  EXPECT_TRUE(server.HasValue());
  EXPECT_EQ(server.Value->session.maxSessionsInLifespan, 3);
  EXPECT_EQ(server.Value->session.maxLifespanInMinutes, 360);
  EXPECT_TRUE(server.Value->aiSettings.IsEmpty());
  EXPECT_EQ(server.Value->logLevel, net::LogLevel::Warning);

  int roads = 0, books = 0;
  // Called at once because of the true, which makes the first of the two calls counted below.
  Title::TrophyRoad->AddListener(Callback<>([&] { ++roads; }), true);
  Title::PriceBook->AddListener(Callback<>([&] { ++books; }), false);
  EXPECT_EQ(roads, 1) << "the default is a value, too";
  // The empty text for price_book is passed over, so its listener stays silent while the trophy
  // road is replaced.
  Title::Update({{"trophy_road", R"({"items": [{"requiredTrophies": 5, "id": "CO"}]})"}, {"price_book", ""}});
  EXPECT_TRUE(*Title::IsFetched);
  EXPECT_EQ(roads, 2);
  EXPECT_EQ(books, 0);
  EXPECT_EQ(Title::TrophyRoad->Value->items.Count(), 1);

  Title::Destroy();
  EXPECT_FALSE(*Title::IsFetched);
  EXPECT_TRUE(Title::TrophyRoad->Value->items.IsEmpty());
  EXPECT_FALSE(Title::TrophyRoad->HasValue());
}

TEST_F(TitleTest, OneUnreadableEntryLeavesTheOthers) {
  ExpectLine("settings_voice_chat");
  ExpectLine("settings_ads");
  // The missing quote after swordfish makes this text unreadable. The error has to name the entry
  // without repeating its content, as the loop over the lines checks.
  Title::Update({{"settings_voice_chat", R"({"tokenSigningKey": "swordfish, "enabled": true})"},
                 {"settings_ads", R"({"adToGemsRate": "many"})"},
                 {"settings_room", "null"},
                 {"settings_other", R"({"maxFriends": 7})"}});
  EXPECT_EQ(Title::Settings->Other.Value->maxFriends, 7);
  // "many" isn't a number, so the default of 10 stays.
  EXPECT_EQ(Title::Settings->Ads.Value->adToGemsRate, 10);
  EXPECT_TRUE(Title::Settings->Room.Value);
  for (const std::string& line : lines) EXPECT_EQ(line.find("swordfish"), std::string::npos) << line;
}

TEST_F(TitleTest, TakesWhatTheGameBringsAlong) {
  Title::Update(ShippedData::TitleData());
  const auto& modes = Title::Settings->GameMode.Value;
  ASSERT_EQ(modes.Count(), 6);
  EXPECT_EQ(modes[0]->Id(), "brawl");
  EXPECT_EQ(modes[0]->modeName.key, "Brawl");
  EXPECT_FALSE(Title::Settings->Scene.Value.IsEmpty());
  EXPECT_FALSE(Title::BattlePasses->Value.IsEmpty());
  const auto& bots = Title::Settings->Server.Value->aiSettings;
  ASSERT_FALSE(bots.IsEmpty());
  EXPECT_EQ(bots[0]->difficultyBuckets.Last().settings.Count(), 3);
  EXPECT_EQ(bots[0]->difficultyBuckets[0].settings[0]->attackFrequency.min, 1.7f);
}

TEST_F(TitleTest, RewardsGrowWithTrophies) {
  TrophyBasedRewardMultiplier reward;
  reward.targetTrophies = {100, 300};
  reward.winnerMultiplier = {1, 2};
  reward.loserMultiplier = {0, 4};
  reward.drawMultiplier = {5, 5};
  // 200 lies halfway between 100 and 300, so the multiplier is halfway between 1 and 2: 1.5 * 10 =
  // 15. Outside the range the nearer end applies, so 0 trophies give 1 and 999 give the loser's 4.
  EXPECT_EQ(Extensions::Multiply(reward, RewardGrade::Winner, 200, 10), 15);
  EXPECT_EQ(Extensions::Multiply(reward, RewardGrade::Winner, 0, 10), 10);
  EXPECT_EQ(Extensions::Multiply(reward, RewardGrade::Loser, 999, 10), 40);
  EXPECT_EQ(Extensions::Multiply(reward, RewardGrade::Draw, 100, 10), 50);
  // A range without width has no halfway point to work out; the first multiplier is used even for
  // 500.
  reward.targetTrophies = {100, 100};
  EXPECT_EQ(Extensions::Multiply(reward, RewardGrade::Winner, 500, 10), 10);
}

TEST_F(TitleTest, DiscountsReadAsGains) {
  // A discount d gives 1 / (1 - d) times as much for the same price. 0.5 gives 2 and 0.75 gives 4,
  // shown as whole factors; 0.2 gives 1.25, shown as +25%. At 1 the division has no result, hence
  // "Free". A size of -1 leaves the word off, and 0 adds it without a size tag.
  auto text = [](float discount, int size = -1) { return CloudExtensions::DiscountToText(discount, size, " ").Str(); };
  EXPECT_EQ(text(0.5f), "x2");
  EXPECT_EQ(text(0.75f), "x4");
  EXPECT_EQ(text(0.2f), "+25%");
  EXPECT_EQ(text(0.6f), "+150%");
  EXPECT_EQ(text(1), "Free");
  EXPECT_EQ(text(0.5f, 30), "x2 <size=30>Value");
  EXPECT_EQ(text(0.2f, 0), "+25% Extra");
}

}  // namespace
}  // namespace game

/*
 * Checks what a bot is given when its record is made: a name that no other bot has, its trophies
 * and perhaps some skins. Records are cloned from the bot prefab inside the host's world, without
 * starting any fight.
 */
#include "match/players/AI_BackendData.h"
#include "match/players/AI_SpawnSettings.h"
#include "support/match/RoofMatch.h"

namespace game {
namespace {

struct BotIdentityTest : RoofMatch {
  Peer& host = Host("");
  // An empty name leaves the choice to the record, while a given one is kept.
  static PlayerData* Add(const Text& id, const Text& name) {
    PlayerData* record = Clone(Resources::Load<PlayerData>("Prefabs/Match/BotData"));
    record->SetPlayerName(name);
    record->SetHeroId("h_wolf");
    record->SetPlayerID(id);
    return record;
  }
};

TEST_F(BotIdentityTest, NobodyHasAnothersName) {
  host.In([] {
    EXPECT_EQ(Add("clone", "Ann")->PlayerName(), "Ann") << "a clone keeps its owner's";
    std::set<Text> names;
    for (int i = 0; i < 100; ++i) names.insert(Add("bot" + std::to_string(i), "")->PlayerName());
    // The set drops duplicates, so 100 entries mean that no name came twice. The next bot finds
    // none left and is called by its id.
    EXPECT_EQ(names.size(), 100u);
    PlayerData* last = Add("bot100", "");
    EXPECT_EQ(last->PlayerName(), "bot100") << "all names are taken";
    EXPECT_EQ(last->Trophies(), 80);
    EXPECT_EQ(last->Backend()->TotalTrophies, 80);
  });
}

TEST_F(BotIdentityTest, SomeAreDressed) {
  host.In([] {
    EXPECT_TRUE(AI_SpawnSettings::DropSkins(0, 100, 100, 100, 100, 100).IsEmpty());
    List<Text> all = AI_SpawnSettings::DropSkins(100, 100, 100, 100, 100, 100);
    // With all chances at 100 there is one skin of each of five kinds, the hat first.
    ASSERT_EQ(all.Count(), 5);
    EXPECT_TRUE(GD::IDs::SKIN_HATS_IDS.Contains(all[0]));
    EXPECT_TRUE(GD::IDs::SKIN_OTHER_IDS.Contains(all[4]));
    int hats = 0;
    for (int i = 0; i < 1000; ++i) hats += AI_SpawnSettings::DropSkins(40, 50, 0, 0, 0, 0).Count();
    // The first chance decides whether there are skins at all, the second whether there is a hat:
    // 40% of 50% is 20%, or 200 of 1000.
    EXPECT_NEAR(hats, 200, 60);
  });
}

}  // namespace
}  // namespace game

/*
 * Checks what is kept for the local player: his ID, hero, skins, disabled emotes and ragdoll
 * actions, and the variables that describe his device. The ID and the emotes are followed into
 * Preferences, the hero and skins through the events they raise. The actions depend on title data
 * and on the user data of a TesselManager, so their test adds one.
 */
#include "online/LocalPlayerInfo.h"

#include "engine/storage/Preferences.h"
#include "engine/world/Device.h"
#include "foundation/prefs/SecurePlayerPrefs.h"
#include "models/OwnedItems.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/data/Title.h"
#include "support/TestWorld.h"

namespace game {
namespace {

struct LocalPlayerInfoTest : TestWorld {};

TEST_F(LocalPlayerInfoTest, KeepsWhatThePlayerChose) {
  EXPECT_EQ(LocalPlayerInfo::PlayerID(), "");
  LocalPlayerInfo::SetPlayerID("ann");
  EXPECT_EQ(Preferences::GetText("player_id"), "ann");
  LocalPlayerInfo::SetPlayerID(nullptr);
  EXPECT_EQ(LocalPlayerInfo::PlayerID(), "");

  std::string story;
  LocalPlayerInfo::OnCharacterSelected->Add([&](const Shared<InventoryHero>& hero) { story += hero->id.Str() + " "; });
  LocalPlayerInfo::OnSkinsSelected->Add([&](const List<Text>& skins) { story += std::to_string(skins.Count()) + " "; });
  auto hero = Shared<InventoryHero>::Make("h_wolf");
  // As made, the hero is not taken and the fallback comes back; with lvl set to 0 he counts as a
  // choice. Choosing him again raises no second event.
  LocalPlayerInfo::SetSelectedCharacter(hero);
  EXPECT_EQ(LocalPlayerInfo::GetSelectedCharacter("h_panda"), "h_panda");
  hero->lvl = 0;
  LocalPlayerInfo::SetSelectedCharacter(hero);
  LocalPlayerInfo::SetSelectedCharacter(hero);
  EXPECT_EQ(LocalPlayerInfo::GetSelectedCharacter("h_panda"), "h_wolf");

  EXPECT_EQ(LocalPlayerInfo::SelectedSkins(), List<Text>::Empty());
  // Only a change is told, and a new order is one: "a", "b" gives 2, its repeat nothing, "b", "a"
  // 2, the empty list 0 and its repeat nothing.
  for (const List<Text>& skins :
       {List<Text>{"a", "b"}, {"a", "b"}, {"b", "a"}, List<Text>::Empty(), List<Text>::Empty()})
    LocalPlayerInfo::SetSelectedSkins(skins);
  EXPECT_EQ(story, "h_wolf 2 2 0 ");
}

TEST_F(LocalPlayerInfoTest, DisabledEmotesAreKeptOnRequest) {
  LocalPlayerInfo::LoadDisabledEmotes();
  EXPECT_TRUE(LocalPlayerInfo::DisabledEmotes->IsEmpty());
  LocalPlayerInfo::DisabledEmotes->Add("e_wave");
  LocalPlayerInfo::SaveDisabledEmotes();
  EXPECT_EQ(Preferences::GetText("disabled_emotes"), "[\"e_wave\"]");
  // A lone bracket is not valid JSON, so loading logs a line, which is announced beforehand, and
  // leaves the emotes in memory as they are.
  Preferences::SetText("disabled_emotes", "[");
  ExpectLine("disabled_emotes");
  LocalPlayerInfo::LoadDisabledEmotes();
  EXPECT_EQ(LocalPlayerInfo::DisabledEmotes->Count(), 1) << "as before";
}

TEST_F(LocalPlayerInfoTest, ActionsComeWithTheTrophyRoad) {
  EXPECT_TRUE(LocalPlayerInfo::SelectedRagdollActions().IsEmpty());
  auto manager = Add<TesselManager>();
  EXPECT_EQ(LocalPlayerInfo::SelectedRagdollActions(), GD::RagdollActions::ALL);
  Title::Update({{"trophy_road", R"({"items": [{"id": "ability_jump_kick", "requiredTrophies": 300}]})"}});
  auto user = Shared<UserDataModel>::Make();
  user->playerInfo->trophyRoad->maxRewardClaimedTrophies = 299;
  manager->User->Data.UpdateValue(user);
  EXPECT_FALSE(LocalPlayerInfo::SelectedRagdollActions().Contains(GD::RagdollActions::ACTION_JUMP_KICK));
  EXPECT_EQ(LocalPlayerInfo::SelectedRagdollActions().Count(), GD::RagdollActions::ALL.Count() - 1);
  // The model is changed in place without another UpdateValue, so the actions must be worked out
  // at each call: 299 falls short of the 300 required, 300 is enough.
  user->playerInfo->trophyRoad->maxRewardClaimedTrophies = 300;
  EXPECT_TRUE(LocalPlayerInfo::SelectedRagdollActions().Contains(GD::RagdollActions::ACTION_JUMP_KICK));
}

TEST_F(LocalPlayerInfoTest, BackendLearnsOfTheDevice) {
  auto variables = LocalPlayerInfo::GetPlayerVariables();
  EXPECT_EQ(variables["platform"], "android");
  EXPECT_EQ(variables["version"], Device::Facts->version);
  EXPECT_EQ(variables.Count(), 3);
}

}  // namespace
}  // namespace game

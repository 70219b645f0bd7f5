/*
 * Checks the wardrobe: how clothes and emotes are sorted, put on, refused, switched off and marked
 * as new. Items arrive either through Give, which goes by the backend, or through Win, which
 * touches the client alone. What the player wears is read both from the stored selection and from
 * the pieces on the ragdoll, since the two change at different moments. Reloading the main menu
 * shows what survives of the stored values.
 */
#include "Collector.h"
#include "devtools/selfplay/Finger.h"
#include "engine/input/Input.h"
#include "engine/storage/Preferences.h"
#include "match/hero/rig/Skin.h"
#include "menu/heroes/SkinManager.h"
#include "menu/heroes/showcase/ShowcaseRagdollVisualizer.h"
#include "menu/heroes/wardrobe/NewlyUnlockedLabelManager.h"
#include "models/ShopStorefront.h"
#include "ui/core/UIToggle.h"
#include "ui/windows/UIPopup.h"

namespace game {
namespace {

using Ids = List<Text>;

struct DressingTest : Collector {
  SkinManager& Clothes() { return *MenuManager::Inst()->skinManager; }
  // Adds one piece on the client without telling the backend, so a later Give may wipe it out. The
  // expiry is server time in milliseconds, and 0 means that the item stays.
  void Win(const Text& id, int64_t expire = 0) {
    Inventory().ModifyItemAmountLocally(id, GD::ItemClass::ExtractFromId(id), 1, expire);
  }
  // Takes the first hat of that rarity. There has to be one, as the result is used unchecked.
  static Text HatOf(Rarity rarity) {
    return *GD::IDs::SKIN_HATS_IDS.Find([=](const Text& id) { return SharedCatalog::GetRarity(id) == rarity; });
  }
  static int News(NotificationTag tag) { return NotificationTagManager::GetValue(tag); }
};

TEST_F(DressingTest, ListsWhatRunsOutThenHisRarestThenTheCommonestOfTheRest) {
  Text common = HatOf(Rarity::Common), rare = HatOf(Rarity::Rare), legendary = HatOf(Rarity::Legendary);
  Win(common);
  Win(legendary);
  // Two hours in milliseconds. Running out puts the rare hat ahead of the legendary one.
  Win(rare, TesselTime::ServerUtc() + 7'200'000);
  Tap("Home/Wardrobe");
  EXPECT_EQ(Cells("Clothes/Cells", 3), (std::vector{rare, legendary, common}));
  std::vector<Text> hats = Cells("Clothes/Cells", 999);
  // The three owned hats are cut off the front; the rest must rise in rarity.
  EXPECT_TRUE(std::ranges::is_sorted(std::span(hats).subspan(3), {},
                                     [](const Text& id) { return SharedCatalog::GetRarity(id); }));
  EXPECT_EQ(TextOf("Wardrobe/Title"), Format("<color=#B9FDFF>Hats</color> 3/{0}", GD::IDs::SKIN_HATS_IDS.Count()));
  EXPECT_TRUE(Find(rare.Str() + "/Expiry"));
  EXPECT_FALSE(Find(hats.back())->Get<Clickable>()->Interactable());
  // With one hero there is nobody to switch to, so the arrows are missing; the next test owns two
  // and uses them.
  EXPECT_FALSE(Find("Wardrobe/Next"));
  Tap("Tabs/Glasses");
  EXPECT_EQ(TextOf("Wardrobe/Title"), "<color=#B9FDFF>Glasses</color> 0/10");
}

TEST_F(DressingTest, ClothesGoOnAndOffAndStayWithEveryHero) {
  Give({{"s_top_hat", 1}, {"s_captain_hat", 1}, {"s_sunglasses", 1}, {"h_wolf", 1}});
  Tap("Home/Wardrobe");
  Tap("s_captain_hat");
  // A second hat takes the first one's place, so one id is left in the selection.
  Tap("s_top_hat");
  EXPECT_EQ(LocalPlayerInfo::SelectedSkins(), Ids{"s_top_hat"});
  Ref<SkinElement> piece = Clothes().ragdoll->SkinTarget()->Applied.First()->elements.First();
  // A new piece grows to its full size, which it has not reached right after the tap and has half
  // a second later.
  EXPECT_NE(piece->GetTransform()->LocalScale(), Vector3(1));
  Run(0.5);
  EXPECT_EQ(piece->GetTransform()->LocalScale(), Vector3(1));
  Tap("s_top_hat");
  // Taking the hat off empties the selection at once, while the piece itself lives on for a
  // moment. The Ref turns false when the object is gone.
  EXPECT_TRUE(piece && LocalPlayerInfo::SelectedSkins().IsEmpty());
  Tap("s_top_hat");
  Tap("Tabs/Glasses");
  EXPECT_FALSE(piece);
  Tap("s_sunglasses");
  EXPECT_TRUE(Find("s_sunglasses/Check"));

  for (auto [arrow, hero] : {std::pair("Wardrobe/Next", "h_wolf"), {"Wardrobe/Previous", "h_bulldog"}}) {
    Tap(arrow);
    EXPECT_EQ(LocalPlayerInfo::GetSelectedCharacter(""), hero);
    EXPECT_EQ(Clothes().ragdoll->SkinTarget()->AppliedIds(), (Ids{"s_top_hat", "s_sunglasses"}));
  }
  // Neither the cape nor s_nothing was given to him, so the reload must drop both from the stored
  // selection and keep the top hat.
  LocalPlayerInfo::SetSelectedSkins({"s_cape", "s_top_hat", "s_nothing"});
  Scenes::Load("MainMenu");
  Run(0.2);
  EXPECT_EQ(LocalPlayerInfo::SelectedSkins(), Ids{"s_top_hat"});
}

TEST_F(DressingTest, WhatHeLacksSaysWhereToGetIt) {
  auto poke = [this](const Text& id) {
    Input::Press(1, Finger::Middle(*Find(id.Str())));
    Frame();
    Input::Release(1);
    Run(0.1);
    // A cell that is still turned a tenth of a second after the touch shows that it shakes in
    // refusal.
    EXPECT_NE(Find(id.Str())->LocalRotation(), Quaternion());
  };
  Tap("Home/Wardrobe");
  Text id = Cells("Clothes/Cells", 1).front();
  // A reference into the loaded storefront, so emptying the list and adding an offer change the
  // hint without another fetch.
  auto& offers = Session().User->ShopStorefront.Value->dailyItems->item;
  offers.Clear();
  poke(id);
  EXPECT_TRUE(Shows("Find in Boxes"));
  Run(3);
  offers.Add(Shared<StorefrontItem>::Make())->id = id;
  poke(id);
  EXPECT_TRUE(Shows("Look in the shop"));
  Save("locked-hat");
  EXPECT_TRUE(LocalPlayerInfo::SelectedSkins().IsEmpty());
  Tap("Tabs/Emotes");
  // Three emotes are owned and come first, which makes the fourth cell a locked one.
  poke(Cells("Faces/Cells", 4).back());
  EXPECT_TRUE(UIPopup::Notification()->IsOpen());
}

TEST_F(DressingTest, OwnedEmotesAreSwitchedOffAndOn) {
  Tap("Home/Wardrobe");
  Tap("Tabs/Emotes");
  EXPECT_FALSE(Clothes().ragdoll->IsVisible());
  EXPECT_EQ(TextOf("Wardrobe/Title"), Format("<color=#B9FDFF>Emotes</color> 3/{0}", GD::IDs::EMOTE_IDS.Count()));
  EXPECT_FALSE(Find(Cells("Faces/Cells", 4).back())->Get<UIToggle>()->Interactable());
  // The stored list holds the emotes that are off. The first tap writes the id into it and removes
  // the check mark; the second empties the list again.
  for (const char* stored : {R"(["e_pouting_face"])", "[]"}) {
    Tap("e_pouting_face");
    EXPECT_EQ(Preferences::GetText("disabled_emotes"), stored);
    EXPECT_EQ(bool(Find("e_pouting_face/Check")), stored == Text("[]"));
    EXPECT_EQ(LocalPlayerInfo::OffersEmote("e_pouting_face"), stored == Text("[]"));
  }
}

TEST_F(DressingTest, NewThingsAreMarkedUntilHeHasSeenTheirTabAndLeft) {
  using enum NotificationTag;
  for (const char* id : {"s_top_hat", "s_cape", "e_pouting_face", "s_sunglasses"}) Win(id);
  EXPECT_EQ(News(NewlyUnlocked_Emotes), 0);  // he had one
  EXPECT_EQ(TextOf("Home/Wardrobe/Badge"), "3");
  Tap("Home/Wardrobe");
  Tap("Tabs/Other");
  Tap("Tabs/Hats");
  // Changing tabs does not remove the mark; leaving the wardrobe does, for the tabs that were
  // opened. The glasses tab was not, so the sunglasses stay on the stored list.
  EXPECT_TRUE(Find("s_top_hat/New"));
  Back();
  EXPECT_EQ(Preferences::GetText("newly_unlocked_items"), R"(["s_sunglasses"])");

  Win("s_captain_hat");
  Tap("Home/Wardrobe");
  EXPECT_FALSE(Find("s_top_hat/New"));
  Back();
  EXPECT_EQ(News(NewlyUnlocked_Hats), 0);

  // The sunglasses and ten masks make eleven new things, but ten remain after the reload, and the
  // oldest is the one missing.
  for (int i = 0; i < 10; ++i) Win(GD::IDs::SKIN_MASKS_IDS[i]);
  Scenes::Load("MainMenu");
  Run(0.2);
  EXPECT_EQ(NewlyUnlockedLabelManager::Inst()->NewlyUnlockedItems.Count(), 10);
  EXPECT_EQ(News(NewlyUnlocked_Masks), 10);
  EXPECT_EQ(News(NewlyUnlocked_Glasses), 0);
}

TEST_F(DressingTest, DISABLED_Pictures) {
  Give({{"s_top_hat", 1}, {"s_captain_hat", 1}, {"s_bear_hat", 1}, {"h_wolf", 1}});
  // These are 27 hours, for a label of more than a day. Win follows Give, whose fetch could
  // otherwise undo it.
  Win("s_pharaoh_hat", TesselTime::ServerUtc() + 97'200'000);
  Win("s_cape");
  Tap("Home/Wardrobe");
  Tap("s_captain_hat");
  for (int photos = 0; photos < 12; ++photos) Save("wardrobe");
  SaveShapes("wardrobe-en");
  Tap("Tabs/Emotes");
  SaveShapes("emotes-en");
  SetLanguage("ar");
  Tap("Tabs/Hats");
  SaveShapes("wardrobe-ar");
  Tap("Tabs/Emotes");
  SaveShapes("emotes-ar");
}

}  // namespace
}  // namespace game

/*
 * Checks the shared views for single items, previews, owned amounts and lists. Most tests take
 * widgets from a prepared scene, give them an item and read back texts, sprites and colours.
 * Changes to the inventory are made on the client, and views that listen must redraw by
 * themselves, while others need a new target. Small classes supply the concrete types that the
 * view, screen and list templates need.
 */
#include "menu/shared/WidgetsScene.h"
#include "menu/shared/items/AutonomeInventoryItemVisualizer.h"
#include "menu/shared/items/InventoryManagerBase.h"
#include "menu/shared/items/ListVisualizerBase.h"
#include "menu/shared/items/TheoreticalItemVisualizer.h"
#include "menu/shared/items/UniversalTheoreticalItemVisualizer.h"
#include "menu/shared/items/VisualizerChildImage.h"
#include "menu/shell/MenuManager.h"
#include "models/ShopStorefront.h"
#include "models/UserDataModel.h"
#include "support/Words.h"

namespace game {
namespace {

Shared<TheoreticalItem> Some(const Text& id, int amount) { return Shared<TheoreticalItem>::Make(id, amount); }

struct ItemViewsTest : WidgetsScene {
  ItemViewsTest() : WidgetsScene("Items") {}
};

TEST_F(ItemViewsTest, ACellShowsPictureAmountAndRarity) {
  auto& cell = Make<UniversalTheoreticalItemVisualizer>("ItemCell");
  Image& plate = *cell.GetInChildren<VisualizerChildImage>()->Get<Image>();
  Text rare =
      GD::CardOfHero(*GD::IDs::HERO_IDS.Find([](auto& id) { return SharedCatalog::GetRarity(id) == Rarity::Rare; }));
  struct Case {
    Text id;
    int amount;
    const char *text, *back;
  };
  // A card shows its sprite and amount, money is grouped by thousands, and a single chest shows no
  // number. The plate follows rarity, so the rare card's is blue.
  for (const Case& each : {Case{rare, 12, "<sprite name=card>12", "ButtonBlue"},
                           {"CO", 1250, "1,250", "ButtonNavy"},
                           {"c_golden", 1, "", "ButtonNavy"}}) {
    cell.SetTarget(Some(each.id, each.amount));
    EXPECT_EQ(cell.countText->GetTextValue(), each.text);
    EXPECT_EQ(cell.picture->sprite, cell.spriteContainer->GetSprite(each.id));
    EXPECT_EQ(plate.sprite->Name(), each.back);
  }
  // An empty target is allowed and switches the picture off, so the last item does not linger.
  cell.SetTarget({});
  EXPECT_FALSE(cell.picture->IsEnabled());

  VisualizerChildImage& look = *plate.Get<VisualizerChildImage>();
  look.classSettings = {{{.setColor = true, .color = Color(0, 0, 1)}, "currency"}};
  look.itemIsUnavailable = {.setColor = true, .color = Color(1, 0, 0)};
  // Without a key the unavailable look wins over the colour for currencies; with one key the
  // currency colour returns, although the target asks for 5.
  for (int keys : {0, 1}) {
    Inventory().SetCurrencyLocally(Currency::KE, keys);
    cell.SetTarget(Some("KE", 5));
    EXPECT_EQ(plate.color, keys ? Color(0, 0, 1) : Color(1, 0, 0));
  }
}

TEST_F(ItemViewsTest, PreviewsCountFromWhatHeOwns) {
  auto& preview = The<TheoreticalVisualizer>("Large/Item");
  EXPECT_FALSE(preview.CanVisualize(Some("h_panda", 1)));
  Inventory().SetCurrencyLocally(Currency::CO, 120);
  Shared<TheoreticalItem> coins = Some("CO", 50);
  // The expiry is in milliseconds and the countdown in seconds, so 3,600,000 ahead reads 3600.
  coins->expire = TesselTime::ServerUtc() + 3'600'000;
  preview.Visualize(coins);
  EXPECT_EQ(preview.expireTime->Value(), 3600);
  EXPECT_EQ(TextOf("Large/Item/Owned"), Words("#you_have_X", 120));
  // The number starts at what he owns, 120, and counts up to 170 with the 50 on offer.
  Run(1.2);
  EXPECT_EQ(TextOf("Large/Item/Owned"), Words("#you_have_X", 170));
  // For things that are owned once, an amount would say nothing, so the line is hidden.
  for (const char* single : {"b_premium_battle_pass", "s_viking_helmet"}) {
    preview.Visualize(Some(single, 1));
    EXPECT_FALSE(Find("Large/Item/Owned")) << single;
  }
  // These coins have no expiry, so the countdown shown for the first ones must not remain.
  preview.Visualize(Some("CO", 50));
  EXPECT_FALSE(Find("Large/Item/Expiry"));
  preview.Clean();
  EXPECT_FALSE(Find("Large/Item"));

  auto& view = The<TheoreticalHeroVisualizer>("Hero");
  Shared<InventoryHero> hero = Inventory().Heroes.Find("h_dragon");
  auto& damage = hero->Properties()->customData->stats.damage;
  // Stored level, then the damage index before and after. Level 3 counts from 4 to 5 and gains
  // damage[4] - damage[3]. At -1 the hero is not owned yet: the count goes from 0 to 1 and damage
  // stays at its first value. At 9 there is no higher level, so nothing moves.
  for (auto [level, from, to] : {std::tuple(-1, 0, 0), {3, 3, 4}, {9, 9, 9}}) {
    hero->lvl = level;
    view.Visualize(Some("h_dragon", 1));
    EXPECT_EQ(view.youHaveAmount->Value(), level + 1);
    EXPECT_EQ(view.damageTween->Value(), damage[from]);
    EXPECT_FALSE(Find("Large/Hero/DamageGain"));
    Run(1.7);
    EXPECT_EQ(view.youHaveAmount->Value(), to + 1);
    EXPECT_EQ(view.damageTween->Value(), damage[to]);
    EXPECT_EQ(TextOf("Large/Hero/DamageGain"), to > from ? Format("+{0}", damage[to] - damage[from]) : Text());
  }
}

TEST_F(ItemViewsTest, OwnedAmountsAndChestTextsFollow) {
  auto& owned = The<AutonomeInventoryItemVisualizer>("Gems");
  Inventory().SetCurrencyLocally(Currency::GE, 77);
  EXPECT_EQ(TextOf("Gems"), "77");
  owned.SetTarget(Some("card_wolf", 0));
  int redraws = 0;
  // Added after SetTarget, so the redraw for the new target is not counted. The gems were the old
  // target and must no longer cause one; the wolf's cards cause the single redraw.
  Listener counting = owned.OnVisualizationUpdated.Add([&] { ++redraws; });
  Inventory().SetCurrencyLocally(Currency::GE, 78);
  Inventory().ModifyItemAmountLocally("card_wolf", "card", 4, 0);
  EXPECT_EQ(redraws, 1);
  EXPECT_EQ(TextOf("Gems"), "<sprite name=card>4");
  owned.OnVisualizationUpdated.Remove(counting);

  Tap("ToPrices");
  SetLanguage("de");
  EXPECT_TRUE(TextOf("Chest/Description").StartsWith("Münzen, "));
}

// Carries a shop offer on the same object as the view, which lets the cell's look depend on the
// discount as well as the item.
class OfferCell : public Component, public IStorefrontItemVisualizer {
  DESCRIBED(OfferCell, Component)

 public:
  Shared<StorefrontItem> OfferedItem() const override { return item; }
  Shared<StorefrontItem> item = Shared<StorefrontItem>::Make();
};
REGISTER(OfferCell);

TEST_F(ItemViewsTest, WhatIsFreeLooksSo) {
  auto& view = Make<UniversalTheoreticalItemVisualizer>("ItemCell");
  StorefrontItem& offer = *view.GetObject()->AddComponent<OfferCell>()->item;
  offer.id = "card_panda";
  offer.amount = 10;
  VisualizerChildImage& look = *view.GetInChildren<VisualizerChildImage>();
  look.itemIsFreeInShop = {.setColor = true, .color = Color(1, 1, 0)};
  // A discount of 1 is the whole price. Half off must keep the usual colour, and SetTarget is
  // called each time to draw the changed offer.
  for (float discount : {0.5f, 1.0f}) {
    offer.discount = discount;
    view.SetTarget(Some(offer.id, offer.amount));
    EXPECT_EQ(look.Get<Image>()->color == Color(1, 1, 0), discount == 1);
  }
}

// Adds nothing to the template; it gives it a concrete type that can be registered as a component.
class HatView : public ItemVisualizerBase<InventorySkin> {
  DESCRIBED(HatView, ItemVisualizerBase<InventorySkin>)
};
REGISTER(HatView);

// Writes down the order in which it is shown and hidden.
class HatScreen : public InventoryManagerBase<HatView, InventorySkin> {
  DESCRIBED(HatScreen, InventoryManagerBase<HatView, InventorySkin>)

 public:
  void OnShow() override { story += "show "; }
  void OnHide() override { story += "hide "; }
  std::string story;
};
REGISTER(HatScreen);

TEST_F(ItemViewsTest, ACollectionTellsOfNameAndExpiry) {
  HatView& view = *Add<HatView>();
  auto& lent = The<TheoreticalVisualizer>("Large/Item");
  // The view has no widgets of its own and borrows those of the large preview, so they must be
  // assigned before it draws anything.
  view.displayName = lent.countText;
  view.descriptionText = lent.youHaveAmount->text;
  view.expireTimetamp = lent.expireTime;
  view.enableOnExpire = {lent.expireTime->Get<UiRect>()};
  EXPECT_TRUE(view.ItemId().IsAbsent());
  view.descriptionText->SetTextValue("before");
  auto hat = Shared<InventorySkin>::Make("s_heart_sunglasses", 1);
  // 9,000,000 milliseconds ahead are two and a half hours, 1 is long past, and 0 means no expiry.
  // The 0 comes last, so the label has to disappear after having been shown.
  for (auto [expire, shown] : {std::pair(Time::UtcNow() + 9'000'000, "2h 30m"), {1, "Expired"}, {0, nullptr}}) {
    hat->expire = expire;
    view.Visualize(hat);
    EXPECT_EQ(TextOf("Large/Item/Expiry"), shown);
  }
  EXPECT_EQ(view.displayName->GetTextValue(), "Heart Shades");
  // Drawing this hat leaves the description untouched, whatever stood there before.
  EXPECT_EQ(view.descriptionText->GetTextValue(), "before");

  HatScreen& screen = *Add<HatScreen>();
  screen.uiElement = &The<UIElement>("Items");
  // Needs uiElement to be set already. The page is open at this point, but no show is reported for
  // that; the story begins with the first change of page.
  screen.SetUp(nullptr);
  Tap("ToPrices");
  Tap("ToItems");
  EXPECT_EQ(screen.story, "hide show ");
}

// Has what the list template works with: Init, called on a new view, and Profile, by which a
// player is found.
class MateView : public Component {
  DESCRIBED(MateView, Component)

 public:
  void Init() { isInitialized = true; }
  const Shared<PlayerProfileModel>& Profile() const { return profile; }
  Shared<PlayerProfileModel> profile;
  bool isInitialized = false;
};
REGISTER(MateView);

class MateList : public ListVisualizerBase<MateView> {
  DESCRIBED(MateList, ListVisualizerBase<MateView>)
};
REGISTER(MateList);

TEST_F(TestWorld, AListFindsItsPlayersByTheirProfiles) {
  MateList& list = *Add<MateList>();
  // The template hangs below the list itself, so it is among the children counted at the end.
  list.m_Template = Add<MateView>("Mate", list.GetTransform());
  Frame();
  int spawned = 0;
  // Counts a view if it is already set up and active when the event comes, so 4 also proves that
  // order.
  list.OnVisualizerSpawned.Add([&](MateView* view) { spawned += view->isInitialized && view->IsActiveAndEnabled(); });
  list.Create("kim");  // without a profile he is not found
  EXPECT_FALSE(list.Get("kim"));
  for (const char* id : {"kim", "lee", "kim"})
    list.Create(id)->profile = Shared<PlayerProfileModel>::Make(PlayerProfileModel{.id = id});
  // Spawned holds the one without a profile, kim, lee and kim again. The first kim, at index 1, is
  // returned and nothing new is created.
  EXPECT_EQ(list.GetOrCreate("kim"), list.Spawned[1]);
  EXPECT_EQ(spawned, 4);
  list.Destroy("kim");
  // Destroy removes both views for kim and leaves lee and the one without a profile.
  EXPECT_EQ(list.Spawned.Count(), 2);
  list.DestroyAll();
  // Destroyed objects are gone after a frame; the one view left is the template.
  Frame();
  EXPECT_EQ(list.GetAllInChildren<MateView>().Count(), 1);
}

}  // namespace
}  // namespace game

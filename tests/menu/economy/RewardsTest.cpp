/*
 * Plays reward presentations in the running menu as a player meets them and compares inventory,
 * chest events and visible elements with what is expected. A test either presents a finished
 * description itself or hands out chests that the menu then presents, and moves on by frames and
 * touches. Balances are checked during a presentation as well as after it, because the inventory
 * follows its progress. The disabled tests check nothing and only save pictures, some of them
 * gathered in one strip.
 */
#include "Shopper.h"
#include "backend/client/modules/UserInventory.h"
#include "engine/canvas/Image.h"
#include "engine/graphics/Painter.h"
#include "engine/graphics/Photo.h"
#include "engine/world/Resources.h"
#include "menu/economy/rewards/RewardManager.h"
#include "menu/economy/rewards/present/PresentBoxScene.h"
#include "menu/shared/items/TheoreticalItemVisualizer.h"
#include "online/GameEvents.h"
#include "support/PictureWorld.h"
#include "telemetry/ads/AdManager.h"
#include "ui/core/UIElement.h"
#include "ui/windows/NotificationTagManager.h"
#include "ui/windows/UIPopup.h"
#include "ui/windows/UIVideoPlayer.h"

namespace game {
namespace {

struct RewardsTest : Shopper {
  // Gives the player the items as well as describing them, so even a description that is never
  // shown changes what he owns. Nothing is presented until the caller calls Reward().
  RewardDescription Won(std::initializer_list<TheoreticalItem> items) {
    List<Shared<TheoreticalItem>> won;
    for (const TheoreticalItem& item : items) won.Add(Shared<TheoreticalItem>::Make(item));
    RewardDescription reward = RewardDescription::Create(won);
    Give(items);
    return reward;
  }

  // Of a film strip.
  void Shoot(int shots, double pause) {
    // The count runs on across calls, so several calls fill one strip, six shots to a row. With
    // m_Shots at 7 the place is x = 7 % 6 * 320 = 320 and y = (5 - 1) * 180 = 720. A test has room
    // for 36 shots; the next one would get row -1.
    for (; shots > 0; --shots, ++m_Shots) {
      Painter::Current->isBlind = false;
      Frame();
      Painter::Current->isBlind = true;
      Picture picture = Screen::Capture();
      for (int y = 0; y < 180; ++y)
        for (int x = 0; x < 320; ++x)
          strip.At(m_Shots % 6 * 320 + x, (5 - m_Shots / 6) * 180 + y) =
              picture.At(x * picture.width / 320, y * picture.height / 180);
      Run(pause);
    }
  }
  Picture strip{6 * 320, 6 * 180};
  int m_Shots = 0;
};

TEST_F(RewardsTest, ComeInOrderAndCountOnlyAtTheirEnd) {
  RewardDescription mixed = Won({{"s_top_hat", 1}, {"h_bulldog", 1}, {"card_alien", 1}, {"CO", 1}});
  mixed.Sort();
  List<Text> ids, ended;
  for (const auto& item : mixed.items) ids.Add(item->id);
  EXPECT_EQ(ids, (List<Text>{"CO", "card_alien", "h_bulldog", "s_top_hat"}));

  Won({{"CO", 5}}).SetCallback([&] { ended.Add("coins"); }).Reward();
  Won({{"h_bulldog", 1}}).SetCallback([&] { ended.Add("level"); }).Reward();
  Run(0.5);
  // The five coins were already given in Won, but they join this balance only as their
  // presentation ends, here with the touch.
  EXPECT_EQ(Inventory().Coins, 100);
  Touch(0.5);
  EXPECT_EQ(Inventory().Coins, 105);
  Touch(2.5);  // too early for a hero
  EXPECT_EQ(ended, List<Text>{"coins"});
  Touch();
  EXPECT_EQ(ended, (List<Text>{"coins", "level"}));
  EXPECT_EQ(CurrentScreen(), "Home");
}

TEST_F(RewardsTest, AnEmoteIsWonAsItsFilm) {
  Won({{"e_zany_face", 1}}).Reward();
  Run(1.5);
  EXPECT_TRUE(Find("Reward/Emote")->Get<TheoreticalEmoteVisualizer>()->videoPlayer->Player()->IsPlaying());
  Save("reward-emote");
}

TEST_F(RewardsTest, ACardIsNotEmptyWhenItComesOutOfTheChest) {
  const RewardDescription cards = Won({{"card_alien", 1}, {"card_wolf", 1}}).SetChestId("c_wooden");
  const int held = Photo::PixelsHeld();
  WorldSettings::Current->driven = false;  // a player's frames don't wait for pictures
  cards.Reward();
  // One is made after the other. So with the second photo the first card is done.
  Await([&] { return Photo::PixelsHeld() >= held + 2 * 256 * 256; });
  // Touches on every tenth frame, beginning with frame 0, and stops as soon as the item is there,
  // so the check below sees the picture before a later frame could finish it.
  for (int frame = 0; frame < 2000 && !Find("Reward/Item"); ++frame) frame % 10 ? Frame() : Touch(0);
  EXPECT_TRUE(Find("Reward/Item/Picture")->Get<Image>()->sprite->texture->CanPaintNow());
  WorldSettings::Current->driven = true;
}

TEST_F(RewardsTest, TwoChestsOpenOnceEachAndBothBonusesAreClaimed) {
  int opened = 0;
  GameEvents::OnChestOpened->Add([&](const Text&, const auto*) { ++opened; });
  Give({{"GE", 50}, {"c_cardboard", 2}});
  // Another update while both chests are still held must not open either of them again; the count
  // of two at the end shows it.
  Inventory().RaiseAllOnUpdated();
  OpenUpToBonus();
  Tap("ChestBonus/Buy");
  TapUntil([&] { return bool(Find("RewardSummary/Bonus")); });
  TapUntil([&] { return bool(Find("MenuBoxScene/TapHint")); });
  OpenUpToBonus();
  // The first bonus was bought with gems, this one is paid for by an advertisement, which must be
  // available before its button is tapped.
  Await([] { return AdManager::Inst()->Service->Rewarded().IsAvailable.Value(); });
  Tap("ChestBonus/Watch");
  Await([&] { return bool(Find("ChestBonus/Continue")); });
  TapUntil([&] { return !IsPresenting(); });
  EXPECT_EQ(opened, 2);
  ExpectTrueBalances();
  EXPECT_TRUE(MenuManager::Inst()->menuCamera->IsEnabled());
}

TEST_F(RewardsTest, AQuickThumbPaysForNoBonus) {
  Give({{"GE", 50}, {"c_cardboard", 1}});
  Await([&] { return bool(Find("MenuBoxScene/TapHint")); });
  for (int tap = 0; tap < 50; ++tap) {  // where the price appears
    // The offset is meant for a screen 1080 high and scales with the height. At 1920 by 1080 the
    // thumb lands at 960 - 220 = 740 and 540 - 260 = 280.
    Input::Press(1, Screen::Size() * Vector2(0.5f, 0.5f) - Vector2(220, 260) * (Screen::Size().y / 1080));
    Frame();
    Input::Release(1);
    Run(0.15);
  }
  EXPECT_TRUE(Find("ChestBonus/Skip"));
  // 30 gems from the start and 50 given: fifty taps on the price, 0.15 seconds apart, bought
  // nothing. After a pause of half a second the same bonus does sell, for 10.
  EXPECT_EQ(Inventory().Gems, 80);
  Run(0.5);
  Tap("ChestBonus/Buy");
  EXPECT_EQ(Inventory().Gems, 70);
}

TEST_F(RewardsTest, HundredsOfChestsDontFloodTheLine) {
  int outages = 0, asked = 0, answered = 0, most = 0;
  GameEvents::OnTesselDisconnected->Add([&] { ++outages; });
  Backend().server.Messages.AddListener<tessel::OpenChestRequest>([&](int, const auto&) { ++asked; });
  Session().Client->Inventory->OpenChest.OnResponse.Add([&](const auto&) { ++answered; });
  Give({{"c_cardboard", 120}});
  Inventory().RaiseAllOnUpdated();
  // Up to 600 turns of 0.1 seconds give the 120 chests a minute, so they must be answered at two a
  // second or faster.
  for (int i = 0; i < 600 && answered < 120; ++i) {
    Run(0.1);
    // Requests are counted at the backend and answers at the client, so the difference is what is
    // under way at this moment.
    most = std::max(most, asked - answered);
  }
  EXPECT_EQ(answered, 120);
  EXPECT_LE(most, 1);
  EXPECT_EQ(outages, 0);
  EXPECT_EQ(tessel::Belongings::Count(AtBackend(), "c_cardboard"), 0);
}

TEST_F(RewardsTest, TheSummaryOfTheBestChestStaysBetweenTitleAndBonus) {
  Give({{"GE", 50}, {"c_golden", 1}});
  OpenUpToBonus();
  Tap("ChestBonus/Buy");
  TapUntil([&] { return bool(Find("RewardSummary/Bonus")); });
  Run(8);
  const auto room = Find("RewardSummary/Items")->WorldCorners();
  int cells = 0;
  for (const auto& cell : Find("RewardSummary/Items")->Children()) {
    if (!cell->GetObject()->IsActiveInHierarchy()) continue;
    ++cells;
    const auto corners = cell->Get<UiRect>()->WorldCorners();
    // Corner 0 is a lower and corner 1 an upper one; one unit of tolerance absorbs rounding.
    EXPECT_GE(corners[0].y, room[0].y - 1);
    EXPECT_LE(corners[1].y, room[1].y + 1);
  }
  EXPECT_GT(cells, 12);
}

TEST_F(RewardsTest, ARefusedBonusIsOfferedAgainAndNothingCountsTwice) {
  Give({{"GE", 50}, {"c_cardboard", 1}});
  OpenUpToBonus();
  // Without its stored bonus the backend has to refuse the claim, while the client still offers
  // it.
  Backend().users.Find(LocalPlayerInfo::PlayerID())->chestBonuses.Clear();
  ExpectLine("Error");
  Tap("ChestBonus/Buy");
  Await([&] { return bool(Find("ChestBonus/Skip")); });
  EXPECT_EQ(Inventory().Gems, 80);
  UIPopup::Main()->Close();
  Run(0.5);
  Tap("ChestBonus/Skip");
  EXPECT_FALSE(Find("RewardSummary/Bonus"));
  TapUntil([&] { return !IsPresenting(); });
  ExpectTrueBalances();
}

TEST_F(RewardsTest, ABonusTellsItsRarityOnlyOnceItIsClaimed) {
  Give({{"GE", 50}, {"c_steel", 1}});
  OpenUpToBonus();
  auto plate = [&] { return Find("ChestBonus/Cell/Plate")->Get<Image>()->sprite; };
  EXPECT_EQ(plate(), Resources::Load<Sprite>("Sprites/Interface/ButtonNavy"));
  Tap("ChestBonus/Buy");
  Run(0.2);
  EXPECT_EQ(plate(), Resources::Load<Sprite>("Sprites/Interface/ButtonBlue"));
}

TEST_F(RewardsTest, APresentationGoesOnAfterAnotherScreenTookItsPlace) {
  EXPECT_EQ(NotificationTagManager::GetValue(NotificationTag::HeroesUpgrade), 1);
  Give({{"c_cardboard", 1}});
  OpenUpToBonus();
  MenuManager::Inst()->navigationManager.shopPanel->Show();
  Run(0.4);
  Tap("Shop/Back");
  Run(0.4);
  Tap("ChestBonus/Skip");
  TapUntil([&] { return !IsPresenting(); });
  ExpectTrueBalances();
}

TEST_F(RewardsTest, WhatHeHasAskedForMeanwhileComesNextAndHeWaitsNoMore) {
  Won({{"CO", 5}}).Reward();
  Run(0.5);
  MenuManager::Inst()->navigationManager.ShowProcessing(10);
  Won({{"GE", 5}}).Reward();
  Run(0.5);
  EXPECT_EQ(CurrentScreen(), "Reward");
  TapUntil([&] { return !IsPresenting(); });
  EXPECT_EQ(Inventory().Gems, 35);
}

TEST_F(RewardsTest, QuickTapsOpenAPresentAndItsHeroCanBeSelected) {
  Won({{"h_panda", 1}}).Reward();
  Run(1);
  for (int tap = 0; tap < 8; ++tap) Touch(0.4);
  for (int tap = 0; tap < 5; ++tap) Touch(0.1);
  Run(3);
  EXPECT_TRUE(Find("PresentBoxScene/TapHint"));  // it is still shut
  for (int tap = 0; tap < 6; ++tap) Touch(0.5);  // who needs the hint may be slow
  Run(3);
  EXPECT_FALSE(Find("PresentBoxScene/TapHint"));
  Touch(1.8);
  EXPECT_FALSE(Find("PresentBoxScene/Ok"));
  Tap("PresentBoxScene/Select");
  EXPECT_EQ(LocalPlayerInfo::GetSelectedCharacter(""), "h_panda");
  EXPECT_EQ(CurrentScreen(), "Home");
  EXPECT_FALSE(PresentBoxScene::HasInstanceCheck());
}

TEST_F(RewardsTest, DISABLED_Chests) {
  for (std::string language : {"en", "ar"}) {
    SetLanguage(language);
    for (std::string chest : {"c_cardboard", "c_wooden", "c_steel", "c_golden"}) {
      Won({{"CO", 5}}).SetChestId(chest).Reward();
      Run(2);
      SaveShapes(chest + "-" + language);
      Collect();
    }
  }
}

TEST_F(RewardsTest, DISABLED_Bursts) {
  // Four chests with nine shots each fill the 36 places of the strip exactly, so another shot or
  // chest needs a larger strip.
  for (std::string chest : {"c_cardboard", "c_wooden", "c_steel", "c_golden"}) {
    Won({{"CO", 5}}).SetChestId(chest).Reward();
    Run(1.1);
    Shoot(1, 0);
    Touch(0.1);
    Shoot(8, 0.09);
    Collect();
  }
  PictureWorld::Save("menu-bursts", strip);
}

TEST_F(RewardsTest, DISABLED_Arrivals) {
  // Three heroes with 2 + 1 + 9 shots each use all 36 places.
  for (std::string hero : {"h_panda", "h_turtle", "h_dragon"}) {
    Won({{Text(hero), 1}}).Reward();
    Run(1.5);
    for (int tap = 0; tap < 7; ++tap) Touch(0.1);
    Run(0.3);
    Shoot(2, 0.15);
    Run(2);
    Shoot(1, 0);
    Touch(0.1);
    Shoot(9, 0.12);
    Run(3.5);
    Tap("PresentBoxScene/Ok");
    TapUntil([&] { return !IsPresenting(); });
  }
  PictureWorld::Save("menu-arrivals", strip);
}

TEST_F(RewardsTest, DISABLED_FilmStrip) {
  SetLanguage("ar");
  // The bonus comes from a Won of its own, which gives its cards too, so the player owns
  // everything that is shown.
  Won({{"CO", 250}, {"card_alien", 4}, {"h_panda", 1}})
      .SetBonus(Won({{"card_wolf", 3}}).items)
      .SetChestId("c_golden")
      .Reward();
  Run(0.33);
  Shoot(4, 0.08);
  Touch(0.14);
  Shoot(4, 0.05);
  Run(1.5);
  Shoot(1, 0);
  Touch(0.5);
  Shoot(1, 0);
  Touch(0.33);
  Shoot(4, 0.08);
  // tap % 2 is the number of shots, so only taps 1, 3 and 5 are photographed; the whole test takes
  // 32 shots.
  for (int tap = 0; tap < 6; ++tap) Touch(0.08), Shoot(tap % 2, 0);
  Shoot(7, 0.07);
  Shoot(3, 0.7);
  Touch(0.3);
  Shoot(3, 0.5);
  Run(2);
  Shoot(1, 0);
  Tap("PresentBoxScene/Ok");
  Run(1.2);
  SaveShapes("reward-bonus");
  // Marks the bonus as claimed without a request, so that the summary can be pictured with it.
  MenuManager::Inst()->rewardManager->Current->bonusClaimed = true;
  Touch(1.2);
  Shoot(1, 0);
  SaveShapes("reward-summary");
  PictureWorld::Save("menu-rewards", strip);
}

}  // namespace
}  // namespace game

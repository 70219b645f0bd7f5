/*
 * Checks what the linker does when the menu opens: it brings a player back into a recently left
 * team or room, shows teammates the player's hero, and announces expired items. Each test prepares
 * stored state or inventory first and then opens the menu, because a newly made linker is what
 * acts on them. Other players hold the groups open meanwhile and serve as witnesses of what the
 * backend passed on.
 */
#include "backend/client/modules/Group.h"
#include "backend/protocol/Statuses.h"
#include "engine/canvas/TextGraphic.h"
#include "engine/storage/Preferences.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselManager.h"
#include "online/TesselUserInventory.h"
#include "online/social/TesselLinker.h"
#include "online/social/TesselRooms.h"
#include "online/social/TesselTeams.h"
#include "support/menu/OnlineTest.h"
#include "ui/windows/UIPopup.h"

namespace game {
namespace {

class LinkerTest : public OnlineTest {
 public:
  // Replaces the linker with a new one inside Kim's world, as entering the menu would, then waits
  // until its requests are answered.
  void OpenMenu() {
    kim.In([this] {
      DestroyNow(linker);
      linker = Add<TesselLinker>()->GetObject();
    });
    Settle();
  }

  OnlinePlayer &kim = AddPlayer("Kim"), &lou = AddPlayer("Lou");
  Ref<Object> linker;
};

TEST_F(LinkerTest, BringsThePlayerBackForTwoMinutesTeamFirst) {
  OnlinePlayer& max = AddPlayer("Max");
  // Lou and Max each keep a group alive, so Kim has somewhere to return to without being a member
  // of either.
  FormTeam({&lou});
  FormRoom({&max});
  Text team = lou->Teams->Current->GroupId, room = max->Rooms->Current->GroupId;
  // Stores a last state of the given age, opens the menu and tells where Kim landed: 0 nowhere, 1
  // in the team, 2 in the room. Both are left again so that the next call starts from nothing.
  auto comeBack = [&](int seconds, const Text& teamId) {
    kim.In([&] {
      Preferences::SetText("last_game_state", R"({"gameplayState":0,"scene":"MainMenu","teamId":)" + ToJson(teamId) +
                                                  R"(,"roomId":)" + ToJson(room) +
                                                  Format(R"(,"utc":{0})", Clock::UtcMs() - seconds * 1000) + "}");
    });
    OpenMenu();
    int found = kim->Teams->Current ? 1 : kim->Rooms->Current ? 2 : 0;
    kim->Teams->Leave();
    kim->Rooms->Leave();
    Settle();
    return found;
  };
  // The limit is 120 seconds, so 130 is too old even for the room. At 100 the team wins over the
  // room, and the room's turn comes only when no team is stored.
  EXPECT_EQ(comeBack(130, team), 0);
  EXPECT_EQ(comeBack(100, team), 1);
  EXPECT_EQ(comeBack(100, nullptr), 2);
  // Becoming ready again must not lead Kim back into the room just left.
  kim->IsReady.UpdateValue(true);
  Settle();
  EXPECT_FALSE(kim->Rooms->Current);
}

TEST_F(LinkerTest, AMemberWhoseGameRestartsIsBroughtBackByTheLogIn) {
  FormTeam({&lou, &kim});
  Text team = kim->Teams->Current->GroupId;
  // The stored state is fresh and names no room. The team itself lives on through Lou while Kim's
  // game is down.
  kim.In([&] {
    Preferences::SetText("last_game_state", R"({"gameplayState":0,"scene":"MainMenu","teamId":)" + ToJson(team) +
                                                Format(R"(,"utc":{0})", Clock::UtcMs()) + "}");
  });
  kim.Quit();
  kim.Launch();
  EXPECT_FALSE(kim->Teams->Current) << "he is back too soon to try it";
  OpenMenu();  // and no line complains of a group that is there
  EXPECT_EQ(kim->Teams->Current->GroupId, team);
}

TEST_F(LinkerTest, TheTeamSeesAHeroThatThePlayerOwns) {
  FormTeam({&kim, &lou});
  // The hero must be owned before the menu opens, for the linker then puts it into the statuses
  // for both team and room.
  kim->Inventory->ModifyItemAmountLocally("h_panda", GD::ItemClass::HERO, 1, 0);
  OpenMenu();
  auto seen = [&] { return lou->Teams->GetMemberStatus(kim.id); };
  EXPECT_EQ(seen()->characterId, "h_panda");
  EXPECT_EQ(kim->Rooms->MyStatus->characterId, "h_panda");

  // The trophies are written straight into the item, which raises nothing, so the update has to be
  // raised by hand.
  kim->Inventory->Heroes.Find("h_panda")->trophy = 44;
  kim->Inventory->Heroes.RaiseOnUpdated();
  kim.In([] { LocalPlayerInfo::SetSelectedSkins({GD::IDs::SKIN_IDS()[0]}); });
  Settle();
  EXPECT_EQ(seen()->characterTrophies, 44);
  EXPECT_EQ(seen()->skinIds.Count(), 1);
}

TEST_F(LinkerTest, TellsOnceOfWhatHasExpired) {
  OpenMenu();
  World::Use use(kim.world);
  // One number serves as the index of the skin and as the instance id. Instances are what is
  // remembered as told.
  auto expire = [&](List<int> instances) {
    List<Shared<InventoryItem>> items;
    for (int instance : instances) {
      InventoryItem& item = *items.Add(Shared<InventoryItem>::Make());
      item.id = GD::IDs::SKIN_IDS()[instance];
      item.instanceId = instance;
    }
    kim->Inventory->ExpiredItems.UpdateValue(items);
  };
  expire({1, 2});
  expire({1, 2, 3});  // while the pop-up is open
  EXPECT_TRUE(Scenes::FindAll<TextGraphic>().Find([](const Ref<TextGraphic>& label) {
    // The separator between two coloured names shows that the label lists more than one item.
    return label->text.StartsWith("Expired items: <color=#E00300>") && label->text.Contains("</color>, <color");
  }));
  UIPopup::Main()->Close();
  Run(1);
  // Instance 3 came while the pop-up was open and counts as told too, so the same three open
  // nothing now.
  expire({1, 2, 3});
  EXPECT_FALSE(UIPopup::Main()->IsOpen());
}

}  // namespace
}  // namespace game

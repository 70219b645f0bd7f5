/*
 * Checks the record kept for each player: its bytes, when it counts as ready, which hero and name
 * it settles on, how it is looked up and which controller number it gets. Everything runs inside a
 * host that has no player of its own. The longer Add clones the prefab and fills in ticket, hero
 * and player id, which is enough to make a record ready; the bare Add leaves them unset. Records
 * are also listed in Created and Spawned, so those made earlier in a test affect later lookups and
 * numbers.
 */
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/TesselUserInventory.h"
#include "support/match/RoofMatch.h"
#include "support/net/Hex.h"

namespace game {
namespace {

PerWorld<std::string> s_Story;

struct PlayerDataTest : RoofMatch {
  Peer& host = Host("");

  static PlayerData* Add() { return Clone(Resources::Load<PlayerData>("Prefabs/Match/PlayerData")); }
  static PlayerData* Add(const Text& ticket, const Text& hero, const Text& id) {
    PlayerData* record = Add();
    record->SetTicketID(ticket);
    record->SetHeroId(hero);
    record->SetPlayerID(id);
    return record;
  }
  static std::string State(NetworkBehaviour& behaviour, bool full = false) {
    net::Writer writer;
    behaviour.WriteState(writer, full);
    behaviour.ClearChanges();
    return Hex(writer.Bytes());
  }
};

TEST_F(PlayerDataTest, HasItsForm) {
  host.In([] {
    PlayerData& record = *Add();
    // Creation itself sets fields, such as the controller number, and these would otherwise turn
    // up in the first delta.
    record.ClearChanges();
    record.SetScore(1);
    // The leading 00 says that no list changed. The last four bytes are the float 1.0, low byte
    // first.
    EXPECT_EQ(State(record), "00 F1 10 00 00 80 3F");
    record.skins.Add("a");
    record.SetTrophies(-1);
    // Now the list part comes first and is marked by 01; 61 is the letter "a". The trophies' -1
    // ends the row as 01.
    EXPECT_EQ(State(record), "01 01 01 01 61 F9 07 10 01");
    record.SetTicketID("");
    // The full form writes the fields without a mask, even those still zero. The score is again 00
    // 00 80 3F, and the trophies are the final 01.
    EXPECT_EQ(State(record, true), "01 01 01 61 00 00 00 00 00 00 01 00 01 00 00 00 80 3F 00 00 00 00 00 01");
  });
}

TEST_F(PlayerDataTest, IsReadyWhenAllIsKnown) {
  host.In([] {
    ModeEventsBase::OnPlayerReady->Add([](PlayerData* record) { *s_Story += record->PlayerID().Str() + " "; });
    // A null ticket means that it is not known yet, so this record never becomes ready. An empty
    // ticket, as in the next one, is a known answer: the player has none.
    Add({}, "h_panda", "noticket");
    PlayerData* record = Add("", "h_panda", "ann");
    EXPECT_TRUE(record->IsReady());
    EXPECT_EQ(record->Hitpoints(), 336);
    EXPECT_EQ(record->AttackValue, record->Attack());
    ASSERT_TRUE(record->HeroConfig);
    EXPECT_EQ(record->HeroConfig->heroId, "h_panda");
    EXPECT_EQ(record->Level(), 0);
    // A later change of the ticket must not announce the player again, so the story holds "ann "
    // once.
    record->SetTicketID("t");
    EXPECT_EQ(*s_Story, "ann ");

    // While no name is known, or an empty one is set, the player id stands in for it.
    EXPECT_EQ(record->PlayerName(), "ann");
    record->SetPlayerName("");
    EXPECT_EQ(record->PlayerName(), "ann");
    // An id that is not in the list of heroes is replaced by the first one there.
    EXPECT_EQ(Add("", "h_unknown", "bob")->HeroId(), GD::IDs::HERO_IDS[0]);
  });
}

TEST_F(PlayerDataTest, LockedHeroIsReplaced) {
  // Belongs to the last step, where no hero is unlocked. The line names h_wolf because the record
  // has switched to it by then.
  host.ExpectLine("Player does not have a single Hero Unlocked. PlayerID:ann HeroId:h_wolf");
  host.In([] {
    PlayerData* record = Add("", "h_panda", "ann");
    // Plays the backend's answer: every known hero with 2 trophies, and level 4 for the given one
    // alone. An empty id matches none, so all stay locked.
    auto owns = [&](const Text& unlocked) {
      auto heroes = List<Shared<InventoryHero>>::Empty();
      for (const Text& id : GD::IDs::HERO_IDS) heroes.Add(Shared<InventoryHero>::Make(id))->trophy = 2;
      for (const auto& hero : heroes)
        if (hero->id == unlocked) hero->lvl = 4;
      record->Backend()->SetDataManually("Ann", 7, 3, heroes);
    };
    owns("h_wolf");
    EXPECT_EQ(record->HeroId(), "h_wolf");
    EXPECT_EQ(record->Level(), 4);
    EXPECT_EQ(record->PlayerName(), "Ann");
    EXPECT_EQ(record->Backend()->TotalTrophies, 2 * GD::IDs::HERO_IDS.Count());
    // Choosing a locked hero by hand is undone in the same way as one chosen before the answer
    // came.
    record->SetHeroId("h_panda");
    EXPECT_EQ(record->HeroId(), "h_wolf");
    // With nothing to switch to, the record keeps the hero and the level it had.
    owns("");
    EXPECT_EQ(record->Level(), 4);
  });
}

TEST_F(PlayerDataTest, HostKnowsItsOwnPlayer) {
  host.In([] {
    // The local id and the signed-in user's data are in place before the records are made. Ann's
    // record then takes them without SetDataManually, while bob's, whose id differs, falls back to
    // his id and level 0.
    LocalPlayerInfo::SetPlayerID("ann");
    auto manager = NewObject("Backend")->AddComponent<TesselManager>();
    auto user = Shared<UserDataModel>::Make();
    user->displayName = "Ann the Great";
    user->playerInfo->keyTokens = 40;
    manager->User->Data.UpdateValue(user);
    auto row = Shared<InventoryHeroItem>::Make();
    row->id = "h_wolf";
    row->lvl = 3;
    manager->Inventory->Heroes.UpdateValues<InventoryHeroItem>({row});

    PlayerData *ann = Add("", "h_wolf", "ann"), *bob = Add("", "h_wolf", "bob");
    EXPECT_EQ(ann->PlayerName(), "Ann the Great");
    EXPECT_EQ(ann->Level(), 3);
    EXPECT_EQ(ann->Backend()->KeyTokens, 40);
    EXPECT_EQ(bob->PlayerName(), "bob");
    EXPECT_EQ(bob->Level(), 0);
    // The record must own copies of the hero rows: a level of 9 set here leaves the manager's row
    // at 3.
    ann->Backend()->Heroes.Find("h_wolf")->lvl = 9;
    EXPECT_EQ(manager->Inventory->Heroes.Find("h_wolf")->lvl, 3);
  });
}

TEST_F(PlayerDataTest, ClonesStayApart) {
  host.In([] {
    PlayerData *ann = Add("", "h_panda", "ann"), *clone = Add("", "h_panda", "clone");
    // An ignored record is hidden from plain lookups and found only when the second argument is
    // true. An empty id and controller 0 mean nobody, so they find nothing even then.
    clone->SetIsIgnored(true);
    EXPECT_FALSE(PlayerData::FindById("clone"));
    EXPECT_TRUE(PlayerData::FindById("clone", true) == clone);
    EXPECT_TRUE(PlayerData::FindByController(clone->ControllerID(), true) == clone);
    EXPECT_FALSE(PlayerData::FindById("", true));
    EXPECT_FALSE(PlayerData::FindByController(0, true));
    // Initialising an ignored record must not bring it back into Created, which still holds ann
    // alone.
    clone->Initialize();
    EXPECT_EQ(PlayerData::Created->Count(), 1);
    // Ann leaves, the clone enters and ann returns behind it. Spawned keeps both throughout,
    // ignored or not.
    ann->SetIsIgnored(true);
    clone->SetIsIgnored(false);
    ann->SetIsIgnored(false);
    EXPECT_EQ(PlayerData::Created->First(), clone) << "who comes back is the last";
    EXPECT_EQ(PlayerData::Spawned->Count(), 2);
  });
}

TEST_F(PlayerDataTest, MultipliersMakeAttacksStronger) {
  PlayerData* record = host.In([] { return Add("", "h_panda", "ann"); });
  Run(0.1);
  host.In([&] {
    record->SetAttack(20);
    // The multiplier stays in force over later base values: 20 * 1.5 is 30, then 10 * 1.5 is 15.
    // Removing it gives the plain 10 again.
    record->AttackMultipliers.Set("rage", 1.5f);
    EXPECT_EQ(record->AttackValue, 30);
    record->SetAttack(10);
    EXPECT_EQ(record->AttackValue, 15);
    record->AttackMultipliers.Remove("rage");
    EXPECT_EQ(record->AttackValue, 10);
  });
}

TEST_F(PlayerDataTest, ControllersAreGivenInTurn) {
  host.In([] {
    PlayerData *first = Add(), *second = Add(), *third = Add();
    EXPECT_EQ(first->ControllerID(), 1);
    EXPECT_EQ(second->ControllerID(), 2);
    // A number held by a living record is not taken away. It becomes free when the record is
    // destroyed, and the next record gets 2, the lowest free one.
    ServerInputManager::RemoveController(2);
    EXPECT_TRUE(ServerInputManager::IsControllerAssigned(second)) << "somebody has it";
    DestroyNow(second->GetObject());
    EXPECT_FALSE(ServerInputManager::Controllers->Contains(2));
    EXPECT_EQ(Add()->ControllerID(), 2);

    ServerInputManager::UnassignPlayer(third);
    EXPECT_EQ(third->ControllerID(), 0);
    third->SetControllerID(7);
    ServerInputManager::AssignController(third);
    EXPECT_EQ(third->ControllerID(), 7) << "a free one is kept";
    ServerInputManager::UnassignPlayer(third);
    // Number 1 belongs to the first record, so it can't be kept. With 1 and 2 in use, the third
    // gets 3.
    third->SetControllerID(1);
    ServerInputManager::AssignController(third);
    EXPECT_EQ(third->ControllerID(), 3);
    EXPECT_TRUE(ServerInputManager::IsControllerAssigned(first));
  });
}

}  // namespace
}  // namespace game

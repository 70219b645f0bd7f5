/*
 * Gives menu tests an entered player whose belongings can be changed at the backend and then
 * fetched by the client. Tests act on the client's inventory and compare it with what the screen
 * lists.
 */
#pragma once

#include "backend/client/modules/UserData.h"
#include "backend/local/LocalBackend.h"
#include "backend/local/economy/Belongings.h"
#include "engine/canvas/UiRect.h"
#include "menu/shell/MenuManager.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/TesselUserInventory.h"
#include "support/menu/MenuTest.h"

namespace game {

// A player at home with the bulldog, who can be given more.
struct Collector : MenuTest {
  void SetUp() override { Enter(); }

  TesselUserInventory& Inventory() { return *Session().Inventory; }
  UserInventoryModel& AtBackend() { return *Backend().users.Find(LocalPlayerInfo::PlayerID())->inventory; }
  // Stores the items at the backend first, then fetches the inventory. The fetch is taken as
  // finished when the first hero is a different object from before, so an empty list works too and
  // simply refreshes the client.
  void Give(std::initializer_list<TheoreticalItem> items) {
    for (const TheoreticalItem& item : items) tessel::Belongings::Give(AtBackend(), item);
    Backend().users.SaveChanged();
    Backend().users.Settle(true);
    tessel::CombinedDataParams wanted;
    wanted.userInventory = true;
    Shared<InventoryHero> before = Inventory().Heroes.Value.First();
    Session().User->FetchCombinedData(wanted);
    Await([&] { return Inventory().Heroes.Value.First() != before; });
  }

  std::vector<Text> Cells(std::string_view grid, size_t count) {  // the first ones on the screen
    std::vector<Text> names;
    // Inactive cells are skipped. A count above the number of cells, such as 999, returns the
    // whole grid.
    for (Transform* cell : Find(grid)->Children())
      if (cell->GetObject()->IsActive() && names.size() < count) names.push_back(cell->Name());
    return names;
  }
};

}  // namespace game

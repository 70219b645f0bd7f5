#pragma once

#include "models/InventoryItem.h"

namespace game {

// What a backend hands out, as the game brings it along: for its own small backend and for matches without any.
//   SharedCatalog::Update(ShippedData::Catalog());
struct ShippedData {
  static List<Shared<CatalogItem>> Catalog();   // from content/Catalogue
  static Map<Text, Text> TitleData();           // JSON by GD::TitleDataKey, from content/TitleData
  static Text TitleData(std::string_view key);  // of one

  // Where that throws, the game ends as damaged: without its prices it would have no shop.
  static void Read(const Text& file, FunctionRef<void()> read);
};

}  // namespace game

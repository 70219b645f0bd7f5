/*
 * Pins the MessagePack bytes of the models and what becomes of bytes that don't quite fit them.
 * Records travel as arrays whose members are known by position alone, so moving a member changes
 * the meaning of stored data. The helpers turn values into hex text and back, and most
 * expectations are written as such text. The first tests fix what is written; the later ones cover
 * short, surplus and nil input.
 */
#include <gtest/gtest.h>

#include "engine/base/MessagePack.h"
#include "models/InventoryItem.h"
#include "models/MinMax.h"
#include "models/RoomModel.h"
#include "models/TrophyRoad.h"
#include "models/UserDataModel.h"

namespace game {
namespace {

template <class T>
std::string Hex(const T& value) {
  std::vector<uint8_t> bytes;
  Pack(bytes, value);
  std::string hex;
  for (uint8_t byte : bytes) {
    char text[3];
    std::snprintf(text, sizeof(text), "%02X", byte);
    hex += text;
  }
  return hex;
}

std::string WithoutSpaces(std::string hex) {  // they only show what belongs together
  std::erase(hex, ' ');
  return hex;
}

// Takes two digits for each byte, so "92 05" becomes 0x92 and 0x05. The text needs an even number
// of digits once the spaces are gone.
template <class T>
T FromHex(const std::string& text) {
  std::string hex = WithoutSpaces(text);
  std::vector<uint8_t> bytes;
  for (size_t i = 0; i < hex.size(); i += 2) bytes.push_back(uint8_t(std::stoi(hex.substr(i, 2), nullptr, 16)));
  return Unpack<T>(bytes);
}

// The way back is checked by packing again and comparing bytes, so the records need no comparison
// of their own.
template <class T>
void ExpectBytes(const T& value, const std::string& hex) {
  EXPECT_EQ(Hex(value), WithoutSpaces(hex));
  EXPECT_EQ(Hex(FromHex<T>(hex)), WithoutSpaces(hex)) << "read back";
}

std::string Repeat(std::string_view part, int times) {
  std::string all;
  while (times-- > 0) all += part;
  return all;
}

TEST(Wire, FreshRecords) {
  // An array of two: an empty array and a zero.
  const std::string kShelf = "929000";
  const std::string kPlayerInfo = "9BC0" + Repeat("00", 5) + "C0 90 80 96C0C0C2FFFF00 92C000";
  const std::string kStoreInfo = "94C0" + kShelf + "C0 90";
  ExpectBytes(ShopStorefront(), "98 92919000" + Repeat(kShelf, 5) + "90 C0");
  ExpectBytes(UserDataModel(),
              "9D" + Repeat("C0", 4) + "9090" + kPlayerInfo + kStoreInfo + "9100 96C0C290900000 909090");
  ExpectBytes(UserInventoryModel("u1"), "99A2753183A2434F00A2474500A24B4500" + Repeat("90", 7));
  // Nineteen members are more than the 15 that fit into a one-byte array header, hence DC with a
  // 16-bit count. D6FF starts a timestamp of four bytes.
  ExpectBytes(RoomModel(), "DC0013C0D6FF0000000000C0C0C0C00000 00C000C0C0C0C0C0C0C0");
  ExpectBytes(RemoteSettings(), "928090");
}

TEST(Wire, FilledRecords) {
  TheoreticalItem item;
  item.id = "ab";
  item.amount = 3;
  ExpectBytes(item, "94A26162C00300");
  // Numbers take the shortest form that holds them: 0 is one byte, while 300 needs CD and two
  // more.
  ExpectBytes(MinMaxInt{0, 300}, "9200CD012C");
  ExpectBytes(TemporaryContainer<int>(5, 1'700'000'000'000), "9205CF0000018BCFE56800");

  StorefrontItem offer;
  offer.id = "";
  offer.storeId = 65'536;
  offer.storeCurrency = StoreCurrency::None;
  offer.discount = 1;
  ExpectBytes(offer, "9EA0C00000" + Repeat("C0", 6) + "CE0001000000F6CA3F800000");

  SpecialStorefrontPack pack;
  pack.localizedTitleKey = "t";
  pack.layoutId = nullptr;
  // The flags are combined as int and appear below as CE00010800, which is 0x10000 + 0x800.
  pack.flags = StorePackFlags(int(StorePackFlags::HidePrice) | int(StorePackFlags::HideTryButton));
  pack.items = {Shared<TheoreticalItem>::Make("KE", 1)};
  ExpectBytes(pack, "9DC0C0C00000CA00000000CA0000000000C0 9194A24B45A863757272656E6379 0100 CE00010800A174C0");

  RoomModel room;
  room.lastModified = {1'700'000'000'000};
  room.country = CountryCode::US;
  room.heroMaxLvl = -100;
  room.groups = {Shared<RoomMemberGroup>::Make(1), nullptr};
  ExpectBytes(room, "DC0013C0D6FF6553F100CCE9C0C0C0C0000000C0D09CC0C0C0 92919191C0C0 C0C0C0");

  UserEvent event;
  // Within the map, 7 is written as D2 with four bytes, although a number member would take one.
  event.parameters = {{"wins", 7}};
  ExpectBytes(event, "96C0C0C0C000 81A477696E73D200000007");
}

// A hero alone is packed with six members, level included. In the list of cards he is packed as
// the declared element type, with four members, and his level is lost.
TEST(Wire, ListsHoldTheDeclaredRecord) {
  auto hero = Shared<InventoryHeroItem>::Make();
  hero->lvl = 4;
  ExpectBytes(*hero, "96C00000000400");
  UserInventoryModel inventory;
  inventory.cards = {hero};
  EXPECT_TRUE(Text(Hex(inventory)).Contains("9194C0000000")) << Hex(inventory);
}

TEST(Wire, WhatIsMissingIsZeroWhateverTheConstructorSays) {
  // The array ends after the id. A fresh inventory would hold empty lists, as FreshRecords shows,
  // but here they stay absent.
  auto inventory = FromHex<UserInventoryModel>("91A27531");
  EXPECT_EQ(inventory.id, "u1");
  EXPECT_TRUE(inventory.currency.IsAbsent());
  EXPECT_TRUE(inventory.expiredItems.IsAbsent());

  auto progress = FromHex<BattlePassPlayerProgress>("93C0A17AC3");
  EXPECT_TRUE(progress.isPremium);
  EXPECT_EQ(progress.claimedFreeIdx, 0);
  EXPECT_EQ(FromHex<PriceEntry>("92C005").GE, 0);
  EXPECT_EQ(FromHex<TrophyRoadRewardItem>("9205C0").amount, 0);
  EXPECT_FALSE(FromHex<UserDataModel>("9DC0C0C0C0C0C0C0C0C0C0C0C0C0").playerInfo);

  // The four members of the shorter record fill the first four of the longer one; the currency
  // behind them becomes zero, which is CO.
  auto offer = FromHex<StorefrontItem>("94A161C00300");  // what a TheoreticalItem is
  EXPECT_EQ(offer.amount, 3);
  EXPECT_EQ(offer.storeCurrency, StoreCurrency::CO);
}

TEST(Wire, SurplusAndGapsAreSkipped) {
  // The fifth element is a map with nested arrays and must be skipped as a whole, or the sixth
  // would be read from the middle of it.
  auto item = FromHex<TheoreticalItem>("96A161C00300 81019293C0C2C3A162 05");
  EXPECT_EQ(item.amount, 3);
  // Positions 0 and 2 belong to no member, so even a map or an array there is passed over. The
  // offers come from position 3.
  auto store = FromHex<PlayerStoreInfo>("9481C0C0 C0 9291C005 91920500");
  EXPECT_FALSE(store.dailyItems);
  EXPECT_EQ(store.specialOffers[0]->item, 5);
}

TEST(Wire, OnlyValuesRefuseNil) {
  EXPECT_TRUE(FromHex<RoomMemberGroup>("9192C091A161").members[0].IsAbsent());
  EXPECT_EQ(int(FromHex<RoomModel>("9AC0D6FF00000000 00C0C0C0C0000007").state), 7) << "no name, but a number";
  for (const char* hex : {"9AC0C0", "9AC0D6FF00000000 C0"}) EXPECT_THROW(FromHex<RoomModel>(hex), FormatFault) << hex;
  // Caught by hand because the text of the fault is compared too; without a fault, ADD_FAILURE is
  // reached.
  try {
    FromHex<MinMaxFloat>("C0");
    ADD_FAILURE();
  } catch (const FormatFault& fault) { EXPECT_STREQ(fault.what(), "typecode is null, struct not supported"); }
}

}  // namespace
}  // namespace game

/*
 * Checks the MessagePack writer and reader against exact bytes, given as hex, and by sending
 * values there and back. A record travels as an array in which each member's KEY is its position.
 * ExpectBytes packs a value, compares the bytes, then reads them and packs again; FaultOf turns a
 * failed read into its message. The later tests feed cut, nested, damaged or falsely counted
 * input, which must end in a value or a FormatFault without many objects being made first.
 */
#include "engine/base/MessagePack.h"

#include <gtest/gtest.h>

#include <random>

namespace engine {
namespace {

// -10 still fits the one-byte form of small negative numbers: 256 - 10 = 246, or F6.
enum class Coin { None = -10, Gold = 0, Gem = 1 };
enum class Options : uint8_t { None, All = 200 };

struct Item {
  DESCRIBED(Item)
  KEY(0, id, Text);
  KEY(1, itemClass, Text);
  KEY(2, amount, int) = 7;
  KEY(3, expire, int64_t) = -1;
  // Has no key, so it is never sent and keeps its default after a read.
  FIELD(isNew, bool) = true;
};
// The base ends at key 3 and this class goes on at 6, so keys 4 and 5 are gaps, written as nil
// (C0).
struct HeroItem : Item {
  DESCRIBED(HeroItem, Item)
  KEY(6, level, int8_t) = 1;
};
struct Range {
  DESCRIBED(Range)
  KEY(0, min, int) = 1;
  KEY(1, max, int) = 2;
};
struct Reply {
  DESCRIBED(Reply)
  KEY(0, queryId, uint16_t);
};
struct CancelReply : Reply {
  DESCRIBED(CancelReply, Reply)
  KEY(1, ticketId, Text);
  KEY(2, canceled, bool) = false;
  KEY(3, exists, bool) = false;
};
struct Nothing {
  DESCRIBED(Nothing)
};
// Many defaults are not zero, so a test can tell a member that was zeroed by a read from one left
// as the constructor made it. No member has key 12.
struct Inventory {
  DESCRIBED(Inventory)
  KEY(0, coins, Map<Text, int>) = {{"CO", 0}};
  KEY(1, items, List<Item>) = {{}};
  KEY(2, hero, Shared<HeroItem>);
  KEY(3, heroes, List<Shared<Item>>);
  KEY(4, tags, Set<Text>);
  KEY(5, secret, Bytes);
  KEY(6, coin, Coin) = Coin::Gem;
  KEY(7, options, Options) = Options::All;
  KEY(8, place, std::optional<double>);
  KEY(9, share, float) = 1;
  KEY(10, since, UtcTime);
  KEY(11, range, Range) = {5, 6};
  KEY(13, settings, Map<Text, Value>);
  KEY(14, next, Shared<Inventory>);
  KEY(15, flags, List<bool>);
  KEY(16, prices, Map<int, uint64_t>);
  KEY(17, pair, std::array<int16_t, 2>) = {};
};
REGISTER(Item);
REGISTER(HeroItem);
REGISTER(Range);
REGISTER(Reply);
REGISTER(CancelReply);
REGISTER(Nothing);
REGISTER(Inventory);

std::string Hex(std::span<const uint8_t> bytes) {
  std::string hex;
  for (uint8_t byte : bytes) {
    // Room for a space, two digits and the closing zero.
    char text[4];
    std::snprintf(text, sizeof(text), hex.empty() ? "%02X" : " %02X", byte);
    hex += text;
  }
  return hex;
}
std::vector<uint8_t> FromHex(std::string_view hex) {
  std::vector<uint8_t> bytes;
  for (const Text& byte : Text(hex).Split(' ')) bytes.push_back(uint8_t(std::stoi(byte.Str(), nullptr, 16)));
  return bytes;
}
template <class T>
std::vector<uint8_t> Packed(const T& value) {
  std::vector<uint8_t> out;
  Pack(out, value);
  return out;
}

// What is read back is compared by packing it again, so T needs no equality of its own.
template <class T>
void ExpectBytes(const T& value, std::string_view hex) {
  EXPECT_EQ(Hex(Packed(value)), hex);
  EXPECT_EQ(Hex(Packed(Unpack<T>(FromHex(hex)))), hex) << "read back";
}

// Gives "none" when the read succeeds. Only a FormatFault is caught; another exception fails the
// calling test.
template <class T>
std::string FaultOf(std::span<const uint8_t> bytes) {
  try {
    Unpack<T>(bytes);
  } catch (const FormatFault& fault) { return fault.what(); }
  return "none";
}

Inventory FullInventory() {
  Inventory inventory;
  inventory.coins = {{"GE", 70'000}, {"CO", -3}};
  inventory.items = {{"ab", nullptr, 3, 0}, {}};
  inventory.hero = Shared<HeroItem>::Make();
  inventory.heroes = {inventory.hero, nullptr};
  inventory.tags = {"z", "a"};
  inventory.secret = {1, 2, 255};
  inventory.place = 0.1;
  inventory.since = {1'700'000'000'250};
  inventory.settings = {{"none", nullptr},
                        {"list", Value::Array{int64_t(1), uint8_t(2), 1.5f, Bytes{9}, true}},
                        {"tree", Value::Object{{"at", UtcTime{-1}}, {"name", "Łódź"}}}};
  // The inner inventory has no next of its own, which ends the recursion.
  inventory.next = Shared<Inventory>::Make();
  inventory.flags = {true, false};
  inventory.prices = {{-1, UINT64_MAX}};
  inventory.pair = {-300, 300};
  return inventory;
}

TEST(MessagePack, WritesTheShortestFormsAndReadsThemBack) {
  ExpectBytes(127, "7F");
  ExpectBytes(128, "CC 80");
  ExpectBytes(200, "CC C8");
  ExpectBytes(65'536, "CE 00 01 00 00");
  ExpectBytes(int64_t(1) << 32, "CF 00 00 00 01 00 00 00 00");
  ExpectBytes(uint16_t(65'535), "CD FF FF");
  ExpectBytes(-1, "FF");
  ExpectBytes(-32, "E0");
  // -32 is the last number that fits into one byte; from -33 on, a type byte comes first.
  ExpectBytes(-33, "D0 DF");
  ExpectBytes(-200, "D1 FF 38");
  ExpectBytes(-40'000, "D2 FF FF 63 C0");
  ExpectBytes(INT64_MIN, "D3 80 00 00 00 00 00 00 00");
  ExpectBytes(Coin::None, "F6");
  ExpectBytes(Options::All, "CC C8");
  ExpectBytes(2.0f, "CA 40 00 00 00");
  ExpectBytes(-2.0, "CB C0 00 00 00 00 00 00 00");
  // An absent text is nil, an empty one is a text of length 0, and reading keeps them apart.
  ExpectBytes(Text(), "C0");
  ExpectBytes(Text(""), "A0");
  ExpectBytes(Bytes::Empty(), "C4 00");
  ExpectBytes(List<bool>{true, false}, "92 C3 C2");
  ExpectBytes(std::array<int64_t, 3>{1, 2, 3}, "93 01 02 03");
  // Whole seconds that fit into 32 bits take the shortest form of a time.
  ExpectBytes(UtcTime{1'700'000'000'000}, "D6 FF 65 53 F1 00");
  // One millisecond is 1,000,000 nanoseconds. They sit in the upper 30 bits, above 34 bits of
  // seconds, so the first four bytes hold 1,000,000 * 4 = 0x3D0900.
  ExpectBytes(UtcTime{1}, "D7 FF 00 3D 09 00 00 00 00 00");
  // A time before 1970 takes the long form: second -1 plus 999,000,000 nanoseconds (3B 8B 87 C0).
  ExpectBytes(UtcTime{-1}, "C7 0C FF 3B 8B 87 C0 FF FF FF FF FF FF FF FF");
  // Inside a Value a number isn't shortened: an int takes four bytes and an int16_t two, so that
  // the type can be told when it is read.
  ExpectBytes(Map<Text, Value>{{"a", 7}, {"b", int16_t(7)}}, "82 A1 61 D2 00 00 00 07 A1 62 D1 00 07");
}

TEST(MessagePack, RecordsAreArraysByKey) {
  ExpectBytes(Nothing(), "90");
  ExpectBytes(Item{"ab", nullptr, 3, 0}, "94 A2 61 62 C0 03 00");
  ExpectBytes(Range{0, 300}, "92 00 CD 01 2C");
  ExpectBytes(CancelReply{{300}, "t1", true, true}, "94 CD 01 2C A2 74 31 C3 C3");
  ExpectBytes(HeroItem{{"ab", "", 3, 0}, 9}, "97 A2 61 62 A0 03 00 C0 C0 09");

  auto hero = Shared<HeroItem>::Make();
  EXPECT_EQ(Hex(Packed(List<Shared<Item>>{hero})), "91 94 C0 C0 07 FF") << "as its base, when the list is of that";

  const ClassInfo& info = ClassOf<CancelReply>();  // as known only to the run
  // The cast isn't checked, so it must name the very class that info describes. Three members
  // came, so exists is false, and writing sends all four again.
  auto reply = std::static_pointer_cast<CancelReply>(Unpack(FromHex("93 05 C0 C3"), info));
  EXPECT_TRUE(reply->canceled);
  std::vector<uint8_t> out;
  Pack(out, info, reply.get());
  EXPECT_EQ(Hex(out), "94 05 C0 C3 C2");
}

TEST(MessagePack, SizesCrossTheirForms) {
  // Pairs around the limits of the length forms: 15 for lists and maps and 31 for texts in the
  // first byte, 255 in one byte more, 65,535 in two.
  for (int size : {15, 16, 31, 32, 255, 256, 4'096, 5'000, 65'535, 65'536, 70'000}) {
    Text text(std::string(size_t(size), 'x'));
    Bytes bytes;
    List<int> numbers;
    Map<int, int> map;
    for (int i = 0; i < size; ++i) bytes.Add(uint8_t(i)), numbers.Add(-i), map.Set(i, -i);
    EXPECT_EQ(Unpack<Text>(Packed(text)), text);
    EXPECT_EQ(Unpack<Bytes>(Packed(bytes)), bytes);
    EXPECT_EQ(Unpack<List<int>>(Packed(numbers)), numbers);
    EXPECT_TRUE((Unpack<Map<int, int>>(Packed(map)) == map)) << size;
  }
}

TEST(MessagePack, EveryKindOfMemberComesBack) {
  Inventory inventory = FullInventory();
  std::vector<uint8_t> bytes = Packed(inventory);
  auto read = Unpack<Inventory>(bytes);
  EXPECT_EQ(Hex(Packed(read)), Hex(bytes));
  EXPECT_EQ(read.coins.begin()->key, "GE") << "in order of insertion";
  EXPECT_TRUE(read.settings == inventory.settings) << "any values keep the width of their type";
  EXPECT_EQ(read.next->coin, Coin::Gem);
  EXPECT_FALSE(read.heroes[1]);
  EXPECT_TRUE(read.items[1].isNew) << "didn't travel";
}

TEST(MessagePack, WhatDoesNotComeIsZeroWhateverTheConstructorSays) {
  // One member came, and it is nil. All others are zeroed, although the constructor gives items an
  // entry, coin Gem, share 1 and range {5, 6}.
  auto inventory = Unpack<Inventory>(FromHex("91 C0"));
  EXPECT_TRUE(inventory.coins.IsAbsent());
  EXPECT_TRUE(inventory.items.IsAbsent());
  EXPECT_EQ(int(inventory.coin), 0);
  EXPECT_EQ(inventory.share, 0);
  EXPECT_EQ(inventory.range.max, 0);

  // Nine members: the text "a", nil, 5 in eight bytes, 1, then a nested list at key 4 and an
  // extension at key 5, both skipped, the level 4 at key 6, and two more that are skipped behind
  // it.
  auto item =
      Unpack<HeroItem>(FromHex("99 A1 61 C0 D3 00 00 00 00 00 00 00 05 01 93 01 81 A1 61 C4 01 07 02 "
                               "D5 00 01 02 04 DC 00 01 90 C3"));
  EXPECT_EQ(item.amount, 5) << "any form that fits";
  EXPECT_EQ(item.level, 4) << "behind gaps with trees in them, before what a newer sender appends";
  EXPECT_EQ(int(Unpack<Coin>(FromHex("55"))), 85) << "a value without name";
  // Numbers may change their kind on the way in: a float takes a double's form, and a double takes
  // a whole number.
  EXPECT_EQ(Unpack<float>(FromHex("CB 3F F8 00 00 00 00 00 00")), 1.5f);
  EXPECT_EQ(Unpack<double>(FromHex("D0 FE")), -2);
  // FF can't occur in UTF-8 and is replaced, while the rest of the text stays.
  EXPECT_EQ(Unpack<Text>(FromHex("A3 61 FF 62")), "a\uFFFDb");
}

TEST(MessagePack, FaultsAreThrownBeforeMuchIsMade) {
  EXPECT_EQ(FaultOf<Range>(FromHex("C0")), "typecode is null, struct not supported");
  // 80 00 00 00 is 2^31, one more than an int holds. The last two claim a text of 2 GiB with two
  // bytes left, and over four billion members with none, so lengths must be checked before memory
  // is reserved.
  struct {
    const char* bytes;
    const char* fault;
  } items[] = {
      {"94 05 C0 01 01", "id: wanted a text"},
      {"94 C0 C0 C0 01", "amount: wanted a whole number"},
      {"94 C0 C0 CA 00 00 00 00 01", "amount: wanted a whole number"},
      {"94 C0 C0 CE 80 00 00 00 01", "amount: wanted a number that fits"},
      {"94 C0 C0 CE 01", "amount: wanted more bytes"},
      {"C1", "a record"},
      {"80", "a record"},
      {"94 DB 80 00 00 00 61 62", "id: wanted more bytes"},
      {"DD FF FF FF FF", "more bytes"},
  };
  for (auto& [bytes, fault] : items)
    EXPECT_TRUE(Text(FaultOf<Item>(FromHex(bytes))).Contains(fault)) << bytes << ": " << FaultOf<Item>(FromHex(bytes));
  EXPECT_NE(FaultOf<bool>(FromHex("01")), "none");
  EXPECT_NE(FaultOf<uint8_t>(FromHex("FF")), "none");
  EXPECT_NE(FaultOf<UtcTime>(FromHex("D6 01 65 53 F1 00")), "none");
  // These seconds, counted in milliseconds, would overflow 64 bits.
  EXPECT_NE(FaultOf<UtcTime>(FromHex("C7 0C FF 00 00 00 00 7F FF FF FF FF FF FF FF")), "none");

  std::vector<uint8_t> nested(100'000, 0x91);
  EXPECT_TRUE(Text(FaultOf<Value>(nested)).Contains("levels"));
  EXPECT_NE(FaultOf<Nothing>(nested), "none") << "skipped, not read";
  Value deep;
  // Writing has a limit of depth as well, so such a value ends in a fault and not in a stack
  // overflow.
  for (int i = 0; i < 1'000; ++i) deep = Value::Array{deep};
  EXPECT_THROW(Packed(deep), FormatFault);
}

// Counts how often it is made. The ballast has no key, so an object of over 1,000 bytes can be
// claimed with a single byte.
struct Counted {
  DESCRIBED(Counted)
  KEY(0, id, Text);
  std::array<char, 1'000> ballast;
  static inline int s_made = 0;
  Counted() { ++s_made; }
};
REGISTER(Counted);

TEST(MessagePack, ClaimedCountsReserveNoMoreThanCame) {
  std::vector<uint8_t> bytes(100'000, 0x01);
  // Claims 65,536 objects, which would take more than 65 MB for 100,000 bytes of input. The bound
  // of 101 is 100,000 / 1,000 and one more.
  const uint8_t head[] = {0xDD, 0, 1, 0, 0};
  std::copy(std::begin(head), std::end(head), bytes.begin());
  EXPECT_NE(FaultOf<List<Counted>>(bytes), "none");
  EXPECT_LE(Counted::s_made, 101);
}

// Each tree holds a Counted, so s_made also tells how many trees were made.
struct Tree {
  DESCRIBED(Tree)
  KEY(0, branches, List<Tree>);
  KEY(1, leaf, Counted);
};
REGISTER(Tree);

TEST(MessagePack, NestedCountsShareWhatCame) {
  std::vector<uint8_t> bytes;
  // Each level is a record of one member, a list that claims 65,536 branches, and the next level
  // is its first branch. If each level reserved by the whole input, 60 levels could make about 60
  // * 1,000 trees; the bound allows 1,000 for all of them together.
  for (int level = 0; level < 60; ++level) bytes.insert(bytes.end(), {0x91, 0xDD, 0, 1, 0, 0});
  // C1 has no meaning in MessagePack, so the read fails at the innermost level.
  bytes.resize(1'000'000, 0xC1);
  // The counter is static and may already hold what other tests made.
  int before = Counted::s_made;
  EXPECT_NE(FaultOf<Tree>(bytes), "none");
  EXPECT_LE(Counted::s_made - before, 1'000);
}

// Whatever other players send: a value or a fault.
TEST(MessagePack, DamagedBytesAreHarmless) {
  const std::vector<uint8_t> whole = Packed(FullInventory());
  for (size_t size = 0; size < whole.size(); ++size)
    EXPECT_NE(FaultOf<Inventory>(std::span(whole).first(size)), "none") << size;
  // A fixed seed gives the same damage in each run.
  std::mt19937 random(1);
  for (int i = 0; i < 5'000; ++i) {
    std::vector<uint8_t> bytes = whole;
    // Counts down to 0 inclusive, so one to four bytes are overwritten.
    for (int changes = int(random() % 4); changes >= 0; --changes) bytes[random() % bytes.size()] = uint8_t(random());
    // The result doesn't matter here: the test fails only on a crash or an exception other than
    // FormatFault.
    FaultOf<Inventory>(bytes);
    FaultOf<Value>(bytes);
  }
}

}  // namespace
}  // namespace engine

/*
 * Builds a large, always equal log-in reply and judges the engine's MessagePack code by it. The
 * reply is packed once, and nlohmann's json has to read and rewrite those bytes without a
 * difference. Then encoding and decoding are timed against a plain copy of the same reply.
 */
#include <nlohmann/json.hpp>

#include "Bench.h"
#include "engine/base/MessagePack.h"

using namespace engine;

namespace {

// What a player's log-in brings: the catalogue, title data, the inventory, friends.
struct CatalogItem {
  DESCRIBED(CatalogItem)
  KEY(0, id, Text);
  KEY(1, itemClass, Text);
  KEY(2, displayName, Text);
  KEY(3, description, Text);
  KEY(4, customData, Text);
};
struct Item {
  DESCRIBED(Item)
  KEY(0, id, Text);
  KEY(1, instanceId, int) = 0;
  KEY(2, count, int) = 0;
  KEY(3, expire, int64_t) = 0;
};
struct Friend {
  DESCRIBED(Friend)
  KEY(0, name, Text);
  KEY(1, online, bool) = false;
  KEY(2, latitude, double) = 0;
  KEY(3, statistics, Map<Text, int>);
  KEY(4, history, List<int>);
  KEY(5, bestHero, Item);
};
struct Reply {
  DESCRIBED(Reply)
  KEY(0, queryId, uint16_t) = 0;
  KEY(1, catalog, List<CatalogItem>);
  KEY(2, titleData, Map<Text, Text>);
  KEY(3, items, List<Item>);
  KEY(4, friends, List<Friend>);
};
REGISTER(CatalogItem);
REGISTER(Item);
REGISTER(Friend);
REGISTER(Reply);

Reply MakeReply() {
  auto text = [](const char* word, int i) { return Text(word + std::to_string(i)); };
  auto repeat = [](const std::string& part, int times) {
    std::string all;
    while (times-- > 0) all += part;
    return Text(all);
  };
  Reply reply{7};
  // Lengths vary with i: item 7 gets its description sentence three times (1 + 7 % 5) and its
  // price entry once (1 + 7 % 7).
  for (int i = 0; i < 400; ++i)
    reply.catalog.Add({text("hero_skin_", i), "skin", text("Skin ", i), repeat("A coat for cold arenas. ", 1 + i % 5),
                       repeat(R"({"rarity":2,"price":150},)", 1 + i % 7)});
  // Each part has 25 characters, so a value has 4,500, more than the 255 that MessagePack's
  // one-byte length can tell.
  for (int i = 100; i < 120; ++i) reply.titleData.Set(text("Settings", i), repeat(R"({"speed":0.5,"name":"x"},)", 180));
  // The numbers need different widths: i % 40 fits in one byte, i * 17 goes up to 33,983, and the
  // expiry exceeds 32 bits.
  for (int i = 0; i < 2'000; ++i) reply.items.Add({text("card_", i), i * 17, i % 40, 1'700'000'000'000 + i});
  for (int i = 0; i < 200; ++i) {
    Friend& one = reply.friends.Add({i % 3 ? text("Player", i) : text("Игрок", i), i % 4 == 0, i * 0.25 + 0.1});
    for (int k = 0; k < 10; ++k) one.statistics.Set(text("matches_won_", k), i * k * 31);
    // Runs from -100 to 741, so negative numbers are encoded, too.
    for (int k = 0; k < 30; ++k) one.history.Add(k * k - 100);
    // Needs the items filled in above; 200 friends stay well within their 2,000.
    one.bestHero = reply.items[i];
  }
  return reply;
}

}  // namespace

BENCH(messagepack) {
  const Reply reply = MakeReply();
  std::vector<uint8_t> bytes;
  Pack(bytes, reply);
  std::printf("  a log-in reply of %zu bytes\n", bytes.size());
  // Equal bytes also need the same integer widths and the same order of keys, which nlohmann's
  // json sorts.
  bench::Count("bytes that another library reads differently", 0,
               nlohmann::json::to_msgpack(nlohmann::json::from_msgpack(bytes)) != bytes);
  // A reply that nobody has to read or check.
  auto copy = [&] { Reply same = reply; };
  bench::Ratio(
      "encoding it, to copying it", 2,
      [&] {
        // Clearing keeps the vector's capacity, so that repeated runs don't pay for its growth
        // again.
        bytes.clear();
        Pack(bytes, reply);
      },
      copy);
  bench::Ratio(
      "decoding it, to copying it", 6, [&] { Unpack<Reply>(bytes); }, copy);
}

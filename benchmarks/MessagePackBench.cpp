#define MSGPACK_NO_BOOST
#include <msgpack.hpp>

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
  for (int i = 0; i < 400; ++i)
    reply.catalog.Add({text("hero_skin_", i), "skin", text("Skin ", i), repeat("A coat for cold arenas. ", 1 + i % 5),
                       repeat(R"({"rarity":2,"price":150},)", 1 + i % 7)});
  for (int i = 100; i < 120; ++i) reply.titleData.Set(text("Settings", i), repeat(R"({"speed":0.5,"name":"x"},)", 180));
  for (int i = 0; i < 2'000; ++i) reply.items.Add({text("card_", i), i * 17, i % 40, 1'700'000'000'000 + i});
  for (int i = 0; i < 200; ++i) {
    Friend& one = reply.friends.Add({i % 3 ? text("Player", i) : text("Игрок", i), i % 4 == 0, i * 0.25 + 0.1});
    for (int k = 0; k < 10; ++k) one.statistics.Set(text("matches_won_", k), i * k * 31);
    for (int k = 0; k < 30; ++k) one.history.Add(k * k - 100);
    one.bestHero = reply.items[i];
  }
  return reply;
}

// The same records for the yardstick.
namespace plain {

struct CatalogItem {
  std::string id, itemClass, displayName, description, customData;
  MSGPACK_DEFINE(id, itemClass, displayName, description, customData)
};
struct Item {
  std::string id;
  int instanceId, count;
  int64_t expire;
  MSGPACK_DEFINE(id, instanceId, count, expire)
};
struct Friend {
  std::string name;
  bool online;
  double latitude;
  std::map<std::string, int> statistics;
  std::vector<int> history;
  Item bestHero;
  MSGPACK_DEFINE(name, online, latitude, statistics, history, bestHero)
};
struct Reply {
  uint16_t queryId;
  std::vector<CatalogItem> catalog;
  std::map<std::string, std::string> titleData;
  std::vector<Item> items;
  std::vector<Friend> friends;
  MSGPACK_DEFINE(queryId, catalog, titleData, items, friends)
};

Reply Read(std::span<const uint8_t> bytes) {
  auto inPlace = [](msgpack::type::object_type, size_t, void*) { return true; };
  auto handle = msgpack::unpack(reinterpret_cast<const char*>(bytes.data()), bytes.size(), inPlace);
  return handle.get().as<Reply>();
}

}  // namespace plain
}  // namespace

BENCH(messagepack) {
  const Reply reply = MakeReply();
  std::vector<uint8_t> bytes;
  Pack(bytes, reply);
  const plain::Reply same = plain::Read(bytes);
  msgpack::sbuffer written;
  msgpack::pack(written, same);
  std::printf("  a log-in reply of %zu bytes\n", bytes.size());
  bench::Count("bytes that differ from the yardstick's", 0,
               written.size() != bytes.size() || std::memcmp(written.data(), bytes.data(), bytes.size()));
  bench::Ratio(
      "encoding it, to msgpack-cxx", 1,
      [&] {
        bytes.clear();
        Pack(bytes, reply);
      },
      [&] {
        written.clear();
        msgpack::pack(written, same);
      });
  bench::Ratio(
      "decoding it, to msgpack-cxx", 1, [&] { Unpack<Reply>(bytes); }, [&] { plain::Read(bytes); });
}

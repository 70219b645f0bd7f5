/*
 * Checks that a recursive hash follows every part of a value, from the order of elements to fields
 * deep inside nested records. It also checks that a record with its own WriteJson is written by
 * it.
 */
#include "backend/protocol/Hashing.h"

#include <gtest/gtest.h>

#include "backend/client/utility/JsonExtensions.h"
#include "models/RoomModel.h"

namespace game::tessel {
namespace {

struct Action {
  DESCRIBED(Action)
  FIELD(delay, int) = 0;
  FIELD(texts, List<Text>);

  void WriteJson(std::string& out) const {
    Value::Object object = JsonExtensions::DefaultFromObject(*this);
    // Set after the default fields, so it comes last in the text.
    object.Set("$type", "Action");
    engine::WriteJson(object, out);
  }
};
REGISTER(Action);

TEST(Hashing, FollowsTheWholeValue) {
  auto hash = [](const auto& value) { return Hashing::GetRecursiveHashCode(value, 1'430'287); };
  EXPECT_EQ(Hashing::GetRecursiveHashCode(Text(), 0), 0x18ee690d);
  // An empty list adds nothing, so the seed comes back.
  EXPECT_EQ(Hashing::GetRecursiveHashCode(List<int>::Empty(), 77), 77);
  EXPECT_NE(hash(List<int>{1, 2}), hash(List<int>{2, 1}));
  EXPECT_EQ(hash(List<int>{1, 2}), hash(Set<int>{1, 2}));
  EXPECT_EQ(hash(Map<Text, int>{{"a", 1}, {"b", 2}}), hash(List<Value>{"a", "b", 1, 2})) << "keys first";

  RoomModel room{.id = "R:1"};
  room.groups = {Shared<RoomMemberGroup>::Make(RoomMemberGroup(2))};
  RoomModel same = Copy(room);
  EXPECT_EQ(hash(room), hash(same));
  // The copy must be deep, or this would change room as well and the hashes would stay equal.
  same.groups[0]->members[1]->id = "u1";
  EXPECT_NE(hash(room), hash(same));
}

TEST(Hashing, JsonOfARecordThatHasItsOwn) {
  EXPECT_EQ(ToJson(Action{.delay = 3, .texts = {"a"}}), R"({"delay":3,"texts":["a"],"$type":"Action"})");
}

}  // namespace
}  // namespace game::tessel

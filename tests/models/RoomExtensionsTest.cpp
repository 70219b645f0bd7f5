/*
 * Sets up small rooms from strings and checks who gets which spot and how members are found. Parse
 * builds the groups, TrySetSpot changes them in place, and TryGetSpot and GetMember read them
 * back. A free spot is a member whose id is absent, which is not the same as an empty id.
 */
#include "models/RoomExtensions.h"

#include <gtest/gtest.h>

namespace game {
namespace {

using namespace RoomExtensions;

// "ann,-|m.1,i.1": two groups with two spots each, the second one free.
Groups Parse(const Text& spots) {
  auto groups = Groups::Empty();
  for (const Text& group : spots.Split('|')) {
    auto& members = groups.Add(Shared<RoomMemberGroup>::Make(0))->members;
    for (const Text& id : group.Split(',')) members.Add(Shared<RoomMember>::Make(RoomMember{id == "-" ? Text() : id}));
  }
  return groups;
}

TEST(RoomExtensionsTest, SeatsMembers) {
  // An empty group or member means no wish, an empty seat means refusal. Without wishes one's own
  // seat comes first, then a free spot, then one held by an "m." id; "i." ids and users stay.
  const struct {
    const char* spots;
    std::optional<int> group, member;
    RoomSpot seat;
  } cases[] = {
      {"-,ann|-,-", {}, {}, {0, 1}},      // he sits already
      {"m.1,eve|i.1,-", {}, {}, {1, 1}},  // free spots come first
      {"i.1,eve|zoe,m.1", {}, {}, {1, 1}},
      {"i.1,eve|zoe,M.1", {}, {}, {}},  // that is a user
      {"-,-|-,-", {}, 1, {0, 0}},       // a spot of no group in particular
      {"-,-|m.,-", 1, {}, {1, 1}},
      {"-,-|m.,eve", 1, {}, {1, 0}},
      {"-,ann|-,-", 1, {}, {}},  // he doesn't move
      {"-,ann|-,-", 0, {}, {0, 1}},
      {"-,ann|-,-", 0, 0, {}},
      {"-,-|-,m.1", 1, 1, {1, 1}},
      {"-,-|-,eve", 1, 1, {}},
  };
  for (const auto& [spots, group, member, seat] : cases) {
    SCOPED_TRACE(spots);
    Groups groups = Parse(spots);
    EXPECT_EQ(TrySetSpot(groups, "ann", group, member), seat);
    // Seating reuses an existing spot, so the total stays at two times two.
    if (seat) { EXPECT_EQ(TryGetSpot(groups, "ann"), seat); }
    EXPECT_EQ(GetMaxMembers(groups), 4);
  }
  // Setting a spot outside the room throws, whereas GetMember returns nothing for such an index.
  EXPECT_THROW(TrySetSpot(Parse("-"), "ann", 1), IndexFault);
  EXPECT_THROW(TrySetSpot(Parse("-"), "ann", 0, -1), IndexFault);
}

TEST(RoomExtensionsTest, FindsMembers) {
  Groups groups = Parse("ann,-|m.1,i.1");
  EXPECT_EQ(GetMember(groups, "m.1"), groups[1]->members[0]);
  // An absent id finds the first free spot; an empty one matches nobody.
  EXPECT_EQ(GetMember(groups, Text()), groups[0]->members[1]);
  EXPECT_FALSE(GetMember(groups, ""));
  EXPECT_FALSE(GetMember({}, "ann"));
  EXPECT_EQ(GetMember(groups, 1, 1), groups[1]->members[1]);
  for (auto [group, member] : {std::pair(-1, 0), {2, 0}, {0, -1}, {0, 2}})
    EXPECT_FALSE(GetMember(groups, group, member));
  EXPECT_TRUE(IsUser(*groups[0]->members[0]));
  for (int i : {0, 1}) EXPECT_FALSE(IsUser(*groups[1]->members[i]));
}

}  // namespace
}  // namespace game

/*
 * Guards the wire format by turning the registered message and record classes into lines of text
 * and comparing them with an agreed list. Describe writes the line of one class and has TypeText
 * spell out the types of its members. The comparison goes both ways, so an added, changed or
 * removed member fails the test. A second test pins the hash from which class numbers are made,
 * and what happens when two names collide.
 */
#include <gtest/gtest.h>

#include <fstream>

#include "backend/protocol/TypeIdProvider.h"

// What the backend relies on stands in Protocol.txt: each class with the number that it goes by, and its members with
// their keys and types. Records within messages have no number.
namespace game::tessel {
namespace {

// Works inwards through nested types, so a list of four-byte signed integers becomes "list of
// int32".
std::string TypeText(const Type& type) {
  switch (type.kind) {
    case TypeKind::Bool:
      return "bool";
    case TypeKind::Float:
      return "float32";
    case TypeKind::Double:
      return "float64";
    case TypeKind::Time:
      return "timestamp";
    case TypeKind::Text:
      return "text";
    case TypeKind::Value:
      return "any";
    case TypeKind::List:
      return type.isBytes ? "bytes" : "list of " + TypeText(type.element());
    case TypeKind::Set:
      return "set of " + TypeText(type.element());
    case TypeKind::Map:
      return "map " + TypeText(type.key()) + " to " + TypeText(type.element());
    case TypeKind::Optional:
      return (type.element().kind == TypeKind::Record ? "" : "optional ") + TypeText(type.element());
    case TypeKind::Record: {
      std::string name = type.record().name;
      // Keeps what follows the last dot. Without a dot, rfind gives npos, and adding 1 wraps to 0,
      // which keeps the whole name.
      return name.substr(name.rfind('.') + 1);
    }
    default:
      // Relies on the signed kinds standing before UInt8 in the enumeration.
      return (type.kind < TypeKind::UInt8 ? "int" : "uint") + std::to_string(8 * type.size);
  }
}

std::string Describe(const ClassInfo& info) {
  std::string line = info.IsA(ClassOf<Message>()) ? std::to_string(TypeIdProvider::GetId(info)) : "";
  // Aligns numbers to the right in five columns. They have 16 bits, at most 65535, so the
  // subtraction cannot go below zero.
  line = std::string(5 - line.size(), ' ') + line + " " + info.name + ":";
  const char* separator = " ";
  for (const Member* member : info.byKey) {
    // Keys without a member are null in this table.
    if (!member) continue;
    line += separator + std::to_string(member->key) + " " + member->name + " " + TypeText(*member->type);
    separator = ", ";
  }
  return line;
}

TEST(Protocol, IsTheAgreedOne) {
  std::ifstream file("tests/backend/Protocol.txt");
  std::set<std::string> agreed, described;
  for (std::string line; std::getline(file, line);) agreed.insert(line);
  ASSERT_FALSE(agreed.empty()) << "Run it in the project's folder.";
  for (const ClassInfo* info : Classes::All())
    if (std::string_view(info->name).starts_with("Tessel.")) described.insert(Describe(*info));
  for (const std::string& line : described) EXPECT_TRUE(agreed.contains(line)) << "new: " << line;
  for (const std::string& line : agreed) EXPECT_TRUE(described.contains(line)) << "lacking: " << line;
}

struct FirstOfTwo : Message {
  DESCRIBED(FirstOfTwo, Message)
};
struct SecondOfTwo : Message {
  DESCRIBED(SecondOfTwo, Message)
};
// "Aa" and "BB" give the same hash: 65 * 31 + 97 and 66 * 31 + 66 are both 2112.
REGISTER_AS(FirstOfTwo, "Same.Aa");
REGISTER_AS(SecondOfTwo, "Same.BB");

TEST(Protocol, NumbersFollowFromNames) {
  EXPECT_EQ(TypeIdProvider::GetHashCode(""), 23);
  // The hash starts at 23 and multiplies by 31 before adding a character: 23 * 31 + 65 = 778.
  EXPECT_EQ(TypeIdProvider::GetHashCode("A"), 778);
  EXPECT_EQ(TypeIdProvider::GetHashCode("Message"), -245'456'912) << "it wraps";
  uint16_t id = TypeIdProvider::GetId<FirstOfTwo>();
  EXPECT_EQ(TypeIdProvider::AssemblyFindType(id), &ClassOf<FirstOfTwo>());
  // The number already belongs to the other class, and sharing it would make AssemblyFindType
  // ambiguous.
  EXPECT_THROW(TypeIdProvider::GetId<SecondOfTwo>(), InvalidOperation);
}

}  // namespace
}  // namespace game::tessel

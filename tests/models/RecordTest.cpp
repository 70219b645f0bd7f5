/*
 * Turns the type information that the engine keeps at run time into plain text and compares it
 * with text files. Describe writes one record, with TypeText for a member's type and ValueText for
 * its value in a newly made object; both call themselves for nested types. The enumerations and id
 * lists are joined into lines in the same way. As the comparison is textual, a change to these
 * helpers' wording needs the same change in the files.
 */
#include <gtest/gtest.h>

#include <fstream>
#include <set>

#include "engine/base/Json.h"
#include "models/BattlePass.h"
#include "models/GD.h"
#include "models/ItemProperties.h"
#include "models/SpecialOffers.h"
#include "models/TitleSettings.h"
#include "models/UserDataModel.h"

// What other peers, stored data and content rely on stands in three lists: the records with their keys, types and
// values from the start, the enumerations, and the ids. The code must say the same.
namespace game {
namespace {

// A file that can't be opened is reported but doesn't end the test; the caller then gets an empty
// list. The path is relative to the working directory.
std::vector<std::string> Lines(const char* file) {
  std::ifstream stream(std::string("tests/models/") + file);
  EXPECT_TRUE(stream) << "Run it in the project's folder.";
  std::vector<std::string> lines;
  for (std::string line; std::getline(stream, line);) lines.push_back(line);
  return lines;
}

// The null pointer merely selects the right EnumNames_ overload. The address of its result serves
// as the key, and the text keeps the scope, as in "UserOffer::Flags".
#define ENUMERATION(Enum) \
  { &EnumNames_(static_cast<const Enum*>(nullptr)), #Enum }
// An EnumNames is looked up here for its enum's name. A new enumeration used in a listed record
// must be added, or at() in TypeText throws. The order follows addresses and means nothing.
const std::map<const EnumNames*, std::string>& Enumerations() {
  static const std::map<const EnumNames*, std::string> all = {
      ENUMERATION(Rarity),           ENUMERATION(Speed),       ENUMERATION(SuperpowerUIConfig::SuperButtonType),
      ENUMERATION(Currency),         ENUMERATION(Token),       ENUMERATION(StoreCurrency),
      ENUMERATION(PingMethod),       ENUMERATION(RoomPrivacy), ENUMERATION(DropBucketType),
      ENUMERATION(UserOffer::Flags), ENUMERATION(RoomState),   ENUMERATION(StorePackFlags),
      ENUMERATION(VoiceChatOption),  ENUMERATION(RoomSorting), ENUMERATION(DaysOfWeek),
      ENUMERATION(CountryCode)};
  return all;
}

std::string Join(const std::vector<std::string>& parts) {
  std::string joined;
  for (const std::string& part : parts) joined += (joined.empty() ? "" : ", ") + part;
  return joined;
}

std::string TypeText(const Type& type) {
  static const std::map<TypeKind, std::string> kSimple = {
      {TypeKind::Bool, "bool"},      {TypeKind::Int8, "sbyte"},  {TypeKind::Int32, "int"},
      {TypeKind::Int64, "long"},     {TypeKind::Float, "float"}, {TypeKind::Double, "double"},
      {TypeKind::Time, "date-time"}, {TypeKind::Text, "text"},   {TypeKind::Value, "any"}};
  // Comes before the test of the kind, since an enumeration would otherwise read as a bare
  // integer.
  if (type.names) return Enumerations().at(type.names);
  if (auto simple = kSimple.find(type.kind); simple != kSimple.end()) return simple->second;
  if (type.kind == TypeKind::List) return "list of " + TypeText(type.element());
  if (type.kind == TypeKind::Map) return "map " + TypeText(type.key()) + " to " + TypeText(type.element());
  // An optional reads like the type inside it, so the text doesn't tell the two apart; an empty
  // one shows in its value, as "null".
  if (type.kind == TypeKind::Optional) return TypeText(type.element());
  const ClassInfo& info = type.record();
  // The record's name is the same whatever the container holds, so its first member's type is
  // spelled out.
  if (info.name == std::string("TemporaryContainer")) return "container of " + TypeText(*info.members[0].type);
  return info.name;
}

std::string Json(const Type& type, const void* value) {
  std::string json;
  WriteJson(type, value, json);
  return json;
}

// Gives a value in the form the list uses. Simple kinds keep their JSON form, so text stays in
// quotes; the other kinds are taken apart and built up from their elements.
std::string ValueText(const Type& type, const void* value) {
  // The accessors below want a pointer to non-const, but the value is just read.
  void* place = const_cast<void*>(value);
  std::string json = Json(type, value);
  // A record is let through even if its JSON is null, so that it can still be recognised as "new"
  // below.
  if (json == "null" && type.kind != TypeKind::Record) return "null";
  // Widening to int64_t lets one lambda serve every integer type an enumeration may be stored in.
  if (type.names) return type.names->NameOf(type.VisitInteger(place, [](auto number) { return int64_t(number); }));
  std::vector<std::string> parts;
  switch (type.kind) {
    case TypeKind::Float:
    case TypeKind::Double:
      // 15.0 becomes 15, while 0.35 stays as it is.
      return json.ends_with(".0") ? json.substr(0, json.size() - 2) : json;
    case TypeKind::Time:
      return ToIso(*static_cast<const UtcTime*>(value)).Str();
    case TypeKind::Optional:
      return ValueText(type.element(), type.at(place, 0));
    case TypeKind::List:
      for (int i = 0; i < type.count(value); ++i) parts.push_back(ValueText(type.element(), type.at(place, i)));
      return parts.empty() ? "empty" : Join(parts);
    case TypeKind::Map:
      for (int i = 0; i < type.count(value); ++i)
        parts.push_back(ValueText(type.key(), type.keyAt(value, i)) + " " +
                        ValueText(type.element(), type.at(place, i)));
      return parts.empty() ? "empty" : Join(parts);
    case TypeKind::Record: {
      const ClassInfo& info = type.record();
      // The type is known only at run time, so the class's own functions make and destroy the
      // object.
      std::shared_ptr<void> fresh(info.make(), info.destroy);
      // A nested record with nothing but its defaults is cut short to "new"; otherwise all its
      // members are listed. The comparison goes through JSON, so a difference in a member that
      // JSON leaves out doesn't show.
      if (json == Json(type, fresh.get())) return "new";
      for (const Member& member : info.members)
        parts.push_back(member.name + (" " + ValueText(*member.type, member.In(value))));
      return "(" + Join(parts) + ")";
    }
    default:
      return json;
  }
}

// The first line holds the name and, if there are keys, the length; then comes a line for each
// member.
std::vector<std::string> Describe(const ClassInfo& info) {
  int length = 0;
  // The length is the highest key plus one, gaps included: keys 0, 1 and 4 give 5. Members without
  // a key have a negative one and add nothing.
  for (const Member& member : info.members) length = std::max(length, member.key + 1);
  std::vector<std::string> lines = {info.name + (length ? ", length " + std::to_string(length) : "")};
  std::shared_ptr<void> fresh(info.make(), info.destroy);
  for (const Member& member : info.members)
    lines.push_back((member.key < 0 ? "" : std::to_string(member.key) + " ") + member.name + ": " +
                    TypeText(*member.type) + " = " + ValueText(*member.type, member.In(fresh.get())));
  return lines;
}

TEST(Records, HaveTheAgreedMembers) {
  std::vector<std::string> wanted;
  auto compare = [&] {
    std::string name = wanted[0].substr(0, wanted[0].find(','));
    std::vector<std::string> found;
    // The search goes on until a description matches, so a namesake can't overwrite the right one.
    // If none matches, the last namesake is left in found and shows up in the failure.
    for (const ClassInfo* info : Classes::All())  // the engine may have one of the same name
      if (info->name == name && !info->asTracked && found != wanted) found = Describe(*info);
    EXPECT_EQ(found, wanted);
    wanted.clear();
  };
  // A blank line closes a record. Since compare reads wanted[0], records must be parted by exactly
  // one blank line, and the last one ends without any, which is why it is compared after the loop.
  for (const std::string& line : Lines("Records.txt")) line.empty() ? compare() : wanted.push_back(line);
  compare();
}

TEST(Records, EnumerationsHaveTheAgreedValues) {
  std::set<std::string> ours;
  for (auto& [names, name] : Enumerations()) {
    std::vector<std::string> values;
    for (const EnumNames::Entry& entry : names->entries)
      values.push_back(entry.name + (" " + std::to_string(entry.value)));
    ours.insert(name + (names->inJson ? ", by name" : "") + ": " + Join(values));
  }
  // Erasing checks both directions: a line that matches nothing, or stands there twice, erases 0,
  // and what is left at the end is missing from the file.
  for (const std::string& line : Lines("Enumerations.txt")) EXPECT_EQ(ours.erase(line), 1) << line;
  EXPECT_EQ(ours, std::set<std::string>());
}

TEST(Records, IdsAreCompleteAndInOrder) {
  using namespace GD::IDs;
#define IDS(name) \
  { #name, &name }
  const std::map<std::string, const List<Text>*> lists = {
      IDS(HERO_IDS),       IDS(CARD_IDS),          IDS(CURRENCY_IDS),     IDS(STORE_CURRENCY_IDS),
      IDS(CHEST_IDS),      IDS(BOOSTER_IDS),       IDS(UNLOCKABLE_IDS),   IDS(BOUNDLE_LAYOUT_IDS),
      IDS(AD_PLACEMENTS),  IDS(EMOTE_IDS),         IDS(SKIN_GLASSES_IDS), IDS(SKIN_HATS_IDS),
      IDS(SKIN_MASKS_IDS), IDS(SKIN_MUSTACHE_IDS), IDS(SKIN_OTHER_IDS)};
  std::vector<std::string> lines = Lines("Ids.txt");
  // Equal sizes reveal a list that the file leaves out; a name unknown here makes at() throw.
  EXPECT_EQ(lines.size(), lists.size());
  for (const std::string& line : lines) {
    std::string name = line.substr(0, line.find(':'));
    std::vector<std::string> ids;
    for (const Text& id : *lists.at(name)) ids.push_back(id.Str());
    // The file's line has to be a prefix of ours, so ids may be added at the end, but one removed,
    // renamed or moved breaks it.
    EXPECT_TRUE((name + ": " + Join(ids)).starts_with(line)) << line << "\nNew ones stand at the end: " << Join(ids);
  }
  EXPECT_GE(SKIN_IDS().Count(), 112);
  // Equal neighbours count as sorted too, so this doesn't rule out duplicates.
  EXPECT_TRUE(std::ranges::is_sorted(SKIN_IDS()));
}

}  // namespace
}  // namespace game

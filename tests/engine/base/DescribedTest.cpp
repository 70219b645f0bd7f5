/*
 * Checks classes whose members are declared with DESCRIBED, FIELD and KEY: their member tables,
 * their way from JSON and back, and how they are copied and compared. Card holds many kinds of
 * members, with Stat nested in it and GoldenCard derived from it. Times and decimals are compared
 * exactly, even while another thread keeps changing the locale.
 */
#include <locale.h>

#include <fstream>
#include <thread>

#include "engine/base/Json.h"
#include "engine/base/Maths.h"
#include "engine/storage/Files.h"
#include "support/TestWorld.h"

namespace engine {
namespace {

enum class Rank { None, Common, Rare };
// The values are single bits, so moods combine: "Angry|Sad" is read as 2 + 4 = 6.
enum class Mood { Calm = 1, Angry = 2, Sad = 4 };
ENUM_BY_NAME(Rank, None, Common, Rare)
ENUM_NAMES(Mood, Calm, Angry, Sad)

struct Stat {
  DESCRIBED(Stat)
  KEY(0, id, Text);
  KEY(1, amount, int) = 7;
  KEY(3, share, float) = 0.08f;
};
struct Card {
  DESCRIBED(Card)
  FIELD(name, Text) = "none";
  FIELD(rank, Rank) = Rank::Common;
  FIELD(mood, Mood) = Mood::Calm;
  // Differs from Stat's own defaults in each member, which shows where a nested object starts when
  // it is read: from Stat's defaults, not from these.
  FIELD(stat, Stat) = {"start", 1, 2};
  FIELD(stats, List<Stat>);
  FIELD(prices, Map<Text, int64_t>);
  FIELD(parent, Shared<Card>);
  FIELD(limit, std::optional<int>);
  FIELD(flags, Set<int>);
  FIELD(since, UtcTime);
  FIELD(place, std::array<float, 2>) = {};
  FIELD(extra, Value);
  // Not described, so it isn't in the member table, and Copy and Same pass over it.
  int plain = 3;
};
class GoldenCard : public Card {
  DESCRIBED(GoldenCard, Card)

 public:
  bool Shines() const { return shines; }

 private:
  FIELD(shines, bool) = true;
};
REGISTER(Stat);
REGISTER(Card);
REGISTER(GoldenCard);

std::string Names(const ClassInfo& info) {
  std::string names;
  for (const Member& member : info.members) names += std::string(names.empty() ? "" : " ") + member.name;
  return names;
}

TEST(Described, TableListsBaseMembersFirst) {
  EXPECT_EQ(Names(ClassOf<GoldenCard>()),
            "name rank mood stat stats prices parent limit flags since place extra shines");
  // The table is indexed by key and reaches to the highest one: keys 0, 1 and 3 give four entries,
  // with null at 2.
  ASSERT_EQ(ClassOf<Stat>().byKey.size(), 4u);
  EXPECT_STREQ(ClassOf<Stat>().byKey[3]->name, "share");
  EXPECT_EQ(ClassOf<Stat>().byKey[2], nullptr);
  EXPECT_STREQ(ClassName<GoldenCard>(), "GoldenCard");
}

TEST(Json, ATimeIsReadRightOrNotAtAll) {
  // Each spelling means one hour ahead, so 23:13:20.25 there is 22:13:20.25 in UTC.
  for (const char* zone : {"+01:00", "+0100", "+01", "+1:00"})
    EXPECT_EQ(FromIso(std::string("2023-11-14T23:13:20.25") + zone), UtcTime{1'700'000'000'250}) << zone;
  EXPECT_EQ(FromIso("2023-11-14T18:43:20-03:30"), UtcTime{1'700'000'000'000});
  // These give an empty result instead of a guess: an exponent, a zone by name, offsets of three
  // digits, month 14, 30 February, minute 73 and a date without a time.
  for (const char* wrong :
       {"2023-11-14T22:13:20.5e99", "2023-11-14T22:13:20 CET", "2023-11-15T03:43:20+530", "2023-11-14T23:43:20+130",
        "2023-14-11T22:13:20Z", "2023-02-30T22:13:20Z", "2023-11-14T22:73:20Z", "2023-11-14"})
    EXPECT_FALSE(FromIso(wrong)) << wrong;
}

// A window's system takes over the player's locale while another thread reads.
TEST_F(TestWorld, ADecimalCommaOfTheProgramChangesNoNumber) {
  const std::string folder = Files::DataFolder().string();
  std::ofstream(folder + "/comma.txt") << "LC_NUMERIC\ndecimal_point \",\"\nthousands_sep \"\"\ngrouping -1\n"
                                          "END LC_NUMERIC\n";
  // The result of the command isn't looked at; if no locale came of it, the setlocale below fails
  // the test.
  std::system(Format("cd '{0}' && localedef -c -i ./comma.txt ./comma 2>/dev/null", folder).c_str());
  setenv("LOCPATH", folder.c_str(), 1);
  ASSERT_TRUE(setlocale(LC_NUMERIC, "comma"));
  // Proves that the comma is in force. Otherwise the loop below could pass without having tested
  // anything.
  ASSERT_EQ(std::strtod("1,8", nullptr), 1.8);

  std::atomic<bool> isDone = false;
  std::thread other([&] {
    // setlocale changes the whole process, so a reader that relied on the locale would at times
    // stop at the point and take 1.8 for 1.
    while (!isDone)
      for (const char* locale : {"C", "comma"}) setlocale(LC_NUMERIC, locale);
  });
  int wrong = 0;
  for (int i = 0; i < 20'000; ++i) {
    const Value read = ParseJson("[0.1, 1.8]");
    wrong += read[0].ToNumber() != 0.1 || read[1].ToNumber() != 1.8;
    wrong += FromIso("2023-11-14T22:13:20.25Z")->ms != 1'700'000'000'250;
  }
  isDone = true;
  other.join();
  // The locale belongs to the process, so it is put back before later tests run.
  setlocale(LC_NUMERIC, "C");
  unsetenv("LOCPATH");
  EXPECT_EQ(wrong, 0);
}

TEST(Json, MissingKeepsDefaultNullIsAbsentNestedStartsAnew) {
  auto card = FromJson<GoldenCard>(R"({
    // comments are fine
    "rank": "rare", "mood": "Angry|Sad", "unknown": [1, {}], "stat": {"amount": 3}, "stats": [{"id": ""}, {"id": null}],
    "prices": {"z": 9007199254740993, "a": 2}, "parent": {"rank": 0}, "limit": 5, "flags": [4, 4, 1], "shines": false,
    "since": "2023-11-14T22:13:20Z", "place": [1, 2.5], "extra": {"deep": [true]}})");
  EXPECT_EQ(card.name, "none");
  EXPECT_EQ(card.rank, Rank::Rare);
  EXPECT_EQ(int(card.mood), 6);
  EXPECT_TRUE(card.stat.id.IsAbsent()) << "not what its owner gave it";
  EXPECT_EQ(card.stat.amount, 3);
  EXPECT_EQ(card.stats[0].id, "");
  EXPECT_TRUE(card.stats[1].id.IsAbsent());
  // This is 2^53 + 1, which a double can't hold, so whole numbers must not pass through one.
  EXPECT_EQ(card.prices["z"], 9007199254740993);
  // An enum may also come as a number: 0 is None, not the default Common.
  EXPECT_EQ(card.parent->rank, Rank::None);
  EXPECT_EQ(card.flags.Count(), 2);
  EXPECT_EQ(card.since.ms, 1'700'000'000'000);
  EXPECT_TRUE(card.extra["deep"][0].ToBool());
  EXPECT_FALSE(card.Shines());

  Text written = ToJson(card);
  EXPECT_TRUE(written.Contains(R"("share":0.08)")) << written.Str();
  EXPECT_TRUE(written.Contains(R"("place":[1.0,2.5])")) << written.Str();
  // An empty text and an absent one must stay different when written: "" and null.
  EXPECT_TRUE(written.Contains(R"("id":""},{"id":null)") || written.Contains(R"({"id":"",)")) << written.Str();
  EXPECT_EQ(ToJson(FromJson<GoldenCard>(written)), written);
}

TEST(Json, FaultsNameTheMember) {
  // The fault gives the path to the member, with the index in a list. 3000000000 is above the
  // largest int, 2147483647, and the array of two got only one number.
  struct {
    const char* text;
    const char* fault;
  } cases[] = {
      {R"({"stats": [{}, {"amount": "many"}]})", "stats.1.amount"},
      {R"({"limit": 3000000000})", "limit"},
      {R"({"rank": "Mythic"})", "Mythic"},
      {R"({"place": [1]})", "wanted"},
      {R"({"name": )", "No JSON"},
  };
  for (auto& [text, fault] : cases) {
    try {
      FromJson<Card>(text);
      ADD_FAILURE() << text;
    } catch (const FormatFault& caught) {
      EXPECT_NE(std::string(caught.what()).find(fault == std::string("wanted") ? "wanted" : fault), std::string::npos)
          << caught.what();
    }
  }
  // So many open brackets must end in a fault before the recursion uses up the stack.
  EXPECT_THROW(ParseJson(std::string(100'000, '[')), FormatFault);
}

TEST(Copy, IsIndependentAndSameComparesMembers) {
  Card card;
  card.parent = Shared<Card>::Make();
  card.prices.Set("a", 1);
  card.plain = 9;
  Card copy = Copy(card);
  EXPECT_TRUE(Same(card, copy));
  EXPECT_EQ(copy.plain, 3);
  // The copy has a parent of its own. Changing that one makes the cards differ, so Same compares
  // what a Shared points to, not the pointer.
  EXPECT_NE(copy.parent, card.parent);
  copy.parent->stats.Add({});
  EXPECT_FALSE(Same(card, copy));
}

}  // namespace
}  // namespace engine

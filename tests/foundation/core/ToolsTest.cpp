/*
 * Exercises the static helpers of Tools: rounding, text, addresses, weeks, collections, guarded
 * callbacks and searches in a scene. ToolsTest calls them on plain values, while SceneToolsTest
 * first builds a small tree of four objects. GoogleTest makes a new fixture for each test, so a
 * test may deactivate or destroy parts of the tree without touching the next one. Where a call is
 * meant to log something, ExpectLine announces the text before the call is made.
 */
#include "foundation/core/SceneTools.h"
#include "support/TestWorld.h"

namespace game {
namespace {

struct ToolsTest : TestWorld {};

TEST_F(ToolsTest, Numbers) {
  // Halves go to the even neighbour, so 2.5 falls to 2 while 3.5 rises to 4. The same holds for
  // digits: 0.125 is exact in binary, a true tie between 0.12 and 0.13, and the even digit wins.
  EXPECT_EQ(Tools::Round(2.5f), 2);
  EXPECT_EQ(Tools::Round(3.5f), 4);
  EXPECT_EQ(Tools::Round(0.125f, 2), 0.12f);
  EXPECT_THROW(Tools::Round(1.0f, 16), ArgumentRangeFault);
  // A tiny excess away from zero is dropped, as 5.0000005f is the very next float above 5. A
  // shortfall stays: 4.9999995f must remain below 5.
  EXPECT_EQ(Tools::Equalize(5.0000005f), 5);
  EXPECT_EQ(Tools::Equalize(-3.0000005f), -3);
  EXPECT_LT(Tools::Equalize(4.9999995f), 5);
  EXPECT_EQ(Tools::Equalize(5.5f), 5.5f);
  // Taking off 25% is undone by adding a third, as 0.75 * 4/3 = 1; the second call goes the other
  // way.
  EXPECT_FLOAT_EQ(Tools::SubToAddPercentage(0.25f), 1 / 3.f);
  EXPECT_FLOAT_EQ(Tools::AddToSubPercentage(1 / 3.f), 0.25f);
}

TEST_F(ToolsTest, RomanNumbers) {
  for (auto [number, roman] : {std::pair(0, ""), {4, "IV"}, {1994, "MCMXCIV"}, {3999, "MMMCMXCIX"}})
    EXPECT_EQ(Tools::ConvertToRomanNumber(number), roman);
  // One line for each of the three calls below. The text only warns: 5000 is still converted by
  // repeating the M, while -1 gives an empty text.
  for (int i = 0; i < 3; ++i) ExpectLine("Insert value betwheen 1 and 3999");
  EXPECT_EQ(Tools::ConvertToRomanNumber(5000), "MMMMM");
  EXPECT_EQ(Tools::ConvertToRomanNumber(-1), "");
  // INT_MAX is 2,147,483,647, so 2,147,483 letters M come first and the rest spells 647.
  EXPECT_EQ(Tools::ConvertToRomanNumber(INT_MAX).View().substr(2'147'483), "DCXLVII");
}

TEST_F(ToolsTest, Texts) {
  EXPECT_TRUE(Tools::ContainsIgnoreCase("LeftÄrm", "äRM"));
  // An absent text contains nothing, not even the empty one, and equals only another absent text.
  EXPECT_FALSE(Tools::ContainsIgnoreCase(nullptr, ""));
  EXPECT_TRUE(Tools::EqualsIgnoreCase(nullptr, nullptr));
  EXPECT_FALSE(Tools::EqualsIgnoreCase(nullptr, ""));
  EXPECT_EQ(Tools::RemovePrefix("h_ape", "h_"), "ape");
  EXPECT_EQ(Tools::RemovePostfix("ape_snapshot", "_snapshot"), "ape");
  EXPECT_EQ(Tools::RemovePostfix("ape", "_snapshot"), "ape");
  // Whole characters are turned round, not bytes: the emoji takes several units in UTF-8 and would
  // be torn apart otherwise.
  EXPECT_EQ(Tools::Reverse("v1.2 é🙂"), "🙂é 2.1v");
  EXPECT_EQ(Tools::GenerateRandomString(5, "x"), "xxxxx");
}

TEST_F(ToolsTest, Addresses) {
  EXPECT_EQ(Tools::UrlCombine("http://a.b//", "\\/c"), "http://a.b/c");
  EXPECT_EQ(Tools::UrlCombine("", "/c"), "/c");
  EXPECT_EQ(Tools::UrlCombine("/", "/"), "/");

  using enum Tools::UriKind;
  // Absolute asks for more than a scheme: capitals in HTTP and the ftp scheme are refused, though
  // the same ftp address passes as RelativeOrAbsolute. A blank in the host and an escape cut
  // short, as in "%2", fail too.
  struct {
    const char* url;
    Tools::UriKind kind;
    bool isValid;
  } urls[] = {
      {"https://a.b:8080/c%20d?e=f#g", Absolute, true},
      {"HTTP://a.b", Absolute, false},
      {"ftp://a.b", Absolute, false},
      {"ftp://a.b", RelativeOrAbsolute, true},
      {"http://a b", Absolute, false},
      {"http://a.b/%2", Absolute, false},
      {"http://", Absolute, false},
      {"/c/d.png", Relative, true},
      {"/c/d.png", Absolute, false},
      {"http://a.b", Relative, false},
      {nullptr, RelativeOrAbsolute, false},
  };
  for (auto& [url, kind, isValid] : urls) EXPECT_EQ(Tools::IsValidUrl(url, kind), isValid) << (url ? url : "absent");

  // Blanks around an address are tolerated and the host needs no dot, but a blank within, an empty
  // part between dots or a display name is refused.
  for (const char* email : {"ann.lee+1@mail.example", " ann@b "}) EXPECT_TRUE(Tools::IsValidEmail(email)) << email;
  for (const char* email : {"", "ann", "@b.c", "a@", "a@b.c.", "a..b@c", "Ann <a@b.c>", "a@b@c", "a b@c"})
    EXPECT_FALSE(Tools::IsValidEmail(email)) << email;
}

TEST_F(ToolsTest, WeeksBeginAtMidnight) {
  constexpr int64_t kDay = 86'400'000, kWednesday = 6 * kDay;  // the 7th of January 1970
  // 55,800,000 ms are 15:30, so the time of day has to be cut off as well as the two days back to
  // Monday.
  EXPECT_EQ(Tools::StartOfWeek(kWednesday + 55'800'000, std::chrono::Monday), kWednesday - 2 * kDay);
  EXPECT_EQ(Tools::StartOfWeek(kWednesday + 55'800'000, std::chrono::Wednesday), kWednesday);
  // The last millisecond of 1969 was a Wednesday, and its week began on Thursday, seven days
  // before day 0. Division that truncates towards zero would land on day 0 instead.
  EXPECT_EQ(Tools::StartOfWeek(-1, std::chrono::Thursday), -7 * kDay);
}

TEST_F(ToolsTest, Collections) {
  Map<Text, int> prices{{"a", 1}, {"b", 2}, {"c", 3}, {"d", 4}};
  auto removed = Tools::RemoveWhere(prices, [](const auto& entry) { return entry.value % 2 == 0; });
  ASSERT_EQ(removed.Count(), 2);
  EXPECT_EQ(removed[1].key, "d");
  EXPECT_EQ(prices, (Map<Text, int>{{"a", 1}, {"c", 3}}));
  EXPECT_EQ(Tools::TryFind(prices, [](const auto& entry) { return entry.value > 1; })->key, "c");
  EXPECT_FALSE(Tools::Exists(prices, [](const auto& entry) { return entry.value > 3; }));

  List<int> numbers{1, 2, 3, 4, 5};
  // The second argument skips that many elements, which leaves 4 and 5 here. The draw is random,
  // hence the repeats; skipping all five leaves nothing and yields the default 0.
  for (int i = 0; i < 50; ++i) EXPECT_GT(Tools::RandomElement(numbers, 3), 3);
  EXPECT_EQ(Tools::RandomElement(numbers, 5), 0);
  EXPECT_EQ(Tools::RandomElement(List<int>()), 0);
  for (int round = 0; round < 50; ++round) {
    List<int> before = numbers;
    Tools::Shuffle(numbers);
    // Stricter than an ordinary shuffle: no element may keep its place. A plain one would meet
    // that in only 44 of the 120 orders, so fifty rounds would expose it.
    for (int i = 0; i < 5; ++i) EXPECT_NE(numbers[i], before[i]);
  }
}

TEST_F(ToolsTest, CallsThatMayFail) {
  Tools::SafeInvoke(Callback<int>(), 1);
  int got = 0;
  // The exception ends as a logged line and doesn't reach the caller. The value is stored before
  // the throw, which proves that the callback ran.
  ExpectLine("No. (in a callback)");
  Tools::SafeInvoke(Callback<int>([&](int value) {
                      got = value;
                      throw InvalidOperation("No.");
                    }),
                    7);
  EXPECT_EQ(got, 7);
}

struct SceneToolsTest : TestWorld {
  Transform* Make(const char* name, Below parent = {}) { return NewObject(name, parent)->GetTransform(); }

  // Members are initialised in the order of declaration, so a parent has to be declared before its
  // children.
  Transform* body = Make("Body");
  Transform* leg = Make("LeftLeg", body);
  Transform* arm = Make("LeftArm", body);
  Transform* hand = Make("Hand", arm);
};

TEST_F(SceneToolsTest, FindsByPartsOfNames) {
  // The searches below still find the arm, except the one with ActiveOnly, which leaves out the
  // hand too because its parent is inactive.
  arm->GetObject()->SetActive(false);
  EXPECT_EQ(Tools::FindChild<Transform>(body, {"arm", "leg"}), leg) << "the first component that matches any";
  EXPECT_EQ(Tools::FindChild<Transform>(body), body);
  // An object is listed once for each part that matches: "LeftArm" contains both "left" and "ARM"
  // and so comes twice.
  EXPECT_EQ(Tools::FindAllChilds<Transform>(body, {"left", "ARM"}), (List<Ref<Transform>>{leg, arm, arm}));
  EXPECT_EQ(Tools::FindParent<Transform>(hand, {"o"}), body);

  EXPECT_EQ(Tools::Find<Transform>({"hand"}), hand);
  EXPECT_EQ(Tools::Find<Transform>({"foot"}), nullptr);
  // The result follows the order of the scene, not that of the names asked for.
  EXPECT_EQ(Tools::FindAll<Transform>({"hand", "body"}), (List<Ref<Transform>>{body, hand}));
  EXPECT_EQ(Tools::FindInSceneAll<Transform>(ActiveOnly), (List<Ref<Transform>>{body, leg}));
  EXPECT_EQ(Tools::FindInScene<Transform>(), body);
}

TEST_F(SceneToolsTest, FindsTransformsByExactName) {
  EXPECT_EQ(Tools::FindTransformViaName(body, "Hand"), hand);
  EXPECT_EQ(Tools::FindTransformViaName(body, "Body"), body);
  EXPECT_EQ(Tools::FindTransformViaName(body, "hand"), nullptr);
  // Only the last call, with true as its third argument, logs a miss; the failed search for "hand"
  // above is silent.
  ExpectLine("Transform not found :Foot");
  EXPECT_EQ(Tools::FindTransformViaName(body, "Foot", true), nullptr);
}

TEST_F(SceneToolsTest, DestroyedObjectsLeaveTheirParentAtOnce) {
  Ref<Transform> gone = hand;
  Tools::SafeDestroy(hand);
  EXPECT_EQ(arm->ChildCount(), 0);
  // The object has left its parent but lives until the frame is over, so references to it stay
  // valid that long. Destroying it again through the dead reference does nothing.
  EXPECT_TRUE(gone);
  Frame();
  EXPECT_FALSE(gone);
  Tools::SafeDestroy(gone);
  Tools::SafeDestroy(arm->GetObject());
  EXPECT_EQ(body->ChildCount(), 1);
}

}  // namespace
}  // namespace game

#include "engine/base/Format.h"
#include "engine/base/Map.h"
#include "support/TestWorld.h"

namespace engine {
namespace {

TEST(Text, AbsentIsNotEmpty) {
  EXPECT_NE(Text(), Text(""));
  EXPECT_TRUE(Text().IsEmpty());
  EXPECT_EQ(Text() + "a", "a");
}

TEST(Text, CountsAndCutsInUnits) {
  Text text = "aé😀b";
  EXPECT_EQ(text.Units(), 5);
  EXPECT_EQ(text.Cut(3), "aé") << "never half a character";
  EXPECT_EQ(text.Cut(4), "aé😀");
  EXPECT_EQ(ToUtf8(ToUtf16(text)), text.Str());
  EXPECT_EQ(ValidUtf8("a\xff"), "a\uFFFD");
}

TEST(Text, TrimsWhateverNobodySees) {
  EXPECT_TRUE(Text().Trim().IsAbsent());
  EXPECT_EQ(Text(" \u3000\u200b\u00a0\u2060\u3164\u2800\n").Trim(), "");
  EXPECT_EQ(Text("\u200b\tAnn \u3000B\u00a0").Trim(), "Ann \u3000B");
  EXPECT_EQ(Text("❤️ ").Trim(), "❤️") << "its colour follows the heart";
}

TEST(Text, FoldsCaseInAnyScript) {
  EXPECT_EQ(Text("STRASSE").FoldCase(), Text("straße").FoldCase());
  EXPECT_EQ(Text("ΟΔΟΣ").FoldCase(), Text("οδος").FoldCase());
  EXPECT_EQ(Text("Ünal").ToUpper(), "ÜNAL");
}

TEST(Format, LeavesBadPlaceholders) { EXPECT_EQ(Format("{0} of {1} {2} {x} {", 1.5f, "two"), "1.5 of two {2} {x} {"); }

TEST(Map, KeepsTheOrderOfInsertion) {
  Map<Text, int> map;
  EXPECT_TRUE(map.IsAbsent());
  for (int i = 0; i < 40; ++i) map.Set(std::to_string(i), i);
  map.Set("3", 300);
  map.Remove("5");
  map.Set("5", 500);
  EXPECT_EQ(map.begin()[3].value, 300);
  EXPECT_EQ(map.begin()[39].key, "5");
  EXPECT_EQ(map["39"], 39);
  EXPECT_EQ(map.Find("40"), nullptr);
  EXPECT_THROW(map["40"], KeyNotFound);
}

TEST(Map, FindsWhatStaysWhileOthersComeAndGo) {
  Map<int, int> map;
  for (int i = 0; i < 100; ++i) map.Set(i << 20, i);
  for (int i = 1; i <= 500; ++i) {
    ASSERT_TRUE(map.Add(-i, i));
    ASSERT_EQ(map.Get(-i), i);
    ASSERT_TRUE(map.Remove(-i));
    ASSERT_FALSE(map.Contains(-i));
  }
  for (int i = 0; i < 100; ++i) EXPECT_EQ(map.Get(i << 20, -1), i);
}

TEST(List, ChecksItsIndex) {
  List<bool> list{true, false};
  list[1] = true;
  EXPECT_TRUE(list.Last());
  EXPECT_THROW(list[2], IndexFault);
  EXPECT_NE(List<int>(), List<int>::Empty());
}

}  // namespace
}  // namespace engine

/*
 * Tests the conversion of numbers to text in several bases and back, the decibel scale, and the
 * rounding and comparing functions of MathX. The conversions are checked in both directions from
 * one table, so the two halves can't drift apart unnoticed.
 */
#include "foundation/math/Convert.h"

#include <gtest/gtest.h>

#include "foundation/math/MathX.h"

namespace game {
namespace {

TEST(Convert, NumbersAreTextOverAnyAlphabetAndBack) {
  using namespace SharedUtility::Convert;
  // Negative numbers are written as their unsigned 64 bits: -1 becomes sixteen F, not a minus sign
  // and a digit.
  struct {
    int64_t number;
    const char *hex, *base36;
  } cases[] = {{0, "0", "0"},
               {35, "23", "Z"},
               {36, "24", "10"},
               {255, "FF", "73"},
               {-1, "FFFFFFFFFFFFFFFF", "3W5E11264SGSF"},
               {INT64_MIN, "8000000000000000", "1Y2P0IJ32E8E8"}};
  for (auto& [number, hex, base36] : cases) {
    EXPECT_EQ(LongToHex(number), hex);
    EXPECT_EQ(HexToLong(hex), number);
    EXPECT_EQ(LongToBase36(number), base36);
    EXPECT_EQ(Base36ToLong(base36), number);
    EXPECT_EQ(HexToBase36(hex), base36);
    EXPECT_EQ(Base36ToHex(base36), hex);
  }
  // Lower case is accepted: 35 * 36 + 35 = 1295. A character outside the alphabet gives -1, which
  // is also a proper result, whereas HexToLong throws.
  EXPECT_EQ(Base36ToLong("zz"), 1295);
  EXPECT_EQ(Base36ToLong("?"), -1);
  EXPECT_EQ(Base36ToLong(nullptr), 0);
  EXPECT_EQ(HexToLong(nullptr), 0);
  EXPECT_EQ(HexToLong("ff"), 255);
  for (const char* text : {"", "0x1", "F ", "-1"}) EXPECT_THROW(HexToLong(text), FormatFault) << text;
  // Seventeen digits stand for 2^64, one more than 64 bits can hold.
  EXPECT_THROW(HexToLong("10000000000000000"), OverflowFault);

  EXPECT_EQ(game::Convert::LongToBaseX(61, game::Convert::ALPHABET_62), "z");
  EXPECT_EQ(game::Convert::BaseXToLong("a", game::Convert::ALPHABET_36), -1) << "case counts here";
  // An alphabet of one character is no base to count in.
  EXPECT_THROW(game::Convert::LongToBaseX(5, "0"), ArgumentFault);
}

TEST(Convert, Decibels) {
  using namespace SharedUtility::Convert;
  EXPECT_FLOAT_EQ(PercentageToDecibel(DecibelToPercentage(-20)), -20);
  EXPECT_EQ(PercentageToDecibel(1), 0);
  EXPECT_EQ(PercentageToDecibel(0), -std::numeric_limits<float>::infinity());
}

TEST(MathX, RoundsHalvesToTheEvenNeighbour) {
  EXPECT_EQ(MathX::Round(2.5f), 2);
  EXPECT_EQ(MathX::Round(-2.5f), -2);
  EXPECT_EQ(MathX::RoundToInt(3.5f), 4);
  EXPECT_EQ(MathX::CeilToInt(-1.5f), -1);
  EXPECT_EQ(MathX::FloorToInt(-1.5f), -2);
  // Numbers beyond the range of int stop at its ends, and one that is not a number becomes 0; a
  // plain cast would be undefined for these.
  EXPECT_EQ(MathX::RoundToInt(1e20f), INT_MAX);
  EXPECT_EQ(MathX::RoundToInt(-1e20f), INT_MIN);
  EXPECT_EQ(MathX::RoundToInt(std::nanf("")), 0);
}

TEST(MathX, ComparesAndClamps) {
  // The tolerance grows with the numbers: near 1000 a difference of 0.0005 passes and 0.002 does
  // not.
  EXPECT_TRUE(MathX::Approximately(1000, 1000.0005f));
  EXPECT_FALSE(MathX::Approximately(1000, 1000.002f));
  EXPECT_TRUE(MathX::Approximately(0, 0));
  EXPECT_EQ(MathX::Clamp(7, 1, 5), 5);
  EXPECT_EQ(MathX::Clamp(0.5f, 1, 5), 1);
  EXPECT_EQ(MathX::Min(List<int>{4, -2, 3}), -2);
  EXPECT_EQ(MathX::Max(List<float>{}), 0);
  EXPECT_EQ(MathX::Sign(-0.0f), 1);
  EXPECT_EQ(MathX::MoveTowards(0, 10, 3), 3);
  // A step of 3 would overshoot the target 2, so it ends there.
  EXPECT_EQ(MathX::MoveTowards(0, 2, 3), 2);
}

}  // namespace
}  // namespace game

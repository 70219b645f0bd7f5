/*
 * Checks how FormattedNumber turns a float into text. Its settings are read from JSON as content
 * would give them, UpdateValue takes a number and returns the text, and PeekResult writes a text
 * for a given number as well. Separators, unit names and localized formats come from the current
 * language, so each test clones the localization service first.
 */
#include "engine/base/Format.h"
#include "engine/world/Resources.h"
#include "support/TestWorld.h"
#include "ui/localization/Localization.h"
#include "ui/numbers/FormattedNumber.h"

namespace game {
namespace {

struct NumberTest : TestWorld {
  NumberTest() { Clone(Resources::Load<Localization>("Prefabs/Services/Localization")); }
};

TEST_F(NumberTest, WritesEachFormat) {
  constexpr float kHour = 3600, kDay = 24 * kHour;
  // The members of a JSON object without its braces, the number to write and the text expected.
  // Empty settings test the defaults.
  struct Case {
    const char* settings;
    float value;
    const char* wanted;
  };
  // Halves go to the even neighbour, so 2.5 gives "2", 3.5 gives "4" and 1500.5 gives "1,500".
  // What rounds to zero loses its sign. Grouped numbers show decimals only when there is a
  // fraction: with two places 1500 stays "1,500" and 1500.5 becomes "1,500.50".
  for (auto [settings, value, wanted] : {
           // Clock times are rounded before they are split, so 59.6 gives "1:00" and not "0:60";
           // minutes run on past the hour and negative times show zero. The Singular format names
           // just the largest unit and rounds an exact half down: 90 seconds are "1m", 91 are
           // "2m", 36 hours are "1d" and 37 are "2d". EmptyString drops the format around the
           // number too, while Clamp keeps it and writes the bound.
           Case{"", 2.5f, "2"},
           {"", 3.5f, "4"},
           {"", -0.4f, "0"},
           {R"("deciminalPlaces": 1)", 2.4f, "2.4"},
           {R"("deciminalPlaces": 2)", 0.1f + 0.2f, "0.3"},
           {R"("deciminalPlaces": 2, "fixedDecimalCount": true)", 3, "3.00"},
           {R"("deciminalPlaces": 2, "fixedDecimalCount": true)", 3.1f, "3.10"},
           {R"("deciminalPlaces": 2, "fixedDecimalCount": true)", 3.14159f, "3.14"},
           {R"("fixedDecimalCount": true)", 3, "3"},
           {R"("format": "signNN")", 5, "+5"},
           {R"("format": "signNN")", 0, "0"},
           {R"("format": "signNN")", -5, "-5"},
           {R"("format": "xNN")", 2, "x2"},
           {R"("format": "plusNN")", -2, "+-2"},
           {R"("format": "NNPercent", "deciminalPlaces": 2)", 0.256f, "26%"},
           {R"("format": "NNPercent", "deciminalPlaces": 2)", 0.29f, "29%"},
           {R"("format": "NN_100")", 40, "40/100"},
           {R"("format": "NNN_NNN_NNN")", 1500.5f, "1,500"},
           {R"("format": "NNN_NNN_NNN", "deciminalPlaces": 2)", 1500, "1,500"},
           {R"("format": "NNN_NNN_NNN", "deciminalPlaces": 2)", 1500.5f, "1,500.50"},
           {R"("format": "NNN_NNN_NNN")", -0.4f, "0"},
           {R"("format": "NNN_NNN_NNN")", -123, "-123"},
           {R"("format": "NNN_NNN_NNN")", -1234567, "-1,234,567"},
           {R"("format": "sign_NNN_NNN_NNN")", 100000, "+100,000"},
           {R"("format": "TimeShort_MM_SS")", 5, "0:05"},
           {R"("format": "TimeShort_MM_SS")", 59.6f, "1:00"},
           {R"("format": "TimeShort_MM_SS")", 75, "1:15"},
           {R"("format": "TimeShort_MM_SS")", kDay, "1440:00"},
           {R"("format": "TimeShort_MM_SS")", -3, "0:00"},
           {R"("format": "TimeShort_DAYS_HH")", 2 * kDay + 5 * kHour, "2 days 5h"},
           {R"("format": "TimeDD_HH_MM_SS")", kDay + kHour + 61, "1d 1h 1m 1s"},
           {R"("format": "TimeDD_HH_MM_SS")", 0, ""},
           {R"("format": "TimeDD_HH_MM")", kDay + kHour + 61, "1d 1h 1m"},
           {R"("format": "TimeDD_HH_MM")", kHour, "1h "},
           {R"("format": "TimeDD_HH_MM_Singular")", 59, ""},
           {R"("format": "TimeDD_HH_MM_Singular")", 90, "1m"},
           {R"("format": "TimeDD_HH_MM_Singular")", 91, "2m"},
           {R"("format": "TimeDD_HH_MM_Singular")", 12 * kHour + 30 * 60, "12h"},
           {R"("format": "TimeDD_HH_MM_Singular")", 12 * kHour + 31 * 60, "13h"},
           {R"("format": "TimeDD_HH_MM_Singular")", 36 * kHour, "1d"},
           {R"("format": "TimeDD_HH_MM_Singular")", 37 * kHour, "2d"},
           {R"("minClamp": "EmptyString", "stringFormat": "<{0}>")", -1, ""},
           {R"("minClamp": "Clamp", "stringFormat": "<{0}>")", -1, "<0>"},
           {R"("maxClamp": "EmptyString", "maxValue": 9)", 10, ""},
           {R"("maxClamp": "Clamp", "maxValue": 9)", 10, "9"},
       }) {
    auto number = FromJson<FormattedNumber>("{" + std::string(settings) + "}");
    EXPECT_EQ(number.UpdateValue(value), wanted) << settings << ", " << value;
  }
}

TEST_F(NumberTest, KeepsWhatItWroteUntilValueOrLanguageChange) {
  auto number = FromJson<FormattedNumber>(R"({"localizedStringFormat": "Team {0}"})");
  EXPECT_EQ(number.UpdateValue(7), "Team 7");
  Localization::Preset()->SetLanguage("es");
  // The value is still 7, so a text kept by value alone would go on saying "Team 7".
  EXPECT_EQ(number.UpdateValue(7), "Equipo 7");
  EXPECT_EQ(number.UpdateValue(8), "Equipo 8");
  EXPECT_EQ(number.Value(), 8);
  // This format is no key in any pack, so it is used as it stands.
  auto plain = FromJson<FormattedNumber>(R"({"localizedStringFormat": "{0} km"})");
  EXPECT_EQ(plain.UpdateValue(3), "3 km");
}

TEST_F(NumberTest, IsWrittenAsTheLanguageDoes) {
  auto number = FromJson<FormattedNumber>(R"({"format": "NNN_NNN_NNN", "deciminalPlaces": 1})");
  auto days = FromJson<FormattedNumber>(R"({"format": "TimeShort_DAYS_HH"})");
  // Whole days have no hours to show, and Trim removes the space that may be left behind. Even 103
  // days, 8,899,200 seconds, are exact in a float.
  auto daysOf = [&](int count) { return days.PeekResult(float(86400 * count)).Trim(); };
  EXPECT_EQ(number.UpdateValue(12345.5f), "12,345.5");
  EXPECT_EQ(daysOf(1), "1 day");
  Localization::Preset()->SetLanguage("de");
  // German swaps the two separators, and the unchanged number has to be written anew.
  EXPECT_EQ(number.UpdateValue(12345.5f), "12.345,5");
  Localization::Preset()->SetLanguage("ar");
  // Arabic picks the word by the last two digits, so 103 takes the form of 3 while 11 has one of
  // its own. PeekResult leaves the digits of 103 in their usual order.
  for (auto [count, unit] : {std::pair(1, "يوم"), {2, "يوم"}, {3, "أيام"}, {11, "يومًا"}, {103, "أيام"}})
    EXPECT_EQ(daysOf(count), Format("{0} {1}", count, unit));
}

}  // namespace
}  // namespace game

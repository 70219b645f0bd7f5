/*
 * Checks the word filter with a table of texts and their masked forms: a match turns into one
 * asterisk per character, and its surroundings stay as they are.
 */
#include "services/ProfanityFilter.h"

#include "support/TestWorld.h"

namespace services {
namespace {

using engine::TestWorld;

TEST_F(TestWorld, ProfanityIsMaskedAsWholeWords) {
  ProfanityFilter filter;
  struct Case {
    Text text, censored;
  };
  for (const Case& each : {
           Case{"", ""},
           Case{"Good game, well played", "Good game, well played"},
           Case{"You SHIT!", "You ****!"},
           Case{"sh1t 5hit $h!t shít", "**** **** **** ****"},
           Case{"Scunthorpe's classic cockpit", "Scunthorpe's classic cockpit"},
           Case{"shit_shit", "****_****"},
           Case{"Сука, хуй", "****, ***"},
           Case{"😀 shit 😀", "😀 **** 😀"},
           Case{"coño", "****"},
           Case{"as 455 a55", "as 455 ***"},
       }) {
    EXPECT_EQ(filter.CensorString(each.text), each.censored) << each.text.Str();
    // Both methods must agree: something is found exactly when censoring changes the text.
    EXPECT_EQ(filter.ContainsProfanity(each.text), each.text != each.censored);
  }
  EXPECT_TRUE(filter.CensorString({}).IsAbsent());
  // A byte that is invalid in UTF-8 passes through unchanged and doesn't stop the search behind
  // it.
  EXPECT_EQ(filter.CensorString("bad \xff shit"), Text("bad \xff ****"));
}

}  // namespace
}  // namespace services
